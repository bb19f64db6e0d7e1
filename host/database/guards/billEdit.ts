import type { BillEditEntry, CartLine, SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { type BillEdit, type BillEditContext, buildBillEdit } from "../../../shared/sale/billEdits";
import { readSetting } from "../../../shared/settings/settingOf";
import { type Patch, recordsIn } from "../engine/changes";
import { activeBusinessDay, type GuardStore, isSame, storedList, storedRecord } from "./store";

/** What of a saved bill only an edit may change; its status and the like change with returns. */
const SETTLED_FIELDS = [
  "cashier",
  "items",
  "subtotal",
  "discount",
  "tax",
  "total",
  "paymentMethod",
  "customerId",
  "khata",
  "payments",
  "exchange",
  "installment",
  "kissanCard",
  "time",
  "businessDate",
  "date",
  "createdAt",
] as const;

const OF_BILL = ["pos_completed_orders", "pos_customers"];

/**
 * A saved bill is edited only as the shared rules work it out from what is stored, and its history stays whole. A file
 * that is merged in may know more of a bill that nobody has edited.
 */
export function guardBillEdit(store: GuardStore, patch: Patch, now: number, merges = false): void {
  for (const bill of recordsIn(patch.changes, "pos_completed_orders")) {
    const stored = storedRecord(store, "pos_completed_orders", bill.id);
    if (!stored || (merges && !bill.billEdits && !stored.billEdits)) continue;
    checkBill(store, patch, now, withoutHiddenFields(stored), bill);
  }
}

/**
 * The stored bill as screens know it: they never see what an import kept of a line's source. The same mark on the bill
 * itself stays, for such a bill cannot be edited.
 */
function withoutHiddenFields(stored: SaleOrder): SaleOrder {
  return { ...stored, items: stored.items.map((line) => ({ ...line, legacy: undefined })) };
}

/** An amount that was never entered reads as 0. */
const settledIn = (bill: SaleOrder): unknown =>
  JSON.parse(
    JSON.stringify(
      SETTLED_FIELDS.map((field) => bill[field]),
      (_name, value) => (value === 0 ? undefined : value),
    ),
  );

function checkBill(store: GuardStore, patch: Patch, now: number, stored: SaleOrder, bill: SaleOrder): void {
  const history = stored.billEdits ?? [];
  const newHistory = bill.billEdits ?? [];
  if (isSame(newHistory, history)) {
    if (!isSame(settledIn(bill), settledIn(stored))) {
      throw new Refusal("Save bill changes through Edit Bill so its history is retained.");
    }
    return;
  }

  const entry = newHistory.at(-1);
  if (!entry || !isSame(newHistory.slice(0, -1), history)) {
    throw new Refusal("Bill edit history cannot be removed or replaced.");
  }
  const edit = rebuild(store, now, stored, entry);
  if (!isSame(bill, edit.order)) throw new Refusal("Bill changed while editing. Reopen it before saving.");
  checkRest(store, patch, edit);
}

function rebuild(store: GuardStore, now: number, stored: SaleOrder, { request }: BillEditEntry): BillEdit {
  return buildBillEdit(stored, request, {
    day: activeBusinessDay(store, now) ?? "",
    closes: storedList(store, "pos_day_closes"),
    returns: storedReturns(store, stored.id),
    ...catalogueOf(store, [...stored.items, ...request.items]),
    godown: readSetting("godown_settings", (key) => store.get(key)),
    customerBalance: customerBalance(store, stored.customerId),
    creditLimit: stored.customerId ? storedRecord(store, "pos_customers", stored.customerId)?.creditLimit : undefined,
  });
}

/** The packs on these lines with their products. Where one was deleted, all there are: its goods go to another. */
function catalogueOf(store: GuardStore, lines: readonly CartLine[]): Pick<BillEditContext, "variants" | "products"> {
  const ids = new Set(lines.flatMap(({ productId }) => productId ?? []));
  const variants = [...ids].flatMap((id) => storedRecord(store, "pos_variants", id) ?? []);
  const headers = new Set(variants.map(({ productId }) => productId));
  const products = [...headers].flatMap((id) => storedRecord(store, "pos_products", id) ?? []);
  const isWhole = variants.length === ids.size && ![...variants, ...products].some(({ deletedAt }) => deletedAt);
  if (isWhole) return { variants, products };
  return { variants: storedList(store, "pos_variants"), products: storedList(store, "pos_products") };
}

function storedReturns(store: GuardStore, orderId: string): SaleReturn[] {
  const ids = store.connection
    .prepare<[string], string>(
      `SELECT substr(id, length('pos_returns:') + 1) FROM sale_returns
       WHERE source_key = 'pos_returns' AND original_order_id = ? ORDER BY position`,
    )
    .pluck()
    .all(String(orderId)) as string[];
  return ids.flatMap((id) => storedRecord(store, "pos_returns", id) ?? []);
}

/** What a customer owes, in rupees. */
function customerBalance(store: GuardStore, customerId: string | undefined): number {
  if (!customerId) return 0;
  const paisa = store.connection
    .prepare("SELECT SUM(amount_paisa) FROM ledger WHERE party_type = 'customer' AND party_id = ?")
    .pluck()
    .get(`pos_customers:${customerId}`);
  return Number(paisa ?? 0) / 100;
}

/**
 * Beside the bill, the patch holds exactly the stock, moves and account rows of the edit, and its customer where she was
 * deleted: with a balance she stands in the list again.
 */
function checkRest(store: GuardStore, { changes, sets }: Patch, edit: BillEdit): void {
  const expected = { pos_variants: edit.stock, pos_stock_moves: edit.moves, pos_ledger_txns: edit.ledger };
  const keys = Object.keys(expected) as (keyof typeof expected)[];
  const isAlone =
    Object.keys(sets).every((key) => key === "pos_business_day") &&
    [...changes.keys()].every((key) => OF_BILL.includes(key) || key in expected) &&
    recordsIn(changes, "pos_customers").every(
      ({ id, deletedAt }) => !deletedAt && storedRecord(store, "pos_customers", id)?.deletedAt,
    ) &&
    !changes.get("pos_customers")?.removed.length &&
    recordsIn(changes, "pos_completed_orders").length === 1 &&
    !changes.get("pos_completed_orders")?.removed.length;
  if (!isAlone) throw new Refusal("Save a bill edit separately from other changes.");

  for (const key of keys) {
    if (changes.get(key)?.removed.length || !isSame(byId(recordsIn(changes, key)), byId(expected[key]))) {
      throw new Refusal("Bill edit stock, payment or history changed. Reopen the bill.");
    }
  }
}

function byId(rows: readonly { id: unknown }[]): unknown[] {
  return rows.toSorted((a, b) => (String(a.id) < String(b.id) ? -1 : 1));
}
