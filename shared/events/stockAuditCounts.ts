import type { AuditCount, AuditEntry, StockAuditSession } from "../records/stock";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";
import type { RecordChange } from "./writes";

/** Counts by variant id. */
export type Counts = StockAuditSession["entries"];

type CountChanges = { pos_unsaved_counts?: RecordChange<AuditCount> };

/** Completed and cancelled audits are only looked at. */
export const isClosed = ({ status }: StockAuditSession): boolean => status === "completed" || status === "cancelled";

const countsOf = (rows: readonly AuditCount[] = [], auditId: string): readonly AuditCount[] =>
  rows.filter((row) => row.auditId === auditId);

const byVariant = (entries: readonly AuditEntry[]): Counts =>
  Object.fromEntries(entries.map((entry) => [entry.productId, entry]));

const savedEntry = ({ entry, saved }: AuditCount): AuditEntry | undefined => (saved === true ? entry : saved);

/** What somebody has saved beside an audit. */
export const savedCounts = (rows: readonly AuditCount[] | undefined, auditId: string): readonly AuditEntry[] =>
  countsOf(rows, auditId).flatMap((count) => savedEntry(count) ?? []);

/** What is stored beside an audit: the counts that belong to it, and those that nobody has saved yet. */
export function storedCounts(rows: readonly AuditCount[] | undefined, auditId: string) {
  const counts = countsOf(rows, auditId);
  return {
    saved: byVariant(savedCounts(counts, auditId)),
    unsaved: byVariant(counts.filter(({ saved }) => saved !== true).map(({ entry }) => entry)),
  };
}

/** The audits of which somebody has saved counts. */
export const countedAudits = (rows: readonly AuditCount[] = []): ReadonlySet<string> =>
  new Set(rows.filter(({ saved }) => saved).map(({ auditId }) => auditId));

/** An audit with all that was counted of it, as whoever completes it sees it. */
export function withCounts(audit: StockAuditSession, rows: readonly AuditCount[] | undefined): StockAuditSession {
  const counts = isClosed(audit) ? [] : countsOf(rows, audit.id);
  return { ...audit, entries: { ...audit.entries, ...byVariant(counts.map(({ entry }) => entry)) } };
}

/** For the write that deletes an audit. */
export function withoutCounts(rows: readonly AuditCount[] | undefined, auditId: string): CountChanges {
  const remove = countsOf(rows, auditId).map(({ id }) => id);
  return remove.length > 0 ? { pos_unsaved_counts: { remove } } : {};
}

export interface NewCounts {
  auditId: string;
  entries: readonly AuditEntry[];
}

/** Writes what has become of these counts. `saved` is told what was saved of the same goods before. */
function countChanges(
  { auditId, entries }: NewCounts,
  rows: readonly AuditCount[] = [],
  savedOf: (entry: AuditEntry, before: AuditEntry | undefined) => AuditCount["saved"],
): CountChanges {
  const wanted = new Map(entries.map((entry) => [`${auditId}:${entry.productId}`, entry]));
  const known = new Map(rows.filter(({ id }) => wanted.has(id)).map((row) => [row.id, row]));
  const upsert = [...wanted].flatMap(([id, entry]): AuditCount[] => {
    const row = known.get(id);
    const saved = savedOf(entry, row && savedEntry(row));
    const count = { id, auditId, entry, ...(saved && { saved }) };
    return stableEditJson(row) === stableEditJson(count) ? [] : [count];
  });
  return upsert.length > 0 ? { pos_unsaved_counts: { upsert } } : {};
}

/** Stores counts beside their audit, where they wait for somebody to save them. */
export const rememberCounts = shopEvent({
  asks: (_counts: NewCounts) => ({ rows: "pos_unsaved_counts" }),
  plan: (counts, { rows }) => ({
    changes: countChanges(counts, rows, (entry, before) =>
      before && stableEditJson(before) === stableEditJson(entry) ? true : before,
    ),
    answer: undefined,
  }),
});

/** Puts the saved counts of an audit in the place of those that nobody has saved. */
export const forgetCounts = shopEvent({
  asks: (auditId: string) => ({ rows: "pos_unsaved_counts", audit: ["pos_stock_audits", auditId] }),

  plan(auditId, { rows, audit }) {
    const unsaved = countsOf(rows, auditId).filter(({ saved }) => saved !== true);
    if (unsaved.length === 0 || (audit && isClosed(audit))) return { answer: undefined };
    const remove = unsaved.filter(({ saved }) => !saved).map(({ id }) => id);
    const upsert = unsaved.flatMap((row): AuditCount[] => {
      const entry = savedEntry(row);
      return entry ? [{ ...row, entry, saved: true }] : [];
    });
    return { changes: { pos_unsaved_counts: { upsert, remove } }, answer: undefined };
  },
});

/** Saves what was counted: from now on it belongs to the audit. */
export const markSaved = (counts: NewCounts, rows: readonly AuditCount[] | undefined): CountChanges =>
  countChanges(counts, rows, () => true);

/** So many rows are removed while a cashier waits. */
const PIECE = 500;

/** Removes counts that their audits have taken over, a piece of them at a time. Answers whether there are more. */
export const removeTakenCounts = shopEvent({
  asks: (_nothing: undefined) => ({ audits: "pos_stock_audits", rows: "pos_unsaved_counts" }),

  plan(_nothing, { audits = [], rows = [] }) {
    const taken = takenCounts(audits, rows);
    if (taken.length === 0) return { answer: false };
    const remove = taken.slice(0, PIECE).map(({ id }) => id);
    return { changes: { pos_unsaved_counts: { remove } }, answer: taken.length > PIECE };
  },
});

export function takenCounts(audits: readonly StockAuditSession[], rows: readonly AuditCount[]): readonly AuditCount[] {
  const closed = new Set(audits.filter(isClosed).map(({ id }) => id));
  return rows.filter(({ auditId }) => closed.has(auditId));
}
