import { type FigureRecords, reportDay, reportInRange, reportNumber, returnedLines, saleFinder } from "./reportRecords";

/** What a period has brought in and cost, in rupees. */
export interface SalesSummary {
  gross: number;
  refunds: number;
  revenue: number;
  tax: number;
  expenses: number;
  cost: number;
  markup: number;
  /** Something was sold of which nobody knows what it had cost: the profit is too high. */
  missingCost: boolean;
  profit: number;
  transactions: number;
  returnCount: number;
  average: number;
  /** Percent of the sales with a return, as "2.5". */
  refundRate: string;
}

/** Every sale counts in full on its own day, and every return on the day on which the goods came back. */
export function summarizeSales(records: FigureRecords): SalesSummary {
  const inPeriod = (row: Parameters<typeof reportDay>[0]) => reportInRange(reportDay(row), records);
  const sales = records.orders.filter(inPeriod);
  const returns = records.returns.filter(inPeriod);
  const expenses = sum((records.expenses ?? []).filter(inPeriod), ({ amount }) => amount);
  const saleOf = saleFinder(returns.length > 0 ? records.orders : []);

  let missingCost = false;
  const costOf = (cost: number | null | undefined, quantity: number) => {
    if (cost == null) missingCost = true;
    return reportNumber(cost) * reportNumber(quantity);
  };
  const soldCost = sum(sales, ({ items }) => sum(items ?? [], (line) => costOf(line.cost, line.quantity)));
  const returnedCost = sum(returns, (record) =>
    sum(returnedLines(record, saleOf(record)), (line) => costOf(line.cost, line.returnQty)),
  );

  const gross = sum(sales, ({ total }) => total);
  const refunds = sum(returns, ({ refundTotal }) => refundTotal);
  const revenue = gross - refunds;
  const tax = sum(sales, (sale) => sale.tax) - sum(returns, ({ returnedTax }) => returnedTax);
  const cost = soldCost - returnedCost;
  const markup = sum(sales, ({ installment }) => installment?.markup);
  const returned = new Set(returns.map(({ originalOrderId }) => String(originalOrderId)));
  const withReturn = sales.filter(({ id }) => returned.has(String(id))).length;
  return {
    gross,
    refunds,
    revenue,
    tax,
    expenses,
    cost,
    markup,
    missingCost,
    profit: revenue - tax - cost - expenses + markup,
    transactions: sales.length,
    returnCount: returns.length,
    average: sales.length > 0 ? gross / sales.length : 0,
    refundRate: (sales.length > 0 ? (100 * withReturn) / sales.length : 0).toFixed(1),
  };
}

function sum<Row>(rows: readonly Row[], amount: (row: Row) => unknown): number {
  return rows.reduce((total, row) => total + reportNumber(amount(row)), 0);
}
