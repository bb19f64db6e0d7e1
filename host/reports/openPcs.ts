import { calendarBusinessDay } from "../../shared/day/businessDay";
import { isUncounted } from "../../shared/day/countedSelling";
import { OLD_COUNTER } from "../shopServer/counters/oldCounter";
import type { CountedDrawer } from "./countedDrawers";
import type { Sold } from "./soldBetween";

/**
 * Which PCs have sold up to the evening of a date since their last close, but for late customers. What is sold after the first
 * of two counts has the next date.
 */
export function openPcs(
  drawers: readonly CountedDrawer[],
  sales: readonly Sold[],
  date: string,
  now: number,
): string[] {
  const inOrder = drawers.toSorted((a, b) => (a.closedAt ?? "").localeCompare(b.closedAt ?? ""));
  const lastOf = new Map(inOrder.map((drawer) => [drawer.pc, drawer]));
  const isOpen = ({ pc, date: soldOn, time }: Sold) => {
    if (pc === OLD_COUNTER) return false;
    const last = lastOf.get(pc);
    // What is sold after a close has the date that it opens. The time can be that of a clock that was ahead.
    if (soldOn < (last?.nextBusinessDate ?? "")) return false;
    const closedAt = Date.parse(last?.closedAt ?? "");
    // Where nobody tells when it was, or a clock was ahead, a close counts for its date.
    if (closedAt <= now) return isUncounted(closedAt, now)(time);
    return last === undefined || (last.date < date && last.date < soldOn);
  };
  const sold = sales.filter((sale) => sale.date <= date || calendarBusinessDay(sale.time) <= date);
  return [...new Set(sold.filter(isOpen).map(({ pc }) => pc))].sort();
}
