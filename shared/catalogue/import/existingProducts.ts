import type { Piecewise } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { barcodeKey } from "../barcodes";
import { type RowFields, SIZE_KEYS, VARIANT_ATTR } from "./productFields";

/** The variants that were not removed, as the rows of a spreadsheet find them. */
export interface ProductIndex {
  /** By sku and by barcode, as the shop compares codes. */
  byCode: ReadonlyMap<string, Variant>;
  /** By the name of their product, in small letters. */
  byName: ReadonlyMap<string, readonly Variant[]>;
}

const plain = (text: string | null | undefined) =>
  String(text ?? "")
    .trim()
    .toLowerCase();

export function* productIndex(
  products: readonly ProductHeader[],
  variants: readonly Variant[],
): Piecewise<ProductIndex> {
  const byCode = new Map<string, Variant>();
  const byProduct = new Map<number, Variant[]>();
  for (const variant of variants) {
    yield;
    if (!variant || variant.deletedAt) continue;
    for (const code of [variant.sku, variant.barcode].map(barcodeKey)) {
      if (code && !byCode.has(code)) byCode.set(code, variant);
    }
    const siblings = byProduct.get(variant.productId);
    if (siblings) siblings.push(variant);
    else byProduct.set(variant.productId, [variant]);
  }

  const byName = new Map<string, Variant[]>();
  for (const product of products) {
    yield;
    const own = product && !product.deletedAt && byProduct.get(product.id);
    if (!own) continue;
    const name = plain(product.name);
    const namesakes = byName.get(name);
    if (namesakes) namesakes.push(...own);
    else byName.set(name, [...own]);
  }
  return { byCode, byName };
}

/** The saved variant that a row means: the one with its barcode, or without one the first that fits its name and options. */
export function existingVariantFor(fields: RowFields, index: ProductIndex): Variant | undefined {
  if (fields.sku) return index.byCode.get(barcodeKey(fields.sku));
  return index.byName.get(plain(fields.name))?.find((variant) => sameOptions(fields, variant));
}

/** Whether a variant has all the options that a row gives, such as its size. */
function sameOptions(fields: RowFields, { attributes }: Variant): boolean {
  return Object.entries(fields).every(([key, value]) => {
    if (!value) return true;
    const fits = (attribute: string) => plain(attributes?.[attribute]) === plain(value);
    if (key === "size") return SIZE_KEYS.some(fits);
    return !key.startsWith(VARIANT_ATTR) || fits(key.slice(VARIANT_ATTR.length));
  });
}
