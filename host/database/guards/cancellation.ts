import { localDay } from "../../../shared/businessDay";
import { assertCancellationDay, isOrderCancellation } from "../../../shared/cancellations";
import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { SALES_KEY } from "../../../shared/salesWindow";
import { activeBusinessDay, type GuardStore, type Patch, storedRow, upserts } from "./store";

const KEY = "pos_returns";

/** A bill can be cancelled only on its own business day, whole, and only once. */
export function guardCancellation(store: GuardStore, patch: Patch, now: number): void {
  const cancellations = incomingReturns(patch).filter(
    (record) => !record.serverReturnRequestId && isOrderCancellation(record),
  );
  if (cancellations.length === 0) return;

  const isStored = store.connection.prepare("SELECT 1 FROM sale_returns WHERE id = ?").pluck();
  const hasReturns = store.connection
    .prepare("SELECT 1 FROM sale_returns WHERE source_key = 'pos_returns' AND original_order_id = ? LIMIT 1")
    .pluck();
  const day = activeBusinessDay(store, now) ?? localDay(now);
  for (const cancellation of cancellations) {
    if (isStored.get(`${KEY}:${cancellation.id}`)) continue;
    const bill = storedRow<SaleOrder>(store, SALES_KEY, cancellation.originalOrderId);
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

function incomingReturns(patch: Patch): SaleReturn[] {
  const written: unknown = JSON.parse(patch.sets[KEY] ?? "[]");
  return [...(Array.isArray(written) ? (written as SaleReturn[]) : []), ...upserts<SaleReturn>(patch, KEY)];
}
