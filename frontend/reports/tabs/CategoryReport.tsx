/*
 * Shows the sales of a period by category, with three totals below. The categories are asked for
 * here, while tax and returns come from the overview that the page already holds. The two answers
 * arrive independently, so the list can stand while the totals still wait.
 */
import { Landmark, RotateCcw, Tag } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatMoney } from "../../core/text/rupees";
import { Card, StatCard } from "../../kit";
import { ExportButtons } from "../../printing";
import { Answered } from "../Answered";
import { ShareList } from "../ShareList";
import { useAnswer } from "../useAnswer";
import type { ReportExport } from "../useReportExport";

interface Props {
  period: ReportPeriod;
  overview: ReturnType<typeof useAnswer<"overview">>;
  onExport: ReportExport;
}

/** What each category of goods has brought in a period. */
export function CategoryReport({ period, overview, onExport }: Props) {
  const categories = useAnswer("categories", period);
  // A value of other days is not used: unless the overview is current, summary is undefined and
  // both totals show "…" in place of an amount.
  const { summary } = (overview.isCurrent && overview.value) || {};
  // The first row is named as the top category, so this relies on rows that come with the highest
  // first. With no rows the card shows a dash. The share is written with one decimal, so 62.5
  // reads "(62.5%)" behind the amount.
  return (
    <Answered figures={categories}>
      {(rows) => (
        <>
          <Card
            title="Sales by Category"
            actions={
              <ExportButtons
                size="sm"
                onExport={(format) => onExport({ name: "Sales by Category", ...period }, format)}
              />
            }
          >
            {rows.length === 0 && (
              <p className="text-muted">No sales data yet. Complete a sale to see category breakdown.</p>
            )}
            <ShareList
              label="Sales by Category"
              rows={rows.map(({ name, amount, percent }) => ({
                key: name,
                name,
                amount: `${formatMoney(amount)} (${percent.toFixed(1)}%)`,
                percent,
              }))}
            />
          </Card>
          <section aria-label="Totals" className="grid grid-cols-3 gap-2.5">
            <StatCard Icon={Tag} tone="violet" label="Top Category" value={rows[0]?.name ?? "—"} />
            <StatCard Icon={Landmark} tone="blue" label="Total Tax" value={summary ? formatMoney(summary.tax) : "…"} />
            <StatCard
              Icon={RotateCcw}
              tone="amber"
              label="Total Returns"
              value={summary ? grouped(summary.returnCount) : "…"}
            />
          </section>
        </>
      )}
    </Answered>
  );
}
