/*
 * Shows the main figures of a period: sales, the chart over its days, the ways of payment and the
 * profit. The figures come from the caller, so nothing is asked for here. OverviewCards is drawn
 * without figures first and with them later, in the same layout. The chart is code of its own that
 * is loaded apart from the cards.
 */
import { Banknote, Calculator, ReceiptText, RotateCcw, TrendingUp, Wallet } from "lucide-react";
import { lazy, Suspense } from "react";
import type { Overview } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import { formatMoney } from "../../core/text/rupees";
import { Card, StatCard } from "../../kit";
import { Answered, LOADING_SALES } from "../Answered";
import { ShareList } from "../ShareList";
import type { useAnswer } from "../useAnswer";
import { ChartNote } from "./ChartNote";

/**
 * Hands the named component over as default, which lazy expects. The function is called once more
 * below, as soon as this module runs. Modules are loaded once, so lazy then meets the same load
 * and does not start another. A failure of the early call is only logged, and lazy meets it again
 * when the chart is drawn.
 */
const loadChart = async () => ({ default: (await import("./ReportsChart")).ReportsChart });
const ReportsChart = lazy(loadChart);
// Its code comes while the first figures are worked out.
loadChart().catch((failure) => console.error("The chart could not be loaded.", failure));

/** What a period has brought, how that went over its days, and how it was paid. */
export function SalesOverview({ figures }: { figures: ReturnType<typeof useAnswer<"overview">> }) {
  // Until there is a first answer the cards stand without props, which makes each of their figures
  // "…".
  return (
    <Answered figures={figures} first={<OverviewCards />}>
      {(overview) => <OverviewCards {...overview} />}
    </Answered>
  );
}

/** The cards stand before their figures, so that nothing moves and the chart is ready to draw. */
function OverviewCards({ summary, chart, payments }: Partial<Overview>) {
  // Runs the given function only when there is a summary, so the functions below can read its
  // fields without checking.
  const show = (text: (summary: Overview["summary"]) => string) => (summary ? text(summary) : "…");
  // Used twice, at the head of the sales and again beside expenses and profit, so both places show
  // the same amount.
  const revenueCard = (
    <StatCard
      Icon={Banknote}
      tone="emerald"
      label="Total Revenue"
      value={show(({ revenue }) => formatMoney(revenue))}
    />
  );
  // The text "No sales yet" needs a list that is known to be empty. While payments is undefined
  // neither the text nor a row appears. A share that is not a number is written as 0%, because NaN
  // falls through to the 0.
  return (
    <>
      <section aria-label="Sales" className="grid grid-cols-4 gap-2.5">
        {revenueCard}
        <StatCard
          Icon={ReceiptText}
          tone="blue"
          label="Transactions"
          value={show(({ transactions }) => grouped(transactions))}
        />
        <StatCard
          Icon={Calculator}
          tone="indigo"
          label="Avg Sale (before returns)"
          value={show(({ average }) => formatMoney(average))}
        />
        <StatCard
          Icon={RotateCcw}
          tone="amber"
          label="Refund Rate"
          value={show(({ refundRate }) => `${refundRate}%`)}
        />
      </section>
      <div className="report-split">
        <Card title="Selected Period - Sales & Net Profit">
          <div className="report-chart">
            <Suspense fallback={<ChartNote>{LOADING_SALES}</ChartNote>}>
              <ReportsChart buckets={chart} />
            </Suspense>
          </div>
        </Card>
        <Card title="Payment Methods">
          {payments?.length === 0 && <p className="text-muted">No sales yet</p>}
          <ShareList
            label="Payment Methods"
            rows={(payments ?? []).map(({ name, amount, percent }) => ({
              key: name,
              name,
              amount: `${formatMoney(amount)} (${Math.round(percent) || 0}%)`,
              percent,
            }))}
          />
        </Card>
      </div>
      <section aria-label="Profit" className="grid grid-cols-3 gap-2.5">
        {revenueCard}
        <StatCard
          Icon={Wallet}
          tone="red"
          label="Total Expenses"
          sub="From Shop Expenses alone"
          value={show(({ expenses }) => formatMoney(expenses))}
        />
        <StatCard
          Icon={TrendingUp}
          tone="violet"
          label="Net Profit"
          value={show(({ profit }) => formatMoney(profit))}
        />
      </section>
    </>
  );
}
