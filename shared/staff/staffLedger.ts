import type { AdvanceRecord, SalaryRecord } from "../records/staff";
import { padDate } from "./attendance";
import { earnedSalary } from "./salary";
import { monthText } from "./staffText";
import { sumOf } from "./sumOf";

export interface StaffLedgerLine {
  /** The employee's `id`. */
  employeeId: string;
  /** "2025-03-05" */
  date: string;
  description: string;
  /** What the employee has earned or paid back. */
  credit: number;
  /** What was taken off, paid out or advanced. */
  debit: number;
  /** After this line. */
  balance: number;
}

/** How a ledger calls its lines, and whether a salary of nothing has one. */
interface Wording {
  adjusted: string;
  paid: string;
  given: string;
  repaid: string;
  showsEmptySalary: boolean;
}

const TOGETHER: Wording = {
  adjusted: "Advance Adj",
  paid: "Paid",
  given: "Advance",
  repaid: "Adv. Repaid",
  showsEmptySalary: false,
};
const OWN: Wording = {
  adjusted: "Advance Adjusted",
  paid: "Salary Paid",
  given: "Advance Given",
  repaid: "Advance Repaid",
  showsEmptySalary: true,
};

type Records = [salaries: readonly SalaryRecord[], advances: readonly AdvanceRecord[]];

/** One account of all the given records, whoever they belong to. */
export const staffLedger = (...records: Records): StaffLedgerLine[] => ledgerOf(records, TOGETHER);

/** The account of the employee whom all the given records belong to. */
export const employeeLedger = (...records: Records): StaffLedgerLine[] => ledgerOf(records, OWN);

type Entry = [description: string, credit: number, debit: number, isListed?: boolean];

function ledgerOf([salaries, advances]: Records, wording: Wording): StaffLedgerLine[] {
  const lines = [
    ...salaries.flatMap((salary) =>
      linesOf(salary.employeeId, salary.paidDate || padDate(salary, 1), salaryEntries(salary, wording)),
    ),
    ...advances.flatMap((advance) => linesOf(advance.employeeId, advance.date ?? "", advanceEntries(advance, wording))),
  ].sort((a, b) => (a.date < b.date ? -1 : Number(a.date > b.date)));
  let balance = 0;
  return lines.map((line) => {
    balance = sumOf([balance, line.credit, -line.debit]);
    return { ...line, balance };
  });
}

function salaryEntries(salary: SalaryRecord, wording: Wording): Entry[] {
  const month = monthText(salary);
  return [
    [`Salary — ${month}`, earnedSalary(salary), 0, wording.showsEmptySalary],
    [`Deductions — ${month}`, 0, salary.deductions],
    [`${wording.adjusted} — ${month}`, 0, salary.advanceAdjusted],
    [`${wording.paid} (${salary.paymentMethod}) — ${month}`, 0, salary.paidAmount],
  ];
}

const advanceEntries = ({ reason = "", amount, repaid }: AdvanceRecord, wording: Wording): Entry[] => [
  [`${wording.given} — ${reason}`, 0, amount, true],
  [`${wording.repaid} — ${reason}`, repaid, 0],
];

const linesOf = (employeeId: string, date: string, entries: readonly Entry[]) =>
  entries
    .filter(([, credit, debit, isListed]) => isListed || credit > 0 || debit > 0)
    .map(([description, credit, debit]) => ({ employeeId, date, description, credit, debit }));
