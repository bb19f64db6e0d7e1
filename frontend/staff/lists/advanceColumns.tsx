/*
 * Defines the columns that describe an advance, for a table that puts its own employee column in
 * front, as `AdvanceList` does. What remains is worked out for each row: 5000 given and 2000
 * repaid shows 3000.
 */
import type { AdvanceRecord } from "../../../shared/records/staff";
import { fmtDate } from "../../../shared/staff/staffText";
import { type Column, LongText } from "../../kit";
import { amountColumn } from "./amountColumn";
import { SettledBadge } from "./SettledBadge";

const text = (key: "reason" | "approvedBy" | "notes", title: string, width?: string): Column<AdvanceRecord> => ({
  key,
  title,
  width,
  // With `||` an empty text gets the dash as well as a missing one; `??` would leave that cell
  // blank.
  cell: (advance) => <LongText>{advance[key] || "—"}</LongText>,
});

/** What was given ahead of the salary, and what is still to come back. */
export const advanceColumns = (dateTitle: string): Column<AdvanceRecord>[] => [
  { key: "date", title: dateTitle, width: "7rem", cell: ({ date }) => fmtDate(date) },
  amountColumn("Amount", "6.25rem", ({ amount }) => amount),
  text("reason", "Reason"),
  amountColumn("Repaid", "6.25rem", ({ repaid }) => repaid),
  amountColumn("Remaining", "6.25rem", ({ amount, repaid }) => amount - repaid),
  text("approvedBy", "Approved By", "7rem"),
  text("notes", "Notes"),
  { key: "status", title: "Status", width: "5.25rem", cell: ({ status }) => <SettledBadge status={status} /> },
];
