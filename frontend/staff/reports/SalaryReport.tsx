/*
 * Reports on all the salaries it is given, whatever their month, with a row for each and four sums
 * above the table. Names come through `nameOf`, as a salary holds just the employee's id. Sorting
 * concerns the rows alone; the sums are taken from the list as it came.
 */
import { CircleAlert, Gift, HandCoins, Scale } from "lucide-react";
import type { SalaryRecord } from "../../../shared/records/staff";
import { newestMonthFirst } from "../../../shared/staff/salarySlip";
import { currency, shortMonthText } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { Badge, type Column, LongText, StatCard } from "../../kit";
import { amountColumn } from "../lists/amountColumn";
import { settledTone } from "../lists/SettledBadge";
import { ReportSection } from "./ReportSection";

interface Props {
  salaries: readonly SalaryRecord[];
  nameOf(employeeId: string): string;
}

/** Every salary, the newest month first. */
export function SalaryReport({ salaries, nameOf }: Props) {
  // Takes one amount from each salary and formats only the sum, so the cards differ just in the
  // function they pass.
  const total = (amountOf: (salary: SalaryRecord) => number) => currency(sumOf(salaries.map(amountOf)));
  const columns: readonly Column<SalaryRecord>[] = [
    { key: "employee", title: "Employee", cell: ({ employeeId }) => <LongText>{nameOf(employeeId)}</LongText> },
    { key: "month", title: "Month", width: "6.5rem", cell: shortMonthText },
    amountColumn("Gross", "8.5rem", ({ grossSalary }) => grossSalary),
    amountColumn("Net", "8.5rem", ({ netSalary }) => netSalary),
    amountColumn("Paid", "8.5rem", ({ paidAmount }) => paidAmount),
    amountColumn("Remaining", "8.5rem", ({ remainingSalary }) => remainingSalary),
    {
      key: "status",
      title: "Status",
      width: "6rem",
      // The text is the stored status; `settledTone` gives "partial" the warning colour and "paid"
      // the good one.
      cell: ({ status }) => <Badge tone={settledTone(status)}>{status}</Badge>,
    },
  ];
  // `toSorted` returns a new array, where `sort` would reorder the caller's own. Total Pending
  // counts a paid salary as 0 whatever remains on it, the same rule as `pendingSalary`: 3000 left
  // on a partial salary and 2000 on a pending one give 5000.
  return (
    <ReportSection
      title="Salary Report"
      columns={columns}
      rows={salaries.toSorted(newestMonthFirst)}
      rowKey={({ id }) => id}
    >
      <StatCard Icon={Scale} tone="sky" label="Total Processed" value={total(({ netSalary }) => netSalary)} />
      <StatCard Icon={HandCoins} tone="emerald" label="Total Paid" value={total(({ paidAmount }) => paidAmount)} />
      <StatCard
        Icon={CircleAlert}
        tone="amber"
        label="Total Pending"
        value={total(({ status, remainingSalary }) => (status === "paid" ? 0 : remainingSalary))}
      />
      <StatCard Icon={Gift} tone="violet" label="Total Bonuses" value={total(({ bonus }) => bonus)} />
    </ReportSection>
  );
}
