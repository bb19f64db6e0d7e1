import { calendarBusinessDay } from "../../shared/day/businessDay";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { type CountedDrawer, countedDrawers, latestDate, reportedAlone, shopDays } from "./countedDrawers";
import { readDays, readValue, sumsOf } from "./daysRecords";
import { lateExpenses } from "./lateExpenses";

type Place = Pick<HostContext, "database" | "clock">;

/** An older report is no news. */
export const KEPT_FOR = 7 * 24 * 60 * 60_000;

/** So many dates are remembered as reported. */
const REMEMBERED = 30;

const remembered = ({ database }: Pick<Place, "database">) => database.queries.counterWork.note("reported");

/**
 * By their dates: a till can have a clock that has lost its own. So can this PC, each morning until the internet sets it: what was
 * closed before all that is remembered is no news, whatever the clock says.
 */
function recentDrawers(context: Place): CountedDrawer[] {
  const drawers = countedDrawers(context.database);
  const told = new Set(remembered(context));
  const [first = ""] = drawers
    .filter(({ id }) => told.has(id))
    .map(({ date }) => date)
    .sort();
  const eve = calendarBusinessDay(context.clock() - KEPT_FOR);
  return drawers.filter(({ date }) => date > eve && date >= first);
}

/**
 * Of a shop that was reported by an older version, only the latest date is news, and nothing of it that was closed before this PC
 * was restored: that was reported where it was closed.
 */
function toldCloses(context: Place, recent = recentDrawers(context)): readonly string[] {
  const latest = latestDate(recent);
  const { since = 0 } = readValue(context.database, "pos_daily_email") ?? {};
  const isOlder = ({ date, closedAt = "" }: CountedDrawer) => date !== latest || Date.parse(closedAt) < since;
  const told = remembered(context) ?? recent.filter(isOlder).map(({ id }) => id);
  const { knows } = context.database.queries.reportLetters;
  return recent.filter(({ id, reported }) => reported || told.includes(id) || knows(id)).map(({ id }) => id);
}

/** The dates of which there is something to tell that stands in no report yet, the earliest first. */
export function untoldDates(context: Place): string[] {
  const recent = recentDrawers(context);
  const told = toldCloses(context, recent);
  const untold = recent.filter(({ id }) => !told.includes(id));
  if (untold.length === 0) return [];
  const dates = new Set(untold.map(({ date }) => date));
  // A drawer that was forgotten for a day or longer has often sold on dates that were reported meanwhile.
  const isForgotten = (day: string) =>
    untold.some(({ firstDate = "", date }) => firstDate && firstDate <= day && day < date);
  const hasLateExpense = lateExpenses(context.database);
  for (const date of new Set(recent.map((drawer) => drawer.date))) {
    if (!dates.has(date) && (isForgotten(date) || hasLateExpense(date)) && hasChanged(context, date)) dates.add(date);
  }
  return [...dates].sort();
}

/** Whether the sums of a date are others than its last report says. */
function hasChanged({ database }: Place, date: string): boolean {
  const drawers = countedDrawers(database);
  const told = database.queries.reportLetters.lastOf(date) ?? reportedAlone(drawers, date) ?? { total: 0, profit: 0 };
  const { total, profit } = sumsOf(readDays(database, shopDays(drawers, date)));
  return told.total !== total || told.profit !== profit;
}

/** The day closes that a report of this date tells of; without a date, all that there are now. */
export const reportedBy = (context: Place, date?: string): string[] =>
  isCounter(context)
    ? recentDrawers(context)
        .filter((drawer) => date === undefined || drawer.date === date)
        .map(({ id }) => id)
    : [];

export function keepReported(context: Place, closes: readonly string[]): void {
  if (closes.length === 0) return;
  const told = new Set([...closes, ...toldCloses(context), ...(remembered(context) ?? [])]);
  const drawers = countedDrawers(context.database).filter(({ id }) => told.has(id));
  const first = [...new Set(drawers.map(({ date }) => date))].sort().at(-REMEMBERED) ?? "";
  const kept = drawers.filter(({ date }) => date >= first).map(({ id }) => id);
  context.database.queries.counterWork.keepNote("reported", kept);
}
