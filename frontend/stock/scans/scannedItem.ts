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

/** The barcode of a model means the pieces without a number where no phone is there; else the number is asked for. */
function ofModel({ units: _, ...meaning }: CodeMeaning, units: readonly CatalogueItem[]): CodeMeaning {
  const pieces = meaning.batches.filter(({ serial }) => !serial);
  const [first, ...others] = [...units.filter(({ stock }) => stock > 0), ...pieces];
  if (first === pieces[0] && first) return meaning;
  return { ...meaning, batches: first ? [first, ...others] : meaning.batches, units };
}
