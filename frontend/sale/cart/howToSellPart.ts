import { type BusinessType, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { isLength, isLooseUnit } from "../../../shared/money/quantities";
import { type CatalogueItem, itemsOfProduct } from "../../catalogue";
import { getBusinessTypeId } from "../../core/settings";

const AGAIN = "then take it off this bill and add it again.";

/**
 * What the cashier reads who wants a part of something that is sold whole. Whoever sells wire by the coil and by the metre
 * has two variants: to leave one of them for a tick that isn't there would write its stock off.
 */
export function howToSellPart(
  item: CatalogueItem,
  products: readonly CatalogueItem[],
  { looseChoice, packName }: Pick<BusinessType, "looseChoice" | "packName"> = getBusinessType(getBusinessTypeId()),
): string {
  if (item.agri?.kind === "Spray") return "Pesticide is sold only in its sealed, labelled pack.";
  const isOnly = itemsOfProduct(products, item.headerId).filter(({ deletedAt }) => !deletedAt).length < 2;
  if (looseChoice && isOnly) return `To sell a part, tick “Sold loose” in Products, ${AGAIN}`;
  if (!looseChoice && !isLength(item.unit) && !isLooseUnit(item.unit)) {
    const smaller = packName === "strip" ? "Tablet" : "Metre or Yard";
    return `To sell a part, choose its unit in Products, such as ${smaller}, change its cost, price and stock to it, too, ${AGAIN}`;
  }
  const how = looseChoice ? "with “Sold loose” ticked" : "without a pack size";
  return `For what is cut or weighed, add a product of its own in Products, ${how}.`;
}
