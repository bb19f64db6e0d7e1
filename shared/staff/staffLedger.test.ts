/*
 * Checks the order, wording and running balance of both ledgers. The same records go through
 * staffLedger and employeeLedger, which differ in their wording and in whether a salary of nothing
 * gets a line.
 */
import { expect, test } from "vitest";
import type { AdvanceRecord, SalaryRecord } from "../records/staff";
import { newAdvance } from "./advance";
import { newSalary } from "./salary";
import { employeeLedger, staffLedger } from "./staffLedger";

const salary = (fields: Partial<SalaryRecord>): SalaryRecord => ({
  ...newSalary("ali", { month: 3, year: 2025 }),
  id: "S",
  ...fields,
});
const advance = (fields: Partial<AdvanceRecord>): AdvanceRecord => ({
  ...newAdvance("ali", "2025-03-01"),
  id: "A",
  reason: "Fees",
  ...fields,
});
const told = (lines: ReturnType<typeof staffLedger>) =>
  lines.map(({ date, description, credit, debit, balance }) => [date, description, credit, debit, balance]);

test("the salaries of a day stand before its advances, and each line carries the balance", () => {
  const march = salary({
    grossSalary: 30_000.1,
    bonus: 0.2,
    deductions: 0.3,
    paidAmount: 20_000,
    paidDate: "2025-03-28",
  });
  // Without a paid date it counts for the first of its month, 2025-03-01, the same day as the
  // advance below. That tie shows that salaries come first.
  const unpaid = salary({ advanceAdjusted: 4000 });
  const given = advance({ amount: 10_000, repaid: 4000 });
  // An empty date sorts before all others, so that advance opens the account at -1. From there: -1
  // - 4000 = -4001, - 10,000 = -14,001, + 4000 = -10,001, and March's earnings of 30,000.3 bring
  // it to 19,999.3.
  expect(told(staffLedger([march, unpaid], [advance({ date: "", amount: 1 }), given]))).toEqual([
    ["", "Advance — Fees", 0, 1, -1],
    ["2025-03-01", "Advance Adj — March 2025", 0, 4000, -4001],
    ["2025-03-01", "Advance — Fees", 0, 10_000, -14_001],
    ["2025-03-01", "Adv. Repaid — Fees", 4000, 0, -10_001],
    ["2025-03-28", "Salary — March 2025", 30_000.3, 0, 19_999.3],
    ["2025-03-28", "Deductions — March 2025", 0, 0.3, 19_999],
    ["2025-03-28", "Paid (cash) — March 2025", 0, 20_000, -1],
  ]);
  expect(told(employeeLedger([unpaid], [given]))).toEqual([
    ["2025-03-01", "Salary — March 2025", 0, 0, 0],
    ["2025-03-01", "Advance Adjusted — March 2025", 0, 4000, -4000],
    ["2025-03-01", "Advance Given — Fees", 0, 10_000, -14_000],
    ["2025-03-01", "Advance Repaid — Fees", 4000, 0, -10_000],
  ]);
});

// With no other amount above 0, the salary line is also the last one, and its balance would be NaN
// if the missing bonus were added as it is.
test("what a restored record lacks counts as nothing", () => {
  const { bonus: _bonus, ...rest } = salary({ grossSalary: 500 });
  expect(staffLedger([rest as SalaryRecord], []).at(-1)?.balance).toBe(500);
});
