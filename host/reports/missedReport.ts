import { lastClosedAt } from "../../shared/day/businessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { HostContext } from "../context";
import { readEmailSettings } from "./emailSettings";
import type { AskedDay } from "./reportedDay";

/** An older report is no news. */
const KEPT_FOR = 7 * 24 * 60 * 60_000;

/** The last close, when the PC went off before its report was written. */
export function missedReport({ database, clock }: HostContext): AskedDay | undefined {
  const { enabled, since = Number.POSITIVE_INFINITY } = readEmailSettings(database);
  if (!enabled) return undefined;
  const closes: DayCloseRecord[] = JSON.parse(database.get("pos_day_closes") ?? "[]");
  const closedAt = lastClosedAt(closes) ?? 0;
  const close = closes.find((record) => Date.parse(record.closedAt) === closedAt);
  if (!close || closedAt < Math.max(since, clock() - KEPT_FOR)) return undefined;
  const outbox = database.queries.reportLetters;
  // Accounts of the shop server ask for the report of a date.
  const isKnown = outbox.knows(close.id) || outbox.knows(close.date);
  return isKnown ? undefined : { date: close.date, closeId: close.id };
}
