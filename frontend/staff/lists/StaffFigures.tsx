import { Banknote, CircleAlert, HandCoins, UserCheck, Users, Wallet } from "lucide-react";
import type { AdvanceRecord, SalaryRecord } from "../../../shared/records/staff";
import { currency } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { StatCard } from "../../kit";
import type { Staff } from "../useStaff";

/** What the shop owes its people, and they owe the shop. */
export function StaffFigures({ staff }: { staff: Staff }) {
  const { employees, salaryRecords } = staff;
  const active = employees.filter(({ status }) => status === "active");
  return (
    <section aria-label="Totals" className="staff-figures">
      <StatCard Icon={Users} tone="slate" label="Total Employees" value={employees.length} />
      <StatCard Icon={UserCheck} tone="emerald" label="Active" value={active.length} />
      <StatCard
        Icon={Wallet}
        tone="sky"
        label="Monthly Salary"
        value={currency(sumOf(active.map(({ baseSalary }) => baseSalary)))}
      />
      <StatCard Icon={Banknote} tone="violet" label="Total Paid" value={currency(fullyPaid(salaryRecords))} />
      <StatCard Icon={CircleAlert} tone="amber" label="Pending Salary" value={currency(pendingSalary(salaryRecords))} />
      <StatCard Icon={HandCoins} tone="red" label="Advance Due" value={currency(advanceDue(staff.advanceRecords))} />
    </section>
  );
}

/** What is still to come back of the advances that aren't repaid. */
export const advanceDue = (advances: readonly AdvanceRecord[]): number =>
  sumOf(advances.map(({ amount, repaid, status }) => (status === "repaid" ? 0 : amount - repaid)));

/** The salaries of which nothing is owed any more: part payments stand beside what is still pending. */
const fullyPaid = (salaries: readonly SalaryRecord[]): number =>
  sumOf(salaries.filter(({ status }) => status === "paid").map(({ paidAmount }) => paidAmount));

/** What is still to be paid of salaries. */
export const pendingSalary = (salaries: readonly SalaryRecord[]): number =>
  sumOf(salaries.filter(({ status }) => status !== "paid").map(({ remainingSalary }) => remainingSalary));
