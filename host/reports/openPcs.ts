import { calendarBusinessDay } from "../../shared/day/businessDay";
import type { CountedDrawer } from "./countedDrawers";
import type { Sold } from "./soldBetween";

/** For so long (ms) after its count a PC has nothing but late customers, who are no news. */
const LATE_CUSTOMERS = 3_600_000;

/**
 * Which PCs have sold up to the evening of a date since their drawer was counted last. What is sold after the first of two
 * counts has the next date. Where nobody tells when a PC was closed, or a clock was ahead, a close counts for its date.
 */
export function openPcs(
  drawers: readonly CountedDrawer[],
  sales: readonly Sold[],
  date: string,
  now: number,
): string[] {
  const countedUntil = new Map<string, number>();
  for (const drawer of drawers) {
    const closedAt = Date.parse(drawer.closedAt ?? "");
    const byDate = drawer.date >= date ? Number.POSITIVE_INFINITY : 0;
    const until = closedAt <= now ? closedAt + LATE_CUSTOMERS : byDate;
    countedUntil.set(drawer.pc, Math.max(countedUntil.get(drawer.pc) ?? 0, until));
  }
  const isOpen = ({ pc, time, ...sold }: Sold) =>
    time > (countedUntil.get(pc) ?? 0) && (sold.date <= date || calendarBusinessDay(time) <= date);
  return [...new Set(sales.filter(isOpen).map(({ pc }) => pc))].sort();
}
