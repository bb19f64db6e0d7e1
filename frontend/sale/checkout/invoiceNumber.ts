import { highestInvoice, nextInvoice, runningNumber } from "../../../shared/sale/invoiceNumber";
import { hasHost } from "../../core/bridge";
import { getInvoiceSettings } from "../../core/settings";
import { inTurn } from "../../core/store/performEvent";
import { readStored, setItemAsync, sharedRows } from "../../core/store/storeClient";
import { askStoreAsync } from "../../core/store/storeRequests";

/**
 * The number of the next sale. It is used up even when that sale then fails: two bills must never have the same number,
 * a gap does no harm.
 */
export async function nextInvoiceNumberAsync(): Promise<string> {
  const isCounted = runningNumber(readStored("pos_invoice_counter")?.text) > 0;
  const highest = isCounted ? 0 : highestInvoice(await allBills(), getInvoiceSettings().prefix);
  return inTurn(async () => {
    const { prefix, startNumber } = getInvoiceSettings();
    const next = nextInvoice(readStored("pos_invoice_counter")?.text, startNumber, highest);
    await setItemAsync("pos_invoice_counter", next + 1);
    return `${prefix}${next}`;
  });
}

/** The numbers of all bills that were ever made. */
const allBills = async (): Promise<readonly unknown[]> =>
  hasHost()
    ? JSON.parse(await askStoreAsync("salesQuery", { key: "pos_completed_orders", idsOnly: true }))
    : sharedRows("pos_completed_orders").map(({ id }) => id);
