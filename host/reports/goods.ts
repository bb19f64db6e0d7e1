/*
 * Turns variant ids into the articles that a day's report lists. The ids come from the bills or
 * from the low stock query, and `readItems` joins their variants to the products. Sold items then
 * get their unit and options, while alerts are grouped into articles, filtered and sorted.
 */
import { articleTitle, orderedArticles } from "../../shared/catalogue/articles";
import type { CatalogueItem } from "../../shared/catalogue/catalogueItem";
import { itemOptions } from "../../shared/catalogue/itemTitle";
import { stockStatus } from "../../shared/catalogue/stockStatus";
import { saleUnit } from "../../shared/money/quantities";
import type { SaleOrder } from "../../shared/records/sale";
import type { ReportedItem } from "../../shared/reports/figures/productPerformance";
import { reportedItems } from "../../shared/reports/reportedItems";
import type { ShopDatabase } from "../database/engine/types";

/** The articles on these bills. Reading the whole catalogue would hold up the till. */
export function soldItems(database: ShopDatabase, sales: readonly SaleOrder[]): ReportedItem[] {
  // `productId` names a variant here. A line without one gives an empty list, which `flatMap`
  // drops, and the set has a repeated article read once.
  const ids = new Set(sales.flatMap(({ items = [] }) => items.flatMap(({ productId }) => productId ?? [])));
  return readItems(database, [...ids]).map((item) => ({ ...item, unit: saleUnit(item), options: itemOptions(item) }));
}

export interface StockAlert {
  name: string;
  stock: number;
}

/** The articles that have run out or are about to on a day (YYYY-MM-DD), the least first. */
export const stockAlerts = (database: ShopDatabase, today: string): StockAlert[] =>
  orderedArticles(readItems(database, database.queries.lowStock(today)), today)
    .filter((article) => stockStatus(article) !== "In Stock")
    .map((article) => ({ name: articleTitle(article), stock: article.stock }))
    .sort((a, b) => a.stock - b.stock || a.name.localeCompare(b.name));

function readItems(database: ShopDatabase, ids: readonly (string | number)[]): CatalogueItem[] {
  // Variants come first, since they tell which products are needed; several may share one.
  const variants = database.rows("pos_variants", [...ids]);
  const productIds = new Set(variants.map(({ productId }) => productId));
  return reportedItems(database.rows("pos_products", [...productIds]), variants);
}
