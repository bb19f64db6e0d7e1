import type { ChartBucket, Overview, Share } from "../../bridge/figureMethods";
import { validBusinessDate } from "../../day/businessDay";
import { money } from "../../money/money";
import { paymentTotals } from "../figures/paymentTotals";
import { periodReturns } from "../figures/periodRecords";
import { categorySales } from "../figures/productSales";
import { reportDay, sumOf } from "../figures/reportRecords";
import { type SalesSummary, summarizePeriods } from "../figures/summarizeSales";
import type { ReportData } from "../reportData";
import type { ReportPeriod } from "../reportFile";

const MOST_BUCKETS = 12;
const DAY = 86_400_000;

const shortDay = new Intl.DateTimeFormat("en-GB", { day: "numeric", month: "short", timeZone: "UTC" });

/** What a period has brought, how that went over its days, and how it was paid. */
export function overview(data: ReportData, today: string): Overview {
  const buckets = chartBuckets(chartDays(data, today));
  const [summary, ...parts] = summarizePeriods(data, [data, ...buckets]) as [SalesSummary, ...SalesSummary[]];
  return {
    summary,
    chart: buckets.map((bucket, index): ChartBucket => {
      const { revenue = 0, profit = 0 } = parts[index] ?? {};
      return {
        ...bucket,
        day: shortDay.formatRange(Date.parse(bucket.from), Date.parse(bucket.to)),
        sales: money(revenue),
        profit: money(profit),
      };
    }),
    // Customers owe the markup of instalments besides the price of the goods.
    payments: paymentTotals(data)
      .filter(({ net }) => net !== 0)
      .map(({ method, net }) => shareOf(method, net, summary.revenue + summary.markup)),
  };
}

/** The categories by what they have brought, without tax; their shares are those of all net sales with tax. */
export function categoryShares(data: ReportData): Share[] {
  const refunds = sumOf(periodReturns(data), ({ record }) => record.refundTotal);
  const revenue = sumOf(data.salesByDay(), ({ total }) => total) - refunds;
  return categorySales(data)
    .map(({ category, amount }) => shareOf(category, amount, revenue))
    .sort((a, b) => b.amount - a.amount);
}

const shareOf = (name: string, amount: number, all: number): Share => ({
  name,
  amount,
  percent: all > 0 ? (100 * amount) / all : 0,
});

/** The days that the chart spans; an open end is the first or the last day of which there is a record. */
function chartDays(data: ReportData, today: string): ReportPeriod {
  const { from, to, returns, expenses } = data;
  const days =
    from && to ? [] : [...data.salesByDay().map(({ day }) => day), ...[...returns, ...expenses].map(reportDay)];
  const recorded = days.filter(validBusinessDate).sort();
  const first = from || recorded[0] || today;
  return { from: first, to: to || recorded.at(-1) || first };
}

/** The days in as many groups as a chart has room for, all of the same length but the last. */
export function chartBuckets({ from, to }: ReportPeriod): ReportPeriod[] {
  const first = Date.parse(from);
  const days = Math.max(1, (Date.parse(to) - first) / DAY + 1);
  const step = Math.ceil(days / MOST_BUCKETS);
  const dayAt = (place: number) => new Date(first + place * DAY).toISOString().slice(0, 10);
  return Array.from({ length: Math.ceil(days / step) }, (_, index) => ({
    from: dayAt(index * step),
    to: dayAt(Math.min((index + 1) * step, days) - 1),
  }));
}
