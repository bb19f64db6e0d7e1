/*
 * Follows the markup of an instalment bill through returns and exchanges, and checks that account,
 * day totals and reports drop it once and on the right day. The sale's own account rows and the
 * return's ledger are added up for the customer's due, while the records go to the day and period
 * figures. Records in older forms must lead to the same kind of result without being rewritten.
 */
import { expect, test } from "vitest";
import { dayTotalSummary } from "../day/dayCloseTotals";
import { customerDue } from "../events/customerAccount";
import { settleExchange } from "../events/exchange";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { paymentTotals } from "../reports/figures/paymentTotals";
import { recordsAtHand } from "../reports/figures/recordsAtHand";
import { summarizeSales } from "../reports/figures/summarizeSales";
import { buildInstallmentPlan } from "../sale/installments";
import { accountRows } from "../sale/saleRecord";
import { saleReturnRows } from "./saleReturnRows";

/** A phone for 100,000 that had cost 80,000, with 20,000 paid now and 10 % on the rest. */
const bill: SaleOrder = {
  id: "INV-1",
  items: [
    { cartId: "1", productId: 1, sku: "A1", name: "Phone", quantity: 1, price: 100_000, cost: 80_000 },
  ] as CartLine[],
  subtotal: 100_000,
  discount: 0,
  tax: 0,
  total: 100_000,
  paymentMethod: "Credit",
  payments: { cash: 20_000, card: 0, bank: 0, easypaisa: 0 },
  khata: { previous: 0, paid: 20_000, onKhata: 88_000, balance: 88_000 },
  installment: buildInstallmentPlan(100_000, 20_000, 4, 10),
  customerId: "5",
  businessDate: "2026-03-02",
  time: "2026-03-02T10:00:00Z",
  cashier: "Ali",
  status: "completed",
};
const variants = [{ id: 1, productId: 1, sku: "A1", stock: 0 }] as Variant[];

/**
 * Nothing came back earlier, so this one return closes the bill and takes the whole markup with
 * it.
 */
const takenBackOn = (day: string) =>
  saleReturnRows(
    { id: "RTN-1", orderId: bill.id, quantities: { 1: 1 }, reason: "Other", user: "Ali" },
    { bill, variants },
    { day, now: new Date(`${day}T12:00:00Z`) },
  );

/** Before the markup stood on the return, it followed from the bill alone. */
const olderForm = ({ markupRefund: _, ...record }: SaleReturn): SaleReturn => record;

// The first figures are for the day of the sale, the second for the day of the return. On the same
// day they are one and the same; a month later the sale's day keeps its 88,000 and the return's
// day takes off 100,000 and 8,000.
test.each([
  [
    "on the same day",
    "2026-03-02",
    { credit: 80_000, markup: 0, returnedKhata: 100_000 },
    { credit: 80_000, markup: 0, returnedKhata: 100_000 },
  ],
  [
    "a month later",
    "2026-04-02",
    { credit: 88_000, markup: 8_000, returnedKhata: 0 },
    { credit: 0, returnedKhata: 100_000, returnedMarkup: 8_000 },
  ],
])("a phone on instalments that comes back %s leaves no markup anywhere", (_when, day, sold, returned) => {
  const { record, ledger } = takenBackOn(day);
  // 88,000 owed less 100,000 for the phone and 8,000 of markup leaves -20,000: the advance is now
  // the customer's.
  expect(customerDue([...accountRows(bill, new Date(bill.time)), ...ledger], "5")).toBe(-20_000);
  expect(record.markupRefund).toBe(8_000);

  // The second form lacks `markupRefund`, so the 8,000 has to be taken from the bill's plan.
  for (const returns of [[record], [olderForm(record)]]) {
    const figuresOf = (from: string, to: string) => recordsAtHand({ orders: [bill], returns, expenses: [], from, to });
    const whole = figuresOf("2026-03-01", "2026-04-30");
    expect(summarizeSales(whole)).toMatchObject({ revenue: 0, markup: 0, profit: 0 });
    const left = paymentTotals(whole).map(({ method, net }) => [method, net]);
    // The advance stands on the customer's account now.
    expect(left).toEqual([
      ["Cash", 20_000],
      ["Credit account", -20_000],
    ]);

    expect(dayTotalSummary("2026-03-02", [bill], returns)).toMatchObject(sold);
    expect(dayTotalSummary(day, [bill], returns)).toMatchObject(returned);
  }
});

test("until it comes back, the markup is earned, and the ways to pay share out all that is owed", () => {
  const month = recordsAtHand({ orders: [bill], returns: [], expenses: [], from: "2026-03-01", to: "2026-03-31" });
  const { revenue, markup, profit } = summarizeSales(month);
  // The profit is 20,000 on the phone and 8,000 of markup.
  expect([revenue, markup, profit]).toEqual([100_000, 8_000, 28_000]);
  // 20,000 in cash and 88,000 on the account make 108,000, so the markup is in the ways to pay but
  // not in the revenue.
  expect(paymentTotals(month).reduce((sum, { net }) => sum + net, 0)).toBe(revenue + markup);
});

test("who keeps the cover of a phone that comes back owes no markup once the advance has paid for it", () => {
  const cover = { cartId: "2", productId: 2, sku: "C1", name: "Cover", quantity: 2, price: 15_000, cost: 300 };
  // 110,000 is left after the advance, and 10 % of it is 11,000, hence 121,000 on the account.
  const both = {
    ...bill,
    items: [...bill.items, cover] as CartLine[],
    ...{ subtotal: 130_000, total: 130_000, installment: buildInstallmentPlan(130_000, 20_000, 4, 10) },
    khata: { previous: 0, paid: 20_000, onKhata: 121_000, balance: 121_000 },
  };
  const returns: SaleReturn[] = [];
  const rows = accountRows(both, new Date(both.time));
  // Takes one piece back and gives the new due. The record must join `returns` before the next
  // call, or the same markup would be taken off again.
  const takeBack = (cartId: string) => {
    const request = { id: `RTN-${returns.length}`, orderId: both.id, reason: "Other", user: "Ali" };
    const today = { day: "2026-03-02", now: new Date("2026-03-02T12:00:00Z") };
    const stored = { bill: both, returns, variants };
    const { record, ledger } = saleReturnRows({ ...request, quantities: { [cartId]: 1 } }, stored, today);
    returns.push(record);
    rows.push(...ledger);
    return customerDue(rows, "5");
  };
  // Covers for 30,000 stay, then for 15,000, then nothing.
  expect(["1", "2", "2"].map(takeBack)).toEqual([21_000, -5_000, -20_000]);
  // The 11,000 left with the second return, when the 15,000 kept fell below the advance of 20,000;
  // the third must not take it off twice.
  const { markup } = summarizeSales(
    recordsAtHand({ orders: [both], returns, expenses: [], from: "2026-03-01", to: "2026-03-31" }),
  );
  expect(markup).toBe(0);
});

test("the markup of exchanged goods comes off on the day on which their credit is paid back", () => {
  const [march, april] = ["2026-03-02", "2026-04-02"];
  const request = { id: "RTN-1", orderId: bill.id, quantities: { 1: 1 }, reason: "Other", user: "Ali" };
  const at = (day: string) => ({ day, now: new Date(`${day}T12:00:00Z`) });
  const exchange = saleReturnRows({ ...request, exchanging: true }, { bill, variants }, at(march));
  const figures = (exchanged: SaleReturn) => {
    // A new sale of 0 uses none of the credit, so all of it is paid back in April.
    const { record } = settleExchange({ exchanged, returnedBill: exchange.bill }, 0, at(april));
    // Gives four figures for March, then the same four for April.
    return [march, april].flatMap((day) => {
      const records = recordsAtHand({ orders: [bill], returns: [record], expenses: [], from: day, to: day });
      const { credit, returnedKhata, returnedMarkup } = dayTotalSummary(day, [bill], [record]);
      return [credit, returnedKhata, returnedMarkup, summarizeSales(records).markup];
    });
  };
  // March still has the full 88,000 and its 8,000 of markup; April takes off 100,000 and the
  // 8,000.
  expect(figures(exchange.record)).toEqual([88_000, 0, 0, 8_000, 0, 100_000, 8_000, -8_000]);

  // An older program took it off at once.
  const khataCredit = { customerId: "5", amount: 100_000 };
  // Its credit names no markup, so none went along with the exchange: the 8,000 leaves with the
  // goods in March, and April has only the 100,000.
  const older: SaleReturn = { ...exchange.record, khataCredit, markupRefund: 8_000 };
  expect(figures(older)).toEqual([80_000, 0, 0, 0, 0, 100_000, 0, 0]);
  expect(figures(olderForm(older))).toEqual([80_000, 0, 0, 0, 0, 100_000, 0, 0]);
});
