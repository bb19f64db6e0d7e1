import { useEffect, useMemo, useSyncExternalStore } from "react";
import {
  activeBusinessDate,
  calendarBusinessDay,
  currentDateFor,
  localDay,
  nextBusinessDate,
  recordDay,
  validBusinessDate,
} from "../../shared/businessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { Refusal } from "../../shared/refusal";
import type { TimedSale } from "./providers/orders";
import { patchItemsAsync, withSerializedDataWrite } from "./rowPatches";
import { showFailure } from "./showFailure";
import { readStored, readStoredAsync, sharedRows, sharedRowsAsync, subscribeDataKeys } from "./storeClient";

export const BUSINESS_DAY_KEY = "pos_business_day";
export const DAY_CLOSES_KEY = "pos_day_closes";

type Closes = readonly DayCloseRecord[];

/** The open business day: the stored one, else the one that the latest close opened, else today. */
export function resolveOpenDay(stored: unknown, closes: Closes, now: number): string {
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

/** The business day that the next day close will close. */
export function openBusinessDay(): string {
  return resolveOpenDay(readStored(BUSINESS_DAY_KEY)?.value, sharedRows(DAY_CLOSES_KEY), Date.now());
}

/** The business date of a bill made now. */
export function currentBusinessDay(): string {
  return currentDateFor(openBusinessDay(), sharedRows<DayCloseRecord>(DAY_CLOSES_KEY), Date.now());
}

/** Both dates as the host has them now, for a write that depends on them. */
export async function businessDaysForWrite(): Promise<{ open: string; today: string }> {
  const stored = (await readStoredAsync(BUSINESS_DAY_KEY))?.value;
  const closes = await sharedRowsAsync<DayCloseRecord>(DAY_CLOSES_KEY);
  const now = Date.now();
  const open = resolveOpenDay(stored, closes, now);
  return { open, today: currentDateFor(open, closes, now) };
}

export async function businessDayForWrite(): Promise<string> {
  return (await businessDaysForWrite()).today;
}

/** Stores the open business day in a shop that has none yet. */
export function initializeBusinessDay(): Promise<void> {
  return withSerializedDataWrite(async () => {
    if (await readStoredAsync(BUSINESS_DAY_KEY)) return;
    const { open } = await businessDaysForWrite();
    await patchItemsAsync({}, { [BUSINESS_DAY_KEY]: JSON.stringify(open) });
  });
}

let started = false;

/** Once a window; tried again by the next screen after a failure. */
async function startBusinessDay(): Promise<void> {
  if (started) return;
  started = true;
  try {
    await initializeBusinessDay();
    openBusinessDay();
  } catch (error) {
    started = false;
    showFailure(error, "The business day could not be read.");
  }
}

const CHECK_EVERY_MS = 60_000;

function followBusinessDay(changed: () => void): () => void {
  const stopListening = subscribeDataKeys([BUSINESS_DAY_KEY, DAY_CLOSES_KEY], changed);
  const timer = setInterval(changed, CHECK_EVERY_MS);
  return () => {
    stopListening();
    clearInterval(timer);
  };
}

/** For drawing: with broken records the screens that mend them must still open. */
function orCalendarDay(day: () => string): string {
  try {
    return day();
  } catch {
    return calendarBusinessDay(Date.now());
  }
}

const drawnToday = () => orCalendarDay(currentBusinessDay);
const drawnOpenDay = () => orCalendarDay(openBusinessDay);

/** Today's business date, kept up to date. */
export function useBusinessDay(): string {
  useEffect(() => void startBusinessDay(), []);
  return useSyncExternalStore(followBusinessDay, drawnToday);
}

export interface PendingDayClose {
  /** The first day that is still to be closed. */
  day: string;
  /** The business date that new bills get meanwhile. */
  newBills: string;
}

/** What the cashier is reminded of: a past day with sales that nobody has closed. */
export function pendingDayClose(
  sales: readonly Pick<TimedSale, "businessDate" | "time" | "date">[],
  open: string,
  today: string,
  calendarDay: string,
): PendingDayClose | null {
  // After a month without a close the date stands still: new bills are then dated with the open day itself.
  if (calendarDay > today) return { day: open, newBills: today };
  if (open >= today) return null;
  let first = today;
  for (const sale of sales) {
    const day = recordDay(sale);
    if (day >= open && day < first) first = day;
  }
  return first < today ? { day: first, newBills: today } : null;
}

/** The day close that is overdue, or null; kept up to date. */
export function usePendingDayClose(sales: readonly TimedSale[]): PendingDayClose | null {
  const today = useBusinessDay();
  const open = useSyncExternalStore(followBusinessDay, drawnOpenDay);
  const calendarDay = calendarBusinessDay(Date.now());
  return useMemo(() => pendingDayClose(sales, open, today, calendarDay), [sales, open, today, calendarDay]);
}
