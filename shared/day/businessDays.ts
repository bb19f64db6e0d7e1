import type { DayCloseRecord } from "../records/dayClose";
import { Refusal } from "../refusal";
import { activeBusinessDate, currentDateFor, localDay, nextBusinessDate, validBusinessDate } from "./businessDay";

/** What an event asks for to know its date; `businessDays` works it out. */
export const BUSINESS_DAY = {
  openDay: "pos_business_day",
  closes: "pos_day_closes",
  lastBillDay: { lastDayOf: "own bills" },
} as const;

export interface DayRecords {
  openDay?: unknown;
  closes?: readonly DayCloseRecord[];
  /** The greatest business date among this PC's own bills; needed only where nobody has closed a day for a month. */
  lastBillDay?: string | null;
}

export interface BusinessDays {
  /** The day that the next day close will close. */
  open: string;
  /** The date of a bill made now. */
  today: string;
}

/** Fails when the stored open day is no date. */
export function businessDays({ openDay, closes = [], lastBillDay }: DayRecords, now: number): BusinessDays {
  const open = resolveOpenDay(openDay, closes, now);
  return { open, today: currentDateFor(open, closes, now, lastBillDay) };
}

/** The open business day: the stored one, else the one that the latest close opened, else today. */
function resolveOpenDay(stored: unknown, closes: readonly DayCloseRecord[], now: number): string {
  const day = stored ?? localDay(now);
  if (!validBusinessDate(day)) {
    throw new Refusal("Business date is invalid. Restore the day-close records or contact support.");
  }
  if (stored) return day;
  const closedAt = (close: DayCloseRecord) => Date.parse(close.closedAt ?? "");
  const [latest] = closes
    .filter((close) => validBusinessDate(close.date) && !Number.isNaN(closedAt(close)))
    .sort((a, b) => closedAt(b) - closedAt(a));
  return activeBusinessDate(closes, latest ? nextBusinessDate(latest.date) : day);
}
