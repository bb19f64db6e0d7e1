import { calendarBusinessDay } from "../../shared/day/businessDay";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { type CountedDrawer, countedDrawers, latestDate } from "./countedDrawers";

type Place = Pick<HostContext, "database" | "clock">;

/** An older report is no news. */
export const KEPT_FOR = 7 * 24 * 60 * 60_000;

/** By their dates: a till can have a clock that has lost its own. */
function recentDrawers({ database, clock }: Place): CountedDrawer[] {
  const eve = calendarBusinessDay(clock() - KEPT_FOR);
  return countedDrawers(database).filter(({ date }) => date > eve);
}

/** What no report has told of yet. Of a shop that was reported by an older version, only the latest date is news. */
export function untoldDrawers(context: Place): CountedDrawer[] {
  const { counterWork, reportLetters } = context.database.queries;
  const told = counterWork.note("reported");
  const recent = recentDrawers(context);
  const latest = latestDate(recent);
  const isTold = ({ id, date }: CountedDrawer) => (told ? told.includes(id) : date !== latest);
  return recent.filter((drawer) => !isTold(drawer) && !reportLetters.knows(drawer.id));
}

/** The day closes that are no news once there is a report of this date; without one, all that there are now. */
export const reportedBy = (context: Place, date = "9999"): string[] =>
  isCounter(context)
    ? recentDrawers(context)
        .filter((drawer) => drawer.date <= date)
        .map(({ id }) => id)
    : [];

export function keepReported(context: Place, closes: readonly string[]): void {
  if (closes.length === 0) return;
  const { note, keepNote } = context.database.queries.counterWork;
  const reported = [...closes, ...(note("reported") ?? [])];
  keepNote(
    "reported",
    reportedBy(context).filter((id) => reported.includes(id)),
  );
}
