import type { ProductHeader, Variant } from "../../records/product";
import { catalogueItem } from "../catalogueItem";
import { itemTitle } from "../itemTitle";
import { isSameSize } from "../sizes";

/** Whether a list with a line for each size calls a variant so: "Polo (M)", with its batch or without. */
export function isTitleOf(text: string, product: ProductHeader | undefined, variant: Variant): boolean {
  if (!product || !text.trim().endsWith(")")) return false;
  const item = catalogueItem(product, variant, { packName: "" });
  const titles = [itemTitle(item), itemTitle({ ...item, variantLabel: item.baseLabel })];
  return titles.some((title) => isSameSize(title, text));
}
