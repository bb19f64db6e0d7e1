import type { DayCloseRecord } from "../records/dayClose";

/** What the shop knows of the days of one counter. */
interface CounterDays {
  /** The first day that is not closed. */
  open: string;
  closes: readonly Pick<DayCloseRecord, "refusedSales">[];
}

/**
 * The day on which something counts that a counter has done by itself, when it comes to the shop's records later. Not
 * the clock decides, but whether a day close has counted it: what none has counted, although its own day is closed,
 * counts on the first open one. `counted` is the number of a bill, or the id of a return whose credit was paid back, that
 * a close may have counted while it was refused.
 */
export function countingDay(day: string, { open, closes }: CounterDays, counted?: string): string {
  if (day >= open) return day;
  const isCounted = counted !== undefined && closes.some(({ refusedSales }) => refusedSales?.includes(counted));
  return isCounted ? day : open;
}
