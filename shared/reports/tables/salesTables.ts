/*
 * Builds the registers of sales and returns, the totals by day, month and cashier, and the profit
 * and loss. The totals share `takings`, which walks the sales and then the returns and gathers
 * both under a name that the caller derives from day and cashier. Amounts are summed as they are
 * and pass through `money` when the table's cells are taken.
 */
import { money } from "../../money/money";
import { paymentLabel } from "../../sale/paymentLabel";
import { statusLabel } from "../../sale/statusLabel";
import { periodReturns, salesOf } from "../figures/periodRecords";
import { cashierOf, type FigureRecords, reportDay, reportNumber } from "../figures/reportRecords";
import { summarizeSales } from "../figures/summarizeSales";
import type { ReportData } from "../reportData";
import type { ReportFilters, Table } from "../reportFile";
import { tableOf } from "./table";

/**
 * The list of names at the end holds the fields that the columns take from a sale besides its id
 * and its day. A column that reads another field needs it there as well.
 */
export const salesRegister = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(
    [
      ["Date", reportDay],
      ["Invoice", ({ id }) => id],
      ["Customer", ({ customerName }) => customerName || "Walk-in"],
      ["Cashier", cashierOf],
      ["Payment method", ({ paymentMethod }) => (paymentMethod ? paymentLabel(paymentMethod) : "")],
      ["Status", ({ status }) => statusLabel(status)],
      ["Subtotal", ({ subtotal }) => reportNumber(subtotal)],
      ["Discount", ({ discount }) => reportNumber(discount)],
      ["Tax", ({ tax }) => reportNumber(tax)],
      ["Total", ({ total }) => reportNumber(total)],
    ],
    salesOf(data, filters, [
      "customerName",
      "cashier",
      "paymentMethod",
      "status",
      "subtotal",
      "discount",
      "tax",
      "total",
    ]),
  );

export const returnsRegister = (data: ReportData, filters: ReportFilters): Table =>
  tableOf(
    [
      ["Date", ({ day }) => day],
      ["Return", ({ record }) => record.id],
      ["Original invoice", ({ record }) => record.originalOrderId ?? ""],
      ["Returned by", ({ record }) => record.returnedBy ?? ""],
      ["Reason", ({ record }) => record.reason ?? ""],
      ["Refund", ({ record }) => reportNumber(record.refundTotal)],
      ["Returned tax", ({ record }) => reportNumber(record.returnedTax)],
    ],
    periodReturns(data, filters),
  );

/**
 * The sums for one day, month or cashier. `sales` stays gross of refunds, while `tax` already has
 * the returned tax taken off.
 */
export interface Takings {
  name: string;
  invoices: number;
  sales: number;
  refunds: number;
  tax: number;
}

/** What was sold and what was paid back, under the name that each sale and each return goes by. */
function takings(
  data: FigureRecords,
  filters: ReportFilters,
  nameOf: (made: { day: string; cashier: string }) => string,
): Takings[] {
  const groups = new Map<string, Takings>();
  // Makes a group on first use, so a name that has only returns still gets a line, with 0 invoices
  // and negative net sales if anything was refunded.
  const groupOf = (name: string): Takings => {
    const known = groups.get(name);
    if (known) return known;
    const group = { name, invoices: 0, sales: 0, refunds: 0, tax: 0 };
    groups.set(name, group);
    return group;
  };
  for (const sale of salesOf(data, filters, ["total", "tax", "cashier"])) {
    const group = groupOf(nameOf({ day: reportDay(sale), cashier: cashierOf(sale) }));
    group.invoices += 1;
    group.sales += reportNumber(sale.total);
    group.tax += reportNumber(sale.tax);
  }
  // A return counts on its own day but for the cashier of the sale: goods sold in May and brought
  // back in June lower June. A sale of 1150 with 150 tax and a return of 230 with 30 tax leave
  // sales 1150, refunds 230 and tax 120, so the table shows net sales of 920.
  for (const { record, sale, day } of periodReturns(data, filters)) {
    const group = groupOf(nameOf({ day, cashier: cashierOf(sale) }));
    group.refunds += reportNumber(record.refundTotal);
    group.tax -= reportNumber(record.returnedTax);
  }
  // Days and months written year first come out in the order of time when sorted as text.
  return [...groups.values()].sort((a, b) => a.name.localeCompare(b.name));
}

const takingsTable = (name: string, count: string, rows: readonly Takings[]): Table =>
  tableOf(
    [
      [name, (row) => row.name],
      [count, (row) => row.invoices],
      ["Sales including tax", (row) => money(row.sales)],
      ["Refunds", (row) => money(row.refunds)],
      ["Net sales including tax", (row) => money(row.sales - row.refunds)],
      ["Net tax", (row) => money(row.tax)],
    ],
    rows,
  );

export const dailySales = (data: ReportData, filters: ReportFilters): Table =>
  takingsTable(
    "Period",
    "Invoices",
    takings(data, filters, ({ day }) => day),
  );

/**
 * The first seven characters of a day are its month: "2024-05-17" goes to "2024-05".
 */
export const monthlySales = (data: ReportData, filters: ReportFilters): Table =>
  takingsTable(
    "Period",
    "Invoices",
    takings(data, filters, ({ day }) => day.slice(0, 7)),
  );

/** What each cashier has sold, and what came back of it. */
export const cashierTakings = (data: FigureRecords, filters: ReportFilters = {}): Takings[] =>
  takings(data, filters, ({ cashier }) => cashier);

export const salesByCashier = (data: ReportData, filters: ReportFilters): Table =>
  takingsTable("Cashier", "Transactions", cashierTakings(data, filters));

/**
 * Takes no filters, so it speaks for the whole shop over the period. The profit is the one that
 * the summary gives, not a sum of the lines shown; only net sales without tax are worked out here,
 * such as 920 - 120 = 800.
 */
export function profitAndLoss(data: ReportData): Table {
  const { gross, refunds, revenue, tax, cost, markup, expenses, profit, missingCost } = summarizeSales(data);
  const amounts: [string, number][] = [
    ["Sales including tax", gross],
    ["Refunds including tax", refunds],
    ["Net sales including tax", revenue],
    ["Net tax", tax],
    ["Net sales excluding tax", revenue - tax],
    ["Net cost of goods sold", cost],
    ["Installment markup", markup],
    ["Expenses", expenses],
    ["Net profit", profit],
  ];
  return {
    columns: ["Metric", "Amount / status"],
    rows: [
      ...amounts.map(([metric, amount]) => [metric, money(amount)]),
      ["Cost completeness", missingCost ? "Incomplete: historical cost missing" : "Complete"],
    ],
  };
}
