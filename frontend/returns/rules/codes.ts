import type { CatalogueItem } from "../../catalogue";

type Coded = Pick<CatalogueItem, "barcode" | "sku">;

/** The code by which the screens show and search an item. */
export const codeOf = ({ barcode, sku }: Coded): string => String(barcode || sku || "");

/** The item with exactly this barcode or SKU. */
export function productForCode<Item extends Coded>(products: readonly Item[], text: string): Item | undefined {
  const code = text.trim().toLowerCase();
  if (!code) return undefined;
  const isCode = (value: unknown) => String(value ?? "").toLowerCase() === code;
  return products.find(({ barcode, sku }) => isCode(barcode) || isCode(sku));
}
