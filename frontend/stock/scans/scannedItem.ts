import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { batchesInBox, type CatalogueItem, readScaleBarcode } from "../../catalogue";

interface Scanned {
  item: CatalogueItem;
  /** What a weighing scale has written into the code. */
  weighed?: number;
}

/** The batches that may lie on the shelf in a box with this code. */
export const countedBatches = (items: readonly CatalogueItem[], code: string): CatalogueItem[] =>
  batchesInBox(items, code).filter(({ deletedAt }) => !deletedAt);

/** The item with this SKU or barcode, the only batch in a box with this code, or the item that a weighing scale has labelled. Codes of removed goods can belong to others by now. */
export function scannedItem(
  items: readonly CatalogueItem[],
  code: string,
  scale: ScaleBarcodeConfig,
): Scanned | undefined {
  const fitting = items.filter(({ sku, barcode }) => sku === code || barcode === code);
  const item = fitting.find(({ deletedAt }) => !deletedAt) ?? fitting[0];
  if (item) return { item };
  const [batch, another] = countedBatches(items, code);
  if (batch && !another) return { item: batch };
  const label = readScaleBarcode(code, items, scale);
  return label && { item: label.product, weighed: label.qty };
}
