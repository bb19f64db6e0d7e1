import { nextBusinessDate } from "../../shared/day/businessDay";
import { type CloseScope, closeScope } from "../../shared/day/dayCloseTotals";
import { money } from "../../shared/money/money";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import { reportedDate } from "../../shared/reports/reportedDate";
import type { ShopDatabase } from "../database/engine/types";
import { isCounter } from "../database/place";
import type { ReportSums } from "../database/queries/reportLetters";

/** A drawer of a shop with several PCs that somebody has counted, in rupees. */
export interface CountedDrawer
  extends Pick<DayCloseRecord, "id" | "firstDate" | "nextBusinessDate" | "user" | "reported"> {
  /** Whose report tells of it. */
  date: string;
  /** By the PC's own clock. An older shop server doesn't tell it of the others. */
  closedAt?: string;
  /** When the same drawer was counted before. */
  since?: string;
  pc: string;
  expected: number;
  counted: number;
  difference: number;
}

/** The drawers of a shop on one date. */
export interface ShopDrawers {
  counted: readonly CountedDrawer[];
  /** The PCs that have sold since somebody counted their drawer. */
  open: readonly string[];
}

const ownState = (database: ShopDatabase) => database.queries.counterWork.note("state");

/** A PC whose reports are sent by the server PC, and by no mail account of its own. */
export const isTill = (database: ShopDatabase): boolean => isCounter({ database }) && !ownState(database)?.isServer;

/** Where a record was made: the copies of the others' name their PC. */
export function pcOf(database: ShopDatabase): (record: object) => string {
  const here = ownState(database)?.counterId ?? "";
  return (record) => (record as { counterId?: string }).counterId || here;
}

/** The last date of the report that tells of a day: one on which nobody had counted stays with the days after it. */
export function reportWith(database: ShopDatabase): (date: string) => string {
  const several = database.queries.reportLetters.ofSeveralDays();
  return (day) => several.find(({ first, date }) => first <= day && day <= date)?.date ?? day;
}

/** Every day close of a shop with several PCs, this one's first, in the order in which they were made. */
export function countedDrawers(database: ShopDatabase): CountedDrawer[] {
  const nameOf = pcOf(database);
  const reportOf = reportWith(database);
  const countedAt = new Map<string, string | undefined>();
  const closes = (key: "pos_day_closes" | "mc_counter_day_closes"): DayCloseRecord[] =>
    JSON.parse(database.get(key) ?? "[]").reverse();
  // Those that came with a shop can stand in the order of its backup.
  const others = closes("mc_counter_day_closes").sort(({ closedAt: one }, { closedAt: other }) =>
    one && other ? one.localeCompare(other) : 0,
  );
  return [...closes("pos_day_closes"), ...others].map((close) => {
    const { counted = 0, difference = 0 } = close;
    const expected = money(counted - difference);
    const pc = nameOf(close);
    const since = countedAt.get(pc);
    countedAt.set(pc, close.closedAt);
    // Before it became the server PC, this one has mailed its closes by themselves.
    const reported = close.reported ?? database.queries.reportLetters.toldSums(close.id);
    return { ...close, reported, date: reportOf(reportedDate(close)), since, pc, counted, difference, expected };
  });
}

export const latestDate = (drawers: readonly CountedDrawer[]): string | undefined =>
  drawers
    .map(({ date }) => date)
    .sort()
    .at(-1);

/** What PCs have mailed of a date before they were counters of this shop: of two counts the later one tells of both. */
export function reportedAlone(drawers: readonly CountedDrawer[], date: string): ReportSums | undefined {
  const reported = drawers.flatMap((drawer) =>
    drawer.reported && drawer.date === date ? [[drawer.pc, drawer.reported] as const] : [],
  );
  const told = [...new Map(reported).values()];
  if (told.length === 0) return undefined;
  const sum = (name: keyof ReportSums) => money(told.reduce((total, sums) => total + sums[name], 0));
  return { total: sum("total"), profit: sum("profit") };
}

/**
 * The days that the report of a date covers: also those before it on which no drawer was counted, for they have no report of
 * their own.
 */
export function shopDays(
  drawers: readonly CountedDrawer[],
  date: string,
): { from: string; to: string; scope: CloseScope } {
  const before = latestDate(drawers.filter((drawer) => drawer.date < date));
  const [first = date] = drawers
    .filter((drawer) => drawer.date === date)
    .map(({ firstDate = date }) => firstDate)
    .sort();
  const from = before ? nextBusinessDate(before) : first;
  return { from, to: date, scope: closeScope({ date, firstDate: from }) };
}
