import { calendarBusinessDay, type Instant, localDay, recordDay } from "../../day/businessDay";
import type { DayCloseRecord } from "../../records/dayClose";
import type { SaleOrder } from "../../records/sale";
import type { SaleReturn } from "../../records/saleReturn";

type Dated = Pick<SaleOrder, "time" | "status" | "businessDate">;

const UNCOUNTED: readonly string[] = ["fully_returned", "returned", "cancelled"];

/**
 * When the night before this day was closed after midnight, in milliseconds; null when it wasn't. A later close says nothing of
 * the day's own bills, nor does one that leaves the day open.
 */
export function closedOn(day: string, closes: readonly DayCloseRecord[]): number | null {
  const times = closes
    .filter(({ leavesDayOpen }) => !leavesDayOpen)
    .map(({ closedAt }) => Date.parse(closedAt ?? ""))
    .filter((time) => localDay(time) === day && calendarBusinessDay(time) < day);
  return times.length > 0 ? times.reduce((a, b) => Math.max(a, b)) : null;
}

const isAfter = (time: string, after: number | null) => after === null || Date.parse(time) > after;

/** The sales of a business day of which something is left with the customer. */
export const dashboardOrders = <Sale extends Dated>(
  orders: readonly Sale[],
  day: string,
  after: number | null = null,
): readonly Sale[] =>
  orders.filter((order) => !UNCOUNTED.includes(order.status) && recordDay(order) === day && isAfter(order.time, after));

/** The bills of which something came back or that were cancelled on a business day, of whatever day they are. */
export function dashboardReturnCount(returns: readonly SaleReturn[], day: string, after: number | null = null): number {
  const counted = returns.filter((record) => recordDay(record) === day && isAfter(record.time, after));
  return new Set(counted.map(({ originalOrderId, id }) => originalOrderId || id)).size;
}

/** The latest rows by their time, the latest first; of the same time, the first ones in the list. */
export const topRecent = <Row extends { time: Instant }>(rows: readonly Row[], count: number): Row[] =>
  rows.toSorted((a, b) => momentOf(b) - momentOf(a)).slice(0, count);

const momentOf = ({ time }: { time: Instant }): number => new Date(time).getTime() || 0;
