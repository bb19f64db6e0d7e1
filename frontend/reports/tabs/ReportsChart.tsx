/*
 * Draws sales and net profit side by side for each stretch of a period. An empty list of buckets
 * stands for figures that are still awaited, and a list of zeros for days without sales. The frame
 * is drawn in both cases and a note is laid in its middle, so that the chart does not jump when
 * the figures come.
 */
import {
  Bar,
  BarChart,
  CartesianGrid,
  Legend,
  ReferenceLine,
  ResponsiveContainer,
  Tooltip,
  XAxis,
  YAxis,
} from "recharts";
import type { ChartBucket } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { LOADING_SALES } from "../Answered";
import { ChartNote } from "./ChartNote";

/**
 * Shortens amounts from 1,000 upwards, so 2,000 becomes "2k" and 999 stays as it is. The size is
 * judged without the sign, so that a loss of 2,000 is shortened too.
 */
const axisLabel = (amount: number) => (Math.abs(amount) >= 1_000 ? `${grouped(amount / 1_000)}k` : String(amount));

/**
 * A bucket may cover one day or several. Where both ends are the same day, the date is written
 * once.
 */
const daysOf = ({ from, to }: ChartBucket) =>
  from === to ? formatDate(from) : `${formatDate(from)} to ${formatDate(to)}`;

/** Sales and net profit over the days of a period, once they are known. The arrow keys go through the bars. */
export function ReportsChart({ buckets = [] }: { buckets?: readonly ChartBucket[] }) {
  const isKnown = buckets.length > 0;
  // This is also true for an empty list, as every finds nothing to object to. That is why isKnown
  // has to decide which of the two notes is shown. Sales and profit must both be 0, since expenses
  // alone can bring a loss that is worth drawing.
  const isEmpty = buckets.every(({ sales, profit }) => sales === 0 && profit === 0);
  // Without values the axis has nothing to scale by, so it is given 0 to 1,000. Otherwise
  // undefined leaves the range to the library. The tooltip takes its dates from the bucket behind
  // the first bar and puts sales above profit.
  return (
    <>
      <ResponsiveContainer>
        <BarChart data={[...buckets]} margin={{ top: 4, right: 4, bottom: 0, left: 0 }} title="Sales and net profit">
          <CartesianGrid vertical={false} stroke="var(--line)" />
          <XAxis dataKey="day" tickLine={false} axisLine={false} tick={{ fill: "var(--surface-muted)" }} />
          <YAxis
            width="auto"
            tickLine={false}
            axisLine={false}
            tick={{ fill: "var(--surface-muted)" }}
            tickFormatter={axisLabel}
            domain={isEmpty ? [0, 1_000] : undefined}
          />
          <ReferenceLine y={0} stroke="var(--surface-muted)" />
          <Tooltip
            cursor={{ fill: "var(--accent-light)", stroke: "none" }}
            labelFormatter={(_day, [bar]) => bar && daysOf(bar.payload)}
            formatter={(amount) => rupees(Number(amount))}
            itemSorter={({ dataKey }) => (dataKey === "sales" ? 0 : 1)}
            isAnimationActive={false}
            contentStyle={{
              background: "var(--card)",
              border: "1px solid var(--border)",
              borderRadius: "var(--radius-lg)",
              boxShadow: "var(--popup-shadow)",
            }}
            itemStyle={{ color: "var(--surface-ink)" }}
          />
          <Legend itemSorter={null} formatter={(name) => <span className="text-ink">{name}</span>} />
          <Bar dataKey="sales" name="Sales" fill="var(--chart-sales)" radius={[3, 3, 0, 0]} isAnimationActive={false} />
          <Bar
            dataKey="profit"
            name="Net profit"
            fill="var(--chart-profit)"
            radius={[3, 3, 0, 0]}
            isAnimationActive={false}
          />
        </BarChart>
      </ResponsiveContainer>
      {isEmpty && <ChartNote>{isKnown ? "No sales in these days." : LOADING_SALES}</ChartNote>}
    </>
  );
}
