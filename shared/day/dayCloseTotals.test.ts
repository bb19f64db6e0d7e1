/*
 * Checks which records fall into a day or period and what a close sums up from them. The builders
 * fill in complete rows with zero amounts, and each test overrides only what it is about. Bills
 * and returns share a moment that is past local midnight but has the business date of the day
 * before, so a mix-up of clock and date shows.
 */
import { expect, test } from "vitest";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseTotals } from "../records/dayClose";
import type { SaleOrder } from "../records/sale";
import { startOfDay } from "./businessDay";
import { lastRecordedDay } from "./closing";
import {
  type CountedReturn,
  type CountedSale,
  closeScope,
  closingDate,
  dayCloseTotals,
  dayTotalSummary,
  inCloseScope,
  rowTime,
  shownScope,
} from "./dayCloseTotals";
import { withRefused } from "./openPeriod";

const DAY = "2024-03-10";
const night = "2024-03-10T20:00:00Z"; // one in the morning of the 11th

const sale = (values: Partial<CountedSale>): CountedSale => ({
  id: "1",
  time: night,
  businessDate: DAY,
  status: "completed",
  total: 0,
  paymentMethod: "Cash",
  ...values,
});
/**
 * Without `cashRefund`, so the cash that went back depends on how the bill was paid.
 */
const givenBack = (values: Partial<CountedReturn>): CountedReturn => ({
  id: "R1",
  originalOrderId: "1",
  type: "partial",
  items: [],
  refundTotal: 0,
  time: night,
  businessDate: DAY,
  ...values,
});
const cashRow = (values: Partial<CashEntry>): CashEntry => ({
  id: "C1",
  date: DAY,
  direction: "in",
  head: "Other",
  amount: 0,
  method: "cash",
  ...values,
});
/**
 * The digits of the id are milliseconds, 16:00 UTC on 9 March, so this row's moment lies before
 * its date.
 */
const expense = (values: Partial<Expense>): Expense => ({
  id: "exp-1710000000000",
  date: DAY,
  category: "",
  description: "",
  amount: 0,
  paymentMethod: "cash",
  ...values,
});

test("a bill after midnight belongs to its business date, a row without a time to the end of its date", () => {
  expect(inCloseScope(DAY, sale({}), night)).toBe(true);
  // Without a business date the local day of the time decides, and that is the 11th.
  expect(inCloseScope(DAY, sale({ businessDate: undefined }), night)).toBe(false);
  const period = { from: startOfDay(DAY), to: startOfDay("2024-03-11") - 1 };
  expect(inCloseScope(period, cashRow({}))).toBe(true);
  // A row without a time counts at the last millisecond of its date, so an end one millisecond
  // sooner leaves it out.
  expect(inCloseScope({ ...period, to: period.to - 1 }, cashRow({}))).toBe(false);
  // Once a period has business dates, they decide, and `from` and `to` no longer matter.
  expect(inCloseScope({ ...period, businessDate: "2024-03-12", firstDate: DAY }, sale({}), night)).toBe(true);
  expect(rowTime(expense({}))).toBe(1710000000000);
});

test("a close knows what it covers", () => {
  const [periodFrom, closedAt] = ["2024-03-09T17:00:00.000Z", "2024-03-12T17:00:00.000Z"];
  const period = { from: Date.parse(periodFrom), to: Date.parse(closedAt) };
  expect(closeScope({ date: DAY })).toBe(DAY);
  expect(closeScope({ date: DAY, periodFrom, closedAt })).toEqual(period);
  // Several dates closed together need both ends of the range as well as the moments.
  expect(closeScope({ date: "2024-03-12", firstDate: DAY, periodFrom, closedAt })).toEqual({
    ...period,
    businessDate: "2024-03-12",
    firstDate: DAY,
  });
  // This close is written for the 10th but shown with the 11th, which it left open. Of that day
  // only what was there at `closedAt` belongs to it: 12:00 on the 10th does, 18:00 on the 12th
  // doesn't.
  const ahead = { date: DAY, periodFrom, closedAt, nextBusinessDate: "2024-03-11", leavesDayOpen: true as const };
  const shown = shownScope({ ...ahead, id: "1", totals: {} as DayCloseTotals });
  const soldAt = (time: string) => inCloseScope(shown, { businessDate: "2024-03-11" }, time);
  expect([soldAt("2024-03-10T12:00:00Z"), soldAt("2024-03-12T18:00:00Z")]).toEqual([true, false]);
});

test("a close is written for the last day that has records", () => {
  expect(closingDate(DAY, "2024-03-13", [sale({})], [cashRow({ date: "2024-03-11" })])).toBe("2024-03-11");
  // A bill from before the open day is passed over, and with nothing else the close takes today.
  expect(closingDate(DAY, "2024-03-13", [sale({ businessDate: "2024-03-01" })])).toBe("2024-03-13");

  // Of an earlier day, it would leave what was paid back for an exchange to the next close as well.
  const paidBack = givenBack({ exchangeSettledAt: "2024-03-11T09:00:00Z", exchangeSettledDate: "2024-03-11" });
  const period = { openDate: DAY, today: "2024-03-11", from: 0 };
  const records = { sales: [sale({})], returns: [paidBack], cash: [], expenses: [] };
  expect(lastRecordedDay(period, records)).toBe("2024-03-11");
});

test("the drawer holds every cash movement once", () => {
  const totals = dayCloseTotals(
    DAY,
    5000.004,
    [
      sale({ total: 1000, exchange: { amount: 300 } }),
      sale({ id: "2", total: 900, paymentMethod: "Split", payments: { cash: 600, card: 300 } }),
      sale({ id: "3", total: 50, paymentMethod: "Split" }),
      sale({ id: "7", total: 70, paymentMethod: "Kissan Card" }),
      ...[4, 5, 6].map((id) => sale({ id: String(id), total: 0.1 })),
    ],
    [
      cashRow({ amount: 70 }),
      cashRow({ id: "C2", direction: "out", amount: 200, head: "Supplier Payment" }),
      cashRow({ id: "C3", direction: "out", amount: 40, documentId: "exp-1710000000000" }),
      cashRow({ id: "C4", amount: 999, method: "bank" }),
    ],
    [expense({ amount: 40 }), expense({ id: "exp-1710000000001", amount: 15 })],
    [
      givenBack({ cashCorrection: 100 }),
      givenBack({ id: "R2", refundTotal: 30 }),
      givenBack({ id: "R3", originalOrderId: "2", refundTotal: 500 }),
    ],
  );
  // Cash sales are 1000 − 300 exchanged + 600 of the split bill + 3 × 0.1 − 100 corrected =
  // 1200.3. The expense of 40 counts only through the cash book, the bank entry not at all, and
  // the 500 returned on the split bill isn't cash. So 5000 + 1200.3 + 70 − 240 − 15 − 30 = 5985.3.
  expect(totals).toMatchObject({
    opening: 5000,
    cashSales: 1200.3,
    cardSales: 300,
    bankSales: 0,
    easypaisaSales: 0,
    kissanSales: 70,
    cashReceived: 70,
    cashExpenses: 15,
    supplierPayments: 200,
    cashOut: 240,
    refunds: 30,
    expected: 5985.3,
    unresolvedSplit: 1,
  });
});

test("an expense paid through the cash book of another period is not paid again", () => {
  const period = { from: startOfDay(DAY), to: Number.POSITIVE_INFINITY, businessDate: DAY };
  // The entry lies outside the period and adds nothing to `cashOut`, yet its `documentId` still
  // rules the expense out, since a period looks through the whole drawer for paid documents.
  const paid = cashRow({ date: "2024-03-09", direction: "out", amount: 40, documentId: "exp-1710000000000" });
  const totals = dayCloseTotals(period, 0, [], [paid], [expense({ amount: 40 })], []);
  expect(totals).toMatchObject({ cashExpenses: 0, cashOut: 0, expected: 0 });
});

test("the summary tells how the returns were settled", () => {
  const summary = dayTotalSummary(
    DAY,
    [sale({ total: 1000 }), sale({ id: "2", total: 500, paymentMethod: "Credit", payments: { cash: 200 } })],
    [
      givenBack({ refundTotal: 100 }),
      givenBack({ id: "R2", refundTotal: 80, exchangeCredit: 80, cashRefund: 0, time: "2024-03-10T21:00:00Z" }),
      givenBack({ id: "R3", refundTotal: 60, exchangeCredit: 60, exchangeSettled: "cash-refund", cashRefund: 60 }),
      givenBack({ id: "R4", originalOrderId: "2", refundTotal: 50, khataRefund: 20, noReceipt: true }),
      givenBack({ id: "R5", originalOrderId: "3", refundTotal: 600, cashRefund: 0, cashCorrection: 600 }),
    ],
  );
  // Cash is 1000 + 200 − 600 for the bill nobody paid; credit is 500 − 200. The 890 refunded
  // splits up without overlap: 160 in cash (100 + 60), 20 to the account, 80 still open as
  // exchange, 600 cancelled, and 30 left of the return without a receipt.
  expect(summary).toMatchObject({
    bills: 2,
    total: 1500,
    cash: 600,
    credit: 300,
    refunded: 890,
    returnedCash: 160,
    returnedKhata: 20,
    returnedExchange: 80,
    cancelledUnpaid: 600,
    returnedOther: 30,
    net: 610,
    noReceiptCount: 1,
    noReceiptTotal: 50,
  });
  // The latest return comes first.
  expect(summary.returnList[0]).toMatchObject({ id: "R2", exchange: true, bill: "1" });
});

test("a number that a counter gave a second time stands for the bill that its screen shows", () => {
  const bill = (total: number) => sale({ id: "INV-2-6", total }) as SaleOrder;
  const { sales } = withRefused([bill(165)], [], { sales: [bill(275)], returns: [] });
  // Neither 165 nor the sum of both, 440: the refused bill takes the place of the stored one.
  expect(dayCloseTotals(DAY, 0, sales, [], [], []).expected).toBe(275);
});
