import type { Instant } from "../../shared/day/businessDay";
import { CLOCK_TOLERANCE } from "../../shared/day/clocks";

/**
 * The time of this PC's newest bill, in milliseconds; 0 when there is none. Another counter's clock may be ahead, and this
 * one `wasAhead` when it made the bills of these dates.
 */
export function latestBillTime(
  orders: readonly { time?: Instant | null; mirrored?: boolean }[],
  wasAhead?: { from: number; to: number } | null,
): number {
  let latest = 0;
  for (const { time, mirrored } of orders) {
    const moment = time && !mirrored ? new Date(time).getTime() : 0;
    const isWrong = wasAhead && moment > wasAhead.from && moment <= wasAhead.to;
    if (moment > latest && !isWrong) latest = moment;
  }
  return latest;
}

/** Whether the PC's clock stands well before a bill that was already saved. */
export const clockBehind = (latest: number, now = Date.now()): boolean => latest - now > CLOCK_TOLERANCE;

let latestBill = 0;
let confirmed = false;

export function noteLatestBill(time: number): void {
  latestBill = time;
}

/** For the checkout: nothing when the sale may go on, else the time of the newest bill, which the cashier is asked about. */
export function clockQuestion(now = Date.now()): number | undefined {
  if (!clockBehind(latestBill, now)) confirmed = false;
  else if (!confirmed) return latestBill;
  return undefined;
}

/** Somebody sells all the same. It holds until the clock is right again. */
export function confirmClock(): void {
  confirmed = true;
}
