import { localDay } from "../../../shared/day/businessDay";
import type { CatalogueItem } from "../../catalogue";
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

/** What is there of all variants together. */
export const groupStock = ({ variants }: Pick<ProductGroup, "variants">): number =>
  variants.reduce((sum, { stock }) => sum + Math.max(0, stock), 0);

export const hasStock = ({ variants }: Pick<ProductGroup, "variants">): boolean =>
  variants.some(({ stock }) => stock > 0);

/** The price of one unit at retail. */
export const retailPrice = ({ price, discount }: Pick<CatalogueItem, "price" | "discount">): number => price - discount;

/** The catalogue has a name for goods without a colour. */
export const hasColor = ({ color }: Pick<CatalogueItem, "color">): boolean =>
  color.name !== "" && color.name !== "No Color";
