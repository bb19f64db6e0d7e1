import { isGodownOn, withoutGodown } from "../catalogue/godown";
import type { Variant } from "../records/product";
import type { AuditEntry, StockAuditSession } from "../records/stock";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { type Answers, shopEvent } from "./event";
import { afterSales, soldSince } from "./preparedChange";
import {
  type Counts,
  isClosed,
  markSaved,
  type NewCounts,
  storedCounts,
  withCounts,
  withoutCounts,
} from "./stockAuditCounts";
import { changedPlaces, isCounted, newEntry, type Stocked, totals } from "./stockAuditEntries";
import { type ShopStockChange, stockCommand } from "./stockChangeCommand";
import { type StockChange, stockChangeRows } from "./stockChangeRows";
import type { ListChanges, StagedChange } from "./writes";

/** "SA-2026-0004": the year, and one more than there are audits. It can repeat after one was deleted. */
const auditReference = (audits: readonly unknown[], now: Date): string =>
  `SA-${now.getFullYear()}-${String(audits.length + 1).padStart(4, "0")}`;

const logRow = (action: string, user: string, now: Date): StockAuditSession["log"][number] => ({
  id: crypto.randomUUID(),
  action,
  user,
  ts: now.toISOString(),
});

/** Every item has an entry, also one that came after the audit was made. */
function entriesFor(variants: readonly Stocked[], ...known: readonly Counts[]): Counts {
  const entries = Object.fromEntries(variants.map((variant) => [variant.id, newEntry(variant)]));
  return Object.assign(entries, ...known);
}

/** What is chosen for a new audit, which has its id with the form that it is entered on. */
export type NewAudit = Pick<
  StockAuditSession,
  "id" | "name" | "notes" | "auditType" | "countMethod" | "scope" | "store"
>;

/** Begins an audit of the goods as they are. Answers its reference. */
export const createAudit = shopEvent({
  asks: (_request: NewAudit & { user: string }) => ({
    audits: "pos_stock_audits",
    variants: "pos_variants",
  }),

  plan({ user, ...chosen }, { audits = [], variants = [] }, now) {
    const known = audits.find(({ id }) => id === chosen.id);
    const begun: Omit<StockAuditSession, keyof NewAudit> = known ?? {
      ref: auditReference(audits, now),
      status: "draft",
      createdBy: user,
      createdAt: now.toISOString(),
      entries: entriesFor(variants),
      log: [logRow("Audit Created", user, now)],
    };
    const audit = { ...begun, ...chosen };
    if (known && stableEditJson(known) === stableEditJson(audit)) return { answer: audit.ref };
    return { changes: { pos_stock_audits: { upsert: [audit], front: true } }, answer: audit.ref };
  },
});

const asked = (auditId: string) => ({ stored: ["pos_stock_audits", auditId], rows: "pos_unsaved_counts" }) as const;

/** The audit as it is stored now, as long as it can be counted: a completed one is never opened again. */
export function openAudit(stored: StockAuditSession | undefined): StockAuditSession {
  if (!stored) throw new Refusal("This audit was deleted.");
  if (isClosed(stored)) throw new Refusal(`This audit is already ${stored.status}.`);
  return stored;
}

/**
 * Saves what was counted since the last time. The audit itself is a record of all goods: to write it for each count would
 * hold up the shop.
 */
export const saveCounts = shopEvent({
  asks: ({ auditId }: NewCounts) => asked(auditId),

  plan(counts, { stored, rows }) {
    openAudit(stored);
    return { changes: markSaved(counts, rows), answer: undefined };
  },
});

export const deleteAudit = shopEvent({
  asks: (auditId: string) => asked(auditId),

  plan(auditId, { stored, rows }) {
    const { saved } = storedCounts(rows, auditId);
    if (stored && Object.keys(saved).length > 0) throw new Refusal("This audit has saved counts. Open it to go on.");
    return {
      changes: {
        ...(stored && { pos_stock_audits: { remove: [auditId] } }),
        ...withoutCounts(rows, auditId),
      },
      answer: undefined,
    };
  },
});

export const COUNTS_OUTDATED = "Stock changed after some items were counted. Check them again first.";

/**
 * The audit with all counts added up against the stock as it is now. Refused when something was sold, bought or carried
 * after it was counted: it would be lost, or count twice. What was counted of goods that are deleted by now is left out:
 * their stock was written off, and nobody would see any more of it.
 */
function settledAudit(stored: StockAuditSession, variants: readonly Variant[], hasGodown: boolean): StockAuditSession {
  const { scope } = stored;
  const deleted = variants.filter(({ deletedAt }) => deletedAt);
  const entries = entriesFor(variants, stored.entries, entriesFor(deleted));
  if (!scope) return { ...stored, entries };
  if (!hasGodown && scope !== "shop") {
    throw new Refusal("Godown stock is turned off, so this audit cannot be completed.");
  }
  for (const variant of variants) {
    const entry = entries[variant.id];
    if (!entry || !isCounted(entry)) continue;
    if (changedPlaces(scope, entry, variant).length > 0) throw new Refusal(COUNTS_OUTDATED);
    entries[variant.id] = totals(scope, entry, variant);
  }
  return { ...stored, entries };
}

type CountedEntry = AuditEntry & { physicalCount: number };

const countedEntries = ({ entries }: StockAuditSession): readonly CountedEntry[] =>
  Object.values(entries).filter((entry): entry is CountedEntry => isCounted(entry));

/** The part in the godown, where there is one to say. */
const godownPart = ({ godownCount }: AuditEntry, hasGodown: boolean) =>
  hasGodown ? (godownCount ?? undefined) : undefined;

const reasonOf = ({ ref, name }: StockAuditSession) => ({ reason: `Stock audit ${ref}`, note: name });

function stockChanges(audit: StockAuditSession, hasGodown: boolean, user: string): StockChange[] {
  return countedEntries(audit).map((entry) => ({
    productId: entry.productId,
    setTo: entry.physicalCount,
    setGodownTo: godownPart(entry, hasGodown),
    ...(audit.scope && { expect: { stock: entry.systemStock, godown: entry.systemGodown ?? 0 } }),
    type: "audit",
    ...reasonOf(audit),
    user,
    externalId: audit.id,
  }));
}

function shopStockChanges(
  audit: StockAuditSession,
  variants: readonly Stocked[],
  hasGodown: boolean,
): ShopStockChange[] {
  // Without a godown the server books the difference that was found, also to what stands below zero.
  const below = new Map(audit.scope && !hasGodown ? variants.map(({ id, stock }) => [id, Math.min(0, stock)]) : []);
  return countedEntries(audit).map((entry) => ({
    productId: entry.productId,
    expectedStock: entry.systemStock + (below.get(entry.productId) ?? 0),
    quantity: entry.physicalCount,
    godownCount: godownPart(entry, hasGodown),
    ...(audit.scope && { expectedGodown: entry.systemGodown ?? 0 }),
    ...reasonOf(audit),
  }));
}

/** The end of an audit that was worked out beforehand. It counts as long as nothing but sales has changed the goods. */
export interface PreparedEnd {
  variants: readonly Variant[];
  changes: ListChanges;
  /** The goods and movements among them, where they are many. */
  staged?: StagedChange;
}

const asksOfEnd = ({ auditId }: { auditId: string }) =>
  ({ ...asked(auditId), variants: "pos_variants", godown: "godown_settings" }) as const;

interface CompleteAudit {
  auditId: string;
  user: string;
  prepared?: PreparedEnd;
}

type EndAnswers = Answers<ReturnType<typeof asksOfEnd>>;

/** An audit with all that was counted of it, and the goods as the shop keeps them now. */
function countedShop({ stored, variants = [], rows, godown }: EndAnswers) {
  const hasGodown = isGodownOn(godown);
  const goods = hasGodown ? variants : variants.map(withoutGodown);
  const audit = settledAudit(withCounts(openAudit(stored), rows), goods, hasGodown);
  return { audit, variants, goods, hasGodown };
}

/** What the end of an audit writes: the completed record, and the goods of which something else was found. */
export function auditEnd({ auditId, user }: CompleteAudit, answers: EndAnswers, now: Date): PreparedEnd {
  const { audit, variants, goods, hasGodown } = countedShop(answers);
  const completed: StockAuditSession = {
    ...audit,
    status: "completed",
    completedAt: now.toISOString(),
    completedBy: audit.createdBy,
    log: [...audit.log, logRow("Audit Completed", audit.createdBy, now)],
  };
  const { changes } = stockChangeRows(goods, stockChanges(audit, hasGodown, user), { id: auditId, now });
  // Else an article that was found and sold at once would look as if nothing had happened to it.
  const counted = changes.pos_variants?.upsert?.map((variant) => ({ ...variant, updatedAt: now.toISOString() }));
  return {
    variants,
    changes: { ...changes, pos_variants: { upsert: counted }, pos_stock_audits: { upsert: [completed] } },
  };
}

/**
 * Makes the counts of an audit the stock of the shop: all of them, or none. Their rows are removed later, with
 * `removeTakenCounts`: of 20,000 goods that takes longer than all the rest.
 */
export const completeAudit = shopEvent({
  asks: (request: CompleteAudit) => asksOfEnd(request),

  plan({ prepared, ...request }, answers, now) {
    const { stored, variants = [] } = answers;
    if (stored?.status === "completed") return { answer: undefined };
    const sold = prepared && stored && soldSince(prepared.variants, variants);
    if (!sold) return { changes: auditEnd(request, answers, now).changes, answer: undefined };
    const { changes, staged } = afterSales(prepared.changes, sold, prepared.staged);
    return {
      changes: { ...changes, pos_stock_audits: prepared.changes.pos_stock_audits },
      ...(staged && { staged }),
      answer: undefined,
    };
  },

  inShop: {
    command({ auditId }, answers) {
      const { audit, variants, goods, hasGodown } = countedShop(answers);
      const command = stockCommand(
        // One of its own for each try: after a fault of the server, it takes the same one no more.
        { requestId: crypto.randomUUID(), type: "audit", reference: audit.ref },
        shopStockChanges(audit, goods, hasGodown),
        variants,
      );
      return { to: "stock", request: { op: "submit", command, auditId } };
    },
    answer: () => undefined,
  },
});
