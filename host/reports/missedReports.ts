import { lastClosedAt } from "../../shared/day/businessDay";
import type { Expense } from "../../shared/records/cash";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { reportedDate } from "../../shared/reports/reportedDate";
import type { HostContext } from "../context";
import type { ShopDatabase } from "../database/engine/types";
import { isCounter } from "../database/place";
import { isTill } from "./countedDrawers";
import { readValue } from "./daysRecords";
import { readEmailSettings } from "./emailSettings";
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
  const reported = closes.filter((record) => record !== close && Date.parse(record.closedAt) >= first).reverse();
  return [...withLateExpenses(database, reported), close].map((record) => ({
    date: reportedDate(record),
    closeId: record.id,
  }));
}

/** Those whose report says another profit than there is now, because an expense was entered for their days since. */
function withLateExpenses(database: ShopDatabase, closes: readonly DayCloseRecord[]): DayCloseRecord[] {
  const expenses = readValue(database, "pos_expenses") ?? [];
  return closes.filter((close) => {
    const isLate = ({ date, createdAt = "" }: Expense) => date <= reportedDate(close) && createdAt > close.closedAt;
    // To add up the days of a close takes a while, and the next customer waits.
    const told = expenses.some(isLate) && database.queries.reportLetters.lastSums(close.id);
    if (!told || told.profit === null) return false;
    const { from, profit } = sumsOfClose(database, close);
    // With what was entered for a day of rest, the report would begin earlier, and tell once more of the evening before it.
    return told.first === from && told.profit !== profit;
  });
}
