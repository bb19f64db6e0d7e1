import { nextBusinessDate, validBusinessDate } from "../day/businessDay";
import { BUSINESS_DAY } from "../day/businessDays";
import type { DayCloseRecord } from "../records/dayClose";
import { shopEvent } from "./event";

/**
 * Stores a day close that the shop had before it came back from a copy. The cash was counted then, so it stays as it is, and
 * nothing is counted anew. Of one that the shop has, it keeps what was reported of it.
 */
export const keepEarlierClose = shopEvent({
  asks: (_close: DayCloseRecord) => BUSINESS_DAY,
  plan(close, { openDay = "", closes = [] }) {
    const known = closes.find(({ id }) => id === close.id);
    if (known) {
      const { reported } = close;
      if (!reported || known.reported) return { answer: undefined };
      const others = closes.filter((other) => other !== known);
      return { sets: { pos_day_closes: [{ ...known, reported }, ...others] }, answer: undefined };
    }
    const next = close.nextBusinessDate ?? (validBusinessDate(close.date) ? nextBusinessDate(close.date) : "");
    return {
      sets: { pos_day_closes: [close, ...closes], ...(next > openDay && { pos_business_day: next }) },
      answer: undefined,
    };
  },
});
