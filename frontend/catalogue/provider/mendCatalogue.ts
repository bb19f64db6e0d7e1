import type { ProductHeader, Variant } from "../../../shared/records/product";
import { getBusinessTypeId } from "../../core/settings/businessType";
import { withSerializedDataWrite } from "../../core/store/withSerializedDataWrite";
import { isOldFlatFormat, migrateFlat, type OldProduct } from "../records/oldFlatFormat";
import { backfillBarcodes, lacksBarcode } from "../records/productCodes";
import { numericId, repairImportedProducts } from "../records/repairImportedProducts";

const CATALOGUE_KEYS = { products: "pos_products", variants: "pos_variants" } as const;
/** Rows in one write, so that a large shop stays quick meanwhile. */
const BATCH = 2500;

/**
 * The catalogue, converted once when it is the one of an old version. A store that can't be written, as during an
 * upgrade, must not keep the shop from selling: it goes on with the converted rows.
 */
export async function fromOldFormat(
  productList: readonly ProductHeader[],
  variantList: readonly Variant[],
): Promise<{ productList: readonly ProductHeader[]; variantList: readonly Variant[] }> {
  if (!isOldFlatFormat(productList)) return { productList, variantList };
  const now = new Date().toISOString();
  const convert = (rows: readonly unknown[], others: readonly Variant[]) => {
    const { products, variants } = migrateFlat(rows as readonly OldProduct[], now);
    const replaced = new Set(variants.map(({ id }) => id));
    return { products, variants: [...others.filter(({ id }) => !replaced.has(id)), ...variants] };
  };
  // As whole keys: two old articles may share a code, and must both come over.
  await withSerializedDataWrite(CATALOGUE_KEYS, ({ products = [], variants = [] }) => {
    if (!isOldFlatFormat(products)) return null;
    const converted = convert(products, variants);
    return { sets: { pos_products: converted.products, pos_variants: converted.variants } };
  }).catch((error: unknown) => console.error("The old catalogue could not be converted.", error));
  const converted = convert(productList, variantList);
  return { productList: converted.products, variantList: converted.variants };
}

const tried = new WeakSet<Variant>();

/**
 * Puts right what imports and purchases leave unfinished, behind the back of the screens: variants without a barcode,
 * and ids that are no numbers. What is refused stays as it is and is not tried again.
 */
export async function mendCatalogue(products: readonly ProductHeader[], variants: readonly Variant[]): Promise<void> {
  const unfinished = variants.filter((variant) => lacksBarcode(variant) && !tried.has(variant));
  for (const variant of unfinished) tried.add(variant);
  try {
    for (let written = 0; written < unfinished.length; written += BATCH) await storeBarcodes();
    if (![...products, ...variants].every(({ id }) => numericId(id))) {
      await repairImportedProducts(getBusinessTypeId());
    }
  } catch (error) {
    console.error("The catalogue could not be put right.", error);
  }
}

async function storeBarcodes(): Promise<void> {
  await withSerializedDataWrite({ variants: "pos_variants" }, ({ variants = [] }) => {
    const { changed } = backfillBarcodes(variants);
    return changed.length > 0 ? { changes: { pos_variants: { upsert: changed.slice(0, BATCH) } } } : null;
  });
}
