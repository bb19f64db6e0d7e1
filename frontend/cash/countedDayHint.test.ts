// @vitest-environment jsdom
import { expect, test } from "vitest";
import type { CashEntry, Expense } from "../../shared/records/cash";
import { openRealShop } from "../core/testing/realShop";
import { countedCashNotice } from "./countedDayHint";

/**
 * The expense and the entry below are dated today but were created last evening at 15:00, before
 * the close at 17:00. That close has therefore counted them ahead.
 */
const [YESTERDAY, TODAY] = ["2025-03-09", "2025-03-10"];
const LAST_EVENING = "2025-03-09T15:00:00.000Z";
const expense = { id: "1", date: TODAY, amount: 300, paymentMethod: "cash", createdAt: LAST_EVENING } as Expense;
const entry = {
  id: "2",
  date: TODAY,
  amount: 50,
  direction: "in",
  method: "cash",
  createdAt: LAST_EVENING,
} as CashEntry;

test("what last evening's second close has counted is corrected with a word on today's drawer", async () => {
  const close = { id: "DC-2", date: YESTERDAY, nextBusinessDate: TODAY, closedAt: "2025-03-09T17:00:00.000Z" };
  const countedAhead = { cashExpenses: 300, cashReceived: 50 };
  await openRealShop({ pos_business_day: TODAY, pos_day_closes: [{ ...close, leavesDayOpen: true, countedAhead }] });
  const corrected = (amount: number, by = "cash") => countedCashNotice(expense, { date: TODAY, amount, by });
  // An expense has no direction and counts as money out: -3000 instead of -300 makes 2700 less,
  // and -100 instead of -300 makes 200 more.
  expect(corrected(3_000)).toContain("will expect Rs. 2,700 less. If no cash goes out now, enter it as Cash In");
  expect(corrected(100)).toContain("will expect Rs. 200 more. If no cash comes in now, enter it as Cash Out");
  // Paid by bank, nothing leaves the drawer any more, so the whole 300 comes back.
  expect(corrected(300, "bank")).toContain("Rs. 300 more");
  expect([countedCashNotice(expense), countedCashNotice(entry)]).toEqual([
    expect.stringContaining("Rs. 300 more"),
    expect.stringContaining("Rs. 50 less"),
  ]);
  // Created after the close, so no close has counted it. The other silent cases are an unchanged
  // amount, a corrected amount of 0 and no stored entry.
  const ofToday = { ...expense, createdAt: "2025-03-10T05:00:00.000Z" };
  expect([corrected(300), corrected(0), countedCashNotice(ofToday), countedCashNotice(undefined)]).toEqual(
    Array(4).fill(undefined),
  );
});
