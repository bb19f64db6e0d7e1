import { decimalMoney } from "../../../shared/money/money";
import { type CatalogueItem, stockStatus } from "../../catalogue";
import type { CsvRow } from "../../printing";
import { variantHeader, variantText } from "../rules/variantText";

/** The whole stock as a table. */
export function inventoryTable(items: readonly CatalogueItem[]): CsvRow[] {
  const header = ["Product", "Barcode", "Category", "Brand", variantHeader(), "Stock", "Sale Price", "Status"];
  return [
    header,
    ...items.map((item) => [
      item.name,
      item.sku,
      item.category,
      item.brand,
      variantText(item),
      item.stock,
      decimalMoney(item.price),
      stockStatus(item),
    ]),
  ];
}
