/*
 * Divides the sales of a period by one chosen dimension and shows the share of each part. The
 * choice is part of the question, so another one asks for new figures. The total is summed here
 * from the rows of the answer, and both the note and each share rest on it.
 */
import { ChartPie } from "lucide-react";
import { useMemo, useState } from "react";
import type { AnalysisDimension, SalesAnalysisRow } from "../../../shared/agri/registerRows";
import { grouped } from "../../../shared/money/grouped";
import { DIMENSIONS } from "../../../shared/reports/namedTable";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatMoney } from "../../core/text/rupees";
import { type Column, DataTable, EmptyState, LongText, Segments } from "../../kit";
import { Answered, Panel, ShareBar, useAnswer, useReportExport } from "../../reports";

/**
 * Object.entries gives its keys as plain strings, hence the cast back to the dimension.
 */
const CHOICES = Object.entries(DIMENSIONS).map(([value, text]) => ({ value: value as AnalysisDimension, text }));

/** How the sales of farm goods divide. */
export function SalesAnalysis({ period }: { period: ReportPeriod }) {
  const [dimension, setDimension] = useState<AnalysisDimension>("company");
  // The file is later asked for with the same dimension and period, so it matches the table on the
  // page.
  const figures = useAnswer("salesAnalysis", { ...period, dimension });
  return (
    <div className="list-room flex-1">
      <div>
        <Segments label="Sales by" choices={CHOICES} value={dimension} onChange={setDimension} />
      </div>
      <Answered figures={figures}>{(rows) => <Analysis rows={rows} dimension={dimension} period={period} />}</Answered>
    </div>
  );
}

interface AnalysisProps {
  rows: readonly SalesAnalysisRow[];
  dimension: AnalysisDimension;
  period: ReportPeriod;
}

function Analysis({ rows, dimension, period }: AnalysisProps) {
  const exportReport = useReportExport();
  // Without rows this is 0, and the note then gives a total of nothing while the table shows its
  // empty state.
  const total = rows.reduce((sum, { value }) => sum + value, 0);
  const title = DIMENSIONS[dimension];
  // The columns close over the title and the total, so they are made anew only when one of these
  // changes.
  const columns = useMemo(() => columnsFor(title, total), [title, total]);
  return (
    <Panel
      title={`Sales by ${title.toLowerCase()}`}
      note={`${formatMoney(total)} of fertilizer, pesticide and seed in these dates`}
      onExport={
        rows.length > 0 ? (format) => exportReport({ name: "Sales Analysis", dimension, ...period }, format) : undefined
      }
    >
      <DataTable
        label={`Sales by ${title.toLowerCase()}`}
        columns={columns}
        rows={rows}
        rowKey={({ key }) => key}
        empty={<EmptyState icon={ChartPie} title="No fertilizer, pesticide or seed sold in these dates." />}
      />
    </Panel>
  );
}

/**
 * The first column takes the name of the dimension as its title, which is why the columns can't be
 * one constant as in the other registers.
 */
const columnsFor = (title: string, total: number): Column<SalesAnalysisRow>[] => [
  { key: "key", title, cell: ({ key }) => <LongText>{key}</LongText> },
  { key: "quantity", title: "Qty", width: "7rem", right: true, cell: (row) => grouped(row.quantity) },
  { key: "value", title: "Sales", width: "9rem", right: true, cell: ({ value }) => formatMoney(value) },
  { key: "bills", title: "Bills", width: "5rem", right: true, cell: ({ bills }) => grouped(bills) },
  {
    key: "share",
    title: "Share",
    width: "18rem",
    cell({ value }) {
      // Sales of 250 in a total of 1,000 give 25.0%. A total of zero would make this a division by
      // zero, so each share is then 0; so it is with a negative total.
      const percent = total > 0 ? (100 * value) / total : 0;
      return (
        <div className="flex items-center gap-2.5">
          <div className="flex-1">
            <ShareBar percent={percent} />
          </div>
          <span className="w-14 text-right">{`${percent.toFixed(1)}%`}</span>
        </div>
      );
    },
  },
];
