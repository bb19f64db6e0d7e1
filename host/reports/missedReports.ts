import { lastClosedAt } from "../../shared/day/businessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { reportedDate } from "../../shared/reports/reportedDate";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { isCounter } from "../database/place";
import { isTill } from "./countedDrawers";
import { readEmailSettings } from "./emailSettings";
import { lateExpenses } from "./lateExpenses";
import { KEPT_FOR, untoldDates } from "./reportedCloses";
import { type AskedDay, sumsOfClose } from "./reportedDay";

type Place = Pick<HostContext, "database" | "clock">;

/**
 * The reports that nobody has asked for: the PC went off before, or other PCs of the shop have closed their days. Closes that
 * come in together have a report for each of their dates: two counts a day end another date than one does.
 */
export function missedReports(context: Place): AskedDay[] {
  const { enabled, since } = readEmailSettings(context.database);
  if (!enabled || isTill(context.database)) return [];
  return isCounter(context) ? untoldDates(context).map((date) => ({ date })) : missedHere(context, since);
}

function missedHere({ database, clock }: Place, since = Number.POSITIVE_INFINITY): AskedDay[] {
  const closes: DayCloseRecord[] = JSON.parse(database.get("pos_day_closes") ?? "[]");
  const closedAt = lastClosedAt(closes) ?? 0;
  const close = closes.find((record) => Date.parse(record.closedAt) === closedAt);
  const first = Math.max(since, clock() - KEPT_FOR);
  if (!close || closedAt < first || database.queries.reportLetters.knows(close.id)) return [];
  const hasLateExpense = lateExpenses(database);
  const isNews = (record: DayCloseRecord) =>
    record === close || (hasLateExpense(record.id) && hasOtherProfit(database, record));
  return closes
    .filter((record) => Date.parse(record.closedAt) >= first && isNews(record))
    .map((record) => ({ date: reportedDate(record), closeId: record.id }))
    .reverse();
}

/** What was entered after the second of two counts stands in the next report, though its date is the same. */
const hasOtherProfit = (database: ShopDatabase, close: DayCloseRecord): boolean =>
  database.queries.reportLetters.lastOf(close.id)?.profit !== sumsOfClose(database, close).profit;
