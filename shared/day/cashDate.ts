import type { CashEntry } from "../records/cash";
import type { DayCloseRecord, DayCloseTotals } from "../records/dayClose";
import { calendarBusinessDay, localDay } from "./businessDay";
import type { BusinessDays } from "./businessDays";

/**
 * The date of a document's row in the cash book. The cash of closed days was counted, and that of coming ones is not
 * there yet: the row keeps the document's date only within the open period.
 */
export function cashDate(date: string, { open, today }: BusinessDays): string {
  return date >= open && date <= today ? date : today;
}

/** Whether somebody who enters a date means today by it. */
export const meansToday = (date: string, now: number): boolean =>
  date === calendarBusinessDay(now) || date === localDay(now);

interface MovedCash {
  date: string;
  /** How it was paid. */
  by: string;
}

/**
 * The date of an expense or cash entry that somebody enters. What is taken from the drawer today counts on the open day, also
 * where that is tomorrow, after a count at noon. Once stored, it stays where it was counted.
 */
export function enteredDate({ date, by }: MovedCash, stored: MovedCash | undefined, open: string, now: number): string {
  const isStored = stored?.by === "cash" && stored.date === date;
  return by === "cash" && !isStored && date < open && meansToday(date, now) ? open : date;
}

/** A line of the cash book, or an expense, which has no direction. */
type CountedRow = Pick<CashEntry, "date" | "createdAt"> & Partial<Pick<CashEntry, "direction">>;

const COUNTED_AS = { in: "cashReceived", out: "cashOut", expense: "cashExpenses" } as const;

/**
 * Whether a close has counted a row of a day that it didn't close: after a first count at noon, what is paid until the evening
 * has the date of tomorrow. By its time, like all that no sum goes by.
 */
export function isCountedAhead(
  { date, createdAt, direction }: CountedRow,
  { countedAhead, nextBusinessDate = "", closedAt }: DayCloseRecord,
  as: keyof DayCloseTotals = COUNTED_AS[direction ?? "expense"],
): boolean {
  return (
    countedAhead?.[as] !== undefined && date <= nextBusinessDate && createdAt !== undefined && createdAt <= closedAt
  );
}

/** Whether a row of the cash book was counted, by the closes of its drawer. */
export const isCashCounted = (row: CountedRow, closes: readonly DayCloseRecord[]): boolean =>
  closes.some((close) => row.date <= close.date || isCountedAhead(row, close));
