import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { normalizeSearch } from "../../../shared/searchText";

/** The batches whose box carries this code of the maker, also those that were removed since. */
export function batchesInBox(products: readonly CatalogueItem[], text: string): CatalogueItem[] {
  const code = normalizeSearch(text);
  return code ? products.filter(({ gtin }) => gtin && normalizeSearch(gtin) === code) : [];
}

/**
 * What finds the bills, purchases and moves of goods: they carry the shop's own codes, so that a maker's code stands for
 * the name.
 */
export function goodsSearch(products: readonly CatalogueItem[], text: string): string {
  const [batch] = batchesInBox(products, text);
  const code = normalizeSearch(text);
  const isOwnCode = () =>
    products.some((item) => [item.sku, item.barcode].some((own) => normalizeSearch(own) === code));
  return batch && !isOwnCode() ? `=${batch.name}` : text;
}
