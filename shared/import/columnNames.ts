import type { GridRow } from "./importSheet";
import { plainName } from "./matchColumns";
import { isColumnName } from "./modules";
import { isNumberText } from "./numberText";

type Cells = readonly (string | undefined)[];

/** "0300-1234567" and "01/12/26" stand in rows of a list, unlike "Rate 2026". */
export const HAS_NUMBERS = /\d{4}.*\d|\d.*\d{4}|\d[-/. ](?:\d{1,2}|[a-z]{3})[-/. ]\d\d/i;

/**
 * The names that a row gives to the columns, and how many rows they take: "PRICE" can stand over "T.P" and "MRP", and one more
 * below them.
 */
export function columnNames(grid: readonly GridRow[], headerRow: number): { names: Cells; height: number } {
  let names: Cells = grid[headerRow]?.cells ?? [];
  let height = 1;
  for (;;) {
    const cells = grid[headerRow + height]?.cells ?? [];
    if (!areNamesBelow(cells, names)) return { names, height };
    names = Array.from({ length: Math.max(names.length, cells.length) }, (_, column) =>
      cells[column] ? nameBelow(cells, names, column) : names[column],
    );
    height++;
  }
}

/**
 * Whether a row goes on with the names above it, and is none of the list: nothing but texts, two of them known names, and one
 * of these where a name further left stands over several columns.
 */
export function areNamesBelow(cells: Cells, names: Cells): boolean {
  if (cells.some((cell = "") => isNumberText(cell) || HAS_NUMBERS.test(cell))) return false;
  // "Rs." is no name, but the unit of what stands above it.
  const isKnown = (column: number) => plainName(cells[column] ?? "") && isColumnName(nameBelow(cells, names, column));
  const known = [...cells.keys()].filter(isKnown);
  // "pcs" can stand behind each figure, also where an article has none.
  return new Set(known.map((column) => cells[column])).size >= 2 && known.some((column) => !names[column]);
}

/**
 * "T.P" under "PRICE" says all by itself, "Rate" under "Purchase" doesn't, and "Sale" under "PRICE" says nothing alone. "Per Ctn"
 * is what a carton holds, but under "Rate" what it costs.
 */
function nameBelow(cells: Cells, names: Cells, column: number): string {
  const name = cells[column] ?? "";
  const above = names.slice(0, column + 1).findLast(Boolean) ?? "";
  const whole = `${above} ${name}`;
  if (above && /^per\b/i.test(name)) return whole;
  const saysAll = plainName(name) && isColumnName(above) && cells.indexOf(name) === cells.lastIndexOf(name);
  const known = (saysAll ? [name, whole] : [whole, name]).find(isColumnName);
  return known ?? (names[column] ? whole : name);
}
