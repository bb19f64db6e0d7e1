import { calendarBusinessDay, nextBusinessDate, validBusinessDate } from "../../../shared/day/businessDay";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { SaleOrder } from "../../../shared/records/sale";
import type { ValueKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { type Patch, recordsIn, wholeList, wholeValue } from "../engine/changes";
import { parseOrNull } from "../engine/jsonValues";
import { type GuardStore, isStored, storedList, storedOpenDay } from "./store";

/** Shortly before the day changes a bill may already carry the next date. */
const LOOK_AHEAD = 15 * 60_000;

export const OPEN_DAY_KEY = "pos_business_day" satisfies ValueKey;

/** Whether a text can stand for the open day: with anything but a date no bill could be saved any more. */
export const isOpenDayText = (text: string): boolean => validBusinessDate(parseOrNull(text) ?? text);

/** What is brought in from elsewhere has days of its own, but the open one must be a day. */
export function guardOpenDay({ sets }: Patch): void {
  const openDay = sets[OPEN_DAY_KEY];
  if (openDay !== undefined && !isOpenDayText(openDay)) throw new Refusal("The open business day must be a date.");
}

/** Keeps the open day, the list of day closes and the dates of new bills in step with each other. */
export function guardBusinessDay(store: GuardStore, patch: Patch, now: number): void {
  const sales = recordsIn(patch.changes, "pos_completed_orders");
  const nextDay = wholeValue(patch.sets, "pos_business_day");
  const closes = wholeList(patch.sets, "pos_day_closes");
  if (sales.length === 0 && closes.length === 0 && nextDay === undefined) return;

  const openDay = storedOpenDay(store);
  const latestDay = calendarBusinessDay(now + LOOK_AHEAD);
  const isOpen = (date: string) => openDay === null || (date >= openDay && (date <= latestDay || date === openDay));

  const close = newClose(store, closes);
  if (close) {
    checkClosedDates(close, openDay, isOpen);
    if (hasSaleSince(store, close, openDay ?? close.date, now)) {
      throw new Refusal("A sale was completed while closing. Refresh Day Close totals.");
    }
  }
  for (const sale of sales) if (!isStored(store, "pos_completed_orders", sale.id)) checkSaleDate(sale, isOpen);
  if (nextDay !== undefined) checkOpenDay(nextDay, openDay, close);
}

function newClose(store: GuardStore, written: DayCloseRecord[]): DayCloseRecord | undefined {
  if (written.length === 0) return undefined;
  const stored = new Set(storedList(store, "pos_day_closes").map((close) => close.id));
  const added = written.filter((close) => close.nextBusinessDate && !stored.has(close.id));
  if (added.length > 1) throw new Refusal("Close one business day at a time.");
  return added[0];
}

function checkClosedDates(close: DayCloseRecord, openDay: string | null, isOpen: (date: string) => boolean): void {
  const isOpenDay = isOpen(close.date) && (close.firstDate ?? close.date) === openDay;
  const leavesItOpen = close.leavesDayOpen && !close.firstDate && close.nextBusinessDate === openDay;
  if ((openDay !== null && !isOpenDay && !leavesItOpen) || close.nextBusinessDate !== nextBusinessDate(close.date)) {
    throw new Refusal("Business date changed. Refresh Day Close.");
  }
}

/**
 * Whether this counter made a sale of the closed dates after the totals were taken. One from the future was made while
 * the clock was ahead: it is in the totals, and would keep the day open until then.
 */
function hasSaleSince(store: GuardStore, close: DayCloseRecord, firstDate: string, now: number): boolean {
  const find = store.connection.prepare(
    `SELECT 1 FROM sales
     WHERE source_key = 'pos_completed_orders' AND business_date BETWEEN ? AND ? AND time > ? AND time <= ?
       AND json_extract(payload, '$.businessDate') IS NOT NULL
       AND json_extract(payload, '$.mirrored') IS NOT TRUE
     LIMIT 1`,
  );
  return find.get(firstDate, close.date, Date.parse(close.closedAt), now) !== undefined;
}

function checkSaleDate(sale: SaleOrder, isOpen: (date: string) => boolean): void {
  if (!sale.businessDate) return;
  if (!validBusinessDate(sale.businessDate) || !isOpen(sale.businessDate)) {
    throw new Refusal("The counter business date changed. Review the bill and retry.");
  }
}

function checkOpenDay(next: unknown, openDay: string | null, close: DayCloseRecord | undefined): void {
  const follows = openDay === null || next === openDay || next === close?.nextBusinessDate;
  if (!validBusinessDate(next) || !follows) throw new Refusal("Business date can advance only with Day Close.");
}
