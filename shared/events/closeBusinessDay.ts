import { dayBefore, nextBusinessDate } from "../day/businessDay";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import {
  countedAhead,
  firstDayOf,
  openPeriod,
  paidBackInPeriod,
  periodTotals,
  type RefusedRecords,
  salesOfPeriod,
  withRefused,
} from "../day/openPeriod";
import type { DayCloseRecord } from "../records/dayClose";
import { Refusal } from "../refusal";
import { stableEditJson } from "../stableJson";
import { shopEvent } from "./event";

interface DayCloseRequest {
  /** As the cashier has seen and counted it. Its id is made once for each period, so that it is closed once. */
  close: DayCloseRecord;
  /** The business date that the period has begun with. */
  openDate: string;
  /** The last day up to today that has records: what a shop server of the version before closes. */
  lastDay?: string;
  /** A counter of the version before asks: it doesn't know what was counted already. */
  byDates?: boolean;
  /** What the shop server's lists don't have, although it has moved the cash in the drawer. */
  refused?: RefusedRecords;
}

const NOTHING: RefusedRecords = { sales: [], returns: [] };

const startOf = ({ periodFrom = "" }: DayCloseRecord) => Date.parse(periodFrom);

/**
 * Closes the business day, for good, and opens the next one. What was sold or paid after the cashier has seen the totals
 * belongs to no close, so it stops this one. Answers the close as it is stored.
 */
export const closeBusinessDay = shopEvent({
  asks({ close, openDate }: DayCloseRequest) {
    const since = firstDayOf({ openDate, from: startOf(close) || Date.parse(openDate) });
    return {
      ...BUSINESS_DAY,
      sales: { of: "pos_completed_orders", since },
      returns: { of: "pos_returns", since },
      cash: { of: "pos_cash_txns", since },
      expenses: { of: "pos_expenses", since },
    };
  },

  plan(
    { close, refused = NOTHING, byDates = false },
    { sales = [], returns = [], cash = [], expenses = [], ...day },
    now,
  ) {
    const { closes = [] } = day;
    const known = closes.find(({ id }) => id === close.id);
    if (known && !isSame(known, close)) {
      throw new Refusal("This day close is already saved with different details. Refresh and review it.");
    }
    if (known) return { answer: known as DayCloseRecord | undefined };

    const from = startOf(close);
    const shown = Date.parse(close.closedAt);
    if (Number.isNaN(shown) || Number.isNaN(from)) throw new Refusal("Check the day-close period and try again.");
    // The clock was set back since the last close. Their order is that of their times.
    const closedAt = shown > from ? close.closedAt : new Date(from + 1).toISOString();
    const isOvertaken = closes.some(({ date, closedAt }) =>
      closedAt ? Date.parse(closedAt) > from : date === close.date,
    );
    if (isOvertaken) throw new Refusal("Another day close was saved. Refresh the totals before closing again.");
    const period = { ...openPeriod(businessDays(day, now.getTime()), closes, byDates), from };
    const { openDate: open, today } = period;
    const leavesDayOpen = period.counted !== undefined && close.date === dayBefore(open);
    if ((close.date < open && !leavesDayOpen) || close.date > today) {
      throw new Refusal("The business date changed. Refresh Day Close and review the totals.");
    }

    const records = { ...withRefused(sales, returns, refused), cash, expenses };
    const totals = periodTotals(period, close.totals.opening, records);
    if (stableEditJson(totals) !== stableEditJson(close.totals)) {
      throw new Refusal("Cash has moved while closing. Check the new totals, then close the day.");
    }

    const next = nextBusinessDate(close.date);
    const taken = [...salesOfPeriod(period, refused.sales), ...paidBackInPeriod(period, refused.returns)];
    const refusedSales = taken.map(({ id }) => String(id));
    const stored = {
      ...close,
      closedAt,
      ...(open < close.date && { firstDate: open }),
      nextBusinessDate: next,
      ...(leavesDayOpen && { leavesDayOpen }),
      ...(!byDates && {
        countedAhead: countedAhead(period, { openDate: next, from: Date.parse(closedAt) }, records),
      }),
      ...(refusedSales.length > 0 && { refusedSales }),
    };
    return { sets: { pos_day_closes: [stored, ...closes], pos_business_day: next }, answer: stored };
  },

  inShop: {
    command({ close: { counted = 0, totals, ...close }, lastDay: date = close.date }) {
      const action = {
        kind: "dayClose" as const,
        date,
        opening: totals.opening,
        counted,
        totals,
        takesOffCounted: true,
      };
      return { to: "customer", request: { op: "submit", action } };
    },
    answer: ({ dayClose }) => dayClose,
  },
});

/** A second press closes the same period a little later. */
function isSame(stored: DayCloseRecord, close: DayCloseRecord) {
  const {
    firstDate: _first,
    nextBusinessDate: _next,
    refusedSales: _refused,
    leavesDayOpen: _open,
    countedAhead: _ahead,
    ...known
  } = stored;
  return stableEditJson({ ...known, closedAt: "" }) === stableEditJson({ ...close, closedAt: "" });
}
