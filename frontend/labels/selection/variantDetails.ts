import type { CatalogueItem } from "../../catalogue";

/** What tells a variant from the others of its product. */
export function variantDetails({ sku, size, color, variantLabel }: CatalogueItem): string {
  return [sku, size, color.name !== "No Color" && color.name, variantLabel].filter(Boolean).join(" / ");
}
