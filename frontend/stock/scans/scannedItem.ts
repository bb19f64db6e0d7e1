import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { type CatalogueItem, type CodeMeaning, codeMeaning } from "../../catalogue";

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
  if (meaning) return meaning.units ? ofModel(meaning, meaning.units) : meaning;
  const removed = items.find(({ sku, barcode, deletedAt }) => deletedAt && (sku === code || barcode === code));
  return removed && { batches: [removed], isDateOpen: false };
}

/**
 * The barcode of a model means the pieces without a number where no phone is there; else the number is asked for. Where all
 * were sold, any of them may have turned up.
 */
function ofModel({ units: _, ...meaning }: CodeMeaning, units: readonly CatalogueItem[]): CodeMeaning {
  const pieces = meaning.batches.filter(({ serial }) => !serial);
  const inStock = units.filter(({ stock }) => stock > 0);
  if (inStock.length === 0 && pieces.length > 0) return meaning;
  const [first = meaning.batches[0], ...others] = inStock.length > 0 ? [...inStock, ...pieces] : units;
  return { ...meaning, batches: [first, ...others], units };
}
