/*
 * Checks the new cancellations in a patch, whether its returns come as a whole list or as single
 * changes. Each one needs its stored bill, and must match the active business day and cover the
 * bill in full.
 */
import { localDay } from "../../../shared/day/businessDay";
import { Refusal } from "../../../shared/refusal";
import { assertCancellationDay, isOrderCancellation } from "../../../shared/sale/cancellations";
import { type Patch, recordsIn, wholeList } from "../engine/changes";
import { activeBusinessDay, type GuardStore, isStored, storedRecord } from "./store";

/** A bill can be cancelled only on its own business day, whole, and only once. */
export function guardCancellation(store: GuardStore, { changes, sets }: Patch, now: number): void {
  const returns = [...wholeList(sets, "pos_returns"), ...recordsIn(changes, "pos_returns")];
  const cancellations = returns.filter(isOrderCancellation);
  if (cancellations.length === 0) return;

  const hasReturns = store.connection
    .prepare("SELECT 1 FROM sale_returns WHERE source_key = 'pos_returns' AND original_order_id = ? LIMIT 1")
    .pluck();
  // Where no business day is active, the local calendar day takes its place.
  const day = activeBusinessDay(store, now) ?? localDay(now);
  for (const cancellation of cancellations) {
    // A stored cancellation may be sent again. Without this skip, its own row would count as an
    // earlier return of the bill and the patch would be refused.
    if (isStored(store, "pos_returns", cancellation.id)) continue;
    const bill = storedRecord(store, "pos_completed_orders", cancellation.originalOrderId);
    if (!bill) throw new Refusal("Original cancellation bill is missing.");
    assertCancellationDay(bill, day);
    if (hasReturns.get(String(cancellation.originalOrderId))) {
      throw new Refusal("Partially returned bills cannot be cancelled. Use normal Return.");
    }
    if (cancellation.businessDate !== day || cancellation.type !== "full" || cancellation.exchangeCredit) {
      throw new Refusal("Cancel all remaining items on the active business day.");
    }
  }
}
