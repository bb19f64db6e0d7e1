/*
 * Shows what was spent in a period as three cards and a table. One answer feeds both: the total
 * and the average arrive worked out, and the count is the length of the list. The export is given
 * the report's name and the period, not the rows on the screen.
 */
import { Calculator, Hash, Receipt, Wallet } from "lucide-react";
import { grouped } from "../../../shared/money/grouped";
import type { Expense } from "../../../shared/records/cash";
import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { formatMoney, rupees } from "../../core/text/rupees";
import { type Column, DataTable, EmptyState, LongText, StatCard } from "../../kit";
import { Answered } from "../Answered";
import { Panel } from "../Panel";
import { useAnswer } from "../useAnswer";
import type { ReportExport } from "../useReportExport";

/** What running the shop has cost in a period. */
export function ExpenseReport({ period, onExport }: { period: ReportPeriod; onExport: ReportExport }) {
  // The cards and the table are drawn inside Answered from the same value, so they cannot speak of
  // different days.
  return (
    <Answered figures={useAnswer("expenses", period)}>
      {({ total, average, expenses }) => (
        <>
          <section aria-label="Expenses" className="grid grid-cols-3 gap-2.5">
            <StatCard Icon={Wallet} tone="red" label="Total Expenses" value={formatMoney(total)} />
            <StatCard Icon={Hash} tone="slate" label="Expense Count" value={grouped(expenses.length)} />
            <StatCard Icon={Calculator} tone="indigo" label="Avg Expense" value={formatMoney(average)} />
          </section>
          <Panel
            title="Expense Summary"
            onExport={(format) => onExport({ name: "Expenses Report", ...period }, format)}
          >
            <DataTable
              label="Expense Summary"
              columns={COLUMNS}
              rows={expenses}
              rowKey={({ id }) => id}
              empty={<EmptyState icon={Receipt} title="No expenses in this date range." />}
            />
          </Panel>
        </>
      )}
    </Answered>
  );
}

/**
 * Declared below the component that uses it, which works because it is read only at rendering,
 * after the whole module has run. An empty date shows a dash, and a description that is not
 * recorded becomes an empty text.
 */
const COLUMNS: readonly Column<Expense>[] = [
  { key: "date", title: "Date", width: "8rem", cell: ({ date }) => date || "—" },
  { key: "category", title: "Category", width: "14rem", cell: ({ category }) => category },
  { key: "description", title: "Description", cell: ({ description = "" }) => <LongText>{description}</LongText> },
  { key: "amount", title: "Amount", width: "10rem", right: true, cell: ({ amount }) => rupees(amount) },
];
