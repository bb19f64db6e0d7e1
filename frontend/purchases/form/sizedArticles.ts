import { packsLike, packToFill } from "../../../shared/catalogue/newPack";
import type { CatalogueItem } from "../../catalogue";
import { type ReceivedLine, receivedLine } from "./purchaseEntry";
import { moreOf } from "./purchaseGoods";

/** A product that comes in sizes. */
export interface SizedArticle {
  id: number;
  name: string;
  category: string;
  items: readonly CatalogueItem[];
}

export function sizedArticles(products: readonly CatalogueItem[]): SizedArticle[] {
  const articles = new Map<number, SizedArticle & { items: CatalogueItem[] }>();
  for (const item of products) {
    if (!item.size || item.deletedAt) continue;
    const { headerId: id, name, category } = item;
    const article = articles.get(id);
    if (article) article.items.push(item);
    else articles.set(id, { id, name, category, items: [item] });
  }
  return [...articles.values()];
}

const inNaturalOrder = new Intl.Collator(undefined, { numeric: true }).compare;

/** Its sizes in the order of the shop's own list; others come after them. */
export function sizesOf({ items }: SizedArticle, sizeList: readonly string[]): string[] {
  const placeOf = (size: string) => (sizeList.includes(size) ? sizeList.indexOf(size) : sizeList.length);
  return [...new Set(items.map(({ size }) => size))].sort((a, b) => placeOf(a) - placeOf(b) || inNaturalOrder(a, b));
}

export const colorName = ({ color }: CatalogueItem): string => color.name || "No Color";

/** What is received of an article: of several batches the one that the goods come into. */
export const receivedItems = ({ items }: SizedArticle): CatalogueItem[] =>
  items.filter((item) => item === packToFill(packsLike(item, items)));

/** Typed quantities, by the id of the item. */
export type TypedSizes = Readonly<Record<number, string>>;

/** What was typed for the sizes, at the cost that the catalogue has. */
export function sizeLines(items: readonly CatalogueItem[], typed: TypedSizes): ReceivedLine[] {
  return items.map((item) => receivedLine(moreOf(item), Number(typed[item.id]) || 0)).filter(({ qty }) => qty > 0);
}
