import { type AuditScope, placesOf, systemAt } from "../../../../shared/events/stockAuditEntries";
import type { CountedRow } from "./countProgress";

/**
 * What may be gone: sizes, batches and phones of products that were counted, which the books have in the place that is
 * counted, and nobody has found there.
 */
export function unfoundRows(scope: AuditScope, rows: readonly CountedRow[]): readonly CountedRow[] {
  const isFound = ({ difference, isPartly }: CountedRow) => difference !== null || isPartly;
  const counted = new Set(rows.filter(isFound).map(({ item }) => item.headerId));
  const recorded = ({ item }: CountedRow) =>
    scope ? placesOf(scope).some((place) => systemAt(item, place) > 0) : item.stock > 0;
  return rows.filter((row) => !isFound(row) && counted.has(row.item.headerId) && recorded(row));
}
