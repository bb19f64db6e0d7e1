import type { CatalogueItem } from "../../catalogue";

/** The code by which the screens show and search an item. */
export const codeOf = ({ barcode, sku }: Pick<CatalogueItem, "barcode" | "sku">): string =>
  String(barcode || sku || "");
