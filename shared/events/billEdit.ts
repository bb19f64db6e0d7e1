/*
 * Turns a requested change to a saved bill into one set of record changes: the order, its stock
 * and moves, and an account row where one is due. The stored records named in `asks` reach `plan`,
 * which gathers them into a context and leaves the calculation to `buildBillEdit`. Before that,
 * the bill's own history is searched for the edit, so a request sent twice changes the records
 * once. Against a shop server the same request travels as a command, and the order comes out of
 * its reply.
 */
import { BUSINESS_DAY, businessDays, type DayRecords } from "../day/businessDays";
import { sameId } from "../ids";
import type { LedgerEntry } from "../records/ledger";
import type { Customer } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import type { BillEditRequest, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import type { GodownConfig } from "../records/settings";
import { Refusal } from "../refusal";
import { type BillEditContext, buildBillEdit } from "../sale/billEdits";
import { stableEditJson } from "../stableJson";
import { customerDue } from "./customerAccount";
import { shopEvent } from "./event";

/** The stored keys that decide what may become of a bill. */
export const EDIT_RECORDS = {
  ...BUSINESS_DAY,
  returns: "pos_returns",
  variants: "pos_variants",
  products: "pos_products",
  godown: "godown_settings",
  customers: "pos_customers",
  ledger: "pos_ledger_txns",
} as const;

interface EditRecords extends DayRecords {
  returns?: readonly SaleReturn[];
  variants?: readonly Variant[];
  products?: readonly ProductHeader[];
  godown?: GodownConfig;
  customers?: readonly Customer[];
  ledger?: readonly LedgerEntry[];
}

/** What an edit of this bill depends on, as far as it is stored. */
export function billEditContext({ customerId }: SaleOrder, records: EditRecords, now: Date): BillEditContext {
  // What remains in `days` after the named lists is the business-day records, which give both
  // today's date and the closes.
  const { returns = [], variants = [], products = [], godown, customers = [], ledger = [], ...days } = records;
  return {
    day: businessDays(days, now.getTime()).today,
    closes: days.closes ?? [],
    returns,
    variants,
    products,
    godown,
    customerBalance: customerId ? customerDue(ledger, customerId) : 0,
    creditLimit: customers.find(({ id }) => sameId(id, customerId))?.creditLimit,
  };
}

interface EditedBill {
  /** As it was opened. */
  bill: SaleOrder;
  request: BillEditRequest;
}

/** Changes a saved bill with the stock, moves and account row that follow from it, and answers it. */
export const editBill = shopEvent({
  // The narrower `returns` and `ledger` must follow the spread, as they replace its whole lists:
  // only this bill's returns and this customer's account are read.
  asks: ({ bill: { id, customerId } }: EditedBill) => ({
    ...EDIT_RECORDS,
    bill: ["pos_completed_orders", id],
    returns: { of: "pos_returns", bill: id },
    ledger: { of: "pos_ledger_txns", account: { party: "customer", id: customerId } },
  }),

  plan({ request }, { bill, ...records }, now) {
    if (!bill) throw new Refusal("Original bill no longer exists.");
    // This must come before the edit is built: a repeat would otherwise move stock and account
    // again. It answers the bill as now stored, with no changes.
    if (holdsEdit(bill, request)) return { answer: bill };
    const { order, stock, moves, ledger } = buildBillEdit(bill, request, billEditContext(bill, records, now));
    return {
      changes: {
        pos_completed_orders: { upsert: [order] },
        pos_variants: { upsert: stock },
        pos_stock_moves: { upsert: moves, front: true },
        ...(ledger.length > 0 && { pos_ledger_txns: { upsert: ledger } }),
      },
      answer: order,
    };
  },

  inShop: {
    command: ({ bill, request }) => ({
      to: "customer",
      request: { op: "submit", action: { kind: "billEdit", orderId: bill.id, request } },
    }),
    answer({ order }) {
      if (!order) throw new Refusal("Recover the bill edit before retrying.");
      return order;
    },
  },
});

/** Whether the bill has this edit in its history already. */
function holdsEdit({ billEdits = [] }: SaleOrder, request: BillEditRequest): boolean {
  const entry = billEdits.find(({ id }) => id === request.id);
  if (!entry) return false;
  // The id alone isn't enough: the same id with equal content is a repeat, with other content a
  // conflict that is refused.
  if (stableEditJson(entry.request) === stableEditJson(request)) return true;
  throw new Refusal("This edit reference was already used differently.");
}
