/*
 * Turns the day that the cashier has counted into a stored close and moves the shop on to its next
 * business day. Sales from before the stored ones are queried first, then a serialized write works
 * out the totals again from the stored rows and lets the close through only if they equal those in
 * the record. A record that is already stored writes nothing, and after a failure the stored
 * closes are read once more to tell a lost answer from a real refusal.
 */
import { nextBusinessDate } from "../../../shared/day/businessDay";
import { BUSINESS_DAY, businessDays } from "../../../shared/day/businessDays";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { SaleOrder } from "../../../shared/records/sale";
import type { Stored } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { stableEditJson } from "../../../shared/stableJson";
import { businessDaysForWrite } from "../../core/providers/businessDayClient";
import { heldSalesFrom, querySales } from "../../core/store/historyQueries";
import { refreshDataKeys, sharedRowsAsync } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { withTimes } from "../../core/text/recordTime";
import { firstDayOf, periodTotals } from "./openPeriod";

/** What the drawer holds follows from these. */
const COUNTED = {
  sales: "pos_completed_orders",
  returns: "pos_returns",
  cash: "pos_cash_txns",
  expenses: "pos_expenses",
} as const;

/**
 * Any part may be missing; closeRows takes a missing list as empty.
 */
type StoredDay = { [Name in keyof typeof COUNTED]?: Stored<(typeof COUNTED)[Name]> } & {
  openDay?: string;
  closes?: readonly DayCloseRecord[];
};

/**
 * Closes the business day on this PC, for good, and opens the next one. What was sold or paid after the cashier has seen
 * the totals belongs to no close, so it stops this one. The same close again changes nothing more.
 */
export async function saveDayClose(record: DayCloseRecord): Promise<void> {
  const from = Date.parse(record.periodFrom ?? "");
  // A missing or unreadable time parses to NaN, and no comparison with NaN is true. Asking for
  // "not later" therefore refuses those too, where "earlier or equal" would let them pass.
  if (!(Date.parse(record.closedAt) > from)) throw new Refusal("Check the day-close period and try again.");
  const { open } = await businessDaysForWrite();
  const olderSales = await querySales({ businessFrom: firstDayOf({ openDate: open, from }), to: heldSalesFrom() });
  try {
    await withSerializedDataWrite({ ...BUSINESS_DAY, ...COUNTED }, (stored) =>
      isSaved(record, stored.closes) ? null : closeRows(record, from, stored, olderSales),
    );
  } catch (error) {
    // The answer alone may have been lost.
    await refreshDataKeys(Object.values(BUSINESS_DAY));
    // If the closes cannot be read either, the empty list counts as not saved and the first error
    // reaches the cashier.
    if (!isSaved(record, await sharedRowsAsync("pos_day_closes").catch(() => []))) throw error;
  }
}

/**
 * Tells three cases apart: an unknown id is not saved, the same details are saved, and the same id
 * with other details is refused.
 */
function isSaved(record: DayCloseRecord, closes: readonly DayCloseRecord[] = []): boolean {
  const known = closes.find(({ id }) => id === record.id);
  if (!known) return false;
  // closeRows adds these two fields on saving, so they are left out here; otherwise a repeated
  // close would never equal its own record.
  const { firstDate: _first, nextBusinessDate: _next, ...saved } = known;
  if (stableEditJson(saved) === stableEditJson(record)) return true;
  throw new Refusal("This day close is already saved with different details. Refresh and review it.");
}

/** What a day close writes. Fails with the sentence for the cashier. */
function closeRows(record: DayCloseRecord, from: number, stored: StoredDay, olderSales: readonly SaleOrder[]) {
  const { closes = [], sales = [], returns = [], cash = [], expenses = [] } = stored;
  // A close that ended exactly at the start of this period is the one before it and does no harm;
  // one that ended later has taken part of it. Closes without a time can only be told by their
  // date.
  const isOvertaken = closes.some(({ date, closedAt }) =>
    closedAt ? Date.parse(closedAt) > from : date === record.date,
  );
  if (isOvertaken) {
    throw new Refusal("Another day close was saved. Refresh the totals before closing again.");
  }
  const { open, today } = businessDays(stored, Date.now());
  // Both ends are allowed, so a day that was left open can be closed later, up to today.
  if (record.date < open || record.date > today) {
    throw new Refusal("The business date changed. Refresh Day Close and review the totals.");
  }

  const records = { sales: withTimes([...sales, ...olderSales]), returns: withTimes(returns), cash, expenses };
  // The opening cash comes from the record itself, so the comparison below is about what has moved
  // since. A sale of Rs. 300 stored after the cashier saw the totals makes the two differ.
  const totals = periodTotals({ openDate: open, today, from }, record.totals.opening, records);
  if (stableEditJson(totals) !== stableEditJson(record.totals)) {
    throw new Refusal("Cash has moved while closing. Check the new totals, then close the day.");
  }

  const next = nextBusinessDate(record.date);
  // firstDate is kept only when the close spans several days: open since 7 March and closed for 9
  // March, it holds the 7th.
  const close = { ...record, ...(open < record.date && { firstDate: open }), nextBusinessDate: next };
  // The new close goes in front, and the next open day is set in the same write, so neither is
  // asked for without the other.
  return { sets: { pos_day_closes: [close, ...closes], pos_business_day: next } };
}
