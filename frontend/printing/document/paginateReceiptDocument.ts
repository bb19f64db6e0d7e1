/**
 * Spreads the items of a sheet invoice over pages of its paper. Each page repeats the head, and the last one carries
 * the closing part. The long receipt stays hidden in the page as the source, so that this can run again after every
 * change. Its text travels within the receipt's page and runs there: it uses nothing but the page.
 */
export function paginateReceiptDocument(document: Document): void {
  interface Page {
    element: HTMLElement;
    items: HTMLElement;
    footer: HTMLElement;
    number: HTMLElement;
    /** The group whose table the next row goes into, and that table's body. */
    group: number;
    rows: HTMLTableSectionElement | null;
  }

  const SMALLEST_CLOSING = 0.7;
  const source = document.querySelector<HTMLElement>("[data-receipt-sheet-source]");
  if (!source) return;
  document.querySelector("[data-receipt-sheet-pages]")?.remove();
  source.hidden = false;
  const tables = Array.from(source.querySelectorAll<HTMLTableElement>("table.receipt-items"));
  const [billTable] = tables;
  if (!billTable) return;

  const section = billTable.closest<HTMLElement>('section[class*="invoice-"]');
  const returned = source.querySelector("[data-receipt-returned-items]");

  /** A part of the long receipt without the frame, which is the page's, and without a grid that has lost its table. */
  const copyOf = (setRange: (range: Range) => void) => {
    const range = document.createRange();
    range.selectNodeContents(source);
    setRange(range);
    const copy = document.createElement("div");
    copy.append(range.cloneContents());
    for (const framed of copy.querySelectorAll('section[class*="invoice-"]')) framed.replaceWith(...framed.childNodes);
    for (const grid of copy.querySelectorAll(".invoice-grid")) if (!grid.querySelector("table")) grid.remove();
    return copy;
  };
  const head = copyOf((range) => range.setEndBefore(billTable));
  const closing = copyOf((range) => {
    range.setStartAfter(billTable);
    if (returned) range.setEndBefore(returned);
  });

  const pages: Page[] = [];
  const container = document.createElement("div");
  container.dataset.receiptSheetPages = "";
  source.after(container);

  const part = (name: string, content?: HTMLElement) => {
    const element = document.createElement("div");
    element.className = `receipt-page-${name}`;
    if (content) element.append(...(content.cloneNode(true) as HTMLElement).childNodes);
    return element;
  };
  const startPage = (): Page => {
    const element = document.createElement("div");
    element.className = `receipt-sheet-page ${section?.className ?? ""}`.trim();
    if (section?.dir) element.dir = section.dir;
    const page: Page = {
      element,
      items: part("items"),
      footer: part("footer", closing),
      number: part("number"),
      group: -1,
      rows: null,
    };
    element.append(part("head", head), page.items, page.footer, page.number);
    container.append(element);
    pages.push(page);
    return page;
  };

  const startTable = (page: Page, group: number) => {
    const table = tables[group] as HTMLTableElement;
    const copy = table.cloneNode(true) as HTMLTableElement;
    for (const rows of Array.from(copy.tBodies).slice(1)) rows.remove();
    const rows = copy.tBodies[0] ?? copy.createTBody();
    rows.replaceChildren();
    const grid = table.closest(".invoice-grid");
    const box = document.createElement("div");
    if (grid) box.className = grid.className;
    if (group > 0) {
      const title = document.createElement("div");
      title.className = "receipt-page-group b";
      title.textContent = "Returned items";
      page.items.append(title);
    }
    box.append(copy);
    page.items.append(box);
    page.group = group;
    page.rows = rows;
  };
  const addRow = (page: Page, row: HTMLTableRowElement, group: number) => {
    if (page.group !== group) startTable(page, group);
    page.rows?.append(row);
  };
  /** Takes a page's last row away, and with it a table and its title that would stand there without rows. */
  const takeLastRow = (page: Page) => {
    const row = page.rows?.lastElementChild as HTMLTableRowElement;
    row.remove();
    if (page.rows?.childElementCount === 0) {
      page.items.lastElementChild?.remove();
      if (page.items.lastElementChild?.matches(".receipt-page-group")) page.items.lastElementChild.remove();
      page.group = -1;
    }
    return row;
  };
  const rowCount = (page: Page) => page.items.querySelectorAll("tbody > tr").length;
  const overflows = ({ items }: Page) => items.scrollHeight > items.clientHeight + 1;
  const growIfNeeded = (page: Page) => {
    if (overflows(page)) page.element.classList.add("receipt-page-oversize");
  };
  /** A closing part that is a little too long is printed smaller: a page that grows ends on a sheet of its own. */
  const fitClosing = (page: Page) => {
    const { items, footer } = page;
    const height = footer.getBoundingClientRect().height;
    const size = (height - (items.scrollHeight - items.clientHeight) - 1) / height;
    if (overflows(page) && size >= SMALLEST_CLOSING) footer.style.setProperty("zoom", size.toFixed(3));
    growIfNeeded(page);
  };

  let page = startPage();
  tables.forEach((table, group) => {
    for (const row of Array.from(table.tBodies).flatMap((rows) => Array.from(rows.rows))) {
      const copy = row.cloneNode(true) as HTMLTableRowElement;
      copy.dataset.receiptItemGroup = String(group);
      addRow(page, copy, group);
      if (overflows(page)) page.footer.replaceChildren();
      if (overflows(page) && rowCount(page) > 1) {
        takeLastRow(page);
        page = startPage();
        addRow(page, copy, group);
        if (overflows(page)) page.footer.replaceChildren();
      }
      growIfNeeded(page);
    }
  });

  const isClosed = page.footer.childElementCount > 0 || closing.childElementCount === 0;
  if (!isClosed && rowCount(page) > 1) {
    const { group } = page;
    const row = takeLastRow(page);
    page = startPage();
    addRow(page, row, group);
    fitClosing(page);
  } else if (!isClosed) {
    // A page of its own would leave this one with a head and nothing below it.
    page.footer.replaceChildren(...part("footer", closing).childNodes);
    fitClosing(page);
  }

  pages.forEach(({ element, number }, index) => {
    element.dataset.receiptPage = String(index + 1);
    number.textContent = `${index + 1} / ${pages.length}`;
  });
  source.hidden = true;
  document.body.dataset.receiptPageCount = String(pages.length);
}
