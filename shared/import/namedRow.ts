import { type GridRow, HEADER_SEARCH_ROWS } from "./importSheet";
import { isColumnName } from "./modules";
import { isNumberText } from "./numberText";

/**
 * The row with names that the import knows, if any has: the first one, unless it has none and a later one has some. Shops put
 * their own above, and that can sound like one, as "Retail Mart".
 */
export function namedRow(grid: readonly GridRow[]): number | undefined {
  const known = ({ cells }: GridRow) => cells.filter(isColumnName).length;
  const [first] = grid;
  if (!first || (known(first) > 0 && first.cells.filter(Boolean).length > 1)) return 0;
  const found = grid
    .slice(0, HEADER_SEARCH_ROWS)
    .findIndex((row) => known(row) >= 2 && !row.cells.some((cell) => isNumberText(cell)));
  return found < 0 ? undefined : found;
}
