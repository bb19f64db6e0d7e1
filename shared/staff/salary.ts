import { wholePaisa } from "../money/money";
import type { Employee, OfficeMirror, SalaryRecord } from "../records/staff";
import type { StaffMonth } from "./attendance";
import { sumOf } from "./sumOf";

/** What a form holds of a record: all but its id and what the shop server adds. */
export type EnteredFields<Record> = Required<Omit<Record, "id" | keyof OfficeMirror>>;

/** What is entered and worked out of a month's salary. */
export type SalaryFields = EnteredFields<SalaryRecord>;

/** An empty salary of a month. The base salary comes with the choice of an employee. */
export const newSalary = (employeeId: string, { month, year }: StaffMonth): SalaryFields => ({
  employeeId,
  month,
  year,
  grossSalary: 0,
  bonus: 0,
  overtimeHours: 0,
  overtimeAmount: 0,
  deductions: 0,
  advanceAdjusted: 0,
  netSalary: 0,
  paidAmount: 0,
  remainingSalary: 0,
  paymentMethod: "cash",
  status: "pending",
  paidDate: "",
  notes: "",
});

/** The salary after something was entered, with all that follows from it. */
export function salaryAfter(
  salary: SalaryFields,
  entered: Partial<SalaryFields>,
  employees: readonly Employee[],
): SalaryFields {
  const next = { ...salary, ...entered };
  const employee = employees.find(({ id }) => id === next.employeeId);
  if (entered.employeeId !== undefined && employee) next.grossSalary = employee.baseSalary;
  if (entered.overtimeHours !== undefined) next.overtimeAmount = next.overtimeHours * (employee?.overtimeRate ?? 0);
  next.netSalary = Math.max(0, sumOf([earnedSalary(next), -next.deductions, -next.advanceAdjusted]));
  next.remainingSalary = Math.max(0, sumOf([next.netSalary, -next.paidAmount]));
  next.status = settledStatus(next.paidAmount, next.netSalary, "paid");
  return next;
}

/** What an employee has earned in a month, before anything is taken off. */
export const earnedSalary = (salary: Pick<SalaryFields, "grossSalary" | "bonus" | "overtimeAmount">): number =>
  sumOf([salary.grossSalary, salary.bonus, salary.overtimeAmount]);

/** How far an amount is settled, by the paisa that are stored: a fraction beside them keeps no debt open. */
export function settledStatus<Settled extends string>(
  settled: number,
  amount: number,
  whole: Settled,
): Settled | "partial" | "pending" {
  const [part, all] = [wholePaisa(settled), wholePaisa(amount)];
  if (all > 0 && part >= all) return whole;
  return part > 0 ? "partial" : "pending";
}
