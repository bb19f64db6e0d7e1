/*
 * Ranks articles by what they sold, earned or had returned, and lays them out as a table. The
 * report's name picks a filter and an order from RANKINGS; the rows of productPerformance are
 * filtered, sorted and then numbered as the table is made. The orders build on one another and all
 * end in byName, so that articles with equal figures are told apart by name and then by code.
 */
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import type { ReportData } from "../reportData";
import type { ReportFilters, Table } from "../reportFile";
import type { ProductReport } from "../reportOptions";
import { type Columns, tableOf } from "../tables/table";
import { type ProductPerformanceRow, productPerformance } from "./productPerformance";

type Row = ProductPerformanceRow;
type Order = (a: Row, b: Row) => number;

const net = ({ sold, returned }: Row) => roundQty(sold - returned);
const profit = ({ revenue, cost }: Row) => money(revenue - cost);

const byName: Order = (a, b) => a.name.localeCompare(b.name) || a.sku.localeCompare(b.sku);
/**
 * Amounts are rounded before they are compared, so that remainders of floating-point sums do not
 * decide between equal revenues and the name can.
 */
const byRevenue: Order = (a, b) => money(b.revenue) - money(a.revenue) || byName(a, b);
const mostSold: Order = (a, b) => net(b) - net(a) || byRevenue(a, b);
const leastSold: Order = (a, b) => net(a) - net(b) || byRevenue(a, b);
/**
 * Articles with an unknown cost go last, since their profit comes out too high: a complete row
 * against an incomplete one gives 0 - 1, which puts it first whatever the profits are.
 */
const mostProfit: Order = (a, b) =>
  Number(a.missingCost) - Number(b.missingCost) || profit(b) - profit(a) || byName(a, b);
const mostReturned: Order = (a, b) => b.returned - a.returned || byName(a, b);

/** Each ranking with the articles that it lists and their order. */
const RANKINGS: Readonly<Record<ProductReport, readonly [isListed: (row: Row) => boolean, order: Order]>> = {
  "Product Performance": [({ sold, returned }) => sold > 0 || returned > 0, mostSold],
  "Best Selling Products": [({ sold }) => sold > 0, mostSold],
  "Least Selling Products": [({ sold }) => sold > 0, leastSold],
  "Unsold Products": [({ current, sold }) => current && sold === 0, byName],
  "Product Profitability": [({ sold, returned }) => sold !== 0 || returned !== 0, mostProfit],
  "Product Returns": [({ returned }) => returned > 0, mostReturned],
};

const COLUMNS: Columns<Row> = [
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
 * The check comes before the division, so a revenue of 0 is never divided by. Revenue 40 and cost
 * 20 give 100 × 20 / 40 = 50. Being a hoisted function, it can already stand in COLUMNS above.
 */
function margin({ missingCost, revenue, cost }: Row): string | number {
  // What the roundings of a fully returned article leave is no revenue.
  return missingCost || money(revenue) <= 0 ? "N/A" : money((100 * (revenue - cost)) / revenue);
}

/** One of the rankings of articles, as a table. */
export function buildProductReport(name: ProductReport, data: ReportData, filters: ReportFilters): Table {
  const [isListed, order] = RANKINGS[name];
  const rows = productPerformance(data, data.articles, filters).filter(isListed).sort(order);
  // Every call of the rank column hands out the next number, so the ranks are right only if
  // tableOf asks for it once a row, in sorted order. The count starts anew with each table.
  let rank = 0;
  return tableOf([["Rank", () => ++rank], ...COLUMNS], rows);
}
