/*
 * Values the stock that is not removed and counts what is low, out or expiring. Low and out are
 * counted per article, expiring per single item.
 */
import type { InventoryFigures } from "../../bridge/figureMethods";
import { articlesOf } from "../../catalogue/articles";
import type { CatalogueItem } from "../../catalogue/catalogueItem";
import { stockStatus } from "../../catalogue/stockStatus";
import { daysToExpiry, EXPIRY_REPORT_DAYS } from "../../day/expiry";
import { stockValuation } from "../figures/stockValuation";

/** What the stock is worth and how it stands today (YYYY-MM-DD). */
export function stockFigures(products: readonly CatalogueItem[], today: string): InventoryFigures {
  const items = products.filter(({ deletedAt }) => !deletedAt);
  const value = stockValuation(items);
  const expires = ({ expiry, stock }: CatalogueItem) => {
    // Goods without stock cannot expire. Those already past their date still count, as there is no
    // lower limit on the days.
    const days = stock > 0 ? daysToExpiry(expiry, today) : null;
    return days !== null && days <= EXPIRY_REPORT_DAYS;
  };
  const states = articlesOf(items, today).map(stockStatus);
  // The expiring key is left out altogether when no item has an expiry date, and a stock without
  // cost has a shop share of 0 instead of a division by zero.
  return {
    value,
    lowStock: states.filter((state) => state === "Low Stock").length,
    outOfStock: states.filter((state) => state === "Out of Stock").length,
    ...(items.some(({ expiry }) => expiry) && { expiring: items.filter(expires).length }),
    shopShare: value.cost > 0 ? Math.round((100 * value.shopCost) / value.cost) : 0,
  };
}
