import { remember } from "../boundedCache";
import type { DayCloseRecord } from "../records/dayClose";
import { Refusal } from "../refusal";

/** A moment as records and clocks give it: a time object, a date-time text or milliseconds. */
export type Instant = Date | string | number;

/** What these rules read of a day close. */
type CloseTimes = Partial<Pick<DayCloseRecord, "closedAt" | "nextBusinessDate">>;

/** The business day changes this many hours after local midnight. */
const DAY_ROLL_HOUR = 4;
/** The business date moves on by itself across at most this many days without a close or a bill. */
const MAX_ROLL_DAYS = 31;

const HOUR = 3_600_000;
const DAY = 24 * HOUR;

const dayCache = new Map<string | number, string>();

/** The local calendar date (YYYY-MM-DD) of an instant; the empty text when it is none. */
export function localDay(value: Instant): string {
  const key = value instanceof Date ? value.getTime() : value;
  return dayCache.get(key) ?? remember(dayCache, key, writeLocalDate(new Date(key)));
}

function writeLocalDate(date: Date): string {
  if (Number.isNaN(date.getTime())) return "";
  const year = String(date.getFullYear()).padStart(4, "0");
  const month = String(date.getMonth() + 1).padStart(2, "0");
  return `${year}-${month}-${String(date.getDate()).padStart(2, "0")}`;
}

/** The business day that the clock alone gives: until 4 in the morning still the day before. */
export function calendarBusinessDay(now: Instant): string {
  return writeLocalDate(new Date(new Date(now).getTime() - DAY_ROLL_HOUR * HOUR));
}

/** Whether a value names a real calendar date as YYYY-MM-DD. */
export function validBusinessDate(value: unknown): value is string {
  if (typeof value !== "string" || !/^\d{4}-\d{2}-\d{2}$/.test(value)) return false;
  const date = new Date(`${value}T00:00:00Z`);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(value);
}

/** The calendar date after a business date. */
export function nextBusinessDate(date: string): string {
  if (!validBusinessDate(date)) throw new Refusal("Invalid business date.");
  return new Date(Date.parse(`${date}T00:00:00Z`) + DAY).toISOString().slice(0, 10);
}

/** The calendar date so many days before a business date. */
export const daysBefore = (date: string, days: number): string =>
  new Date(Date.parse(`${date}T00:00:00Z`) - days * DAY).toISOString().slice(0, 10);

/** The calendar date before a business date. */
export const dayBefore = (date: string): string => daysBefore(date, 1);

/** How many days lie between two business dates. */
export const daysBetween = (first: string, last: string): number =>
  (Date.parse(`${last}T00:00:00Z`) - Date.parse(`${first}T00:00:00Z`)) / DAY;

/** Whether nothing has happened in the shop for so long after a day that a wrong clock is likelier. */
export function isLongAgo(day: string, now: Instant): boolean {
  return daysBetween(day, calendarBusinessDay(now)) > MAX_ROLL_DAYS;
}

/** When the latest close was made, in milliseconds. */
export function lastClosedAt(closes: readonly CloseTimes[]): number | null {
  let latest: number | null = null;
  for (const close of closes) {
    const time = Date.parse(close.closedAt ?? "");
    if (!Number.isNaN(time) && (latest === null || time > latest)) latest = time;
  }
  return latest;
}

/**
 * The business date on which a bill made now counts: today's, unless the open day, the last close and the last bill lie
 * so far back that the clock is likely to be wrong. Then it stays at the latest of them. `lastBillDay` is the greatest
 * business date among this PC's own bills: their times come from the same clock.
 */
export function currentDateFor(
  openDay: string,
  closes: readonly CloseTimes[],
  now: Instant,
  lastBillDay?: string | null,
): string {
  const today = calendarBusinessDay(now);
  if (!validBusinessDate(openDay) || today <= openDay) return openDay;
  const closedAt = lastClosedAt(closes);
  const lastClosedDay = closedAt === null ? "" : calendarBusinessDay(closedAt);
  const latest = [openDay, lastClosedDay, lastBillDay ?? ""].reduce((day, other) => (other > day ? other : day));
  return isLongAgo(latest, now) ? latest : today;
}

/** The last day of which the shop is certain: that of a bill, or a later one that a person has confirmed at its PC. */
export const laterConfirmed = <Day extends string | null | undefined>(
  billDay: Day,
  confirmed: string | undefined,
  now: Instant,
): Day | string =>
  confirmed && confirmed > (billDay ?? "") && confirmed <= calendarBusinessDay(now) ? confirmed : billDay;

/**
 * The date of a bill made now: today's, or the later one that it names. Where the shop's own date stands still after a month
 * without a sale, a cashier has said that the clock is right; no clock tells of a day that is still to come.
 */
export function dateOfBill(named: string | undefined, today: string, now: Instant): string {
  return named && named > today && named <= calendarBusinessDay(now) ? named : today;
}

/** The business date that the latest close opened, or the given one before any close did. */
export function activeBusinessDate(closes: readonly CloseTimes[], initial: string): string {
  let active = initial;
  let latest = Number.NEGATIVE_INFINITY;
  for (const close of closes) {
    const time = Date.parse(close.closedAt ?? "");
    if (!validBusinessDate(close.nextBusinessDate) || Number.isNaN(time) || time <= latest) continue;
    latest = time;
    active = close.nextBusinessDate;
  }
  return active;
}

/** The business day on which a record counts. */
export function recordDay(row: { businessDate?: string; time?: Instant | null; date?: string }): string {
  if (validBusinessDate(row.businessDate)) return row.businessDate;
  if (row.time) return localDay(row.time);
  return row.date ?? "";
}

/** Local midnight at the start of a date, in milliseconds; not-a-number for a text that is no date. */
export function startOfDay(date: string): number {
  return validBusinessDate(date) ? new Date(`${date}T00:00:00`).getTime() : Number.NaN;
}

/** When the next business day begins by the clock, in milliseconds. */
export function startOfNextBusinessDay(now: Instant): number {
  return startOfDay(nextBusinessDate(calendarBusinessDay(now))) + DAY_ROLL_HOUR * HOUR;
}

/** The last millisecond of a local date. */
export function endOfDay(date: string): number {
  return validBusinessDate(date) ? startOfDay(nextBusinessDate(date)) - 1 : Number.NaN;
}
