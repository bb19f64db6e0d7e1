/*
 * Finds the highest purchase number and label code that a restored shop's database knows, and
 * passes each through `afterGap` with the copy's age. It only reads: storing the result is left to
 * the caller.
 */
import { highestBase } from "../../../shared/catalogue/productCodes";
import type { SharedKey } from "../../../shared/records/storageKeys";
import { afterGap } from "../../../shared/sale/invoiceNumber";
import type { StoreTurn } from "../database/storeTurn";

/**
 * Each variant gives two rows, its SKU and its barcode; a missing one comes as null.
 */
const CODES = `
  SELECT code FROM records, LATERAL (VALUES (data::json ->> 'sku'), (data::json ->> 'barcode')) AS codes (code)
  WHERE list = 'pos_variants' AND data IS NOT NULL`;

/** Where purchases and label codes go on after the shop came back from a copy, behind whatever was given since. */
export async function officeNumbers(
  turn: StoreTurn,
  minutesSinceCopy: number,
): Promise<Partial<Record<SharedKey<"at the server">, number>>> {
  const values = await turn.query<{ list: string; data: string }>(
    "SELECT list, data FROM records WHERE id = '' AND data IS NOT NULL",
  );
  // A counter that is missing or isn't a number counts as 0, so the other side of `Math.max`
  // decides.
  const value = (key: SharedKey<"at the server">) => Number(values.find(({ list }) => list === key)?.data) || 0;
  const codes = await turn.query<{ code: string | null }>(CODES);
  const purchase = Math.max(await turn.lastPurchaseNumber(), value("pos_purchase_invoice_counter"));
  const code = Math.max(highestBase(codes.map((row) => row.code)), value("pos_label_codes_from"));
  return {
    pos_purchase_invoice_counter: afterGap(purchase, minutesSinceCopy),
    pos_label_codes_from: afterGap(code, minutesSinceCopy),
  };
}
