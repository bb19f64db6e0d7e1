/*
 * Builds a report by its name, first as a table and then as the rows of a CSV file. A builder for
 * each name takes the shop's data and the filters; reportTable checks the period and the name
 * before it calls one, and buildReport puts the column names on top of the rows.
 */
import { money } from "../money/money";
import { Refusal } from "../refusal";
import { fileSlug } from "./datedTitle";
import { buildProductReport } from "./figures/productReport";
import { reportDay, reportInRange, reportNumber } from "./figures/reportRecords";
import type { ReportData } from "./reportData";
import type { ReportFile, ReportFilters, ReportPeriod, Table } from "./reportFile";
import { PRODUCT_REPORTS, type ProductReport, type ReportName } from "./reportOptions";
import { collections, customerLedger, customerList, outstandingBalances } from "./tables/customerTables";
import { paymentMethods, salesByCategory, salesByProduct } from "./tables/productTables";
import { purchaseBySupplier, purchaseSummary, supplierPayments } from "./tables/purchaseTables";
import {
  dailySales,
  monthlySales,
  profitAndLoss,
  returnsRegister,
  salesByCashier,
  salesRegister,
} from "./tables/salesTables";
import { lowStock, rateList, stockMovement, stockSummary, stockValue } from "./tables/stockTables";
import { tableOf } from "./tables/table";

type Builder = (data: ReportData, filters: ReportFilters) => Table;

/**
 * Without a category in the filters every expense of the period is listed, also those that have
 * none, with an empty cell. The data itself serves as the period, since it carries both dates.
 */
const expensesReport: Builder = (data, { category }) =>
  tableOf(
    [
      ["Date", reportDay],
      ["Category", (expense) => expense.category ?? ""],
      ["Description", ({ description }) => description ?? ""],
      ["Payment method", ({ paymentMethod }) => paymentMethod ?? ""],
      ["Amount", ({ amount }) => money(reportNumber(amount))],
    ],
    data.expenses.filter(
      (expense) => reportInRange(reportDay(expense), data) && (!category || expense.category === category),
    ),
  );

/**
 * Each builder remembers its own name for buildProductReport. The cast is needed because
 * Object.fromEntries forgets which keys it was given.
 */
const rankings = Object.fromEntries(
  PRODUCT_REPORTS.map((name): [string, Builder] => [name, (data, filters) => buildProductReport(name, data, filters)]),
) as Record<ProductReport, Builder>;

/**
 * The type demands a builder for every report name, so a new name fails to compile until it is
 * added here.
 */
const REPORTS: Readonly<Record<ReportName, Builder>> = {
  "Sales Register": salesRegister,
  "Returns Register": returnsRegister,
  "Profit & Loss": profitAndLoss,
  "Daily Sales Report": dailySales,
  "Monthly Sales Report": monthlySales,
  ...rankings,
  "Sales by Product": salesByProduct,
  "Sales by Category": salesByCategory,
  "Payment Methods Report": paymentMethods,
  "Sales by Cashier": salesByCashier,
  "Stock Summary": stockSummary,
  "Low Stock Report": lowStock,
  "Stock Valuation": stockValue,
  "Stock Movement": stockMovement,
  "Purchase Summary": purchaseSummary,
  "Purchase by Supplier": purchaseBySupplier,
  "Purchase Payment Report": supplierPayments,
  "Customer List": customerList,
  "Customer Ledger": customerLedger,
  "Collection Report": collections,
  "Outstanding Balances": outstandingBalances,
  "Expenses Report": expensesReport,
  "Product Rate List": rateList,
};

/**
 * The dates are compared as text, which is right as long as they are written year first:
 * "2026-05-04" comes after "2026-04-30". One day alone passes, and so does a period that is open
 * at either end.
 */
function requirePeriod({ from, to }: ReportPeriod): void {
  if (from && to && from > to) throw new Refusal("Start date must be on or before end date.");
}

/** A report as a table, whose rows are worked out as they are taken. */
export function reportTable(name: ReportName, data: ReportData, filters: ReportFilters = {}): Table {
  requirePeriod(data);
  // Asks for own keys only, as a name like "toString" would otherwise find what every object
  // inherits.
  if (!Object.hasOwn(REPORTS, name)) throw new Refusal(`Unknown report: ${name}`);
  return REPORTS[name](data, filters);
}

/** A report as it is saved. */
export function buildReport(name: ReportName, data: ReportData, filters?: ReportFilters): ReportFile {
  const { columns, rows } = reportTable(name, data, filters);
  // Spreading the rows works all of them out here, so an error in a late row is thrown before any
  // file is returned.
  return { filename: `${fileSlug(name)}.csv`, rows: [[...columns], ...rows] };
}
