import { calendarBusinessDay, nextBusinessDate, validBusinessDate } from "../../shared/day/businessDay";
import { money } from "../../shared/money/money";
import type { DayCloseRecord, DayCloseTotals } from "../../shared/records/dayClose";
import { sharedKeys } from "../../shared/records/storageKeys";
import type { ValueKey } from "../../shared/records/stored";
import { withoutBookKeeping } from "../../shared/shopServer/bookKeeping";
import { parseOrNull, recordsOf } from "../database/engine/jsonValues";
import type { Entries } from "../database/engine/plainTypes";

/*
 * What a counter has copied of its shop says which counter has made it. On the single PC that goes on with all of it, another
 * counter's bill would be missing in the drawer, and its exchange credit would be for that one to pay.
 */

const OTHERS_CLOSES = "mc_counter_day_closes" satisfies ValueKey;

const MARKED: readonly string[] = sharedKeys("first", "later", "later, beside its own", "server PC only");

/** Whether a backup is of a shop that had several PCs. */
export const hadSeveralPcs = (data: Entries, shopId?: string): boolean => shopId !== undefined || OTHERS_CLOSES in data;

/** The text of a record of such a shop, as a single PC has it. */
export const recordAsSinglePc = (text: string): string => JSON.stringify(withoutBookKeeping(JSON.parse(text)));

/** The same for all lists of a backup. Histories that are still in its file stay there. */
export function valuesAsSinglePc(values: Entries): Entries {
  const own = Object.entries(values).map(([key, text]) => {
    const list = MARKED.includes(key) ? parseOrNull(text) : undefined;
    return [key, Array.isArray(list) ? JSON.stringify(recordsOf(list).map(withoutBookKeeping)) : text];
  });
  return Object.fromEntries(own);
}

/**
 * The open day of a single PC that takes the drawers of all counters over: none of them has closed it yet. If today was closed
 * already, its cash would be expected a second time; a day further ahead was opened by a wrong clock.
 */
export function openDayAfterAll(data: Entries, now: number): string | undefined {
  const closes = [data.pos_day_closes, data[OTHERS_CLOSES]].flatMap((text) => recordsOf(parseOrNull(text)));
  const closed = closes.map(({ date }) => date).filter(validBusinessDate);
  const [last] = [closed.sort().at(-1), calendarBusinessDay(now)].sort();
  return closed.length > 0 && last ? nextBusinessDate(last) : undefined;
}

/**
 * The day closes of that PC. Where a counter was counted once more after its day, the evening's cash is in no drawer: the last
 * close says so for all of them, and theirs no more, for the PC's own backups have both. Nothing where it has not opened the
 * same day.
 */
export function closesForAll(data: Entries, openDay: string): Entries {
  const closesOf = (text: string | undefined) => recordsOf(parseOrNull(text)) as unknown as DayCloseRecord[];
  const [last, ...earlier] = closesOf(data.pos_day_closes);
  if (!last?.countedAhead || last.nextBusinessDate !== openDay) return {};
  const others = closesOf(data[OTHERS_CLOSES]);
  // The newest comes first, and has what the earlier ones have counted.
  const latest = new Map(others.toReversed().map((close) => [close.counterId, close]));
  const countedAhead = { ...last.countedAhead };
  for (const { nextBusinessDate, countedAhead: counted = {} } of latest.values()) {
    if (nextBusinessDate !== openDay) continue;
    for (const name of Object.keys(counted) as (keyof DayCloseTotals)[]) {
      countedAhead[name] = money((countedAhead[name] ?? 0) + (counted[name] ?? 0));
    }
  }
  return {
    pos_day_closes: JSON.stringify([{ ...last, countedAhead }, ...earlier]),
    [OTHERS_CLOSES]: JSON.stringify(others.map(({ countedAhead: _, ...close }) => close)),
  };
}
