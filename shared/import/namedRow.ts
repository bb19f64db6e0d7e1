import { areNamesBelow, HAS_NUMBERS } from "./columnNames";
import { type GridRow, HEADER_SEARCH_ROWS } from "./importSheet";
import { isColumnName } from "./modules";
import { isNumberText } from "./numberText";

/**
 * The row with names that the import knows, if any has: the first one with two, else the first row. Shops put their own above,
 * and that can sound like some, as "Price list" and "Date: 01-12-2026": a row with a day or a phone number names columns where
 * no other does.
 */
export function namedRow(grid: readonly GridRow[]): number | undefined {
  const known = ({ cells }: GridRow) => cells.filter(isColumnName).length;
  const [first] = grid;
  if (!first) return 0;
  const named = grid
    .slice(0, HEADER_SEARCH_ROWS)
    .filter((row) => known(row) >= 2 && (row === first || !row.cells.some((cell) => isNumberText(cell))));
  const surest = named.find(({ cells }) => !cells.some((cell) => HAS_NUMBERS.test(cell))) ?? named[0];
  if (surest) {
    const found = grid.indexOf(surest);
    return found - (isBegunAbove(grid, found) ? 1 : 0);
  }
  return known(first) > 0 && first.cells.filter(Boolean).length > 1 ? 0 : undefined;
}

/**
 * Whether the row above names the first columns: "Design" beside "PRICE" over "T.P" and "MRP". A shop's own name stands over all,
 * and its phone number names nothing.
 */
function isBegunAbove(grid: readonly GridRow[], row: number): boolean {
  const [cells = [], above = []] = [grid[row]?.cells, grid[row - 1]?.cells];
  const areNames = above.filter(Boolean).length > 1 && !above.some((cell) => /\d{4}/.test(cell));
  return areNames && !cells[above.findIndex(Boolean)] && areNamesBelow(cells, above);
}
