import { limitOf, rowsByArticle } from "../../../shared/catalogue/articles";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { itemOptions } from "../../../shared/catalogue/itemTitle";
import { type StockStatus, stockStatus } from "../../../shared/catalogue/stockStatus";
import { roundQty } from "../../../shared/money/quantities";
import type { ProductListView } from "../../core/settings";
import { rupees } from "../../core/text/rupees";

/** Which products are listed. Drafts are all that are not for sale. */
export type StatusFilter = "all" | "Active" | "Inactive" | Exclude<StockStatus, "In Stock">;

export function fitsStatus(item: CatalogueItem, filter: StatusFilter): boolean {
  if (filter === "all") return true;
  if (filter === "Active") return item.status === "Active";
  return filter === "Inactive" ? item.status !== "Active" : stockStatus(item) === filter;
}

export function countByStatus(items: readonly CatalogueItem[]): Record<StatusFilter, number> {
  const counts = { all: items.length, Active: 0, Inactive: 0, "Low Stock": 0, "Out of Stock": 0, "In Stock": 0 };
  for (const item of items) {
    counts[item.status === "Active" ? "Active" : "Inactive"] += 1;
    counts[stockStatus(item)] += 1;
  }
  return counts;
}

/** A line of the list: the variants of one product that pass its filters, or a single variant. */
export interface ProductRow {
  productId: number;
  items: readonly [CatalogueItem, ...CatalogueItem[]];
}

export function productRows(items: readonly CatalogueItem[], view: ProductListView): ProductRow[] {
  if (view === "variant") return items.map((item) => ({ productId: item.headerId, items: [item] }));
  const groups = new Map<number, [CatalogueItem, ...CatalogueItem[]]>();
  for (const item of items) {
    const group = groups.get(item.headerId);
    if (group) group.push(item);
    else groups.set(item.headerId, [item]);
  }
  return Array.from(groups, ([productId, group]) => ({ productId, items: group }));
}

export const totalStock = ({ items }: Pick<ProductRow, "items">): number =>
  roundQty(items.reduce((total, { stock }) => total + stock, 0));

/** How a line stands as a whole: out once every article is, low as soon as one is. */
export function rowStockStatus({ items }: ProductRow): StockStatus {
  const states = rowsByArticle(items).map((rows) =>
    stockStatus({ stock: totalStock({ items: rows }), lowStockLimit: limitOf(rows) }),
  );
  if (states.every((state) => state === "Out of Stock")) return "Out of Stock";
  return states.includes("Low Stock") ? "Low Stock" : "In Stock";
}

/** "Rs. 1,850", or the highest and the lowest: "Rs. 1,500 – 1,000". */
export function rowPrice({ items }: ProductRow): string {
  const prices = items.map(({ price }) => price);
  const highest = Math.max(...prices);
  const lowest = Math.min(...prices);
  const from = rupees(highest);
  return lowest === highest ? from : `${from} – ${rupees(lowest).replace("Rs. ", "")}`;
}

/** What tells the variant from its siblings, or how many there are. */
export function rowVariant({ items }: ProductRow): string {
  return items.length > 1 ? `${items.length} variants` : itemOptions(items[0]) || "—";
}

export function rowDiscount({ items }: ProductRow): string {
  const [{ discount }] = items;
  return items.length === 1 && discount > 0 ? rupees(discount) : "—";
}
