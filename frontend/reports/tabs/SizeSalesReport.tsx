/*
 * Asks for the period's size figures through `useAnswer` and hands them to a render function
 * inside `Answered`, which draws a panel with a table of sizes. The same `figures.rows` feed the
 * table, the scale of the bars and the decision whether an export is offered. The export itself is
 * given only the title, the period and the format, not the rows on screen.
 */
import { Ruler } from "lucide-react";
import type { SizeFigures, SizeRow } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatMoney } from "../../core/text/rupees";
import { type Column, classes, DataTable, EmptyState } from "../../kit";
import { Answered } from "../Answered";
import { Panel } from "../Panel";
import { ShareBar } from "../ShareBar";
import { useAnswer } from "../useAnswer";
import { useReportExport } from "../useReportExport";

const TITLE = "Sales by Size";

/** Which sizes have sold in a period, and what is left of them. */
export function SizeSalesReport({ period }: { period: ReportPeriod }) {
  const exportReport = useReportExport();
  return (
    <Answered figures={useAnswer("sizes", period)}>
      {(figures) => (
        <Panel
          title={TITLE}
          note={soldText(figures)}
          onExport={figures.rows.length > 0 ? (format) => exportReport({ name: TITLE, ...period }, format) : undefined}
        >
          <DataTable
            label={TITLE}
            columns={columnsFor(figures.rows)}
            rows={figures.rows}
            rowKey={({ size }) => size}
            empty={<EmptyState icon={Ruler} title="No sales of sized products in this period." />}
          />
          <p className="text-sm text-page-muted">
            In stock is shown red when a size has run out and amber when it sold more in this period than is left.
          </p>
        </Panel>
      )}
    </Answered>
  );
}

/**
 * With 40 sold and `bestSellers` of M and L this gives "40 sold · best sellers: M, L · returns
 * deducted"; an empty list drops the middle part together with its dot.
 */
function soldText({ sold, bestSellers }: SizeFigures): string {
  const best = bestSellers.length > 0 ? ` · best sellers: ${bestSellers.join(", ")}` : "";
  return `${grouped(sold)} sold${best} · returns deducted`;
}

function columnsFor(rows: readonly SizeRow[]): Column<SizeRow>[] {
  // The size that sold most fills its bar: with 40 and 10 sold, the bars stand at 100 and 25
  // percent. The 1 keeps the divisor above zero when nothing sold or `rows` is empty, where
  // `Math.max` alone would give -Infinity.
  const most = Math.max(1, ...rows.map(({ sold }) => sold));
  return [
    { key: "size", title: "Size", width: "8rem", cell: ({ size }) => <strong>{size}</strong> },
    {
      key: "sold",
      title: "Sold",
      cell: ({ sold }) => (
        <div className="flex items-center gap-2.5">
          <div className="flex-1">
            <ShareBar percent={(100 * sold) / most} />
          </div>
          <span className="w-14 text-right">{grouped(sold)}</span>
        </div>
      ),
    },
    { key: "revenue", title: "Revenue", width: "10rem", right: true, cell: ({ revenue }) => formatMoney(revenue) },
    { key: "share", title: "Share", width: "6rem", right: true, cell: ({ share }) => `${share}%` },
    {
      key: "stock",
      title: "In stock",
      width: "7rem",
      right: true,
      // Zero stock is asked first, so red wins over amber. 12 sold with 5 left is amber, while 5
      // sold with 5 left stays plain.
      cell: ({ stock, sold }) => (
        <span className={classes("font-semibold", stock === 0 ? "text-bad" : sold > stock && "text-warn")}>
          {grouped(stock)}
        </span>
      ),
    },
  ];
}
