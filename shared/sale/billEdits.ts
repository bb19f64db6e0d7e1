import { localDay, validBusinessDate } from "../day/businessDay";
import { creditLimitProblem } from "../events/customerAccount";
import { sameId } from "../ids";
import { isSafeMoney, money } from "../money/money";
import type { DayCloseRecord } from "../records/dayClose";
import type { LedgerEntry } from "../records/ledger";
import type { Customer } from "../records/party";
import type { ProductHeader, Variant } from "../records/product";
import type { BillEditEntry, BillEditRequest, CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import type { GodownConfig } from "../records/settings";
import type { StockMove } from "../records/stock";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { editedLines, returnedQuantities } from "./billEditLines";
import { stockAfterEdit } from "./billEditStock";
import { billTotals } from "./billFigures";
import { isImported } from "./importedBills";
import { withTax } from "./saleRecord";
import { NOTHING_PAID, paidBesideCash } from "./tenders";

/** What a bill edit depends on besides the bill. */
export interface BillEditContext {
  /** The open business date. */
  day: string;
  closes: readonly Pick<DayCloseRecord, "date">[];
  returns: readonly SaleReturn[];
  /** At least the variants of the old and the new lines, and their products; all of them where one was deleted. */
  variants: readonly Variant[];
  products: readonly ProductHeader[];
  /** As it is stored. */
  godown?: GodownConfig;
  /** What the customer owes: debits less credits, in rupees. */
  customerBalance: number;
  creditLimit?: Customer["creditLimit"];
}

/** Every row that a bill edit writes, all in one patch. */
export interface BillEdit {
  order: SaleOrder;
  stock: Variant[];
  moves: StockMove[];
  ledger: LedgerEntry[];
  audit: BillEditEntry;
}

const MAX_EDITS = 100;

/** Why a saved bill cannot be edited on a business day, or null. */
export function billEditProblem(
  order: SaleOrder,
  day: string,
  closes: BillEditContext["closes"] = [],
  returns: readonly SaleReturn[] = [],
): string | null {
  const date = order.businessDate || localDay(order.time);
  if (!validBusinessDate(day) || date !== day || closes.some((close) => close.date === day)) {
    return "This bill belongs to another or closed business day. Use Process Return and a new sale.";
  }
  const paidSimply = ["Cash", "Credit"].includes(order.paymentMethod) && paidBesideCash(order.payments) === 0;
  if (!paidSimply || order.installment || order.exchange || order.kissanCard) {
    return "Use Process Return for card, split, installment or exchange bills.";
  }
  if (order.remote || order.mirrored) return "Edit this bill at its original counter.";
  if (isFiscal(order) || isImported(order)) {
    return "This bill requires its original document correction flow. Use Process Return.";
  }
  if (returnsOf(order, returns).some((record) => record.exchangeCredit || record.uncollectedCancellation)) {
    return "Finish this bill through its existing cancellation or exchange flow.";
  }
  if (order.paymentMethod === "Credit" && (!order.customerId || !order.khata)) {
    return "This credit bill has no complete customer settlement. Use Process Return.";
  }
  if ((order.billEdits ?? []).length >= MAX_EDITS) {
    return "This bill has reached its edit history limit. Use a new sale.";
  }
  return null;
}

function isFiscal(order: SaleOrder): boolean {
  const isReported = Boolean(order.fbrStatus) && order.fbrStatus !== "disabled";
  return isReported || Boolean(order.fbrInvoiceNumber) || order.invoiceType === "return";
}

/** What came back of a bill. */
export function returnsOf(order: Pick<SaleOrder, "id">, returns: readonly SaleReturn[]): SaleReturn[] {
  return returns.filter((record) => sameId(record.originalOrderId, order.id));
}

/** A bill without the history of its edits. */
function withoutHistory(order: SaleOrder): Omit<SaleOrder, "billEdits"> {
  const { billEdits: _history, ...bill } = order;
  return bill;
}

/**
 * The text by which an edit recognises the version of the bill that it was made on. It also tells what had come back by
 * then: an edit leaves that out, and would otherwise sell again what came back since.
 */
export function editSnapshot(order: SaleOrder, returns: readonly SaleReturn[]): string {
  const billEditIds = (order.billEdits ?? []).map((entry) => entry.id);
  const returnIds = returnsOf(order, returns).map((record) => String(record.id));
  return stableEditJson({ ...withoutHistory(order), billEditIds, returnIds: returnIds.sort() });
}

/**
 * The edited bill and all rows that change with it. The screen saves exactly these, and the host works them out again
 * from its own records and refuses any difference.
 */
export function buildBillEdit(order: SaleOrder, request: BillEditRequest, context: BillEditContext): BillEdit {
  checkRequest(order, request, context);
  const { day, products, godown } = context;
  const returns = returnsOf(order, context.returns);
  const returned = returnedQuantities(returns);
  const variants = new Map(context.variants.map((variant) => [String(variant.id), variant]));

  const items = editedLines(order, request, { day, now: new Date(request.time), returned, variants });
  const catalogue = { variants: context.variants, products, godown };
  const { stock, moves, unstocked } = stockAfterEdit(order, items, request, { ...catalogue, day });
  const taxRate = order.items.find((line) => line.taxRate !== undefined)?.taxRate;
  const totals = editedTotals(order, items, taxRate);
  const refunds = money(returns.reduce((sum, record) => sum + (record.refundTotal ?? 0), 0));
  if (totals.total < refunds) {
    throw new Refusal("The new value is below the refunds already recorded. Use Process Return.");
  }
  const settlement = settle(order, totals.total, refunds);
  const limitProblem = creditLimitProblem(context.creditLimit, context.customerBalance, settlement.accountDelta);
  if (limitProblem) throw new Refusal(limitProblem);

  const audit: BillEditEntry = {
    id: request.id,
    reason: request.reason.trim(),
    user: request.user,
    time: request.time,
    businessDate: day,
    before: withoutHistory(order),
    request,
    oldNet: settlement.oldNet,
    net: settlement.net,
    difference: settlement.difference,
    cashRefund: settlement.cashRefund,
    accountDelta: settlement.accountDelta,
    ...(unstocked.length > 0 && { unstocked }),
  };
  const edited: SaleOrder = {
    ...order,
    ...totals,
    ...payment(order, totals.total, settlement, context.customerBalance),
    items: taxRate === undefined ? items : withTax(items, { ...totals, taxRate }),
    status: returns.length > 0 ? "partially_returned" : "completed",
    billEdits: [...(order.billEdits ?? []), audit],
  };
  return { order: edited, stock, moves, ledger: accountRows(order, audit), audit };
}

function checkRequest(order: SaleOrder, request: BillEditRequest, context: BillEditContext): void {
  const problem = billEditProblem(order, context.day, context.closes, context.returns);
  if (problem) throw new Refusal(problem);
  if (request.expected !== editSnapshot(order, context.returns)) {
    throw new Refusal("This bill changed. Reopen it before editing again.");
  }
  const { id, reason, user, time, items } = request;
  const isSigned = /^[\w-]{6,80}$/.test(id) && user?.trim() && !Number.isNaN(Date.parse(time));
  if (!isSigned || !reason?.trim() || reason.length > 500) throw new Refusal("Enter a reason for this bill edit.");
  if (!Array.isArray(items) || items.length === 0 || items.length > 500) {
    throw new Refusal("Keep at least one item. To cancel the whole bill, use Process Return.");
  }
}

/**
 * The new totals at the bill's own discount and tax rate. The lines of old bills don't tell the rate: there it is what
 * the tax came to.
 */
function editedTotals(
  order: SaleOrder,
  items: readonly CartLine[],
  taxRate: number | undefined,
): ReturnType<typeof billTotals> {
  const { subtotal, discount = 0, tax = 0, total } = order;
  const base = subtotal - discount;
  const totals = billTotals(items, discount, taxRate ?? (base > 0 ? (100 * tax) / base : 0));
  if (!isSafeMoney(totals.subtotal) || totals.subtotal < 0) throw new Refusal("Bill value is too large.");
  if (Math.abs(total - money(base + tax)) > 0.02) {
    throw new Refusal("This bill has a special total adjustment. Use Process Return.");
  }
  return totals;
}

type Settlement = Pick<BillEditEntry, "oldNet" | "net" | "difference" | "cashRefund" | "accountDelta"> & {
  paid: number;
};

/** Who owes whom after the edit: cash over the counter, and on a credit bill the rest on the account. */
function settle(order: SaleOrder, total: number, refunds: number): Settlement {
  const oldNet = money(order.total - refunds);
  const net = money(total - refunds);
  const difference = money(net - oldNet);
  if (order.paymentMethod !== "Credit") {
    return { oldNet, net, difference, paid: net, cashRefund: Math.max(0, -difference), accountDelta: 0 };
  }
  // What came back went to the account, even if it had been paid in cash: that cash isn't handed out again.
  const paidBefore = order.khata?.paid ?? 0;
  const cashRefund = money(Math.max(0, Math.min(paidBefore, oldNet) - net));
  const paid = money(paidBefore - cashRefund);
  return { oldNet, net, difference, paid, cashRefund, accountDelta: money(difference + cashRefund) };
}

function payment(
  order: SaleOrder,
  total: number,
  { net, paid, accountDelta }: Settlement,
  customerBalance: number,
): Pick<SaleOrder, "khata" | "payments"> {
  const payments = { ...NOTHING_PAID, ...order.payments };
  if (order.paymentMethod !== "Credit") return order.payments ? { payments: { ...payments, cash: total } } : {};
  // As on every credit bill, with what came back in it: the returns say themselves what they took off the account.
  const onKhata = money(total - paid);
  const balance = money(customerBalance + accountDelta);
  return {
    // The customer may have paid or bought since, and the receipt has to add up: what is owed besides this bill.
    khata: { previous: money(balance - (net - paid)), paid, onKhata, balance },
    payments: { ...payments, cash: paid },
  };
}

function accountRows(order: SaleOrder, { id, reason, time, businessDate, accountDelta }: BillEditEntry): LedgerEntry[] {
  if (!order.customerId || accountDelta === 0) return [];
  return [
    {
      id: `BE-${id}`,
      date: businessDate,
      party: "customer",
      partyId: order.customerId,
      type: "adjustment",
      refNo: order.id,
      debit: Math.max(0, accountDelta),
      credit: Math.max(0, -accountDelta),
      description: `Bill edit ${order.id}: ${reason}`,
      documentId: order.id,
      externalId: `BE-${id}`,
      createdAt: time,
      updatedAt: time,
    },
  ];
}
