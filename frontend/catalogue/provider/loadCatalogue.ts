import type { Supplier } from "../../../shared/records/party";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { StockEntry } from "../../../shared/records/purchase";
import type { ListKey, StoredLists } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import type { Source } from "../../core/providers/useLoaded";
import { readStoredAsync } from "../../core/store/storeClient";
import { loadFailure } from "./loadFailure";
import { fromOldFormat, mendCatalogue } from "./mendCatalogue";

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
