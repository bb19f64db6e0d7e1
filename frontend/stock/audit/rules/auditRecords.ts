import type { StockAuditSession } from "../../../../shared/records/stock";
import { Refusal } from "../../../../shared/refusal";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";
import { newEntry, type Stocked } from "./auditEntries";
import { type Counts, withoutCounts } from "./unsavedCounts";

/** What is chosen for a new audit. */
export type NewAudit = Pick<StockAuditSession, "name" | "notes" | "auditType" | "countMethod" | "scope" | "store">;

/** Completed and cancelled audits are only looked at. */
export const isClosed = ({ status }: StockAuditSession): boolean => status === "completed" || status === "cancelled";

/** "SA-2026-0004": the year, and one more than there are audits. It can repeat after one was deleted. */
const genRef = (audits: readonly unknown[], now: Date): string =>
  `SA-${now.getFullYear()}-${String(audits.length + 1).padStart(4, "0")}`;

export const logRow = (action: string, user: string, now: Date): StockAuditSession["log"][number] => ({
  id: crypto.randomUUID(),
  action,
  user,
  ts: now.toISOString(),
});

/** Every item of the catalogue has an entry, also one that came after the audit was made. */
export function entriesFor(catalogue: readonly Stocked[], ...known: readonly Counts[]): Counts {
  const entries = Object.fromEntries(catalogue.map((item) => [item.id, newEntry(item)]));
  return Object.assign(entries, ...known);
}

/** Stores a new audit of the catalogue as it is, and answers it. */
export async function createAudit(
  chosen: NewAudit,
  catalogue: readonly Stocked[],
  user: string,
): Promise<StockAuditSession> {
  const { audit } = await withSerializedDataWrite({ audits: "pos_stock_audits" }, ({ audits = [] }) => {
    const now = new Date();
    const audit: StockAuditSession = {
      ...chosen,
      id: crypto.randomUUID(),
      ref: genRef(audits, now),
      status: "draft",
      createdBy: user,
      createdAt: now.toISOString(),
      entries: entriesFor(catalogue),
      log: [logRow("Audit Created", user, now)],
    };
    return { audit, changes: { pos_stock_audits: { upsert: [audit], front: true } } };
  });
  return audit;
}

/** The audit as it is stored now, as long as it can be counted: a completed one is never opened again. */
export function openAudit(stored: StockAuditSession | undefined): StockAuditSession {
  if (!stored) throw new Refusal("This audit was deleted.");
  if (isClosed(stored)) throw new Refusal(`This audit is already ${stored.status}.`);
  return stored;
}

/** Saves what was counted since the last time. */
export async function saveProgress(auditId: string, counts: Counts, catalogue: readonly Stocked[]): Promise<void> {
  const asked = { stored: ["pos_stock_audits", auditId], unsaved: "pos_unsaved_counts" } as const;
  await withSerializedDataWrite(asked, ({ stored, unsaved }) => {
    const audit = openAudit(stored);
    const saved: StockAuditSession = {
      ...audit,
      status: "in_progress",
      entries: entriesFor(catalogue, audit.entries, counts),
      log: [...audit.log, logRow("Audit Saved", audit.createdBy, new Date())],
    };
    return { changes: { pos_stock_audits: { upsert: [saved] }, ...withoutCounts(unsaved, auditId) } };
  });
}

export async function deleteAudit(auditId: string): Promise<void> {
  await withSerializedDataWrite({ unsaved: "pos_unsaved_counts" }, ({ unsaved }) => ({
    changes: { pos_stock_audits: { remove: [auditId] }, ...withoutCounts(unsaved, auditId) },
  }));
}
