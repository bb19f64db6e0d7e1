import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { type CatalogueItem, type CodeMeaning, codeMeaning, unitsInBox } from "../../catalogue";

/**
 * What a scanned code means where stock is counted or changed. Codes of removed goods can belong to others by now, which
 * come first.
 */
export function scannedItem(
  items: readonly CatalogueItem[],
  code: string,
  scale: ScaleBarcodeConfig,
): CodeMeaning | undefined {
  const meaning = codeMeaning(items, code, "count", scale);
  if (meaning) {
    const [first, ...others] = unitsInBox(meaning.batches[0], code, items).filter(({ stock }) => stock > 0);
    return first ? { ...meaning, batches: [first, ...others], isDateOpen: others.length > 0 } : meaning;
  }
  const removed = items.find(({ sku, barcode, deletedAt }) => deletedAt && (sku === code || barcode === code));
  return removed && { batches: [removed], isDateOpen: false };
}
