import { wholePaisa } from "../money/money";
import { type CashEntry, type Expense, SUPPLIER_PAYMENT } from "../records/cash";
import type { DayCloseRecord, DayCloseTotals } from "../records/dayClose";
import type { PaymentSplit, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { isRefundedInCash } from "../returns/cashBack";
import { markupBack, ownMarkupBack, wentAlong } from "../returns/markupBack";
import { isImported } from "../sale/importedBills";
import { EVERY_TENDER, type Tender, tenderOf } from "../sale/tenders";
import { endOfDay, type Instant, localDay, recordDay, startOfDay } from "./businessDay";

/** The records between two moments, or of the business dates from `firstDate` to `businessDate`. */
export interface Period {
  /** Milliseconds, excluded. */
  from: number;
  /** Milliseconds, included; infinite while the period is open. */
  to: number;
  businessDate?: string;
  firstDate?: string;
  /** Of these dates only what was there at `to`. */
  isCut?: true;
  /** Of later dates only what has happened all the same: the clock alone has put it there. */
  today?: string;
}

/** Later than every date: `businessDate` of a period that counts whatever was sold. */
export const NO_LAST_DAY = "9999-12-31";

/** What a day close covers. Closes of the older form cover one date. */
export type CloseScope = string | Period;

/** What placing a record in a day or period needs of it. */
export interface DatedRow {
  id?: unknown;
  businessDate?: string;
  date?: string;
  createdAt?: Instant | null;
  time?: Instant | null;
  /** On what came from another program. */
  imported?: boolean;
  legacyImport?: boolean;
  legacy?: unknown;
  externalId?: string;
  importedAt?: unknown;
}

/** Screens hold the time of bills and returns as a time object, the store as a text. */
type Timed<Row extends { time: string }> = Omit<Row, "time"> & { time: Instant };
export type CountedSale = Pick<
  Timed<SaleOrder>,
  | "id"
  | "time"
  | "businessDate"
  | "date"
  | "createdAt"
  | "status"
  | "total"
  | "paymentMethod"
  | "khata"
  | "customerId"
  | "installment"
  | "imported"
  | "legacyImport"
  | "legacy"
  | "externalId"
> & { payments?: Partial<PaymentSplit>; exchange?: { amount: number } };
export type CountedReturn = Timed<SaleReturn>;

/** One return as the day-close screen lists it. */
export interface ReturnSummary {
  id: string;
  time: Date;
  by: string;
  amount: number;
  bill: string;
  noReceipt: boolean;
  items: string[];
  exchange: boolean;
}

/** The bills, tenders and returns of a closed or open period, in rupees. */
export interface DayTotalSummary extends Record<Tender, number> {
  bills: number;
  total: number;
  credit: number;
  /** The part of `credit` that is markup of instalments, which is in no bill's total. */
  markup: number;
  exchangeUsed: number;
  returns: number;
  refunded: number;
  returnList: ReturnSummary[];
  noReceiptCount: number;
  noReceiptTotal: number;
  returnedCash: number;
  returnedKhata: number;
  /** The markup of returned instalments, which comes off the account besides the refund. */
  returnedMarkup: number;
  returnedExchange: number;
  /** Of bills that were cancelled because nobody had paid them: it never was in the drawer. */
  cancelledUnpaid: number;
  returnedOther: number;
  net: number;
}

/** The moment (ms) at which a record was made; not-a-number when it doesn't tell. */
function madeAt(row: DatedRow, time?: Instant | null): number {
  for (const instant of [time, row.createdAt]) {
    const milliseconds = instant == null ? Number.NaN : new Date(instant).getTime();
    if (!Number.isNaN(milliseconds)) return milliseconds;
  }
  // The id of an expense tells when it was made.
  const [, made] = /^exp-(\d{12,})$/.exec(String(row.id ?? "")) ?? [];
  return made ? Number(made) : Number.NaN;
}

/** The moment (ms) at which a record counts in a period; not-a-number when it has none. */
export function rowTime(row: DatedRow, time?: Instant | null): number {
  const made = madeAt(row, time);
  return Number.isNaN(made) && typeof row.date === "string" ? endOfDay(row.date) : made;
}

export const wasImported = (row: DatedRow): boolean => isImported(row) || row.importedAt !== undefined;

/**
 * Whether a later date means what it says. Nobody dates a bill ahead but a clock, and its cash lies in the drawer; next
 * week's rent is entered today, and isn't paid yet.
 */
function isStillToCome(row: DatedRow, day: string, time?: Instant | null): boolean {
  if (wasImported(row)) return true;
  return !time && localDay(madeAt(row)) < day;
}

/** Whether a record belongs to a close. Sales and returns are placed by their time, other records without one. */
export function inCloseScope(scope: CloseScope, row: DatedRow, time?: Instant | null): boolean {
  if (typeof scope === "string") {
    if (row.businessDate) return recordDay(row) === scope;
    return (time ? localDay(time) : row.date) === scope;
  }
  const day = row.businessDate || row.date;
  if (scope.businessDate && day) {
    const isOfDates = day >= (scope.firstDate ?? scope.businessDate) && day <= scope.businessDate;
    if (!isOfDates || (scope.isCut && rowTime(row, time) > scope.to)) return false;
    return !(scope.today && day > scope.today && isStillToCome(row, day, time));
  }
  const moment = rowTime(row, time);
  return moment > scope.from && moment <= scope.to;
}

/** What a stored close covers. */
export function closeScope(
  close: Pick<DayCloseRecord, "date" | "firstDate" | "periodFrom" | "nextBusinessDate"> & { closedAt?: string },
): CloseScope {
  const { date, firstDate, periodFrom, closedAt } = close;
  if (firstDate && firstDate < date) {
    return {
      from: periodFrom ? Date.parse(periodFrom) : startOfDay(firstDate),
      to: closedAt ? Date.parse(closedAt) : endOfDay(date),
      businessDate: date,
      firstDate,
    };
  }
  if (!periodFrom || !closedAt) return date;
  const period = { from: Date.parse(periodFrom), to: Date.parse(closedAt) };
  return close.nextBusinessDate ? { ...period, businessDate: date } : period;
}

/** What paper and mail show of a stored close: its dates, or those of the coming day that it has counted and left open. */
export function shownScope(close: DayCloseRecord): CloseScope {
  const scope = closeScope(close);
  if (!close.leavesDayOpen || typeof scope === "string") return scope;
  return { ...scope, businessDate: close.nextBusinessDate, isCut: true };
}

/** What the close before has counted of the dates of this one, having left the first of them open. */
export function countedBefore(
  { firstDate, date, nextBusinessDate, leavesDayOpen }: DayCloseRecord,
  before: DayCloseRecord | undefined,
): CloseScope | undefined {
  const first = firstDate ?? (leavesDayOpen ? nextBusinessDate : date);
  return before?.leavesDayOpen && before.nextBusinessDate === first ? shownScope(before) : undefined;
}

/** The day of a record as a close counts it. */
export const closedOn = (row: DatedRow): string => row.businessDate || row.date || (row.time ? localDay(row.time) : "");

/** The business date a close made now is written for: the last day since the open one that has records. */
export function closingDate(openDay: string, today: string, ...lists: readonly (readonly DatedRow[])[]): string {
  let latest = "";
  for (const row of lists.flat()) {
    const day = closedOn(row);
    if (day >= openDay && day <= today && day > latest) latest = day;
  }
  return latest || today;
}

/** The cash that should lie in the drawer, and the takings beside it. */
export function dayCloseTotals(
  scope: CloseScope,
  opening: number,
  orders: readonly CountedSale[],
  cash: readonly CashEntry[],
  expenses: readonly Expense[],
  returns: readonly CountedReturn[],
): DayCloseTotals {
  const sales = orders.filter((order) => inCloseScope(scope, order, order.time));
  const givenBack = returns.filter((record) => inCloseScope(scope, record, record.time));
  const paidBack = returns.filter((record) => isPaidBackIn(scope, record));
  const drawer = cash.filter((entry) => entry.method === "cash");
  const counted = drawer.filter((entry) => inCloseScope(scope, entry));
  const paidOut = counted.filter((entry) => entry.direction === "out");

  // An expense that was paid through the cash book counts there, and only once.
  const paidDocuments = new Set((typeof scope === "string" ? counted : drawer).map((entry) => entry.documentId));
  const cashExpenses = expenses.filter(
    (expense) => expense.paymentMethod === "cash" && !paidDocuments.has(expense.id) && inCloseScope(scope, expense),
  );

  const taken = takenBy(sales);
  const cashSales = wholePaisa(taken.cash) - sum(givenBack, (record) => record.cashCorrection);
  const cashReceived = sum(counted, (entry) => (entry.direction === "in" ? entry.amount : 0));
  const cashOut = sum(paidOut, (entry) => entry.amount);
  const expensesPaid = sum(cashExpenses, (expense) => expense.amount);
  const refunds = sum(paidBack, cashRefundOf(billFinder(orders)));
  return {
    opening: wholePaisa(opening) / 100,
    cashSales: cashSales / 100,
    cardSales: taken.card,
    bankSales: taken.bank,
    easypaisaSales: taken.easypaisa,
    kissanSales: taken.kissan,
    cashReceived: cashReceived / 100,
    cashExpenses: expensesPaid / 100,
    supplierPayments: sum(paidOut, (entry) => (entry.head === SUPPLIER_PAYMENT ? entry.amount : 0)) / 100,
    cashOut: cashOut / 100,
    refunds: refunds / 100,
    expected: (wholePaisa(opening) + cashSales + cashReceived - cashOut - expensesPaid - refunds) / 100,
    unresolvedSplit: sales.filter((sale) => sale.paymentMethod === "Split" && !sale.payments).length,
  };
}

/** What was sold, how it was paid and what came back. */
export function dayTotalSummary(
  scope: CloseScope,
  orders: readonly CountedSale[],
  returns: readonly CountedReturn[],
): DayTotalSummary {
  const sales = orders.filter((order) => inCloseScope(scope, order, order.time));
  const givenBack = returns.filter((record) => inCloseScope(scope, record, record.time));
  const paidBack = returns.filter((record) => isPaidBackIn(scope, record));
  const withoutReceipt = givenBack.filter((record) => record.noReceipt === true);

  const taken = takenBy(sales);
  const total = sum(sales, (sale) => sale.total);
  const corrected = sum(givenBack, (record) => record.cashCorrection);
  const refunded = sum(givenBack, (record) => record.refundTotal);
  const billOf = billFinder(orders);
  const cashRefund = cashRefundOf(billOf);
  /** What of a return this period neither paid back nor took off its sales. */
  const left = (record: CountedReturn) => {
    const { khataRefund, cashCorrection } = record;
    const settled = isPaidBackIn(scope, record) ? [cashRefund(record), khataRefund, cashCorrection] : [];
    return Math.max(0, wholePaisa(record.refundTotal ?? 0) - sum(settled, (amount) => amount)) / 100;
  };
  const isExchange = (record: CountedReturn) => record.exchangeCredit != null;

  /** The markup of returned instalments: in the period of its bill nobody was ever to pay it, later it comes off the account. */
  const withMarkup = returns.filter((record) =>
    wentAlong(record) ? isPaidBackIn(scope, record) : inCloseScope(scope, record, record.time),
  );
  const neverOwed = sum(withMarkup, (record) => {
    const bill = billOf(record);
    return bill && inCloseScope(scope, bill, bill.time) ? ownMarkupBack(record, bill) : 0;
  });
  const returnedMarkup = sum(withMarkup, (record) => markupBack(record, billOf(record))) - neverOwed;
  return {
    bills: sales.length,
    total: total / 100,
    ...taken,
    cash: (wholePaisa(taken.cash) - corrected) / 100,
    credit: (sum(sales, creditGiven) - neverOwed) / 100,
    markup: (sum(sales, (sale) => sale.installment?.markup) - neverOwed) / 100,
    exchangeUsed: sum(sales, (sale) => Math.min(sale.total ?? 0, sale.exchange?.amount ?? 0)) / 100,
    returns: givenBack.length,
    refunded: refunded / 100,
    returnList: givenBack.map(summarizeReturn).sort((a, b) => b.time.getTime() - a.time.getTime()),
    noReceiptCount: withoutReceipt.length,
    noReceiptTotal: sum(withoutReceipt, (record) => record.refundTotal) / 100,
    returnedCash: sum(paidBack, cashRefund) / 100,
    returnedKhata: sum(paidBack, (record) => record.khataRefund) / 100,
    returnedMarkup: returnedMarkup / 100,
    returnedExchange: sum(givenBack.filter(isExchange), left) / 100,
    cancelledUnpaid: corrected / 100,
    returnedOther:
      sum(
        givenBack.filter((record) => !isExchange(record)),
        left,
      ) / 100,
    net: (total - refunded) / 100,
  };
}

/** A sum in whole paisa, so that no total drifts. */
function sum<Row>(rows: readonly Row[], amount: (row: Row) => number | null | undefined): number {
  return rows.reduce((total, row) => total + wholePaisa(amount(row) ?? 0), 0);
}

/** What the customer paid: the bill less the goods brought back for it. */
function paidAmount(sale: CountedSale): number {
  return Math.max(0, (sale.total ?? 0) - (sale.exchange?.amount ?? 0));
}

/** What sales have brought in by each way to pay, in rupees. Older bills name theirs in `paymentMethod` alone. */
function takenBy(sales: readonly CountedSale[]): Record<Tender, number> {
  const taken = EVERY_TENDER.map((tender) => {
    const paid = (sale: CountedSale) =>
      sale.payments?.[tender] ?? (tenderOf(sale.paymentMethod) === tender ? paidAmount(sale) : 0);
    return [tender, sum(sales, paid) / 100];
  });
  return Object.fromEntries(taken);
}

function creditGiven(sale: CountedSale): number {
  if (sale.khata?.onKhata != null) return sale.khata.onKhata;
  return sale.paymentMethod === "Credit" ? Math.max(0, paidAmount(sale) - (sale.payments?.cash ?? 0)) : 0;
}

/** Whether the money of a return went back in a period: what an exchange leaves is paid when it is settled. */
export function isPaidBackIn(scope: CloseScope, record: CountedReturn): boolean {
  const { exchangeSettledAt: time, exchangeSettledDate: businessDate } = record;
  if (!time) return inCloseScope(scope, record, record.time);
  return inCloseScope(scope, { businessDate }, time);
}

type BillOf = (record: CountedReturn) => CountedSale | undefined;

/** Finds the bill whose goods came back. The bills are looked through once, when the first one is wanted. */
function billFinder(orders: readonly CountedSale[]): BillOf {
  let bills: Map<string, CountedSale> | undefined;
  return ({ originalOrderId }) => {
    bills ??= new Map(orders.map((order) => [String(order.id), order]));
    return bills.get(String(originalOrderId));
  };
}

/** The cash that went back over the counter. Older returns don't say: there it depends on how the bill was paid. */
function cashRefundOf(billOf: BillOf): (record: CountedReturn) => number {
  return (record) => {
    if (record.cashRefund != null) return record.cashRefund;
    return isRefundedInCash(billOf(record)?.paymentMethod) ? (record.refundTotal ?? 0) : 0;
  };
}

function summarizeReturn(record: CountedReturn): ReturnSummary {
  const noReceipt = record.noReceipt === true;
  return {
    id: String(record.id),
    time: new Date(record.time),
    by: record.returnedBy ?? "",
    amount: record.refundTotal ?? 0,
    bill: noReceipt ? "" : String(record.originalOrderId ?? ""),
    noReceipt,
    items: (record.items ?? []).map((item) => `${item.name} × ${item.returnQty ?? item.quantity ?? 1}`),
    exchange: record.exchangeCredit != null,
  };
}
