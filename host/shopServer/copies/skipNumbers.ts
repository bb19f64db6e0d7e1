/*
 * Moves a shop's number series on after it came from a copy, within the caller's change. It reads
 * the highest numbers known, has `leaveGaps` and `afterGap` raise them by the copy's age, and
 * stores the results under the main counter: bills in one note by prefix, purchases and label
 * codes in a record each.
 */
import { highestBase } from "../../../shared/catalogue/productCodes";
import type { Variant } from "../../../shared/records/product";
import type { SharedKey } from "../../../shared/records/storageKeys";
import { afterGap } from "../../../shared/sale/invoiceNumber";
import { leaveGaps, type MOVED_FROM, type NUMBERS_FROM } from "../counters/invoiceNumbers";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { allRows, type Query } from "../database/allRows";
import type { RecordWriter } from "../database/recordWriter";
import type { StoreTurn } from "../database/storeTurn";

/**
 * After a shop came from a copy that is so many minutes old: all numbers go on behind those that were given since. `last` is
 * the highest number of a bill that is known besides.
 */
export async function skipNumbers(
  turn: StoreTurn,
  rows: RecordWriter,
  copy: { minutes: number; last?: number; note: typeof NUMBERS_FROM | typeof MOVED_FROM },
): Promise<void> {
  // The highest numbers are queried from the table, so rows still held by the writer must be in it
  // first.
  await rows.finish();
  const { minutes, last, note } = copy;
  const office = await officeNumbers(turn, minutes);
  // Besides answering the bill numbers, `leaveGaps` moves the sequence from which newly paired
  // counters get their series.
  await rows.set(note, JSON.stringify(await leaveGaps(turn, minutes, last)), MAIN_COUNTER);
  for (const [key, number] of Object.entries(office)) await rows.set(key, String(number), MAIN_COUNTER);
}

/** Where purchases and label codes go on. */
async function officeNumbers(
  turn: StoreTurn,
  minutesSinceCopy: number,
): Promise<Partial<Record<SharedKey<"at the server">, number>>> {
  const values = await turn.query<{ list: string; data: string }>(
    "SELECT list, data FROM records WHERE id = '' AND data IS NOT NULL",
  );
  const value = (key: SharedKey<"at the server">) => Number(values.find(({ list }) => list === key)?.data) || 0;
  const purchase = Math.max(await turn.lastPurchaseNumber(), value("pos_purchase_invoice_counter"));
  // With 480 as the highest code on a variant and 500 stored, 500 goes into `afterGap`: codes
  // given but on no variant count too.
  const code = Math.max(await highestCode(turn), value("pos_label_codes_from"));
  return {
    pos_purchase_invoice_counter: afterGap(purchase, minutesSinceCopy),
    pos_label_codes_from: afterGap(code, minutesSinceCopy),
  };
}

async function highestCode(turn: StoreTurn): Promise<number> {
  const query: Query = (sql) => turn.query(sql);
  const select = "SELECT data FROM records WHERE list = 'pos_variants' AND data IS NOT NULL";
  let highest = 0;
  for await (const rows of allRows<{ data: string }>(query, select)) {
    // Parsed here and not in SQL, as the database can't read every stored text.
    const variants = rows.map(({ data }) => JSON.parse(data) as Partial<Variant>);
    highest = Math.max(highest, highestBase(variants.flatMap(({ sku, barcode }) => [sku, barcode])));
  }
  // Without variants this is 0, and the stored counter decides.
  return highest;
}
