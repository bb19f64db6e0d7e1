import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, isExpired } from "../../catalogue";

/**
 * What the shop has of each article on a day. A batch that is sold out makes room for the next one: only when the last
 * runs low is there something to order. Expired ones can't be sold.
 */
export function articlesInStock(products: readonly CatalogueItem[], today: string): CatalogueItem[] {
  const articles = new Map<string, CatalogueItem>();
  for (const item of products) {
    if (item.deletedAt) continue;
    const { id, headerId, size, color, baseLabel, batch, expiry, serial } = item;
    const isBatch = Boolean(batch || expiry) && !serial;
    const key = JSON.stringify(isBatch ? [headerId, size, color.name, baseLabel] : id);
    const known = articles.get(key);
    const stock = isBatch && isExpired(expiry, today) ? 0 : item.stock;
    if (known) articles.set(key, { ...known, stock: roundQty(known.stock + stock) });
    else articles.set(key, isBatch ? { ...item, stock, variantLabel: baseLabel } : item);
  }
  return [...articles.values()];
}
