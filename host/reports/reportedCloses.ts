import { calendarBusinessDay, dayBefore } from "../../shared/day/businessDay";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { type CountedDrawer, countedDrawers, latestDate } from "./countedDrawers";
import { soldBetween, spentBetween } from "./soldBetween";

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

/** Of a shop that was reported by an older version, only the latest date is news. */
function toldCloses(context: Place, recent = recentDrawers(context)): readonly string[] {
  const latest = latestDate(recent);
  const told = remembered(context) ?? recent.filter(({ date }) => date !== latest).map(({ id }) => id);
  const { knows } = context.database.queries.reportLetters;
  return recent.map(({ id }) => id).filter((id) => told.includes(id) || knows(id));
}

/** The dates of which there is something to tell that stands in no report yet, the earliest first. */
export function untoldDates(context: Place): string[] {
  const recent = recentDrawers(context);
  const told = toldCloses(context, recent);
  const untold = recent.filter(({ id }) => !told.includes(id));
  const dates = untold.flatMap((drawer) => [drawer.date, ...doneSinceReport(context, drawer, recent)]);
  return [...new Set(dates)].sort();
}

/**
 * Of a drawer that was forgotten for a day or longer, the dates that were reported meanwhile, and on which it has sold or spent
 * something since its count before. Part of that can be news: it came after the others were counted, or the line was broken.
 */
function doneSinceReport(
  { database }: Place,
  { pc, firstDate, date, closedAt = "" }: CountedDrawer,
  recent: readonly CountedDrawer[],
): string[] {
  if (!firstDate) return [];
  const reported = recent.map((other) => other.date).filter((day) => day >= firstDate && day < date);
  if (reported.length === 0) return [];
  const last = dayBefore(date);
  const counts = recent.filter((other) => other.pc === pc && (other.closedAt ?? "") < closedAt);
  const before = Math.max(...counts.map((other) => Date.parse(other.closedAt ?? "") || 0));
  return [...soldBetween(database, firstDate, last), ...spentBetween(database, firstDate, last)]
    .filter((done) => done.pc === pc && reported.includes(done.date) && done.time > before)
    .map((done) => done.date);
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
