/*
 * Lays out the stock register for one period: the answer to "stockRegister" goes to
 * MovementRegister together with a file name, a note and the columns that turn each line into
 * cells. Amounts share one column builder, while texts that may be empty show a dash.
 */
import { Warehouse } from "lucide-react";
import type { StockRegisterLine } from "../../../shared/bridge/figureMethods";
import { grouped } from "../../../shared/money/grouped";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { type Column, EmptyState } from "../../kit";
import { useAnswer } from "../../reports";
import { MovementRegister } from "./MovementRegister";
import { orDash } from "./registerText";

/** How much fertilizer, pesticide and seed came in and went out. */
export function StockRegister({ period }: { period: ReportPeriod }) {
  return (
    <MovementRegister
      figures={useAnswer("stockRegister", period)}
      file={{ name: "Stock Register", ...period }}
      note={() => `${period.from || "Start"} to ${period.to || "today"} · closing must match counted stock`}
      columns={COLUMNS}
      empty={<EmptyState icon={Warehouse} title="No fertilizer, pesticide or seed stock in these dates." />}
    />
  );
}

type Amount = "opening" | "received" | "sold" | "returned" | "adjusted" | "closing";

/**
 * Builds one amount column. `key` both names the column and picks the field of the row, so
 * `Amount` may list only number fields of StockRegisterLine.
 */
const amount = (key: Amount, title: string): Column<StockRegisterLine> => ({
  key,
  title,
  width: "5.25rem",
  right: true,
  wrap: true,
  cell: (row) => grouped(row[key]),
});

/**
 * StockRegister reads this list only when it renders, so it may stand below it. `amount` has to
 * stand above, because it is called while the module loads. The order here is the order handed to
 * MovementRegister.
 */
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
