import { getInvoiceSettings } from "../../core/settings";
import { readStored } from "../../core/store/storeClient";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";

/**
 * The number of the next sale. It is used up even when that sale then fails: two bills must never have the same number,
 * a gap does no harm.
 */
export async function nextInvoiceNumberAsync(): Promise<string> {
  const { invoice } = await withSerializedDataWrite({}, () => {
    const { prefix, startNumber } = getInvoiceSettings();
    const first = Math.max(1, Number.parseInt(startNumber, 10) || 1);
    // Read as text: an old counter that is no number must not stop the sale.
    const counter = Number.parseInt(readStored("pos_invoice_counter")?.text ?? "", 10) || 0;
    const next = Math.max(counter, first);
    return { sets: { pos_invoice_counter: next + 1 }, invoice: `${prefix}${next}` };
  });
  return invoice;
}
