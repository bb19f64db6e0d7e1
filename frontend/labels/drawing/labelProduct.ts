import type { CatalogueItem } from "../../catalogue";
import type { LabelProduct } from "./labelFields";

/** An item of the catalogue as its label names it. */
export function labelProduct(item: CatalogueItem, shopName: string): LabelProduct {
  const { name, sku, barcode, price, unit, loose } = item;
  return {
    name,
    sku,
    barcode,
    price,
    unit,
    loose,
    size: (item.size !== "No Size" && item.size) || item.baseLabel,
    color: item.color.name,
    brand: shopName,
    productBrand: item.brand,
  };
}
