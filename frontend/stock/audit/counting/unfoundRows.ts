import { type AuditScope, countAt, placesOf, systemAt } from "../../../../shared/events/stockAuditEntries";
import type { CountedRow } from "./countProgress";

/**
 * What may be gone: sizes, batches and phones of products that were counted, of which the books have more in a place that is
 * counted than anybody has found there. A 0 in one of two places changes no stock yet.
 */
export function unfoundRows(scope: AuditScope, rows: readonly CountedRow[]): readonly CountedRow[] {
  const begun = rows.filter(({ difference, isPartly }) => difference !== null || isPartly);
  const counted = new Set(begun.map(({ item }) => item.headerId));
  const isMissed = ({ item, entry }: CountedRow) =>
    scope ? placesOf(scope).some((place) => systemAt(item, place) > (countAt(entry, place) ?? 0)) : item.stock > 0;
  return rows.filter((row) => row.difference === null && counted.has(row.item.headerId) && isMissed(row));
}
