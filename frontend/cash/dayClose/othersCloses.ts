import type { DayCloseRecord } from "../../../shared/records/dayClose";

interface ClosedDate {
  date: string;
  closes: readonly DayCloseRecord[];
}

/** What other counters have closed on this date, and on the last one before it: in the morning nobody has closed yet. */
export function othersCloses(closing: string, closes: readonly DayCloseRecord[]): ClosedDate[] {
  const [before] = closes
    .map(({ date }) => date)
    .filter((date) => date < closing)
    .sort()
    .reverse();
  return [closing, before]
    .map((date = "") => ({ date, closes: closes.filter((close) => close.date === date) }))
    .filter((day) => day.closes.length > 0);
}
