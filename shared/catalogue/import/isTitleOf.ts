import type { ProductHeader, Variant } from "../../records/product";
import { catalogueItem } from "../catalogueItem";
import { itemTitle } from "../itemTitle";
import { plainOption } from "../sizes";

/** Whether a list with a line for each size calls a variant so: "Polo (M)", with its batch or without. */
export function isTitleOf(text: string, product: ProductHeader | undefined, variant: Variant): boolean {
  if (!product || !text.trim().endsWith(")")) return false;
  const item = catalogueItem(product, variant, { packName: "" });
  const titles = [itemTitle(item), itemTitle({ ...item, variantLabel: item.baseLabel })];
  const key = variant.attributes?.shade ? "shade" : "size";
  return titles.some((title) => plainOption(key, title) === plainOption(key, text));
}
