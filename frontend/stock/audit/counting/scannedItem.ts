import type { ScaleBarcodeConfig } from "../../../../shared/records/settings";
import type { CatalogueItem } from "../../../catalogue";
import { readScaleBarcode } from "../../../sale";

interface Scanned {
  item: CatalogueItem;
  /** What a weighing scale has written into the code. */
  weighed?: number;
}

/** The item with this SKU or barcode, or that a weighing scale has labelled. Codes of removed goods can belong to others by now. */
export function scannedItem(
  items: readonly CatalogueItem[],
  code: string,
  scale: ScaleBarcodeConfig,
): Scanned | undefined {
  const fitting = items.filter(({ sku, barcode }) => sku === code || barcode === code);
  const item = fitting.find(({ deletedAt }) => !deletedAt) ?? fitting[0];
  if (item) return { item };
  const label = readScaleBarcode(code, items, scale);
  return label && { item: label.product, weighed: label.qty };
}
