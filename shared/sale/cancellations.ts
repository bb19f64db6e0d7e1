import { type Instant, recordDay } from "../day/businessDay";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";

/** What these rules read of a bill; screens hold its time as a time object. */
export type CancellableBill = Pick<SaleOrder, "status" | "businessDate" | "date" | "remote" | "mirrored"> & {
  time: Instant;
};

/** Whether a return takes a whole bill back on the day it was made. */
export function isOrderCancellation(
  record: Pick<SaleReturn, "orderCancellation" | "uncollectedCancellation" | "reason">,
): boolean {
  return (
    record.orderCancellation === true ||
    record.uncollectedCancellation === true ||
    // Bulk cancellations carry their batch in the reason.
    /\[Batch-[\w-]+\]/.test(record.reason ?? "")
  );
}

/** Whether a bill may be cancelled on a business day: this counter's own, of that day, nothing of it returned. */
export function canCancelOrderToday(order: CancellableBill, day: string): boolean {
  return !order.remote && !order.mirrored && recordDay(order) === day && order.status === "completed";
}

/** Refuses a bill that may not be cancelled on a business day. */
export function assertCancellationDay(order: CancellableBill, day: string): void {
  if (canCancelOrderToday(order, day)) return;
  throw new Refusal(
    "Cancel / Return is only available for this counter's active business-day unreturned bills. Use normal Return for older or partially returned bills.",
  );
}
