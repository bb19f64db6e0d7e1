/*
 * Picks the salary that a slip is for and prints it with the employee's details as one page. The
 * figures are printed as the record holds them; nothing is added up again here. slipRecord filters
 * before it sorts, so the sort works on a new array and the caller's list keeps its order. The
 * markup built here is handed to staffDocument, which adds the styles and the print button.
 */
import { escapeHtml } from "../escapeHtml";
import type { Employee, SalaryRecord } from "../records/staff";
import { staffDocument } from "./staffDocument";
import { currency, fmtDate, monthText } from "./staffText";

/** The latest month of which something was paid; the records are one employee's. */
export const slipRecord = (salaries: readonly SalaryRecord[]): SalaryRecord | undefined =>
  salaries.filter(({ status }) => status !== "pending").sort(newestMonthFirst)[0];

/**
 * The month decides only when the years are equal and their difference of 0 falls through: March
 * 2025 against December 2024 gives 2024 - 2025 = -1, so March stands first.
 */
export const newestMonthFirst = (a: SalaryRecord, b: SalaryRecord): number => b.year - a.year || b.month - a.month;

/** What an employee gets in hand with the salary, as a page that can be printed. */
export function salarySlipHtml(employee: Employee, salary: SalaryRecord): string {
  // Takes plain texts and escapes each cell; markup passed in would show as text. The month and
  // the net salary are written without it and so escape their own.
  const row = (...cells: (string | undefined)[]) =>
    `<tr>${cells.map((cell) => `<td>${escapeHtml(cell)}</td>`).join("")}</tr>`;
  return staffDocument(
    "Salary Slip",
    `<h1>SALARY SLIP</h1>
<p class="month">${escapeHtml(monthText(salary))}</p>
<table class="facts">
<tr><th colspan="2">Employee Information</th></tr>
${row("Employee ID", employee.employeeId)}
${row("Name", employee.name)}
${row("Father Name", employee.fatherName)}
${row("CNIC", employee.cnic)}
${row("Designation", employee.designation)}
${row("Department", employee.department)}
${row("Joining Date", fmtDate(employee.joinDate))}
</table>
<table class="earnings">
<tr><th>Earnings</th><th>Amount</th><th>Deductions</th><th>Amount</th></tr>
${row("Basic Salary", currency(salary.grossSalary), "Deductions", currency(salary.deductions))}
${row("Bonus", currency(salary.bonus), "Advance Adjusted", currency(salary.advanceAdjusted))}
${row(`Overtime (${salary.overtimeHours ?? 0} hrs)`, currency(salary.overtimeAmount), "", "")}
<tr class="net"><td>Net Salary</td><td colspan="3">${escapeHtml(currency(salary.netSalary))}</td></tr>
</table>
<table class="facts">
<tr><th>Payment Details</th><th></th></tr>
${row("Paid Amount", currency(salary.paidAmount))}
${row("Remaining", currency(salary.remainingSalary))}
${row("Payment Method", String(salary.paymentMethod ?? "").toUpperCase())}
${row("Payment Date", fmtDate(salary.paidDate))}
</table>
<p class="signatures"><span>Employee Signature: ______________</span><span>Authorized By: ______________</span></p>`,
  );
}
