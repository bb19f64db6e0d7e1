import { lastPurchaseNumber, nextPurchaseNumber } from "../../../shared/events/purchaseNumber";
import { readStoredAsync, sharedRowsAsync } from "../../core/store/storeClient";

/** The number that a new purchase will have, unless another one is saved first: saving takes the next free one anew. */
export async function proposedNumber(): Promise<string> {
  const counter = (await readStoredAsync("pos_purchase_invoice_counter"))?.value;
  return String(nextPurchaseNumber(lastPurchaseNumber(await sharedRowsAsync("pos_purchases")), counter));
}
