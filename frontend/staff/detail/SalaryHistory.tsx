/*
 * Lists one employee's salary payments under a heading with the button for a new one. The rows are
 * sorted into a new array, so the caller's array, which the printouts use too, keeps its order.
 */
import { Banknote } from "lucide-react";
import type { SalaryRecord } from "../../../shared/records/staff";
import { newestMonthFirst } from "../../../shared/staff/salarySlip";
import { shortMonthText } from "../../../shared/staff/staffText";
import { Button, type Column, DataTable, EmptyState } from "../../kit";
import { salaryColumns } from "../lists/salaryColumns";
import { TabHeading } from "./TabHeading";

/**
 * The month leads, and the shared salary columns follow with two headings of their own. Defined
 * outside the component, so the table gets the same array each time.
 */
const COLUMNS: readonly Column<SalaryRecord>[] = [
  { key: "month", title: "Month", cell: shortMonthText },
  ...salaryColumns({ overtime: "OT", net: "Net" }),
];

/** What an employee has earned, the newest month first. */
export function SalaryHistory({ salaries, onPay }: { salaries: readonly SalaryRecord[]; onPay(): void }) {
  return (
    <>
      <TabHeading title="Salary Payment History">
        <Button icon={Banknote} onClick={onPay}>
          Pay Salary
        </Button>
      </TabHeading>
      <div className="list-room salary-list">
        <DataTable
          label="Salary payments"
          columns={COLUMNS}
          rows={salaries.toSorted(newestMonthFirst)}
          rowKey={({ id }) => id}
          empty={<EmptyState icon={Banknote} title="No salary records" />}
        />
      </div>
    </>
  );
}
