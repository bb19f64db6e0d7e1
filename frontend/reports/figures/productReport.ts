/*
 * Builds the rankings of articles as tables ready to be saved. A report's name picks a filter and
 * an order; the performance rows go through both and are then written out by one shared list of
 * columns. All the rankings therefore have the same columns and differ only in which articles they
 * list and how these are sorted.
 */
import { money } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import { type ProductPerformanceRow, productPerformance } from "../../../shared/reports/figures/productPerformance";
import type { ReportData, ReportFile, ReportFilters } from "./reportData";

type Row = ProductPerformanceRow;
type Order = (a: Row, b: Row) => number;

/**
 * With 5 sold and 2 returned this is 3, so the article ranks below one with 4 sold and none
 * returned.
 */
const net = ({ sold, returned }: Row) => roundQty(sold - returned);
const profit = ({ revenue, cost }: Row) => money(revenue - cost);

/**
 * The last resort of every order: articles of the same name are told apart by their SKU.
 */
const byName: Order = (a, b) => a.name.localeCompare(b.name) || a.sku.localeCompare(b.sku);
/**
 * A difference of 0 is falsy, so `||` passes a tie on to the next order.
 */
const byRevenue: Order = (a, b) => money(b.revenue) - money(a.revenue) || byName(a, b);
const mostSold: Order = (a, b) => net(b) - net(a) || byRevenue(a, b);
/**
 * Only the quantity is turned round; among equals the higher revenue still comes first.
 */
const leastSold: Order = (a, b) => net(a) - net(b) || byRevenue(a, b);
/**
 * False counts as 0 and true as 1, so articles with a missing cost go to the end, whatever their
 * apparent profit.
 */
const mostProfit: Order = (a, b) =>
  Number(a.missingCost) - Number(b.missingCost) || profit(b) - profit(a) || byName(a, b);
const mostReturned: Order = (a, b) => b.returned - a.returned || byName(a, b);

/** Each ranking with the articles that it lists and their order. */
const RANKINGS = {
  "Product Performance": [({ sold, returned }: Row) => sold > 0 || returned > 0, mostSold],
  "Best Selling Products": [({ sold }: Row) => sold > 0, mostSold],
  "Least Selling Products": [({ sold }: Row) => sold > 0, leastSold],
  "Unsold Products": [({ current, sold }: Row) => current && sold === 0, byName],
  "Product Profitability": [({ sold, returned }: Row) => sold !== 0 || returned !== 0, mostProfit],
  "Product Returns": [({ returned }: Row) => returned > 0, mostReturned],
} as const;

/**
 * The name is also the source of the filename: "Best Selling Products" becomes
 * "best-selling-products.csv".
 */
export type ProductReport = keyof typeof RANKINGS;
/**
 * Keeps the order in which the rankings are written above.
 */
export const PRODUCT_REPORTS = Object.keys(RANKINGS) as ProductReport[];

/**
 * Title and cell stand together, so moving a column moves both. `net` is read as soon as this list
 * is built and must be defined above it; `margin` may follow, being a hoisted function.
 */
const COLUMNS: readonly (readonly [title: string, cell: (row: Row, rank: number) => string | number])[] = [
  ["Rank", (_row, rank) => rank],
  ["SKU", ({ sku }) => sku],
  ["Product", ({ name }) => name],
  ["Category", ({ category }) => category],
  ["Unit", ({ unit }) => unit],
  ["Sold quantity", ({ sold }) => roundQty(sold)],
  ["Returned quantity", ({ returned }) => roundQty(returned)],
  ["Net quantity", net],
  ["Net sales excluding tax", ({ revenue }) => money(revenue)],
  ["Net recorded cost", ({ missingCost, cost }) => (missingCost ? "Incomplete" : money(cost))],
  ["Gross profit", (row) => (row.missingCost ? "Incomplete" : profit(row))],
  ["Margin %", margin],
  ["Current stock", ({ current, stock }) => (current ? stock : "N/A")],
  ["Last sale in range", ({ lastSale }) => lastSale || "No sale in range"],
  ["Cost status", ({ missingCost }) => (missingCost ? "Historical cost missing" : "Complete")],
];

/**
 * Revenue 200 and cost 150 give 25. Without revenue there is nothing to divide by, and without the
 * full cost the result would be too high.
 */
function margin({ missingCost, revenue, cost }: Row): string | number {
  // What the roundings of a fully returned article leave is no revenue.
  return missingCost || money(revenue) <= 0 ? "N/A" : money((100 * (revenue - cost)) / revenue);
}

/** One of the rankings of articles, as a table. */
export function buildProductReport(name: ProductReport, data: ReportData, filters: ReportFilters = {}): ReportFile {
  const [isListed, order] = RANKINGS[name];
  // `filter` makes a new array, so sorting in place leaves the list from `productPerformance` as
  // it was. Ranks are given after the sort, from 1.
  const rows = productPerformance(data, filters).filter(isListed).sort(order);
  return {
    filename: `${name.toLowerCase().replace(/[^a-z0-9]+/g, "-")}.csv`,
    rows: [
      COLUMNS.map(([title]) => title),
      ...rows.map((row, index) => COLUMNS.map(([, cell]) => cell(row, index + 1))),
    ],
  };
}
