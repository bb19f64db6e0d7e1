import { isSameItem, MAKERS_CODE } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { ON_BOXES } from "../../../shared/catalogue/oneUnit";
import { normalizeSearch } from "../../../shared/searchText";
import { batchesWithCode, itemsOfProduct, listedCode } from "./codeIndex";

type Products = readonly CatalogueItem[];

/** The barcode that its box has, as far as somebody has entered one. A phone's own number is none. */
function boxCodeOf({ sku, barcode, serial = "" }: CatalogueItem): string | undefined {
  const own = normalizeSearch(serial);
  return [barcode, sku].map(normalizeSearch).find((code) => ON_BOXES.test(code) && code !== own);
}

/**
 * What comes in boxes with the code by which an item was found: the phones and the like that have a number of their own, and
 * the pieces that came without. One of them has the code under Barcode, the others no such code of their own. Nothing where
 * there are no phones, and where the code is the number of one or a label from the shop.
 */
export function modelInBox(item: CatalogueItem, scanned: string, products: Products): Products {
  const code = listedCode(products, scanned);
  const ofProduct = ON_BOXES.test(code) ? itemsOfProduct(products, item.headerId) : [];
  if (ofProduct.some(({ serial }) => serial && normalizeSearch(serial) === code)) return [];
  const inBox = ofProduct.filter((other) => isSameItem(item, other) && (boxCodeOf(other) ?? code) === code);
  return inBox.some(({ serial }) => serial) ? inBox : [];
}

/**
 * What a search has found and, where it was the barcode of a pack, what else carries that: the other batches, and the phones
 * in stock. The one to which it was given can be sold.
 */
export function withOthersInBox(found: Products, products: Products, search: string): Products {
  if (!MAKERS_CODE.test(normalizeSearch(search))) return found;
  const batches = batchesWithCode(products, search);
  const model = batches[0] ? modelInBox(batches[0], search, products) : [];
  return [...new Set([...found, ...batches, ...model.filter(({ stock }) => stock > 0)])];
}

/** What somebody reads who has scanned the barcode of a model. */
export const scanItsNumber = (name: string): string =>
  `${name}: scan the IMEI or serial number. This barcode is on the box of each of them.`;
