import { markupBack } from "../../returns/markupBack";
import type { ReportPeriod } from "../reportFile";
import { markupBackOn } from "./periodRecords";
import {
  type DayCost,
  type DaySales,
  type FigureRecords,
  isCostUnknown,
  reportDay,
  reportInRange,
  reportNumber,
  returnedLines,
  sumOf,
} from "./reportRecords";

/** What a period has brought in and cost, in rupees. */
export interface SalesSummary {
  gross: number;
  refunds: number;
  revenue: number;
  tax: number;
  expenses: number;
  cost: number;
  /** Of instalments, less that of the bills that came back whole. */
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
export const summarizeSales = (records: FigureRecords): SalesSummary =>
  summarizePeriods(records, [records])[0] as SalesSummary;

/** The same of several periods within that of the records. */
export function summarizePeriods(records: FigureRecords, periods: readonly ReportPeriod[]): SalesSummary[] {
  const [sales, costs] = [records.salesByDay(), records.costByDay()];
  return periods.map((period) => {
    const isOfPeriod = ({ day }: { day: string }) => reportInRange(day, period);
    return summarize(records, period, sales.filter(isOfPeriod), costs.filter(isOfPeriod));
  });
}

function summarize(
  records: FigureRecords,
  period: ReportPeriod,
  sales: readonly DaySales[],
  costs: readonly DayCost[],
): SalesSummary {
  const inPeriod = (row: Parameters<typeof reportDay>[0]) => reportInRange(reportDay(row), period);
  const returns = records.returns.filter(inPeriod);
  const returned = returns.flatMap((record) => returnedLines(record, records.saleOf(record)));
  const ofPeriod = returns.map(records.saleOf).filter((sale) => sale && inPeriod(sale));

  const transactions = sumOf(sales, (day) => day.sales);
  const gross = sumOf(sales, ({ total }) => total);
  const refunds = sumOf(returns, ({ refundTotal }) => refundTotal);
  const revenue = gross - refunds;
  const tax = sumOf(sales, (day) => day.tax) - sumOf(returns, ({ returnedTax }) => returnedTax);
  const expenses = sumOf(records.expenses.filter(inPeriod), ({ amount }) => amount);
  const cost =
    sumOf(costs, (day) => day.cost) - sumOf(returned, (line) => reportNumber(line.cost) * reportNumber(line.returnQty));
  const withMarkup = records.returns.filter((record) => reportInRange(markupBackOn(record), period));
  const markup =
    sumOf(sales, (day) => day.markup) - sumOf(withMarkup, (record) => markupBack(record, records.saleOf(record)));
  return {
    gross,
    refunds,
    revenue,
    tax,
    expenses,
    cost,
    markup,
    missingCost: costs.some((day) => day.missingCost) || returned.some(isCostUnknown),
    profit: revenue - tax - cost - expenses + markup,
    transactions,
    returnCount: returns.length,
    average: transactions > 0 ? gross / transactions : 0,
    refundRate: (transactions > 0 ? (100 * new Set(ofPeriod).size) / transactions : 0).toFixed(1),
  };
}
