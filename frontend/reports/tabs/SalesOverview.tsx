import { Banknote, Calculator, ReceiptText, RotateCcw, TrendingUp, Wallet } from "lucide-react";
import { lazy, Suspense } from "react";
import { Card, StatCard } from "../../kit";
import { Answered } from "../Answered";
import { rs } from "../amounts";
import { ShareList } from "../ShareList";
import type { useAnswer } from "../useAnswer";

const loadChart = async () => ({ default: (await import("./ReportsChart")).ReportsChart });
const ReportsChart = lazy(loadChart);
// Its code comes while the first figures are worked out.
loadChart().catch((failure) => console.error("The chart could not be loaded.", failure));

/** What a period has brought, how that went over its days, and how it was paid. */
export function SalesOverview({ figures }: { figures: ReturnType<typeof useAnswer<"overview">> }) {
  return (
    <Answered figures={figures}>
      {({ summary, chart, payments }) => (
        <>
          <section aria-label="Sales" className="grid grid-cols-4 gap-2.5">
            <StatCard Icon={Banknote} tone="emerald" label="Total Revenue" value={rs(summary.revenue)} />
            <StatCard
              Icon={ReceiptText}
              tone="blue"
              label="Transactions"
              value={summary.transactions.toLocaleString()}
            />
            <StatCard Icon={Calculator} tone="indigo" label="Avg Sale (before returns)" value={rs(summary.average)} />
            <StatCard Icon={RotateCcw} tone="amber" label="Refund Rate" value={`${summary.refundRate}%`} />
          </section>
          <div className="report-split">
            <Card title="Selected Period - Sales & Net Profit">
              <div className="report-chart">
                <Suspense>
                  <ReportsChart buckets={chart} />
                </Suspense>
              </div>
            </Card>
            <Card title="Payment Methods">
              {payments.length === 0 && <p className="text-muted">No sales yet</p>}
              <ShareList
                label="Payment Methods"
                rows={payments.map(({ name, amount, percent }) => ({
                  key: name,
                  name,
                  amount: `${rs(amount)} (${Math.round(percent) || 0}%)`,
                  percent,
                }))}
              />
            </Card>
          </div>
          <section aria-label="Profit" className="grid grid-cols-3 gap-2.5">
            <StatCard Icon={Banknote} tone="emerald" label="Total Revenue" value={rs(summary.revenue)} />
            <StatCard Icon={Wallet} tone="red" label="Total Expenses" value={rs(summary.expenses)} />
            <StatCard Icon={TrendingUp} tone="violet" label="Net Profit" value={rs(summary.profit)} />
          </section>
        </>
      )}
    </Answered>
  );
}
