import { calendarBusinessDay } from "./businessDay";
import { type CountedSale, closedOn, rowTime, wasImported } from "./dayCloseTotals";
import { firstDayOf, type OpenPeriod } from "./openPeriod";

const HOUR = 3_600_000;
/** For so long (ms) after a count the shop still serves late customers. */
const LATE_CUSTOMERS = HOUR;
/** A drawer that has sold nothing for so long begins anew with its next bill. */
const PAUSE = 4 * HOUR;
/** Whoever counts sooner after the first bill is late with the day before, unless that is counted. */
const MOST_OF_A_DAY = 4 * HOUR;

/**
 * Whether what was done at a time calls for another count of the drawer, the last one being at `from`: nobody counts again for
 * late customers. `clock` is the time of the clock that times bills and closes; set back since, it tells nothing.
 */
export const isUncounted = (from: number, clock: number) => (time: number) =>
  clock < from || time > from + LATE_CUSTOMERS;

/**
 * Whether the selling that is counted now began before today. Bills without a long pause between them belong together, whether
 * counted or not: the second shift to the first, and the hours after midnight to the evening. `now` tells today's date.
 */
export function beganEarlier(period: OpenPeriod, sales: readonly CountedSale[], now: number, clock: number): boolean {
  const { from } = period;
  const isNew = isUncounted(from, clock);
  // A screen can hold older ones, which the shop server doesn't look at.
  const firstDay = firstDayOf(period);
  const times = sales
    .filter((sale) => closedOn(sale) >= firstDay && !wasImported(sale))
    .map((sale) => rowTime(sale, sale.time))
    .filter((time) => time <= clock)
    .sort((a, b) => a - b);
  const begun: number[] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (const time of times) {
    const isAfterPause = time - last >= PAUSE;
    // With a late customer the selling can go on, but it doesn't begin.
    if (isAfterPause && time > from && !isNew(time)) continue;
    if (isAfterPause) begun.push(time);
    last = time;
  }
  // Where nothing was sold, the drawer is that of the hours before: counted at 5 in the morning, of the night.
  const unsold = clock - MOST_OF_A_DAY;
  const [latest = unsold, before = unsold] = begun.reverse();
  const lasted = clock - latest;
  const isOfLatest = lasted >= MOST_OF_A_DAY || (lasted >= HOUR && !times.some((time) => time < latest && isNew(time)));
  const began = isOfLatest ? latest : before;
  return calendarBusinessDay(now - (clock - began)) < calendarBusinessDay(now);
}
