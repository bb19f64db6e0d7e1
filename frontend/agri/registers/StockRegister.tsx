import { Warehouse } from "lucide-react";
import type { StockRegisterLine } from "../../../shared/bridge/figureMethods";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { type Column, DataTable, EmptyState } from "../../kit";
import { Answered, Panel, useAnswer, useReportExport } from "../../reports";
import { orDash, quantity } from "./registerText";

const TITLE = "Stock Register";

/** How much fertilizer, pesticide and seed came in and went out. */
export function StockRegister({ period }: { period: ReportPeriod }) {
  const exportReport = useReportExport();
  return (
    <Answered figures={useAnswer("stockRegister", period)} waiting="Loading stock movements…">
      {(rows) => (
        <Panel
          title={TITLE}
          note={`${period.from || "Start"} to ${period.to || "today"} · closing must match counted stock`}
          onExport={rows.length > 0 ? (format) => exportReport({ name: TITLE, ...period }, format) : undefined}
        >
          <DataTable
            label={TITLE}
            columns={COLUMNS}
            rows={rows}
            rowKey={({ id }) => id}
            empty={<EmptyState icon={Warehouse} title="No fertilizer, pesticide or seed stock in these dates." />}
          />
        </Panel>
      )}
    </Answered>
  );
}

type Amount = "opening" | "received" | "sold" | "returned" | "adjusted" | "closing";

const amount = (key: Amount, title: string): Column<StockRegisterLine> => ({
  key,
  title,
  width: "5.25rem",
  right: true,
  wrap: true,
  cell: (row) => quantity(row[key]),
});

const COLUMNS: readonly Column<StockRegisterLine>[] = [
  { key: "name", title: "Product", wrap: true, cell: ({ name }) => name },
  { key: "label", title: "Pack / batch", wrap: true, cell: ({ label }) => orDash(label) },
  amount("opening", "Opening"),
  amount("received", "Received"),
  {
    key: "receivedFrom",
    title: "Received from (bill)",
    wrap: true,
    cell: ({ receivedFrom }) => orDash(receivedFrom),
  },
  amount("sold", "Sold"),
  amount("returned", "Returned"),
  amount("adjusted", "Adjusted"),
  amount("closing", "Closing"),
];
