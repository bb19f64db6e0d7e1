/*
 * Lays out figures that are already summed elsewhere as tables by product, by category and by
 * payment method. The filters are passed on to those sums, except for the category in
 * `salesByCategory`.
 */
import { money } from "../../money/money";
import { roundQty } from "../../money/quantities";
import { paymentTotals } from "../figures/paymentTotals";
import { categorySales, productSales } from "../figures/productSales";
import type { ReportData } from "../reportData";
import type { ReportFilters, Table } from "../reportFile";
import { tableOf } from "./table";

export const salesByProduct = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(
    [
      ["SKU", ({ sku }) => sku],
      ["Product", ({ name }) => name],
      ["Net quantity", ({ quantity }) => roundQty(quantity)],
      ["Net sales excluding tax", ({ amount }) => money(amount)],
    ],
    productSales(data, filters),
  );

export function salesByCategory(data: ReportData, { cashier, category }: ReportFilters): Table {
  // Only the cashier goes into the sums. The category then picks from the finished rows, so it
  // leaves the figures of the row that it keeps unchanged; without one, every row stays.
  const rows = categorySales(data, cashier);
  return tableOf(
    [
      ["Category", (row) => row.category],
      ["Net quantity", ({ quantity }) => quantity],
      ["Net sales excluding tax", ({ amount }) => amount],
    ],
    category ? rows.filter((row) => row.category === category) : rows,
  );
}

export const paymentMethods = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(
    [
      ["Method", ({ method }) => method],
      ["Received / credited", ({ received }) => received],
      ["Refunded", ({ refunded }) => refunded],
      ["Net", ({ net }) => net],
    ],
    paymentTotals(data, filters),
  );
