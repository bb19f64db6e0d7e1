import { codeLike } from "../../../shared/catalogue/batches";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { packsLike } from "../../../shared/catalogue/newPack";
import { ON_BOXES } from "../../../shared/catalogue/oneUnit";
import { normalizeSearch } from "../../../shared/searchText";
import { itemsOfProduct } from "./codeIndex";

/**
 * The phones and the like whose boxes can have the code by which one of them was found: that one has it under Barcode, the
 * others no such code of their own. None where the code is the number of the one, or its label from the shop.
 */
export function unitsInBox(
  item: CatalogueItem,
  scanned: string,
  products: readonly CatalogueItem[],
): readonly CatalogueItem[] {
  const code = normalizeSearch(scanned);
  if (!item.serial || !ON_BOXES.test(code) || normalizeSearch(item.serial) === code) return [];
  const canHave = (unit: CatalogueItem) => normalizeSearch(codeLike(unit, ON_BOXES) ?? code) === code;
  return packsLike(item, itemsOfProduct(products, item.headerId)).filter(canHave);
}

/** What somebody reads who has scanned the barcode that the boxes of several phones have. */
export const scanItsNumber = (name: string, count: number): string =>
  `${name}: scan the IMEI or serial number. This barcode is on the boxes of all ${count}.`;
