import { type CatalogueItem, catalogueItem } from "../catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../records/product";

/** Every variant with what its product says of it, in the order of the variants; one without a product is left out. */
export function reportedItems(headers: readonly ProductHeader[], variants: readonly Variant[]): CatalogueItem[] {
  const headerOf = new Map(headers.map((header) => [header.id, header]));
  return variants.flatMap((variant) => {
    const header = headerOf.get(variant.productId);
    return header ? catalogueItem(header, variant, { packName: "" }) : [];
  });
}
