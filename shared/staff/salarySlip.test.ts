/*
 * Checks which salary a slip is made for, and that stored texts reach the printed pages escaped.
 * For the second part, records filled with markup run through the same path as real ones: the
 * salary slip directly, the ledger by way of employeeLedger.
 */
import { expect, test } from "vitest";
import type { Employee, SalaryRecord } from "../records/staff";
import { newAdvance } from "./advance";
import { ledgerHtml } from "./ledgerDocument";
import { newSalary } from "./salary";
import { salarySlipHtml, slipRecord } from "./salarySlip";
import { employeeLedger } from "./staffLedger";

const salary = (id: string, month: number, year: number, status: SalaryRecord["status"]): SalaryRecord => ({
  ...newSalary("ali", { month, year }),
  id,
  status,
});

test("the slip is for the latest month of which something was paid", () => {
  const salaries = [
    salary("old", 12, 2024, "paid"),
    salary("part", 3, 2025, "partial"),
    salary("second", 3, 2025, "paid"),
    salary("open", 4, 2025, "pending"),
  ];
  // "open" is pending and drops out, though its month is the latest. "part" and "second" share
  // March 2025, and the stable sort leaves the one that came first in front.
  expect(slipRecord(salaries)?.id).toBe("part");
  expect(slipRecord(salaries.slice(3))).toBeUndefined();
});

test("whatever stands in a stored record is printed as text", () => {
  const hostile = "<img src=x onerror=alert(1)>";
  /** A record with the same text in every field that it has. */
  const spoilt = <Row extends object>(record: Row) =>
    Object.fromEntries(Object.keys(record).map((name) => [name, hostile])) as Row;
  // The values here are thrown away; what counts is which keys there are, as a field left out
  // would go untested.
  const employee: Employee = spoilt({
    id: "",
    employeeId: "",
    name: "",
    fatherName: "",
    cnic: "",
    designation: "",
    department: "",
    joinDate: "",
    baseSalary: 0,
    salaryType: "monthly",
    status: "",
  });
  const spoiltSalary = spoilt(salary("", 1, 2025, "paid"));
  const spoiltAdvance = spoilt({ ...newAdvance("", ""), id: "" });
  const slip = salarySlipHtml(employee, spoiltSalary);
  const ledger = ledgerHtml(employee, employeeLedger([spoiltSalary], [spoiltAdvance]));
  for (const page of [slip, ledger]) {
    expect(page).toContain("&lt;img src=x onerror=alert(1)&gt;");
    expect(page).not.toContain("<img");
  }
});
