import { escapeHtml } from "../../../shared/escapeHtml";

/** What stands in a cell, in black or in a colour of its own. */
export type SheetCell = string | number | null | undefined | { text: string | number; color: string };

/** A browser needs several times as long for one table of 20,000 rows. */
const ROWS_IN_TABLE = 200;

/** For pages with `sheetTables`: sheets of A4, across, on which the heads stand again. */
export const SHEET_STYLE = `
  @page { size: A4 landscape; margin: 12mm }
  table { width: 100%; table-layout: fixed; border-collapse: collapse }
  table + table { margin-top: -1px }
  th, td { padding: .45em; border: 1px solid #b6c2d1; text-align: start; vertical-align: top; overflow-wrap: anywhere }
  .whole { white-space: nowrap; overflow-wrap: normal }
  th { background: #e2e8f0 }
  thead { display: table-header-group }
  tr { break-inside: avoid }
`;

/** The width of an A4 sheet within its margins, in pixels. */
const SHEET_WIDTH = (273 / 25.4) * 96;
/** Both sides of a cell, with its line; in letters' heights, as all widths here. */
const PADDING = 1;
/** Names and descriptions get no less room than this where figures need the rest. */
const LEAST_TEXT = 4;
const LONGEST_WORD = 10;
/** How much wider the headings are than the same letters below them. */
const BOLD = 1.1;
const ROOM_FOR_TEXT = 26;

/**
 * Rows as tables that lie below each other as one, each with the headings. Figures and dates stay whole, and names give
 * way; where the figures alone are too wide for a sheet, all of it is printed smaller. `fontSize` in pixels.
 */
export function sheetTables(
  headings: readonly string[],
  rows: readonly (readonly SheetCell[])[],
  fontSize: number,
): string {
  const { widths, size } = columnWidths(headings, rows, fontSize);
  const columns = widths.map((width) => `<col style="width:${width.toFixed(2)}%">`).join("");
  const head = headings.map((heading) => `<th dir="auto">${escapeHtml(heading)}</th>`).join("");
  const start = `<table style="font-size:${size.toFixed(2)}px"><colgroup>${columns}</colgroup><thead><tr>${head}</tr></thead><tbody>`;
  const tables: string[] = [];
  for (let first = 0; first === 0 || first < rows.length; first += ROWS_IN_TABLE) {
    const lines = rows.slice(first, first + ROWS_IN_TABLE).map((row) => `<tr>${row.map(cellHtml).join("")}</tr>`);
    tables.push(`${start}${lines.join("\n")}</tbody></table>`);
  }
  return tables.join("\n");
}

function cellHtml(cell: SheetCell): string {
  const text = textOf(cell);
  const color = typeof cell === "object" && cell ? ` style="color:${cell.color}"` : "";
  return `<td${isWhole(text) ? ' class="whole"' : ' dir="auto"'}${color}>${escapeHtml(text)}</td>`;
}

const textOf = (cell: SheetCell): string => String((typeof cell === "object" ? cell?.text : cell) ?? "");

const FIGURE = /^[+-]?(?:Rs\.? ?)?[+-]?\d[\d.,:/ -]*%?$/;
const DATE = /^\d{1,4}[ /.-](?:\d{1,2}|\p{L}{3,9})[ /.-]\d{2,4}(?:,? \d{1,2}:\d{2}(?::\d{2})?(?: ?[ap]m)?)?$/iu;
/** Longer ones are no figures that anybody reads. */
const LONGEST_FIGURE = 24;

/** Whether a text loses its sense when it is broken in two. */
const isWhole = (text: string): boolean => text.length <= LONGEST_FIGURE && (FIGURE.test(text) || DATE.test(text));

/** How the sheet is shared out among the columns, in percent, and the size of the letters that this needs. */
function columnWidths(
  headings: readonly string[],
  rows: readonly (readonly SheetCell[])[],
  fontSize: number,
): { widths: readonly number[]; size: number } {
  const columns = headings.map((heading, place) => {
    let [whole, word, text] = [BOLD * longestWord(heading), 0, 0];
    for (const row of rows) {
      const cell = textOf(row[place]);
      if (isWhole(cell)) whole = Math.max(whole, widthOf(cell));
      else if (cell) {
        text = Math.max(text, Math.min(widthOf(cell), ROOM_FOR_TEXT));
        word = Math.max(word, Math.min(longestWord(cell), LONGEST_WORD));
      }
    }
    const least = Math.max(whole, Math.min(word, LEAST_TEXT));
    const good = Math.max(least, word);
    return [least, good, Math.max(good, text)].map((width) => width + PADDING) as [number, number, number];
  });
  const sum = (step: 0 | 1 | 2) => columns.reduce((total, column) => total + column[step], 0);
  const room = SHEET_WIDTH / fontSize;
  const share = (step: 0 | 1) => Math.max(0, (room - sum(step)) / (sum(step === 0 ? 1 : 2) - sum(step) || 1));
  const wanted = columns.map(([least, good, full]) =>
    sum(1) > room ? least + (good - least) * share(0) : good + (full - good) * Math.min(1, share(1)),
  );
  const total = wanted.reduce((all, width) => all + width, 0);
  return { widths: wanted.map((width) => (100 * width) / total), size: fontSize * Math.min(1, room / sum(0)) };
}

const longestWord = (text: string): number => Math.max(0, ...text.split(/\s+/).map(widthOf));

/** About as wide as the letters of a plain font are, rather more than less. */
function widthOf(text: string): number {
  let width = 0;
  for (let place = 0; place < text.length; place += 1) {
    const code = text.charCodeAt(place);
    if (code >= 48 && code <= 57) width += 0.56;
    else if (code < 48) width += 0.36;
    else if (code >= 65 && code <= 90) width += 0.74;
    else width += code === 109 || code === 119 ? 0.84 : 0.56;
  }
  return width;
}
