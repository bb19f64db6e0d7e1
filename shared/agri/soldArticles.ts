/*
 * Adds up quantity and value per article over the sales given, leaving out those that were fully
 * returned. A partly returned sale still counts with its full quantities.
 */
import { money } from "../money/money";
import { roundQty } from "../money/quantities";
import type { CartLine } from "../records/sale";
import type { ReadSale } from "../reports/figures/reportRecords";
import { isFullyReturned } from "../sale/saleStatus";

export const SOLD_LINE = ["productId", "quantity", "price"] as const satisfies (keyof CartLine)[];

/** What was sold of one article, whole until all of a bill came back. */
export interface SoldArticle {
  productId: number;
  quantity: number;
  /** In rupees. */
  value: number;
}

export function soldArticles(sales: Iterable<ReadSale<"status", (typeof SOLD_LINE)[number]>>): SoldArticle[] {
  const sold = new Map<number, SoldArticle>();
  for (const sale of sales) {
    if (isFullyReturned(sale)) continue;
    for (const { productId, quantity, price } of sale.items ?? []) {
      // A line without an article's id can't be assigned to one; an id of 0 would still count.
      if (productId == null) continue;
      const { quantity: before, value } = sold.get(productId) ?? { quantity: 0, value: 0 };
      sold.set(productId, { productId, quantity: before + quantity, value: value + price * quantity });
    }
  }
  // Sums stay unrounded until here: three lines of 0.1 are rounded once, as a total. Articles keep
  // the order of their first sale.
  return [...sold.values()].map((article) => ({
    ...article,
    quantity: roundQty(article.quantity),
    value: money(article.value),
  }));
}
