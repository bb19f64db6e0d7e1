import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { normalizeSearch } from "../../../shared/searchText";

/**
 * The goods whose box carries this code of the maker: all batches of an item, or the one phone with this IMEI. Those that
 * were removed since are among them.
 */
export function batchesInBox(products: readonly CatalogueItem[], text: string): CatalogueItem[] {
  const code = normalizeSearch(text);
  const isCode = (own: string | undefined) => own !== undefined && normalizeSearch(own) === code;
  return code ? products.filter(({ gtin, serial }) => isCode(gtin) || isCode(serial)) : [];
}

/**
 * What finds the bills, purchases and moves of goods: they carry the shop's own codes, so that a maker's code stands for
 * the name, and a serial number for the code of its unit.
 */
export function goodsSearch(products: readonly CatalogueItem[], text: string): string {
  const [batch] = batchesInBox(products, text);
  const code = normalizeSearch(text);
  const isOwnCode = () =>
    products.some((item) => [item.sku, item.barcode].some((own) => normalizeSearch(own) === code));
  if (!batch || isOwnCode()) return text;
  return `=${batch.serial ? batch.sku || batch.barcode : batch.name}`;
}
