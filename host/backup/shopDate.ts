import { daysBetween, endOfDay, localDay, startOfDay } from "../../shared/day/businessDay";
import { businessDays } from "../../shared/day/businessDays";
import { CLOCK_TOLERANCE } from "../../shared/day/clocks";
import type { StorageKey, Stored } from "../../shared/records/stored";
import type { HostContext } from "../context";
import { parseOrNull } from "../database/engine/jsonValues";
import { backupHistory } from "./backupHistory";

const SECOND = 1_000;
const DAY = 24 * 60 * 60 * SECOND;
/** In days. */
const WEEK = 7;

/** The date by which backups go that no clock can date. */
export interface ShopDate {
  date: string;
  /** Nobody closes days, so that it stays the same. */
  standsStill: boolean;
}

/**
 * The shop's own date, while the clock of this PC stands before what was done here already: without a battery it begins
 * anew at each start. Nothing once the administrator has said that it was ahead before, for then it is right, nor while it has
 * a yesterday near the shop's open day: what is still to come by it was made while it was ahead.
 */
export function dateWithoutClock(context: HostContext): ShopDate | undefined {
  const { database, clock } = context;
  const now = clock();
  const { isAnyBetween } = database.queries.madeBills;
  const read = <Key extends StorageKey>(key: Key) => parseOrNull(database.get<string>(key)) as Stored<Key> | null;
  const wasAhead = read("pos_clock_was_ahead");
  const isToCome = (time: number) => time - now > CLOCK_TOLERANCE;
  const isSaidToBeRight = wasAhead !== null && now >= wasAhead.from;
  const isBehind =
    (!isSaidToBeRight && backupHistory(context).some(({ datetime }) => isToCome(Date.parse(datetime)))) ||
    isAnyBetween(now + CLOCK_TOLERANCE, Number.POSITIVE_INFINITY, wasAhead);
  if (!isBehind) return undefined;

  const closes = read("pos_day_closes") ?? [];
  const lastBillDay = database.lastBillDay("pos_completed_orders") ?? "";
  const { open, today } = businessDays({ openDay: read("pos_business_day"), closes, lastBillDay }, now);
  const midnight = startOfDay(localDay(now));
  const hasYesterday = isAnyBetween(midnight - WEEK * DAY, midnight, wasAhead);
  if (hasYesterday && daysBetween(localDay(now), open) <= WEEK) return undefined;
  // Where nobody closes days, the open one can lie years back.
  const isOlder = today < lastBillDay;
  return { date: isOlder ? lastBillDay : today, standsStill: closes.length === 0 || lastBillDay > open };
}

/** When a backup is made that is made now. Without a clock it follows the last one of the shop's date. */
export function timeOfBackup(context: HostContext): number {
  const now = context.clock();
  const date = dateWithoutClock(context)?.date;
  if (date === undefined) return now;
  const times = [now, ...backupHistory(context).map(({ datetime }) => Date.parse(datetime) + SECOND)];
  const ofDate = times.filter((time) => localDay(time) === date);
  return Math.min(Math.max(startOfDay(date), ...ofDate), endOfDay(date));
}
