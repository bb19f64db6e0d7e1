import type { SaleReturn } from "../../../shared/records/saleReturn";
import { Refusal } from "../../../shared/refusal";
import { findRecord, refreshDataKeys } from "../../core/store/storeClient";
import type { ExchangeCredit } from "./exchangeCredit";

/** What every writer of returns answers; of an exchange it is the credit for the next sale. */
export type SavedReturn = ExchangeCredit;

const WRITTEN_KEYS = ["pos_returns", "pos_completed_orders", "pos_variants", "pos_stock_moves", "pos_ledger_txns"];

const savedReturn = ({ id, originalOrderId, refundTotal }: SaleReturn): SavedReturn => ({
  returnId: id,
  orderId: originalOrderId,
  amount: refundTotal,
});

/**
 * Stores a return. `write` calls `sending` just before the store is asked to: from then on a failure leaves open
 * whether the return was saved, and the store is asked for it.
 */
export async function saveReturn(
  id: string,
  write: (sending: () => void) => Promise<{ record: SaleReturn }>,
): Promise<SavedReturn> {
  let isSent = false;
  try {
    const { record } = await write(() => {
      isSent = true;
    });
    return savedReturn(record);
  } catch (error) {
    const saved = isSent && (await findSaved(id));
    if (saved) return savedReturn(saved);
    throw error;
  }
}

/** The screens then know of it as well. */
async function findSaved(id: string): Promise<SaleReturn | undefined> {
  try {
    await refreshDataKeys(WRITTEN_KEYS);
    return await findRecord("pos_returns", id);
  } catch {
    throw new Refusal(
      "The return may have been saved, but the shop's data did not answer. Confirm again to make sure.",
    );
  }
}
