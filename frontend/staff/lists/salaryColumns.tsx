/*
 * Defines the columns of a salary, with the titles of overtime and net left to the caller. The
 * plus and minus signs are only text before the formatted amount. Each figure is read from the
 * record as it stands, and nothing is calculated here, not even the net.
 */
import type { SalaryRecord } from "../../../shared/records/staff";
import { statusLabel } from "../../../shared/sale/statusLabel";
import { fmtDate } from "../../../shared/staff/staffText";
import type { Column } from "../../kit";
import { amountColumn } from "./amountColumn";
import { SettledBadge } from "./SettledBadge";

/**
 * Four columns have this width and four have `PART`, so the amounts take 4 × 5.75 + 4 × 5 = 43rem
 * of the table.
 */
const SUM = "5.75rem";
/**
 * Narrower, for what is added to or taken off the gross. An amount too long for it can wrap, as
 * `amountColumn` allows.
 */
const PART = "5rem";

/** The figures of a salary, from what was earned to how it was paid. They need a `salary-list` around them. */
export const salaryColumns = (titles: { overtime: string; net: string }): Column<SalaryRecord>[] => [
  amountColumn("Gross", SUM, ({ grossSalary }) => grossSalary),
  amountColumn("Bonus", PART, ({ bonus }) => bonus, "+"),
  amountColumn(titles.overtime, PART, ({ overtimeAmount }) => overtimeAmount, "+"),
  amountColumn("Deduct", PART, ({ deductions }) => deductions, "-"),
  amountColumn("Adv.Adj", PART, ({ advanceAdjusted }) => advanceAdjusted, "-"),
  amountColumn(titles.net, SUM, ({ netSalary }) => netSalary),
  amountColumn("Paid", SUM, ({ paidAmount }) => paidAmount),
  amountColumn("Remaining", SUM, ({ remainingSalary }) => remainingSalary),
  { key: "method", title: "Method", width: "3.5rem", cell: ({ paymentMethod }) => statusLabel(paymentMethod) },
  { key: "date", title: "Date", width: "5.375rem", cell: ({ paidDate }) => fmtDate(paidDate) },
  { key: "status", title: "Status", width: "4.5rem", cell: ({ status }) => <SettledBadge status={status} /> },
];
