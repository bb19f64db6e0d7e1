/*
 * Turns an employee's salary slip and ledger into HTML and opens each in a window. Both ask the
 * guard for the right to print at the moment of the press, and a window that fails to open ends in
 * a message instead of an unhandled rejection.
 */
import type { Employee, SalaryRecord } from "../../../shared/records/staff";
import { ledgerHtml } from "../../../shared/staff/ledgerDocument";
import { salarySlipHtml, slipRecord } from "../../../shared/staff/salarySlip";
import type { StaffLedgerLine } from "../../../shared/staff/staffLedger";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { useFeatureGuard } from "../../kit";
import { openHtmlWindow } from "../../printing";

/** The papers of an employee, each in a window that prints it, for who may. */
export function usePrintouts(emp: Employee, salaries: readonly SalaryRecord[], ledger: readonly StaffLedgerLine[]) {
  const may = useFeatureGuard("Employees");
  const open = (html: string, title: string) => {
    openHtmlWindow(html, title).catch((failure) => showFailure(failure, "Print window could not be opened."));
  };
  return {
    printSalarySlip() {
      if (!may("print")) return;
      // Nothing comes back when no salary will do for a slip; then no window opens and a message
      // says so.
      const salary = slipRecord(salaries);
      if (salary) open(salarySlipHtml(emp, salary), "Salary Slip");
      else showToast.error("No paid salary record found.");
    },
    printLedger() {
      if (may("print")) open(ledgerHtml(emp, ledger), "Employee Ledger");
    },
  };
}
