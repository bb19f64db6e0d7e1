/*
 * Shows the recorded rate changes from the store in a panel and hands them to the rate export. The
 * same stored list feeds both ways out: the table gets a shortened list with formatted cells,
 * while the export gets the full list with plain values. Nothing here writes to the history.
 */
import { History } from "lucide-react";
import type { RateChange } from "../../../shared/records/rateOrder";
import { useStoredState } from "../../core/store/storedState";
import { formatDate, howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { type Column, DataTable, EmptyState, LongText } from "../../kit";
import type { CsvRow } from "../../printing";
import { Panel } from "../../reports";
import { orDash } from "../registers/registerText";
import { useRateExport } from "./useRateExport";

const TITLE = "Price History";
/**
 * Limits the rows on screen, not the export: with 250 changes the table lists 200, while the note
 * and the exported file cover 250.
 */
const LISTED = 200;

/** Every change of a rate, the newest first. */
export function PriceHistory() {
  // Nothing here sorts. The order on screen is the stored one, and cutting off the end drops the
  // oldest changes just as long as new ones are stored at the front.
  const [history] = useStoredState("pos_price_history", []);
  const exportRates = useRateExport();
  return (
    <Panel
      title={TITLE}
      note={`${howMany(history.length, "change")} recorded`}
      onExport={history.length > 0 ? (format) => exportRates(TITLE, historyTable(history), format) : undefined}
    >
      <DataTable
        label={TITLE}
        columns={COLUMNS}
        rows={history.slice(0, LISTED)}
        rowKey={({ id }) => id}
        empty={<EmptyState icon={History} title="No rate changes recorded yet." />}
      />
    </Panel>
  );
}

/**
 * The cells must stay in the order of the heading row, since position alone ties them together.
 * Dates and prices go out as stored, without the formatting of the table.
 */
const historyTable = (history: readonly RateChange[]): CsvRow[] => [
  ["Date", "Product", "Pack / batch", "What", "Old", "New", "By"],
  ...history.map(({ date, name, label, kind, oldPrice, newPrice, user }) => [
    date,
    name,
    label,
    kind === "notified" ? "Notified rate" : "Rate",
    oldPrice,
    newPrice,
    user,
  ]),
];

/**
 * The kind of a change has no column here; the export gives it under "What".
 */
const COLUMNS: readonly Column<RateChange>[] = [
  { key: "date", title: "Date", width: "7rem", cell: ({ date }) => formatDate(date) },
  { key: "name", title: "Product", cell: ({ name }) => <LongText>{name}</LongText> },
  { key: "label", title: "Pack / batch", cell: ({ label }) => <LongText>{orDash(label)}</LongText> },
  { key: "old", title: "Old", width: "8rem", right: true, cell: ({ oldPrice }) => rupees(oldPrice) },
  { key: "new", title: "New", width: "8rem", right: true, cell: ({ newPrice }) => rupees(newPrice) },
  { key: "by", title: "By", width: "9rem", cell: ({ user }) => user },
];
