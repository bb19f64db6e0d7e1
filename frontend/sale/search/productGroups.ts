import { localDay } from "../../../shared/day/businessDay";
import { whyOffSale } from "../../../shared/sale/whyOffSale";
import type { CatalogueItem } from "../../catalogue";
import { cannotSell, outOfStock } from "../cart/cannotSell";
import { autoBatch } from "../scan/autoBatch";

/** The variants of one product that a search or a filter has found, the best one first. */
export interface ProductGroup {
  /** The product's id. */
  key: number;
  /** Gives the group its name, picture and price: of several batches the one that the till takes by itself. */
  first: CatalogueItem;
  variants: readonly CatalogueItem[];
}

/** One group for each product, in the order in which their first variants come. */
export function groupByProduct(variants: readonly CatalogueItem[]): ProductGroup[] {
  const groups = new Map<number, CatalogueItem[]>();
  for (const variant of variants) {
    const group = groups.get(variant.headerId);
    if (group) group.push(variant);
    else groups.set(variant.headerId, [variant]);
  }
  const day = localDay(new Date());
  return Array.from(groups, ([key, found]) => ({
    key,
    // Of those alone that are shown: one letter can find thousands.
    get first() {
      return autoBatch(found, day) ?? (found[0] as CatalogueItem);
    },
    variants: found,
  }));
}

/** What can be sold of all variants together. */
export const groupStock = ({ variants }: Pick<ProductGroup, "variants">, day = localDay(new Date())): number =>
  variants.reduce((sum, item) => (whyOffSale(item, day) ? sum : sum + Math.max(0, item.stock)), 0);

/** Why none of them can be sold: whoever finds a pack on the shelf would enter new stock for it. */
export function whyNoneIsSold({ variants, first }: ProductGroup): { label: string; sentence: string } {
  const onShelf = variants.find(({ stock }) => stock > 0);
  const sentence = cannotSell(onShelf ?? first) ?? outOfStock(first.name);
  if (!onShelf) return { label: "Out of stock", sentence };
  return { label: whyOffSale(onShelf, localDay(new Date())) === "unpriced" ? "No price" : "Expired", sentence };
}

/** The price of one unit at retail. */
export const retailPrice = ({ price, discount }: Pick<CatalogueItem, "price" | "discount">): number => price - discount;

/** The catalogue has a name for goods without a colour. */
export const hasColor = ({ color }: Pick<CatalogueItem, "color">): boolean =>
  color.name !== "" && color.name !== "No Color";
