/*
 * Checks the plain calculations behind the Kissan screens, with today passed in as text so that no
 * clock needs faking. They cover when a bill becomes late, in which month received money counts,
 * and how much of a bill the card paid.
 */
import { expect, test } from "vitest";
import type { TimedSale } from "../../core/providers/orders";
import { kissanAmount, kissanStatus } from "./kissanStatus";

/**
 * What is passed in `more` comes last and replaces the defaults.
 */
const bill = (id: string, time: string, more = {}) =>
  ({
    id,
    time: new Date(`${time}+05:00`),
    paymentMethod: "Kissan Card",
    total: 1_000,
    payments: { kissan: 1_000 },
    ...more,
  }) as unknown as TimedSale;
const settled = (invoiceId: string, receivedOn: string) => ({
  id: `ks-${invoiceId}`,
  invoiceId,
  amount: 1_000,
  receivedOn,
  user: "Amina",
  at: "2026-03-16T10:00:00.000Z",
});

// INV-3 was sold late on the 10th under the business date of the 9th, and waits from the 10th. It
// was fully returned and is owed all the same; INV-4 was paid in cash and never appears.
test("a bill is late on the seventh day after its own, by the calendar", () => {
  const orders = [
    bill("INV-3", "2026-03-10T23:30:00", { businessDate: "2026-03-09", status: "fully_returned" }),
    bill("INV-2", "2026-03-10T09:00:00"),
    bill("INV-1", "2026-03-12T09:00:00"),
    bill("INV-4", "2026-03-01T09:00:00", { paymentMethod: "Cash", payments: { cash: 1_000 } }),
  ];
  const on = (today: string) => {
    const { due, lateCount, lateTotal, oldestDays } = kissanStatus(orders, [], today);
    return [due.map(({ sale, waiting }) => `${sale.id} ${waiting}`), oldestDays, lateCount, lateTotal];
  };
  // INV-1 is dated two days after this today, and its wait stops at 0 instead of going below.
  expect(on("2026-03-10")).toEqual([["INV-2 0", "INV-3 0", "INV-1 0"], 0, 0, 0]);
  expect(on("2026-03-16")).toEqual([["INV-2 6", "INV-3 6", "INV-1 4"], 6, 0, 0]);
  // Two bills reach 7 days together: 2 × 1,000 = 2,000. INV-1 is at 5 and isn't late.
  expect(on("2026-03-17")).toEqual([["INV-2 7", "INV-3 7", "INV-1 5"], 7, 2, 2_000]);
});

test("what was received counts in the month in which the bank paid", () => {
  const orders = ["A", "B", "C"].map((id) => bill(id, "2026-02-20T09:00:00"));
  // The last settlement has no bill among the orders, yet it counts: with C it makes the 2,000 of
  // March, while A belongs to February.
  const settlements = [settled("A", "2026-02-27"), settled("C", "2026-03-02"), settled("of last year", "2026-03-03")];
  const { due, paid, dueTotal, receivedThisMonth } = kissanStatus(orders, settlements, "2026-03-16");
  expect(due.map(({ sale }) => sale.id)).toEqual(["B"]);
  expect(paid.map(({ invoiceId }) => invoiceId)).toEqual(["of last year", "C", "A"]);
  expect([dueTotal, receivedThisMonth]).toEqual([1_000, 2_000]);
});

// Without a recorded card payment the exchange is taken off the total: 12,000 − 2,000 = 10,000,
// and 1,500 − 2,000 stops at 0. A recorded one wins over the total of 900, and is rounded because
// adding such fractions in floating point needn't give 300.3 exactly.
test.each([
  [{ paymentMethod: "Kissan Card", total: 12_000, exchange: { amount: 2_000 } }, 10_000],
  [{ paymentMethod: "Kissan Card", total: 1_500, exchange: { amount: 2_000 } }, 0],
  [{ paymentMethod: "Kissan Card", total: 900, payments: { kissan: 100.1 + 200.2 } }, 300.3],
  [{ paymentMethod: "Cash", total: 900 }, 0],
])("the card's part of %o is Rs. %d", (sale, amount) => {
  expect(kissanAmount(sale as unknown as TimedSale)).toBe(amount);
});
