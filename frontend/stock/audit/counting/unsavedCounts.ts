import { type Counts, unsavedCountsOf } from "../../../../shared/events/stockAuditCounts";
import { readList } from "../../../core/settings";

/** What was counted when the shop went down, and is not saved to the audit yet. */
export function unsavedCounts(auditId: string): Counts {
  const rows = unsavedCountsOf(readList("pos_unsaved_counts"), auditId);
  return Object.fromEntries(rows.map(({ entry }) => [entry.productId, entry]));
}
