import { type ColumnMapping, columnFor, SKIP } from "../../import/matchColumns";
import type { SheetRow } from "./productFields";

/**
 * "Product Group" heads the ids that join the sizes of a product in one list, and "Men" and "Girls" in another. Those are
 * categories. "Product Group ID" leaves no doubt.
 */
export function withoutFalseGroups(mapping: ColumnMapping, rows: readonly SheetRow[]): ColumnMapping {
  const [column, name] = [columnFor(mapping, "productGroup"), columnFor(mapping, "name")];
  if (column === undefined || name === undefined || /id\W*$/i.test(column) || !joinsDifferentGoods(column, name, rows))
    return mapping;
  const meant = columnFor(mapping, "category") === undefined ? "category" : SKIP;
  return { ...mapping, [column]: meant };
}

/** Whether most values that stand on several rows have several names, and no digits as an id has them. */
function joinsDifferentGoods(column: string, name: string, rows: readonly SheetRow[]): boolean {
  const groups = new Map<string, { count: number; names: Set<string> }>();
  for (const row of rows) {
    const value = row[column]?.trim();
    if (!value) continue;
    const group = groups.get(value) ?? { count: 0, names: new Set() };
    groups.set(value, group);
    group.count += 1;
    group.names.add(row[name]?.trim().toLowerCase() ?? "");
  }
  const shared = [...groups].filter(([, { count }]) => count > 1);
  const different = shared.filter(([value, { names }]) => names.size > 1 && !/\d/.test(value));
  return different.length > shared.length / 2;
}
