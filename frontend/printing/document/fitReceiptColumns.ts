/**
 * Gives the number columns of every item table the width that their figures need, and the product the rest. Where that
 * would leave too little for the product, they take what its names leave empty, and then the figures are printed smaller:
 * no price is ever broken in two. Its text travels within the receipt's page and runs there: it uses nothing but the page.
 */
export function fitReceiptColumns(document: Document): void {
  const STANDARD = ["serial", "product", "price", "quantity", "total"];
  const MEASURED = ["serial", "price", "quantity", "discount", "total"];
  const ROOM_BESIDE = 10;
  /** At most this part of the table; the product keeps the rest, as far as it needs it. */
  const LARGEST_SHARE = 0.52;
  /** Between the figures of two columns. */
  const LEAST_GAP = 5;
  const SMALLEST_FIGURES = 0.6;
  /** Read by the style of the cells. */
  const FIGURE_SIZE = "--figure-size";

  const surface = document.createElement("canvas").getContext("2d");
  if (!surface) return;

  const widthOf = (cell: HTMLElement, parts = "\n") => {
    const { fontWeight, fontSize, fontFamily } = getComputedStyle(cell);
    surface.font = `${fontWeight} ${fontSize} ${fontFamily}`;
    // biome-ignore lint/performance/useDomNodeTextContent: The lines as they are drawn are what has a width.
    return Math.max(...cell.innerText.split(parts).map((part) => surface.measureText(part.trim()).width));
  };

  /** What the longest line of a column leaves empty at its right. */
  const emptyRoom = (cells: (HTMLElement | undefined)[]) => {
    const range = document.createRange();
    const left = cells.flatMap((cell) => {
      if (!cell) return [];
      const rights: number[] = [];
      const texts = document.createTreeWalker(cell, NodeFilter.SHOW_TEXT);
      while (texts.nextNode()) {
        range.selectNode(texts.currentNode);
        for (const line of range.getClientRects()) rights.push(line.right);
      }
      return cell.getBoundingClientRect().right - Math.max(...rights) - LEAST_GAP;
    });
    return Math.max(0, Math.min(...left));
  };

  for (const table of document.querySelectorAll<HTMLTableElement>("table.receipt-items")) {
    const columns = Array.from(table.querySelectorAll("col"));
    const headings = Array.from(table.tHead?.rows[0]?.cells ?? []);
    const rows = Array.from(table.tBodies).flatMap((body) => Array.from(body.rows));
    const available = table.getBoundingClientRect().width;
    if (columns.length === 0 || rows.length === 0 || available === 0) continue;
    table.style.removeProperty(FIGURE_SIZE);

    const isCustom = table.classList.contains("receipt-items-custom");
    const names = columns.map((_, index) => (isCustom ? headings[index]?.dataset.itemField : STANDARD[index]) ?? "");
    const measured = names.map((name, index) => {
      if (!MEASURED.includes(name)) return { whole: 0, unbroken: 0 };
      const figures = Math.max(...rows.map(({ cells }) => (cells[index] ? widthOf(cells[index]) : 0)));
      const heading = headings[index];
      return {
        whole: Math.max(figures, heading ? widthOf(heading) : 0) + ROOM_BESIDE,
        unbroken: Math.max(figures, heading ? widthOf(heading, " ") : 0),
      };
    });
    const required = measured.map(({ whole }) => whole);
    const sum = required.reduce((total, width) => total + width, 0);
    const share = (room: number) => {
      const widths = required.map((width) => Math.ceil(width * Math.min(1, room / sum)));
      columns.forEach((column, index) => {
        if (widths[index]) column.style.width = `${widths[index]}px`;
        else if (names[index] === "product") column.style.width = "auto";
      });
      return widths;
    };
    const room = LARGEST_SHARE * available;
    let widths = share(room);
    if (sum > room) widths = share(room + emptyRoom(rows.map(({ cells }) => cells[names.indexOf("product")])));

    const sizes = measured.map(({ unbroken }, index) =>
      unbroken > 0 ? ((widths[index] ?? 0) - LEAST_GAP) / unbroken : 1,
    );
    const size = Math.max(SMALLEST_FIGURES, Math.min(1, ...sizes));
    if (size < 1) table.style.setProperty(FIGURE_SIZE, size.toFixed(3));
  }
}
