import { lastClosedAt } from "../../shared/day/businessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { HostContext } from "../context";
import { isCounter } from "../database/place";
import { isTill, latestDate } from "./countedDrawers";
import { readEmailSettings } from "./emailSettings";
import { KEPT_FOR, untoldDrawers } from "./reportedCloses";
import type { AskedDay } from "./reportedDay";

type Place = Pick<HostContext, "database" | "clock">;

/** The report that nobody has asked for: the PC went off before, or another PC of the shop has closed its day. */
export function missedReport(context: Place): AskedDay | undefined {
  const { enabled, since } = readEmailSettings(context.database);
  if (!enabled || isTill(context.database)) return undefined;
  return isCounter(context) ? missedInShop(context) : missedHere(context, since);
}

function missedHere({ database, clock }: Place, since = Number.POSITIVE_INFINITY): AskedDay | undefined {
  const closes: DayCloseRecord[] = JSON.parse(database.get("pos_day_closes") ?? "[]");
  const closedAt = lastClosedAt(closes) ?? 0;
  const close = closes.find((record) => Date.parse(record.closedAt) === closedAt);
  if (!close || closedAt < Math.max(since, clock() - KEPT_FOR)) return undefined;
  return database.queries.reportLetters.knows(close.id) ? undefined : { date: close.date, closeId: close.id };
}

/** Several closes make one report, of their latest date. */
function missedInShop(context: Place): AskedDay | undefined {
  const date = latestDate(untoldDrawers(context));
  return date === undefined ? undefined : { date };
}
