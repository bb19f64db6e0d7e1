import { decimalMoney } from "../../../shared/money/money";
import { type CatalogueItem, stockStatus } from "../../catalogue";
import type { CsvRow } from "../../printing";
import { variantText } from "../rules/variantText";

/** What a variant is told apart by, in one column. The import of products must not take it for any single field of theirs. */
const OPTIONS = "Details";

/** The whole stock as a table. */
export function inventoryTable(items: readonly CatalogueItem[]): CsvRow[] {
  const header = ["Product", "Barcode", "Category", "Brand", OPTIONS, "Stock", "Sale Price", "Status"];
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
