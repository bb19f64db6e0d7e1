import { isSameItem } from "../../../shared/catalogue/batches";
import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, isExpired } from "../../catalogue";
import type { StockItem } from "./buildNotifications";

/** Two rows without any of these are two articles, even if they are called the same. */
const isPlain = ({ batch, expiry, serial }: CatalogueItem): boolean => !batch && !expiry && !serial;

const isSameArticle = (one: CatalogueItem, other: CatalogueItem): boolean =>
  isSameItem(one, other) && !(isPlain(one) && isPlain(other));

/**
 * What the shop has of each article on a day. A batch or a phone that is sold makes room for the next one: only when the
 * last runs low is there something to order. Expired ones can't be sold.
 */
export function articlesInStock(products: readonly CatalogueItem[], today: string): StockItem[] {
  const byProduct = new Map<number, { first: CatalogueItem; stock: number }[]>();
  for (const item of products) {
    if (item.deletedAt) continue;
    const stock = isExpired(item.expiry, today) ? 0 : item.stock;
    const articles = byProduct.get(item.headerId) ?? [];
    if (articles.length === 0) byProduct.set(item.headerId, articles);
    const known = articles.find(({ first }) => isSameArticle(first, item));
    if (known) known.stock = roundQty(known.stock + stock);
    else articles.push({ first: item, stock });
  }
  return [...byProduct.values()].flat().map(({ first, stock }) => {
    const { id, name, size, color, baseLabel, lowStockLimit } = first;
    return { id, name, size, color, variantLabel: baseLabel, lowStockLimit, stock };
  });
}
