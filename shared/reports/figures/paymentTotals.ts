import { money } from "../../money/money";
import { asksCashBack, isRefundedInCash } from "../../returns/cashBack";
import { markupBack, ownMarkupBack } from "../../returns/markupBack";
import { paymentLabel } from "../../sale/paymentLabel";
import type { ReportFilters } from "../reportFile";
import { markupBackOn, paidBackOn, periodReturns } from "./periodRecords";
import { type FigureRecords, reportDay, reportInRange, reportNumber } from "./reportRecords";

/** What a way to pay has brought in and what went back through it, in rupees. */
interface PaymentTotal {
  method: string;
  received: number;
  refunded: number;
  net: number;
}

const ACCOUNT = "credit account";
const NOT_RECORDED = "unallocated-refund";

/** How the sales of a period were paid, and its returns paid back, in the order in which the methods come up. */
export function paymentTotals(records: FigureRecords, filters: ReportFilters = {}): PaymentTotal[] {
  const totals = new Map<string, { received: number; refunded: number }>();
  const add = (code: string, kind: "received" | "refunded", amount: unknown) => {
    // Of some methods there are two codes.
    const method = paymentLabel(code);
    const total = totals.get(method) ?? { received: 0, refunded: 0 };
    total[kind] += reportNumber(amount);
    totals.set(method, total);
  };

  for (const { total, paymentMethod, payments, khata, exchange } of records.paidSales(filters.cashier)) {
    const exchanged = reportNumber(exchange?.amount);
    const due = Math.max(0, reportNumber(total) - exchanged);
    const isCredit = paymentMethod === "Credit";
    for (const [part, amount] of Object.entries(payments ?? {}))
      if (reportNumber(amount) !== 0) add(part, "received", amount);
    if (!payments && !isCredit) add(paymentMethod, "received", due);
    if (isCredit) add(ACCOUNT, "received", khata?.onKhata ?? Math.max(0, due - reportNumber(payments?.cash)));
    if (exchanged > 0) add("exchange-credit", "received", Math.min(reportNumber(total), exchanged));
  }

  // What is given for returned goods and used in no sale goes back another way.
  let exchangeCredit = 0;
  for (const { record } of periodReturns(records, filters)) {
    exchangeCredit += record.exchangeCredit ?? 0;
    if (record.cashCorrection) add("cash", "received", -record.cashCorrection);
  }
  for (const { record, sale } of periodReturns(records, filters, markupBackOn)) {
    const markup = markupBack(record, sale);
    // Of a bill of the same period, nobody was ever to pay it.
    const neverOwed = sale && reportInRange(reportDay(sale), records) ? ownMarkupBack(record, sale) : 0;
    if (neverOwed > 0) add(ACCOUNT, "received", -neverOwed);
    if (markup > neverOwed) add(ACCOUNT, "refunded", markup - neverOwed);
  }
  for (const { record, sale } of periodReturns(records, filters, paidBackOn)) {
    const { refundTotal, cashRefund, cashCorrection = 0, khataRefund = 0 } = record;
    if (record.exchangeCredit != null) exchangeCredit -= khataRefund + (cashRefund ?? 0);
    const method = sale?.paymentMethod;
    if (khataRefund) add(ACCOUNT, "refunded", khataRefund);
    const rest = money(reportNumber(refundTotal) - khataRefund - cashCorrection - (cashRefund ?? 0));
    if (cashRefund == null) {
      add(isRefundedInCash(method) ? "cash" : NOT_RECORDED, "refunded", rest);
      continue;
    }
    add("cash", "refunded", cashRefund);
    if (!method || !asksCashBack(method) || record.exchangeCredit != null || rest <= 0) continue;
    add(method.toLowerCase() === "split" ? NOT_RECORDED : method, "refunded", rest);
  }
  if (money(exchangeCredit) !== 0) add("exchange-credit", "refunded", exchangeCredit);
  return [...totals].map(([method, { received, refunded }]) => ({
    method,
    received: money(received),
    refunded: money(refunded),
    net: money(received - refunded),
  }));
}
