import { isOtherBatch, isSameItem } from "../../../shared/catalogue/batches";
import { localDay } from "../../../shared/day/businessDay";
import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, fefo, firstToExpire, itemsOfProduct } from "../../catalogue";
import { cannotSell } from "../cart/cannotSell";

/** Of goods that differ by their batch alone, the one to sell first; undefined when the customer has to choose. */
export function autoBatch(variants: readonly CatalogueItem[], day = localDay(new Date())): CatalogueItem | undefined {
  const [first, ...others] = variants;
  if (!first || others.length === 0 || variants.some(({ expiry }) => !expiry)) return undefined;
  if (!others.every((other) => isSameItem(first, other))) return undefined;
  return fefo(
    variants.filter((batch) => !cannotSell(batch, day)),
    day,
  );
}

/**
 * The other batches of an item that can be sold, the first to sell first: what it lacks comes from them. A unit with a
 * serial number has none, for no other is the same.
 */
export function otherBatches(
  item: CatalogueItem,
  products: readonly CatalogueItem[],
  day = localDay(new Date()),
): CatalogueItem[] {
  let left = itemsOfProduct(products, item.headerId).filter(
    (other) => isOtherBatch(item, other) && !cannotSell(other, day),
  );
  const inOrder: CatalogueItem[] = [];
  for (let next = fefo(left, day); next; next = fefo(left, day)) {
    const taken = next;
    inOrder.push(taken);
    left = left.filter((other) => other !== taken);
  }
  return inOrder;
}

/** The first of an item's other batches to expire at a place, but for those that have their line on the bill. */
export function otherBatchAt(
  item: CatalogueItem,
  products: readonly CatalogueItem[],
  stockOf: (batch: CatalogueItem) => number,
  hasLine: (batch: CatalogueItem) => boolean,
  day = localDay(new Date()),
): CatalogueItem | undefined {
  const free = otherBatches(item, products, day).filter((batch) => !hasLine(batch));
  return firstToExpire(free, day, stockOf);
}

/** What the shop can sell of an item, with its other batches. */
export const stockOfBatches = (item: CatalogueItem, products: readonly CatalogueItem[]): number =>
  roundQty(otherBatches(item, products).reduce((sum, { stock }) => sum + stock, Math.max(0, item.stock)));
