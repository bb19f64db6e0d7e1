import type { SheetRow } from "../catalogue/import/productFields";
import { grouped } from "../money/grouped";
import { Refusal } from "../refusal";
import { columnNames } from "./columnNames";
import { isNumberText } from "./numberText";

/** A table of a file: its rows by the names of its columns. */
export interface ImportSheet {
  name: string;
  /** Each once, in the order of the columns. */
  headers: string[];
  rows: SheetRow[];
  /** The number that each row has in the file. */
  rowNumbers: number[];
  /** Of a list from a PC that has its comma before the decimals: 1,250 can be either there. */
  hasDecimalCommas?: boolean;
  /** Another of its rows can turn out to hold the names. A JSON file has none. */
  grid?: GridRow[];
  /** The row of the grid that holds the names, or the first of them. The rows are all that come after these. */
  headerRow?: number;
  /** Where the columns stand in the grid. */
  columns?: readonly number[];
}

/** A row that isn't blank. Empty cells can be holes. */
export interface GridRow {
  /** Beside it in a spreadsheet program. */
  number: number;
  cells: readonly string[];
  /** By their columns, the dates of which people see no year, or no day: "28-May", "Jun-35". */
  shown?: Readonly<Record<number, string>>;
  /** By their columns, the texts of cells that are merged with those above. */
  fromAbove?: Readonly<Record<number, string>>;
}

const MOST_COLUMNS = 500;
const MOST_CELLS = 5_000_000;

/** Refuses what no PC could show, such as a thousand names for each of a million rows. */
export function checkSize(rows: number, columns: number): void {
  if (columns > MOST_COLUMNS) {
    throw new Refusal(
      `This file has more than ${MOST_COLUMNS} columns. Delete those that are not needed and try again.`,
    );
  }
  if (rows * columns > MOST_CELLS) {
    throw new Refusal(`This file has ${grouped(rows)} rows, too many to import at once. Split it into smaller files.`);
  }
}

/** How many of the first rows may hold the names of the columns. */
export const HEADER_SEARCH_ROWS = 15;

const HEADER_WORD =
  /\b(?:barcode|sku|code|name|item|product|brand|category|price|rate|cost|stock|qty|quantity|unit|pack|packing|size|color|colour|expiry|supplier|customer|phone|email|address|balance|discount|mrp|retail|trade|carton|description)\b/i;

/** The row that looks most like names of columns: shops put their own name and a date above. */
export function detectHeaderRow(grid: readonly GridRow[]): number {
  const [first] = grid;
  if (!first || countTexts(first) >= 2) return 0;
  const scores = grid.slice(0, HEADER_SEARCH_ROWS).map((row) => {
    const texts = countTexts(row);
    const filled = row.cells.filter(Boolean);
    const words = filled.filter((cell) => HEADER_WORD.test(cell)).length;
    return texts >= 2 ? filled.length + 3 * words - 2 * (filled.length - texts) : Number.NEGATIVE_INFINITY;
  });
  return scores.indexOf(Math.max(...scores));
}

const countTexts = ({ cells }: GridRow): number => cells.filter((cell) => cell && !isNumberText(cell)).length;

/** The table below a row of names. Columns without a cell are left out. */
export function gridToSheet(name: string, grid: GridRow[], headerRow = detectHeaderRow(grid)): ImportSheet {
  const { names, height } = columnNames(grid, headerRow);
  const body = grid.slice(headerRow + height);
  const filled = new Set<number>();
  for (const cells of [names, ...body.map((row) => row.cells)]) {
    cells.forEach((cell, column) => {
      if (cell) filled.add(column);
    });
  }
  const columns = [...filled].sort((a, b) => a - b);
  checkSize(body.length, columns.length);

  const headers: string[] = [];
  for (const column of columns) {
    const wanted = names[column] || `Column ${column + 1}`;
    let free = wanted;
    for (let count = 2; headers.includes(free); count++) free = `${wanted} (${count})`;
    headers.push(free);
  }
  return {
    name,
    headers,
    rows: body.map(({ cells, fromAbove }) => {
      const textIn = (column = 0) => cells[column] ?? fromAbove?.[column] ?? "";
      return Object.fromEntries(headers.map((header, place) => [header, textIn(columns[place])]));
    }),
    rowNumbers: body.map(({ number }) => number),
    grid,
    headerRow,
    columns,
  };
}
