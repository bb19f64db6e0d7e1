import { batchesInPack, MAKERS_CODE } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { anyOf, normalizeSearch } from "../../../shared/searchText";
import { listedCode } from "../codes/codeIndex";
import { readScaleLabel } from "../codes/codeMeaning";
import { modelInBox } from "../codes/modelInBox";

type Products = readonly CatalogueItem[];

const hasOwnCode = ({ sku, barcode }: CatalogueItem, code: string): boolean =>
  [sku, barcode].some((own) => normalizeSearch(own) === code);

/** The item that a barcode of the maker was given to, and the other batches whose packs carry it. */
function batchesWithBarcode(products: Products, code: string): CatalogueItem[] {
  if (!MAKERS_CODE.test(code)) return [];
  const holders = products.filter((item) => hasOwnCode(item, code));
  const holder = holders.find(({ deletedAt }) => !deletedAt) ?? holders[0];
  if (!holder) return [];
  return [...new Set([...batchesInPack(holder, products, MAKERS_CODE), ...modelInBox(holder, code, products)])];
}

/**
 * The goods whose box carries this code of the maker: all batches of an item, all phones of a model, or the one with this
 * IMEI. Those that were removed since are among them. Where the settings of a weighing scale are given, its labels are read too.
 */
export function batchesInBox(products: Products, text: string, scale?: ScaleBarcodeConfig): Products {
  const code = listedCode(products, text);
  if (!code) return [];
  const isCode = (own: string | undefined) => own !== undefined && normalizeSearch(own) === code;
  const inBox = products.filter(({ gtin, serial }) => isCode(gtin) || isCode(serial));
  const found = [...new Set([...batchesWithBarcode(products, code), ...inBox])];
  return found.length > 0 || !scale ? found : (readScaleLabel(code, products, scale)?.batches ?? []);
}

/**
 * What finds the bills, purchases and moves of goods: they carry the shop's own codes, so that a maker's code or a
 * scale's label stands for the name, or for the codes of all batches where one of them has it, and a serial number for
 * the code of its unit: for several where the same phone was entered again. Nobody scans the beginning of a code: others
 * can begin with all of it, as those of a model whose first phone has its number as barcode.
 */
export function goodsSearch(products: Products, text: string, scale?: ScaleBarcodeConfig): string {
  const code = listedCode(products, text);
  const batches = batchesInBox(products, text, scale);
  const [batch] = batches;
  if (!batch) return text;
  const codesOf = (items: Products) => items.map(({ sku, barcode }) => `=${sku || barcode}`);
  // In a few years there are more of them than anybody can search for one by one.
  if (modelInBox(batch, code, products).length > 1) return `=${batch.name}`;
  if (products.some((item) => hasOwnCode(item, code))) {
    const others = batches.filter((each) => !hasOwnCode(each, code));
    const own = code === normalizeSearch(text) ? text : code;
    return anyOf([MAKERS_CODE.test(code) ? `=${code}` : own, ...codesOf(others)]);
  }
  const units = batches.filter(({ serial }) => serial && normalizeSearch(serial) === code);
  return units.length > 0 ? anyOf(codesOf(units)) : `=${batch.name}`;
}
