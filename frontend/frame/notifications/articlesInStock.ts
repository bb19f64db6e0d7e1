import { isSameItem } from "../../../shared/catalogue/batches";
import { roundQty } from "../../../shared/money/quantities";
import { type CatalogueItem, isExpired } from "../../catalogue";
import type { StockItem } from "./buildNotifications";

/** Two rows without any of these are two articles, even if they are called the same. */
const isPlain = ({ batch, expiry, serial }: CatalogueItem): boolean => !batch && !expiry && !serial;

const isSameArticle = (one: CatalogueItem, other: CatalogueItem): boolean =>
  isSameItem(one, other) && !(isPlain(one) && isPlain(other));

interface Article {
  first: CatalogueItem;
  stock: number;
  isExpired: boolean;
}

/**
 * What the shop has of each article on a day. A batch or a phone that is sold makes room for the next one: only when the
 * last runs low is there something to order. Expired ones don't count beside those that can be sold.
 */
export function articlesInStock(products: readonly CatalogueItem[], today: string): StockItem[] {
  const byProduct = new Map<number, Article[]>();
  for (const item of products) {
    if (item.deletedAt) continue;
    const article = { first: item, stock: item.stock, isExpired: isExpired(item.expiry, today) };
    const articles = byProduct.get(item.headerId) ?? [];
    if (articles.length === 0) byProduct.set(item.headerId, articles);
    const known = articles.find(({ first }) => isSameArticle(first, item));
    if (!known) articles.push(article);
    else if (known.isExpired === article.isExpired) known.stock = roundQty(known.stock + item.stock);
    else if (known.isExpired) Object.assign(known, article);
  }
  return [...byProduct.values()].flat().map(({ first, stock }) => {
    const { id, name, size, color, baseLabel, lowStockLimit } = first;
    return { id, name, size, color, variantLabel: baseLabel, lowStockLimit, stock };
  });
}
