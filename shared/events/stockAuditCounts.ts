import type { AuditEntry, StockAuditSession, UnsavedCount } from "../records/stock";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import type { RecordChange } from "./writes";

/** Counts by variant id. */
export type Counts = StockAuditSession["entries"];

/** The counts of an audit that nobody has saved yet. */
export const unsavedCountsOf = (rows: readonly UnsavedCount[] = [], auditId: string): readonly UnsavedCount[] =>
  rows.filter((row) => row.auditId === auditId);

/** For the write that settles them: they are saved, or nobody wants them. */
export function withoutUnsaved(
  rows: readonly UnsavedCount[] | undefined,
  auditId: string,
): { pos_unsaved_counts?: RecordChange<UnsavedCount> } {
  const remove = unsavedCountsOf(rows, auditId).map(({ id }) => id);
  return remove.length > 0 ? { pos_unsaved_counts: { remove } } : {};
}

interface NewCounts {
  auditId: string;
  entries: readonly AuditEntry[];
}

/** Stores counts beside their audit, where they wait for somebody to save them. */
export const rememberCounts = shopEvent({
  asks: (_counts: NewCounts) => ({ rows: "pos_unsaved_counts" }),

  plan({ auditId, entries }, { rows = [] }) {
    const counts = entries.map((entry) => ({ id: `${auditId}:${entry.productId}`, auditId, entry }));
    const upsert = counts.filter(
      (count) => stableEditJson(rows.find(({ id }) => id === count.id)) !== stableEditJson(count),
    );
    return upsert.length > 0
      ? { changes: { pos_unsaved_counts: { upsert } }, answer: undefined }
      : { answer: undefined };
  },
});

export const forgetCounts = shopEvent({
  asks: (_auditId: string) => ({ rows: "pos_unsaved_counts" }),
  plan: (auditId, { rows }) => ({ changes: withoutUnsaved(rows, auditId), answer: undefined }),
});
