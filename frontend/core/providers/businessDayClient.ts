import { useEffect, useMemo, useState } from "react";
import { calendarBusinessDay, lastClosedAt, recordDay } from "../../../shared/day/businessDay";
import { type BusinessDays, businessDays, type DayRecords } from "../../../shared/day/businessDays";
import { isUncounted } from "../../../shared/day/countedSelling";
import { openFirstBusinessDay } from "../../../shared/events/firstBusinessDay";
import { readJson, readList } from "../settings/values";
import { showFailure } from "../showFailure";
import { lastCertainDay, useLastCertainDay } from "../store/lastBillDay";
import { performEvent } from "../store/performEvent";
import { readStored, sharedRows } from "../store/storeClient";
import { useStored } from "../store/useStored";
import { useEvery } from "../useEvery";
import type { TimedSale } from "./orders";

function heldDays(): BusinessDays {
  const openDay = readStored("pos_business_day")?.value;
  return businessDays({ openDay, closes: sharedRows("pos_day_closes"), lastBillDay: lastCertainDay() }, Date.now());
}

export const openBusinessDay = (): string => heldDays().open;
export const currentBusinessDay = (): string => heldDays().today;

let started = false;

/** Once a window; tried again by the next screen after a failure. */
async function startBusinessDay(): Promise<void> {
  if (started) return;
  started = true;
  try {
    await performEvent(openFirstBusinessDay, undefined);
    openBusinessDay();
  } catch (error) {
    started = false;
    showFailure(error, "The business day could not be read.");
  }
}

const CHECK_EVERY_MS = 60_000;
const calendarDayNow = () => calendarBusinessDay(Date.now());

function readDayRecords(): DayRecords {
  return { openDay: readJson("pos_business_day", undefined), closes: readList("pos_day_closes") };
}

/** Both dates, kept up to date. With broken records the screens that mend them must still open. */
export function useBusinessDays(): BusinessDays & { calendarDay: string } {
  useEffect(() => void startBusinessDay(), []);
  const stored = useStored(readDayRecords);
  const lastDay = useLastCertainDay();
  const [calendarDay, setCalendarDay] = useState(calendarDayNow);
  useEvery(CHECK_EVERY_MS, calendarDayNow, setCalendarDay);
  return useMemo(() => {
    try {
      return { ...businessDays({ ...stored, lastBillDay: lastDay }, Date.now()), calendarDay };
    } catch {
      return { open: calendarDay, today: calendarDay, calendarDay };
    }
  }, [stored, lastDay, calendarDay]);
}

/** Today's business date, kept up to date. */
export function useBusinessDay(): string {
  return useBusinessDays().today;
}

export interface PendingDayClose {
  /** The first day that is still to be closed. */
  day: string;
  /** The business date that new bills get meanwhile. */
  newBills: string;
  /** It stands still: nothing was sold or closed for so long that the clock may be wrong. */
  isStuck: boolean;
}

/** What the cashier is reminded of: a past day with sales that nobody has counted. */
export function pendingDayClose<Sale extends Pick<TimedSale, "businessDate" | "time" | "date" | "mirrored">>(
  sales: readonly Sale[],
  open: string,
  today: string,
  calendarDay: string,
  isUncounted: (sale: Sale) => boolean = () => true,
): PendingDayClose | null {
  // Also before the first sale in months: it would get the old date.
  if (calendarDay > today) return { day: open, newBills: today, isStuck: true };
  if (open >= today) return null;
  let first = today;
  for (const sale of sales) {
    const day = recordDay(sale);
    // The shop's other counters close their own days.
    if (day >= open && day < first && !sale.mirrored && isUncounted(sale)) first = day;
  }
  return first < today ? { day: first, newBills: today, isStuck: false } : null;
}

/** The day close that is overdue, or null; kept up to date. */
export function usePendingDayClose(sales: readonly TimedSale[]): PendingDayClose | null {
  const { open, today, calendarDay } = useBusinessDays();
  const { closes = [] } = useStored(readDayRecords);
  return useMemo(() => {
    const isNew = isUncounted(lastClosedAt(closes) ?? Number.NEGATIVE_INFINITY, Date.now());
    return pendingDayClose(sales, open, today, calendarDay, ({ time }) => isNew(time.getTime()));
  }, [sales, closes, open, today, calendarDay]);
}
