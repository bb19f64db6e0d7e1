/*
 * Checks how salaryAfter and advanceAfter work out totals and a status from what is entered. The
 * salary cases go through `enter`, which starts from an empty salary and applies one entry after
 * another; their order matters where the employee or the hours change.
 */
import { expect, test } from "vitest";
import type { Employee } from "../records/staff";
import { advanceAfter, newAdvance } from "./advance";
import { newSalary, type SalaryFields, salaryAfter } from "./salary";

const employee = { salaryType: "monthly", status: "active", employeeId: "EMP-001" } as const;
const ali: Employee = { ...employee, id: "ali", name: "Ali", baseSalary: 30_000, overtimeRate: 100.25 };
const sana: Employee = { ...employee, id: "sana", name: "Sana", baseSalary: 42_000.5, overtimeRate: 300 };
/**
 * Each step works on the result of the one before, so a case can show what a later entry leaves
 * alone: 1.5 hours at Ali's 100.25 give 150.375, and choosing Sana afterwards doesn't work them
 * out again.
 */
const enter = (...steps: Partial<SalaryFields>[]) =>
  steps.reduce<SalaryFields>(
    (salary, step) => salaryAfter(salary, step, [ali, sana]),
    newSalary("ali", { month: 3, year: 2025 }),
  );

test.each([
  ["nothing entered", [{ bonus: 0 }], { netSalary: 0, remainingSalary: 0, status: "pending" }],
  [
    "a part paid",
    [{ grossSalary: 10_000, bonus: 500 }, { deductions: 1000, advanceAdjusted: 2000 }, { paidAmount: 5000 }],
    { netSalary: 7500, remainingSalary: 2500, status: "partial" },
  ],
  ["all paid, and more", [{ grossSalary: 7500, paidAmount: 8000 }], { remainingSalary: 0, status: "paid" }],
  [
    "more taken off than earned",
    [{ grossSalary: 5000, deductions: 6000, paidAmount: 200 }],
    { netSalary: 0, remainingSalary: 0, status: "partial" },
  ],
  ["whom it is for brings the base salary", [{ grossSalary: 9 }, { employeeId: "sana" }], { grossSalary: 42_000.5 }],
  [
    "overtime at the rate of whoever was chosen when the hours were entered",
    [{ overtimeHours: 1.5 }, { employeeId: "sana" }],
    { overtimeAmount: 150.375 },
  ],
  // As binary fractions, 10,000.1 and 0.2 are a trace more than 10,000.3.
  ["paid to the paisa", [{ grossSalary: 10_000.1, bonus: 0.2 }, { paidAmount: 10_000.3 }], { status: "paid" }],
] as const)("a salary with %s", (_what, steps, expected) => {
  // Compares just the fields that a case names.
  expect(enter(...steps)).toMatchObject(expected);
});

test("an advance is repaid once all of it has come back", () => {
  const statusOf = (amount: number, repaid: number) =>
    advanceAfter(newAdvance("ali", "2025-03-01"), { amount, repaid }).status;
  // More than the amount still counts as whole, but an amount of 0 is never whole: 100 against 0
  // stays "partial".
  expect([
    statusOf(5000, 0),
    statusOf(5000, 2000),
    statusOf(5000, 5000),
    statusOf(5000, 6000),
    statusOf(0, 100),
  ]).toEqual(["pending", "partial", "repaid", "repaid", "partial"]);
});
