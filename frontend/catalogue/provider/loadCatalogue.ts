import { isOldFlatFormat } from "../../../shared/catalogue/oldFlatFormat";
import { lacksBarcode } from "../../../shared/catalogue/productCodes";
import { numericId, repairImportedProducts } from "../../../shared/events/productRepair";
import { convertedCatalogue, convertOldCatalogue, storeMissingBarcodes } from "../../../shared/events/productUpgrade";
import type { Supplier } from "../../../shared/records/party";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { StockEntry } from "../../../shared/records/purchase";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import type { Source } from "../../core/providers/useLoaded";
import { getBusinessTypeId } from "../../core/settings/businessType";
import { performEvent } from "../../core/store/performEvent";
import { readStoredAsync } from "../../core/store/storeClient";
import { loadFailure } from "./loadFailure";

interface StoredCatalogue {
  productList: readonly ProductHeader[];
  variantList: readonly Variant[];
  stockEntries: readonly StockEntry[];
  suppliers: readonly Supplier[];
}

/** The catalogue as all screens share it. What older versions left unfinished is put right on the way. */
export const CATALOGUE: Source<StoredCatalogue> = {
  keys: ["pos_products", "pos_variants", "pos_stock_entries", "pos_suppliers"],
  initial: { productList: [], variantList: [], stockEntries: [], suppliers: [] },
  async load() {
    const [products, variants, stockEntries, suppliers] = await Promise.all([
      storedRows("pos_products"),
      storedRows("pos_variants"),
      storedRows("pos_stock_entries"),
      storedRows("pos_suppliers"),
    ]);
    const { productList, variantList } = await fromOldFormat(products, variants);
    void mendCatalogue(productList, variantList);
    return { productList, variantList, stockEntries, suppliers };
  },
  failed: (cause) => `Products could not be loaded: ${loadFailure(cause)}`,
};

/** A damaged list must not look like an empty shop. */
async function storedRows<Key extends ListKey>(key: Key): Promise<readonly StoredLists[Key][]> {
  const rows = (await readStoredAsync<ListKey>(key))?.value ?? [];
  if (!Array.isArray(rows)) throw new Refusal(`${key} is not a list.`);
  return rows;
}

/** Barcodes that are stored in one write. */
const BATCH = 2500;

/**
 * The catalogue, converted once when it is the one of an old version. A store that can't be written, as during an
 * upgrade, must not keep the shop from selling: it goes on with the converted rows.
 */
async function fromOldFormat(
  productList: readonly ProductHeader[],
  variantList: readonly Variant[],
): Promise<{ productList: readonly ProductHeader[]; variantList: readonly Variant[] }> {
  if (!isOldFlatFormat(productList)) return { productList, variantList };
  await performEvent(convertOldCatalogue, undefined).catch((error: unknown) =>
    console.error("The old catalogue could not be converted.", error),
  );
  const { products, variants } = convertedCatalogue(productList, variantList, new Date());
  return { productList: products, variantList: variants };
}

const tried = new WeakSet<Variant>();

/**
 * Puts right what imports and purchases leave unfinished, behind the back of the screens: variants without a barcode,
 * and ids that are no numbers. What is refused stays as it is and is not tried again.
 */
async function mendCatalogue(products: readonly ProductHeader[], variants: readonly Variant[]): Promise<void> {
  const unfinished = variants.filter((variant) => lacksBarcode(variant) && !tried.has(variant));
  for (const variant of unfinished) tried.add(variant);
  try {
    for (let written = 0; written < unfinished.length; written += BATCH) {
      await performEvent(storeMissingBarcodes, { most: BATCH });
    }
    if (![...products, ...variants].every(({ id }) => numericId(id))) {
      await performEvent(repairImportedProducts, { businessTypeId: getBusinessTypeId() });
    }
  } catch (error) {
    console.error("The catalogue could not be put right.", error);
  }
}
