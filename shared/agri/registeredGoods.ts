import type { CatalogueItem } from "../catalogue/catalogueItem";

/** How registers tell the packs and batches of a product apart: "500 ml · Batch B7 · Exp 06/2025". */
export const packLabel = ({ size, variantLabel }: Pick<CatalogueItem, "size" | "variantLabel">): string =>
  [size, variantLabel].filter(Boolean).join(" · ");

/** A pack with the name of its product. */
export function packName(item: Pick<CatalogueItem, "name" | "size" | "variantLabel">): string {
  const label = packLabel(item);
  return label ? `${item.name} (${label})` : item.name;
}
