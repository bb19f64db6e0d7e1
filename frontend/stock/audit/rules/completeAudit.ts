import type { ShopStockCommand } from "../../../../shared/bridge/stockCommands";
import type { Variant } from "../../../../shared/records/product";
import type { AuditEntry, StockAuditSession } from "../../../../shared/records/stock";
import { Refusal } from "../../../../shared/refusal";
import { sharedRowsAsync } from "../../../core/store/storeClient";
import { withSerializedDataWrite } from "../../../core/store/withSerializedDataWrite";
import { type StockChange, stockChangeRows } from "../../rules/stockChanges";
import { type ShopStockChange, stockCommand } from "../../rules/stockCommand";
import { changedPlaces, isCounted, type Stocked, totals } from "./auditEntries";
import { entriesFor, logRow, openAudit } from "./auditRecords";
import { type Counts, withoutCounts } from "./unsavedCounts";

export const COUNTS_OUTDATED = "Stock changed after some items were counted. Check them again first.";

interface Completion {
  auditId: string;
  /** What was counted and not saved yet. */
  counts: Counts;
  catalogue: readonly Stocked[];
  /** Whether the shop keeps godown stock. */
  hasGodown: boolean;
}

/**
 * The audit with all counts added up against the stock as it is now. Refused when something was sold, bought or carried
 * after it was counted: it would be lost, or count twice.
 */
function settledAudit(
  stored: StockAuditSession,
  { counts, catalogue, hasGodown }: Completion,
  variants: readonly Variant[],
): StockAuditSession {
  const { scope } = stored;
  const entries = entriesFor(catalogue, stored.entries, counts);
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

/** The part in the godown, where the audit has one to say. */
const godownPart = ({ scope }: StockAuditSession, { godownCount }: AuditEntry, hasGodown: boolean) =>
  godownCount != null && (!scope || hasGodown) ? godownCount : undefined;

const reasonOf = ({ ref, name }: StockAuditSession) => ({ reason: `Stock audit ${ref}`, note: name });

function stockChanges(audit: StockAuditSession, hasGodown: boolean, user: string): StockChange[] {
  return countedEntries(audit).map((entry) => ({
    productId: entry.productId,
    setTo: entry.physicalCount,
    setGodownTo: godownPart(audit, entry, hasGodown),
    ...(audit.scope && { expect: { stock: entry.systemStock, godown: entry.systemGodown ?? 0 } }),
    type: "audit",
    ...reasonOf(audit),
    user,
    externalId: audit.id,
  }));
}

function shopStockChanges(audit: StockAuditSession, hasGodown: boolean): ShopStockChange[] {
  return countedEntries(audit).map((entry) => ({
    productId: entry.productId,
    expectedStock: entry.systemStock,
    quantity: entry.physicalCount,
    godownCount: godownPart(audit, entry, hasGodown),
    ...(audit.scope && { expectedGodown: entry.systemGodown ?? 0 }),
    ...reasonOf(audit),
  }));
}

const asked = (auditId: string) =>
  ({ stored: ["pos_stock_audits", auditId], variants: "pos_variants", unsaved: "pos_unsaved_counts" }) as const;

/** Makes the counts of an audit the stock of this PC's shop: all of them, or none. */
export async function completeAudit(completion: Completion, user: string): Promise<void> {
  const { auditId, hasGodown } = completion;
  await withSerializedDataWrite(asked(auditId), ({ stored, variants = [], unsaved }) => {
    const now = new Date();
    const audit = settledAudit(openAudit(stored), completion, variants);
    const completed: StockAuditSession = {
      ...audit,
      status: "completed",
      completedAt: now.toISOString(),
      completedBy: audit.createdBy,
      log: [...audit.log, logRow("Audit Completed", audit.createdBy, now)],
    };
    const { changes } = stockChangeRows(variants, stockChanges(audit, hasGodown, user), now);
    return { changes: { ...changes, pos_stock_audits: { upsert: [completed] }, ...withoutCounts(unsaved, auditId) } };
  });
}

/**
 * The same where the stock is the shop server's: saves the audit with its counts and answers the command that is to
 * complete it.
 */
export async function completionCommand(completion: Completion): Promise<ShopStockCommand> {
  const { auditId, hasGodown } = completion;
  const { audit } = await withSerializedDataWrite(asked(auditId), ({ stored, variants = [], unsaved }) => {
    const audit = { ...settledAudit(openAudit(stored), completion, variants), status: "in_progress" as const };
    return { audit, changes: { pos_stock_audits: { upsert: [audit] }, ...withoutCounts(unsaved, auditId) } };
  });
  const variants = await sharedRowsAsync("pos_variants");
  return stockCommand("audit", audit.ref, shopStockChanges(audit, hasGodown), variants);
}
