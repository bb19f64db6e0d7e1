import { type Instant, localDay } from "./businessDay";

export const SALES_KEY = "pos_completed_orders";

/** How many days of sales and stock moves the screens hold; older ones are asked for. */
const SALES_WINDOW_DAYS = 90;

/** The local midnight, in milliseconds, from which on the screens hold every sale. */
export function salesWindowStart(now: Instant): number {
  const start = new Date(now);
  start.setHours(0, 0, 0, 0);
  return start.setDate(start.getDate() - SALES_WINDOW_DAYS);
}

/** The local date of that midnight. */
export function windowStartDay(now: Instant): string {
  return localDay(salesWindowStart(now));
}
