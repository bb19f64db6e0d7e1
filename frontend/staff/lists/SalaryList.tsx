/*
 * Shows the salaries of one chosen month with their totals, and opens the dialogs for processing,
 * editing and deleting a salary. The month comes from the view and goes back there when its fields
 * change. It picks the rows, and the same rows feed the table and the totals, so the two agree.
 * Employees are looked up by id, since that is what a salary record holds.
 */
import { Banknote, HandCoins, Scale, Wallet } from "lucide-react";
import { useMemo } from "react";
import type { SalaryRecord } from "../../../shared/records/staff";
import { currency, monthText } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { Button, type Column, DataTable, EmptyState, FilterBar, RowButtons, StatCard } from "../../kit";
import { MonthFields } from "../forms/MonthFields";
import type { StaffDialog } from "../StaffDialogs";
import type { Staff } from "../useStaff";
import type { StaffView } from "../useStaffView";
import { EmployeeName } from "./EmployeeName";
import { salaryColumns } from "./salaryColumns";

interface Props {
  staff: Staff;
  view: StaffView;
  open(dialog: StaffDialog): void;
}

/** What was earned and paid in a month. */
export function SalaryList({ staff: { employees, salaryRecords }, view, open }: Props) {
  const chosen = view.salaryMonth;
  // Both parts have to match: by the month alone, March of one year would bring in March of the
  // others.
  const listed = salaryRecords.filter(({ month, year }) => month === chosen.month && year === chosen.year);
  // The map of employees is built in here because only the columns use it. Choosing another month
  // rebuilds neither, as neither depends on it.
  const columns = useMemo((): Column<SalaryRecord>[] => {
    const known = new Map(employees.map((employee) => [employee.id, employee]));
    // The month tells one employee's salaries apart in the button labels and the deletion dialog.
    // A dash stands for an employee who is no longer in the list.
    const nameOf = (salary: SalaryRecord) => `${known.get(salary.employeeId)?.name ?? "—"}, ${monthText(salary)}`;
    return [
      {
        key: "employee",
        title: "Employee",
        cell: ({ employeeId }) => <EmployeeName employee={known.get(employeeId)} />,
      },
      ...salaryColumns({ overtime: "OT Amt", net: "Net Salary" }),
      {
        key: "actions",
        title: "Actions",
        width: "4.25rem",
        right: true,
        cell: (salary) => (
          <RowButtons
            name={nameOf(salary)}
            onEdit={() => open({ form: "salary", record: salary })}
            onDelete={() => open({ form: "deletion", of: "Salary record", id: salary.id, name: nameOf(salary) })}
          />
        ),
      },
    ];
  }, [employees, open]);
  // A month without records shows no totals, and the table's empty text names the month instead.
  // The `salary-list` element around the table is the one that `salaryColumns` needs.
  return (
    <>
      <FilterBar>
        <div className="staff-month">
          <MonthFields hideLabels value={chosen} onChange={(salaryMonth) => view.choose({ salaryMonth })} />
        </div>
        <Button variant="main" icon={Banknote} className="ml-auto" onClick={() => open({ form: "salary" })}>
          Process Salary
        </Button>
      </FilterBar>
      {listed.length > 0 && <MonthTotals salaries={listed} />}
      <div className="list-room salary-list">
        <DataTable
          label="Salary payments"
          columns={columns}
          rows={listed}
          rowKey={({ id }) => id}
          empty={<EmptyState icon={Banknote} title={`No salary records for ${monthText(chosen)}`} />}
        />
      </div>
    </>
  );
}

/**
 * Covers just the salaries passed in, here those of the chosen month. Remaining adds up
 * `remainingSalary` whatever the status, while `pendingSalary` in the staff figures leaves out
 * salaries marked as paid.
 */
function MonthTotals({ salaries }: { salaries: readonly SalaryRecord[] }) {
  // The amounts are added as numbers and only the sum becomes text: 20000 and 15000 reach
  // `currency` as 35000.
  const total = (amountOf: (salary: SalaryRecord) => number) => currency(sumOf(salaries.map(amountOf)));
  return (
    <section aria-label="Totals of the month" className="grid grid-cols-4 gap-2.5">
      <StatCard Icon={Wallet} tone="slate" label="Gross Total" value={total(({ grossSalary }) => grossSalary)} />
      <StatCard Icon={Scale} tone="sky" label="Net Payable" value={total(({ netSalary }) => netSalary)} />
      <StatCard Icon={HandCoins} tone="emerald" label="Total Paid" value={total(({ paidAmount }) => paidAmount)} />
      <StatCard
        Icon={Banknote}
        tone="amber"
        label="Remaining"
        value={total(({ remainingSalary }) => remainingSalary)}
      />
    </section>
  );
}
