import { isOldFlatFormat, migrateFlat, type OldProduct } from "../catalogue/oldFlatFormat";
import { backfillBarcodes } from "../catalogue/productCodes";
import type { ProductHeader, Variant } from "../records/product";
import { shopEvent } from "./event";

/** Products and variants made of an old version's products; variants that stand beside them stay. */
export function convertedCatalogue(
  rows: readonly unknown[],
  others: readonly Variant[],
  now: Date,
): { products: ProductHeader[]; variants: Variant[] } {
  const { products, variants } = migrateFlat(rows as readonly OldProduct[], now.toISOString());
  const replaced = new Set(variants.map(({ id }) => id));
  return { products, variants: [...others.filter(({ id }) => !replaced.has(id)), ...variants] };
}

/** Stores the catalogue of an old version in today's form. */
export const convertOldCatalogue = shopEvent({
  asks: (_request: undefined) => ({ products: "pos_products", variants: "pos_variants" }),

  plan(_request, { products = [], variants = [] }, now) {
    if (!isOldFlatFormat(products)) return { answer: undefined };
    const converted = convertedCatalogue(products, variants, now);
    // As whole keys: two old articles may share a code, and must both come over.
    return { sets: { pos_products: converted.products, pos_variants: converted.variants }, answer: undefined };
  },
});

/** Gives variants without a barcode theirs, `most` at a time, so that a large shop stays quick meanwhile. */
export const storeMissingBarcodes = shopEvent({
  asks: (_request: { most: number }) => ({ variants: "pos_variants" }),

  plan({ most }, { variants = [] }) {
    const { changed } = backfillBarcodes(variants);
    if (changed.length === 0) return { answer: undefined };
    return { changes: { pos_variants: { upsert: changed.slice(0, most) } }, answer: undefined };
  },
});
