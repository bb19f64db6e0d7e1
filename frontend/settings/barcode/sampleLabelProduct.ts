import type { CatalogueItem } from "../../catalogue";
import { type LabelProduct, labelProduct } from "../../labels";

/** For a shop that has no products yet. */
const SAMPLE = {
  name: "Men's Polo T-Shirt",
  sku: "PRD12345678",
  price: 1999,
  color: "Black",
  size: "L",
  productBrand: "",
};

const hasSizeAndColor = ({ size, color, deletedAt }: CatalogueItem) =>
  !deletedAt && !["", "Default"].includes(size) && !["", "No Color"].includes(color.name);

/** What the designs are shown with: one of the shop's own products, with size and colour if there is one. */
export function sampleLabelProduct(products: readonly CatalogueItem[], shopName: string): LabelProduct {
  const item = products.find(hasSizeAndColor) ?? products.find(({ deletedAt }) => !deletedAt);
  return item ? labelProduct(item, shopName) : { ...SAMPLE, brand: shopName };
}
