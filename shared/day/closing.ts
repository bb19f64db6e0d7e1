import { wholePaisa } from "../money/money";
import { calendarBusinessDay, dayBefore, daysBetween, startOfDay } from "./businessDay";
import { beganEarlier, isUncounted } from "./countedSelling";
import { type CountedSale, closedOn, closingDate, type DatedRow, rowTime } from "./dayCloseTotals";
import { type DayRecords, datesOf, leftInDrawer, type OpenPeriod, salesOfPeriod } from "./openPeriod";

/** The open day is ahead of the calendar after two closes on one day; further, a wrong clock has carried it there. */
const MOST_DAYS_AHEAD = 7;
/** Nobody forgets a longer holiday: the clock may be wrong. */
const MOST_DAYS_WITHOUT_BILL = 7;

/** Whether a day is ahead of the calendar because others were counted early. */
export const isAheadOfCalendar = (day: string, calendarDay: string): boolean =>
  day > calendarDay && daysBetween(calendarDay, day) <= MOST_DAYS_AHEAD;

/** All that a day close counts. What an exchange has left is paid on another day than the goods came back. */
const datedRows = ({ sales, returns, cash, expenses }: DayRecords): (readonly DatedRow[])[] => [
  ...[sales, returns, cash, expenses],
  returns.map(({ exchangeSettledDate: date, exchangeSettledAt: time }) => ({ date, time })),
];

/** The last day up to today that has records. */
export const lastRecordedDay = ({ openDate, today }: OpenPeriod, records: DayRecords): string =>
  closingDate(openDate, today, ...datedRows(records));

/**
 * Whether a record is one that the last close can't have counted. By its time, so for what is shown alone: no sum goes by it.
 * `clock` is the time of the clock that times closes and bills.
 */
const isNewSince = (from: number, clock: number) => (row: DatedRow) =>
  // Set back since, it tells nothing.
  clock < from || rowTime(row, row.time) > from;

/** Whether anything was done on a date after a moment. */
export const isWorkedOn = (date: string, since: number, records: DayRecords): boolean =>
  datedRows(records).some((rows) => rows.some((row) => closedOn(row) === date && rowTime(row, row.time) > since));

/**
 * The business date that a close made now is written for; it opens the day after it. Written for the day before the open one,
 * it leaves that open. `now` tells the date and `clock` the time of closes: at the shop server they are those of two PCs.
 */
export function periodClosingDate(period: OpenPeriod, records: DayRecords, now: number, clock = now): string {
  const { openDate, today, from, counted } = period;
  const calendarDay = calendarBusinessDay(now);
  const isStillToCome = isAheadOfCalendar(openDate, calendarDay);
  // With a clock that begins the same day anew each morning, the date would else stand still.
  // Before the first close, the period begins with its date, and no clock has said that.
  const isFirst = from === startOfDay(openDate);
  const beginsAnew = !isFirst && clock < from && calendarBusinessDay(clock) === calendarBusinessDay(from);
  const endsEarlierDay = today === calendarDay && beganEarlier(period, records.sales, now, clock);
  if ((isStillToCome && !beginsAnew) || (endsEarlierDay && openDate === today)) {
    // A day that was counted by its dates is over.
    return counted ? dayBefore(openDate) : openDate;
  }
  return lastRecordedDay(endsEarlierDay ? { ...period, today: dayBefore(today) } : period, records);
}

/** Whether days before the closing date are closed along with it on which somebody has worked since the last close. */
export function closesEarlierDay({ openDate, from }: OpenPeriod, closing: string, records: DayRecords, now: number) {
  const isNew = isUncounted(from, now);
  return datedRows(records).some((rows) =>
    rows.some((row) => closedOn(row) >= openDate && closedOn(row) < closing && isNew(rowTime(row, row.time))),
  );
}

/** The dates between which no bill was made for more than a week, before the closing date; the last such ones. */
export function daysWithoutBill({ openDate }: OpenPeriod, closing: string, sales: readonly CountedSale[]) {
  const sold = new Set(sales.map(closedOn).filter((day) => day > openDate && day < closing));
  const days = [openDate, ...[...sold].sort(), closing];
  const gaps = days.slice(1).map((until, place) => ({ since: days[place] as string, until }));
  return gaps.findLast(({ since, until }) => daysBetween(since, until) > MOST_DAYS_WITHOUT_BILL);
}

/** What was sold on the dates of the period before the last close, which has counted it, in rupees. */
export function soldBeforeClose(period: OpenPeriod, sales: readonly CountedSale[], now: number): number {
  const isNew = isNewSince(period.from, now);
  const counted = salesOfPeriod(datesOf(period), sales).filter((sale) => !isNew(sale));
  return counted.reduce((paisa, { total }) => paisa + wholePaisa(total), 0) / 100;
}

/** What lies in the drawer of bills that the clock has dated later than today, until a close has counted it. */
export function cashDatedAhead(period: OpenPeriod, records: DayRecords, now: number) {
  const { today, from, counted } = period;
  const sales = salesOfPeriod(period, records.sales);
  const ahead = sales.filter((sale) => closedOn(sale) > today);
  if (!counted || ahead.length === 0) return undefined;
  const isNew = isNewSince(from, now);
  const countedOfToday = sales.filter((sale) => closedOn(sale) <= today && !isNew(sale));
  const countedBefore = wholePaisa(counted.cashSales ?? 0) - leftInDrawer({ sales: countedOfToday });
  const paisa = leftInDrawer({ sales: ahead }) - Math.max(0, countedBefore);
  if (paisa <= 0) return undefined;
  const days = ahead.map(closedOn).sort();
  return { amount: paisa / 100, first: days[0] as string, last: days.at(-1) as string };
}
