import type { RecordChange } from "../../../../shared/events/writes";
import type { AuditEntry, StockAuditSession, UnsavedCount } from "../../../../shared/records/stock";
import { readList } from "../../../core/settings";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";

/** Counts by variant id. */
export type Counts = StockAuditSession["entries"];

const ofAudit = (rows: readonly UnsavedCount[], auditId: string) => rows.filter((row) => row.auditId === auditId);

/** What was counted when the shop went down, and is not saved to the audit yet. */
export function unsavedCounts(auditId: string): Counts {
  const rows = ofAudit(readList("pos_unsaved_counts"), auditId);
  return Object.fromEntries(rows.map(({ entry }) => [entry.productId, entry]));
}

/** Stores counts beside their audit, where they wait for somebody to save them. */
export async function rememberCounts(auditId: string, entries: readonly AuditEntry[]): Promise<void> {
  const upsert = entries.map((entry) => ({ id: `${auditId}:${entry.productId}`, auditId, entry }));
  await withSerializedDataWrite({}, () => ({ changes: { pos_unsaved_counts: { upsert } } }));
}

/** For the write that settles them: they are saved, or nobody wants them. */
export const withoutCounts = (
  rows: readonly UnsavedCount[] | undefined,
  auditId: string,
): { pos_unsaved_counts?: RecordChange<UnsavedCount> } => {
  const remove = ofAudit(rows ?? [], auditId).map(({ id }) => id);
  return remove.length > 0 ? { pos_unsaved_counts: { remove } } : {};
};

export async function forgetCounts(auditId: string): Promise<void> {
  await withSerializedDataWrite({ rows: "pos_unsaved_counts" }, ({ rows }) => {
    const changes = withoutCounts(rows, auditId);
    return changes.pos_unsaved_counts ? { changes } : null;
  });
}
