import { calendarBusinessDay } from "./businessDay";

/** Clocks that are no further apart agree: nobody sets them to the second. */
export const CLOCK_TOLERANCE = 10 * 60_000;

/** What the clocks of two PCs show, each as the moment at which the clock here shows the same. */
export interface ShownClocks {
  here: number;
  there: number;
}

/**
 * What the clock of this PC shows, for another one to read with `Date.parse`. Without the time zone: with a wrong one a PC can
 * still show the right time.
 */
export function shownTime(now: number): string {
  return new Date(now - new Date(now).getTimezoneOffset() * 60_000).toISOString().replace("Z", "");
}

export const clocksAgree = ({ here, there }: ShownClocks): boolean => Math.abs(here - there) <= CLOCK_TOLERANCE;

/** Whether the PCs would give a bill another date, and not only because the day changes at this moment. */
export const clocksDiffer = (clocks: ShownClocks): boolean =>
  !clocksAgree(clocks) && calendarBusinessDay(clocks.here) !== calendarBusinessDay(clocks.there);
