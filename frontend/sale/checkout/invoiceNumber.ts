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
  const highest = readStored("pos_invoice_counter") ? 0 : await highestNumber(getInvoiceSettings().prefix);
  return inTurn(async () => {
    const { prefix, startNumber } = getInvoiceSettings();
    const first = Math.max(1, Number.parseInt(startNumber, 10) || 1);
    // Read as text: an old counter that is no number must not stop the sale.
    const counter = Number.parseInt(readStored("pos_invoice_counter")?.text ?? "", 10) || 0;
    const next = Math.max(counter, first, highest + 1);
    await setItemAsync("pos_invoice_counter", next + 1);
    return `${prefix}${next}`;
  });
}

/** Of all bills ever made with this prefix; 0 without any. For a shop whose counter was lost with an older backup. */
async function highestNumber(prefix: string): Promise<number> {
  const ids: readonly unknown[] = hasHost()
    ? JSON.parse(await askStoreAsync("salesQuery", { key: "pos_completed_orders", idsOnly: true }))
    : sharedRows("pos_completed_orders").map(({ id }) => id);
  return ids.reduce<number>((highest, id) => {
    const digits = String(id).startsWith(prefix) ? String(id).slice(prefix.length) : "";
    return /^\d{1,15}$/.test(digits) ? Math.max(highest, Number(digits)) : highest;
  }, 0);
}
