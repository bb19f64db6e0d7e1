import { settleExchange } from "../../../shared/events/exchange";
import { sameId } from "../../../shared/ids";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { type Patch, recordsIn } from "../engine/changes";
import { type GuardStore, isSame, storedRecord } from "./store";

/** A saved return stays as it is, but for its exchange credit: that is used for a sale or paid back, once. */
export function guardReturns(store: GuardStore, patch: Patch): void {
  for (const record of recordsIn(patch.changes, "pos_returns")) {
    const stored = storedRecord(store, "pos_returns", record.id);
    if (!stored || isSame(record, stored)) continue;
    if (
      stored.exchangeCredit == null ||
      stored.exchangeSettled ||
      !isSame(record, settled(store, patch, stored, record))
    ) {
      throw new Refusal("A saved return cannot be changed.");
    }
  }
}

/** The return as the shared rules settle it with the sale of this patch, or with none. */
function settled(store: GuardStore, { changes }: Patch, stored: SaleReturn, written: SaleReturn): SaleReturn {
  const { exchangeSettled, exchangeSettledAt, exchangeSettledDate } = written;
  const sale = recordsIn(changes, "pos_completed_orders").find(({ id }) => sameId(id, exchangeSettled));
  const returnedBill = storedRecord(store, "pos_completed_orders", stored.originalOrderId) ?? undefined;
  const moment = { now: new Date(0), day: "" };
  const { record } = settleExchange({ exchanged: stored, returnedBill }, sale?.total ?? 0, moment, sale?.id);
  return { ...record, exchangeSettledAt, exchangeSettledDate };
}
