/*
 * Closes a counter's day without going through the form: it reads the stored records from the
 * page, works out period and totals with the shared day functions, and submits them as one action.
 * A sale between reading and submitting gets the close refused, and everything is read again.
 */
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { businessDays } from "../../shared/day/businessDays";
import { lastRecordedDay } from "../../shared/day/closing";
import { ofCounter, openPeriod, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import { stored } from "./screens";
import { submit } from "./sharedShop";

export const closesAt = (page: Page) => stored<DayCloseRecord[]>(page, "pos_day_closes");

/** Closes a PC's day with what its screen shows; again when something was sold meanwhile. */
export async function closeDay(page: Page, counterId: string): Promise<void> {
  for (;;) {
    // The time comes from the page, whose clock a test may have shifted from the runner's.
    const [closes, sales, openDay, now] = await Promise.all([
      closesAt(page),
      stored<SaleOrder[]>(page, "pos_completed_orders"),
      stored<string>(page, "pos_business_day"),
      page.evaluate(() => Date.now()),
    ]);
    // Only sales are counted, so this suits a counter without returns, cash entries or expenses.
    const records = ofCounter({ sales: withTimes(sales), returns: [], cash: [], expenses: [] }, counterId);
    const period = openPeriod(businessDays({ openDay, closes }, now), closes);
    const totals = periodTotals(period, 0, records);
    const date = lastRecordedDay(period, records);
    const action = { kind: "dayClose", date, opening: 0, counted: totals.expected, totals, takesOffCounted: true };
    const refusal = await submit(page, action).then(() => undefined, String);
    if (!refusal) return;
    // Any other refusal fails the test here, where the loop would otherwise repeat it endlessly.
    expect(refusal).toContain("A sale was completed while closing");
  }
}
