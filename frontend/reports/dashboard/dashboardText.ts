import type { DashboardFigures } from "../../../shared/bridge/figureMethods";
import { dayBefore, startOfDay } from "../../../shared/day/businessDay";
import { formatTime, howMany } from "../../core/text/format";
import type { CategoryRow } from "./buildSlices";

const dayAndMonth = new Intl.DateTimeFormat("en-PK", { day: "numeric", month: "short" });

export const shortDay = (day: string): string => dayAndMonth.format(startOfDay(day));

/** Why the sales of a day that has just been closed aren't among today's, which begins with its close. */
export function closedNote(today: string, calendarDay: string, closedSince?: number | null): string | undefined {
  if (closedSince) return `Day closed at ${formatTime(new Date(closedSince))} · showing sales after it`;
  return dayBefore(today) === calendarDay ? `${shortDay(calendarDay)} is closed · showing sales after it` : undefined;
}

/** A change in percent; nothing to compare with makes everything new. */
export function changeLabel(change: number | null): string {
  if (change === null) return "New";
  return `${change > 0 ? "+" : ""}${change}%`;
}

export const unpaidBills = (count: number): string => `${howMany(count, "unpaid bill")} from today`;

/** The last one is for all other categories. */
const categoryColors = ["#3b82f6", "#10b981", "#f59e0b", "#ef4444", "#8b5cf6", "#64748b"];

export const categoryRows = (categories: DashboardFigures["categoryData"]): CategoryRow[] =>
  categories.map((row, place) => ({ ...row, fill: categoryColors[place % categoryColors.length] ?? "" }));
