import type { StoreOperations } from "../../shared/bridge/storeChannel";
import type { CartLine, SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import type { StockAuditSession } from "../../shared/records/stock";
import { keyRule, sharedKeys } from "../../shared/records/storageKeys";
import type { ListKey, StorageKey, StoredLists } from "../../shared/records/stored";
import { Refusal } from "../../shared/refusal";
import { lessSold } from "../../shared/sale/lessSold";
import { requireAdministrator } from "../access/rights";
import type { HostContext } from "../context";
import { MOVED_VALUES } from "../shopServer/moving/movedLists";
import { SHARED_SETTINGS } from "../shopServer/sharedSettings";

export type StorePatch = StoreOperations["patch"]["request"];

const SHARED = "This belongs to all counters. Refresh the shared records, then change it there.";
const NOT_OF_SHOP = "This belongs to all counters. Log out, then sign in with your account of the shop server.";
const ON_SERVER_PC = "This is changed on the server PC, for every counter.";
const CREDIT = "Refresh or recover customer accounts before credit checkout.";

/** Lists that the shop server keeps. What a counter itself does to them is told below. */
export const SHARED_LISTS: readonly StorageKey[] = sharedKeys(
  "first",
  "later",
  "later, beside its own",
  "server PC only",
);
/** What else the shop server keeps, each as a whole. */
export const SHARED_VALUES: readonly StorageKey[] = sharedKeys(
  "with the tax",
  "with the settings",
  "with the rights",
  "worked out",
);
/** Values that a PC gets when it joins the shop, and has for itself from then on. */
export const OWN_VALUES: readonly StorageKey[] = MOVED_VALUES.filter(
  (key) => keyRule(key).shared === "own since the start",
);
/** The numbers of another PC. */
const ANY_SERIES = /^INV-\d+-/;

/** Whoever has just connected this PC is still signed in with an account that it had before. */
const refusal = ({ session: { user } }: HostContext) => new Refusal(user && !user.multiCounter ? NOT_OF_SHOP : SHARED);

/** Refuses to write whole keys of which this PC has only a copy. */
export function checkSharedValues(context: HostContext, values: Readonly<Record<string, string | null>>): void {
  const { database } = context;
  const state = database.queries.counterWork.note("state");
  const shared: readonly string[] = [...SHARED_LISTS, ...SHARED_VALUES];
  const ofServerPc: readonly string[] = state?.isServer ? [] : SHARED_SETTINGS;
  for (const [key, text] of Object.entries(values)) {
    if (database.get(key) === text) continue;
    if (shared.includes(key)) throw refusal(context);
    if (ofServerPc.includes(key)) throw new Refusal(ON_SERVER_PC);
  }
  const rates = values.pos_price_schedule;
  // The shop server goes by them on their day, whoever is signed in then.
  if (rates !== undefined && database.get("pos_price_schedule") !== rates) requireAdministrator(context);
  const prefix = values.invoice_prefix;
  // A single PC may have come to such numbers with an old backup: it keeps them, and no other counter gets them.
  if (typeof prefix !== "string" || prefix === database.get<string>("invoice_prefix")) return;
  const series = state?.invoicePrefix ?? "";
  if (series ? !prefix.startsWith(series) : ANY_SERIES.test(prefix)) {
    throw new Refusal(
      series
        ? `The invoice numbers of this counter begin with ${series}, so that no other counter gives the same ones.`
        : "Invoice numbers that begin like this belong to the other counters. Choose another prefix.",
    );
  }
}

/**
 * What a counter may change of the shared lists by itself: it sells, settles an exchange, counts stock and notes a
 * reminder. Answers the patch with the rest of each record as it is stored now, which a screen may have seen earlier.
 */
export function counterPatch(context: HostContext, { changes, sets }: StorePatch): StorePatch {
  checkSharedValues(context, sets);
  const stored = <Key extends ListKey>(key: Key, ids: readonly (string | number)[]) => context.database.rows(key, ids);
  const written = <Key extends ListKey>(key: Key) =>
    (changes[key]?.upsert ?? []).map((text) => JSON.parse(text) as StoredLists[Key]);

  const sales = written("pos_completed_orders");
  if (sales.some(isOnCredit)) throw new Refusal(CREDIT);
  if (
    stored(
      "pos_completed_orders",
      sales.map(({ id }) => id),
    ).length > 0
  )
    throw refusal(context);
  const settled = written("pos_returns");
  const credits = stored(
    "pos_returns",
    settled.map(({ id }) => id),
  );
  if (!settled.every((record) => record.exchangeSettled && credits.some((credit) => isCreditOf(credit, record)))) {
    throw refusal(context);
  }

  const allowed: readonly string[] = [
    ...(sales.length > 0 ? ["pos_completed_orders", "pos_variants", "pos_stock_moves"] : []),
    ...(settled.length > 0 ? ["pos_returns", "pos_ledger_txns"] : []),
  ];
  const next = { ...changes };
  for (const [key, change] of Object.entries(changes)) {
    if (!SHARED_LISTS.includes(key as StorageKey)) continue;
    if (key === "pos_customers") next[key] = { upsert: ownNotes(context, written(key), stored, settled.length > 0) };
    else if (key === "pos_stock_audits") checkDrafts(context, written(key), change.remove ?? []);
    else if (!allowed.includes(key) || change.remove?.length) throw refusal(context);
  }
  if (sales.length > 0) next.pos_variants = { upsert: soldVariants(sales, stored) };
  return { changes: next, sets };
}

type Stored = <Key extends ListKey>(key: Key, ids: readonly (string | number)[]) => StoredLists[Key][];

const isOnCredit = ({ khata, installment }: SaleOrder) => khata !== undefined || installment !== undefined;

const isCreditOf = (credit: SaleReturn, { id }: SaleReturn) =>
  String(credit.id) === String(id) && credit.exchangeCredit != null && !credit.exchangeSettled && !credit.mirrored;

function soldVariants(sales: readonly SaleOrder[], stored: Stored): string[] {
  const lines = sales
    .flatMap(({ items }) => items)
    .filter((line): line is CartLine & { productId: number } => line.productId != null);
  const variants = stored(
    "pos_variants",
    lines.map(({ productId }) => productId),
  );
  return variants.map((variant) =>
    JSON.stringify(lines.filter(({ productId }) => String(productId) === String(variant.id)).reduce(lessSold, variant)),
  );
}

/**
 * Of a customer a counter notes by itself only that she was reminded, and that she is in the list again where an exchange
 * leaves something on the account of somebody who was deleted.
 */
function ownNotes(
  context: HostContext,
  written: readonly StoredLists["pos_customers"][],
  stored: Stored,
  isSettling: boolean,
): string[] {
  return written.map(({ id, lastReminderSent, deletedAt }) => {
    const [customer] = stored("pos_customers", [id]);
    if (isSettling && customer?.deletedAt && !deletedAt) return JSON.stringify({ ...customer, deletedAt: undefined });
    if (!customer || !lastReminderSent || lastReminderSent.at === customer.lastReminderSent?.at) {
      throw refusal(context);
    }
    return JSON.stringify({ ...customer, lastReminderSent });
  });
}

/** A count belongs to its PC until it is completed. */
function checkDrafts(context: HostContext, written: readonly StockAuditSession[], removed: readonly string[]): void {
  const audits = JSON.parse(context.database.get("pos_stock_audits") ?? "[]") as StockAuditSession[];
  const changed = audits.filter(({ id }) => removed.includes(id) || written.some((audit) => audit.id === id));
  if ([...written, ...changed].some(({ status }) => status === "completed")) throw refusal(context);
}
