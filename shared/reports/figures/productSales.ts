import { withOptions } from "../../catalogue/itemTitle";
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import type { ReportFilters } from "../reportFile";
import { periodReturns } from "./periodRecords";
import type { ReportedItem } from "./productPerformance";
import {
  type FigureRecords,
  type GoodsSold,
  itemFinder,
  refundShares,
  reportNumber,
  returnedLines,
} from "./reportRecords";

/** What is left of the sales of one article after returns; the amount without tax. */
type ProductSales = Pick<GoodsSold, "productId" | "sku" | "name" | "quantity" | "amount">;

type Sold = FigureRecords & { articles: readonly ReportedItem[] };

/** What was sold in a period, under the codes and names that the goods had then, and with what tells them apart. */
export function productSales(records: Sold, filters: ReportFilters = {}): ProductSales[] {
  const groups = new Map<string, ProductSales>();
  const itemOf = itemFinder(records.articles);
  const add = (line: Omit<ProductSales, "quantity" | "amount">, quantity: number, amount: number) => {
    const { productId, sku, name = "" } = line;
    if (filters.productId && String(productId ?? itemOf(line)?.id) !== filters.productId) return;
    const key = productId == null ? sku || name : `#${productId}`;
    const group = groups.get(key) ?? {
      productId,
      sku: sku ?? "",
      name: withOptions(name, itemOf(line)?.options),
      quantity: 0,
      amount: 0,
    };
    group.quantity += quantity;
    group.amount += amount;
    groups.set(key, group);
  };
  for (const goods of records.goodsSold(filters.cashier)) add(goods, goods.quantity, goods.amount);
  for (const { record, sale } of periodReturns(records, filters)) {
    const lines = returnedLines(record, sale);
    const refundOf = refundShares(record, lines);
    for (const line of lines) add(line, -reportNumber(line.returnQty), -refundOf(line));
  }
  return [...groups.values()];
}

interface CategorySales {
  category: string;
  quantity: number;
  amount: number;
}

/** The same by the categories that the articles are in now, by name. */
export function categorySales(records: Sold, cashier?: string): CategorySales[] {
  const itemOf = itemFinder(records.articles);
  const categories = new Map<string, CategorySales>();
  for (const row of productSales(records, { cashier })) {
    const category = itemOf(row)?.category ?? "Other";
    const sums = categories.get(category) ?? { category, quantity: 0, amount: 0 };
    sums.quantity = roundQty(sums.quantity + roundQty(row.quantity));
    sums.amount = money(sums.amount + money(row.amount));
    categories.set(category, sums);
  }
  return [...categories.values()].sort((a, b) => a.category.localeCompare(b.category));
}
