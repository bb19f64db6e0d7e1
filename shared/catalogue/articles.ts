import { isExpired } from "../day/expiry";
import { roundQty } from "../money/quantities";
import { isSameItem } from "./batches";
import type { CatalogueItem } from "./catalogueItem";
import { fefo } from "./fefo";
import { isSellableStatus } from "./isSellableStatus";
import { itemTitle } from "./itemTitle";

/** One row or more. */
type Rows = readonly [CatalogueItem, ...CatalogueItem[]];

/** What the shop orders as one thing: all phones of a model, or all batches of a pack. */
export interface Article {
  /** Its rows in the catalogue. */
  items: Rows;
  /** Those of them whose pieces can be sold. */
  sellable: readonly CatalogueItem[];
  /** The pieces that can be sold. */
  stock: number;
  /** The highest of its rows. */
  lowStockLimit: number;
}

/** Two rows without any of these are two articles, even if they are called the same. */
const isPlain = ({ batch, expiry, serial }: CatalogueItem): boolean => !batch && !expiry && !serial;

const isSameArticle = (one: CatalogueItem, other: CatalogueItem): boolean =>
  isSameItem(one, other) && !(isPlain(one) && isPlain(other));

/** The rows of each article. Packs, sizes and colours are articles of their own. */
export function rowsByArticle(catalogue: readonly CatalogueItem[]): Rows[] {
  const byProduct = new Map<number, [CatalogueItem, ...CatalogueItem[]][]>();
  for (const item of catalogue) {
    if (item.deletedAt) continue;
    const articles = byProduct.get(item.headerId);
    const known = articles?.find(([first]) => isSameArticle(first, item));
    if (known) known.push(item);
    else if (articles) articles.push([item]);
    else byProduct.set(item.headerId, [[item]]);
  }
  return [...byProduct.values()].flat();
}

/** The stock at which somebody orders an article. */
export const limitOf = (items: Rows): number =>
  items.reduce((highest, { lowStockLimit }) => Math.max(highest, lowStockLimit), 0);

/** The limits of some rows together, for their stock together: each article's counts once. */
export const limitsOf = (items: readonly CatalogueItem[]): number =>
  roundQty(rowsByArticle(items).reduce((total, rows) => total + limitOf(rows), 0));

/**
 * What the shop has of each article on a day (YYYY-MM-DD). A phone or a batch that is sold out makes room for the next
 * one: only when the last pieces run low is there something to order.
 */
export const articlesOf = (catalogue: readonly CatalogueItem[], day: string): Article[] =>
  rowsByArticle(catalogue).map((items) => articleOf(items, day));

function articleOf(items: Rows, day: string): Article {
  const active = items.filter(({ status }) => isSellableStatus(status));
  // What is off sale altogether still lies there.
  const sellable = (active.length > 0 ? active : items).filter(({ expiry }) => !isExpired(expiry, day));
  return {
    items,
    sellable,
    stock: roundQty(sellable.reduce((sum, { stock }) => sum + stock, 0)),
    lowStockLimit: limitOf(items),
  };
}

/** What somebody orders again: nobody misses goods that are switched off altogether. */
export const orderedArticles = (catalogue: readonly CatalogueItem[], day: string): Article[] =>
  articlesOf(catalogue, day).filter(({ items }) => items.some(({ status }) => isSellableStatus(status)));

/** The row that is sold next; of an article that has run out, its first one. */
export const soldNext = ({ items, sellable }: Article, day: string): CatalogueItem => fefo(sellable, day) ?? items[0];

/** "Galaxy A15 (Black)": without a serial number or a batch. */
export const articleTitle = ({ items: [{ name, size, color, baseLabel }] }: Article): string =>
  itemTitle({ name, size, color, variantLabel: baseLabel });
