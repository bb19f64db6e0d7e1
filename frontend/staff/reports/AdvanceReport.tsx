/*
 * Reports on the advances it is given, with a row for each and three sums above the table. The
 * outstanding sum comes from the same `advanceDue` as the one in the staff figures, so both follow
 * one rule.
 */
import { CircleAlert, HandCoins, Undo2 } from "lucide-react";
import type { AdvanceRecord } from "../../../shared/records/staff";
import { currency, fmtDate } from "../../../shared/staff/staffText";
import { sumOf } from "../../../shared/staff/sumOf";
import { Badge, type Column, LongText, StatCard } from "../../kit";
import { amountColumn } from "../lists/amountColumn";
import { settledTone } from "../lists/SettledBadge";
import { advanceDue } from "../lists/StaffFigures";
import { ReportSection } from "./ReportSection";

interface Props {
  advances: readonly AdvanceRecord[];
  /**
   * Also asked about employees who may be gone, so the caller decides what stands for them.
   */
  nameOf(employeeId: string): string;
}

/** Every advance, and what has come back. */
export function AdvanceReport({ advances, nameOf }: Props) {
  // Remaining is the plain difference, whatever the status, while `advanceDue` counts an advance
  // marked "repaid" as 0. One of 5000 with 2000 repaid and the status "partial" gives 3000 in both
  // places.
  const columns: readonly Column<AdvanceRecord>[] = [
    { key: "employee", title: "Employee", cell: ({ employeeId }) => <LongText>{nameOf(employeeId)}</LongText> },
    { key: "date", title: "Date", width: "7rem", cell: ({ date }) => fmtDate(date) },
    amountColumn("Amount", "8.5rem", ({ amount }) => amount),
    { key: "reason", title: "Reason", cell: ({ reason = "" }) => <LongText>{reason}</LongText> },
    amountColumn("Repaid", "8.5rem", ({ repaid }) => repaid),
    amountColumn("Remaining", "8.5rem", ({ amount, repaid }) => amount - repaid),
    {
      key: "status",
      title: "Status",
      width: "6rem",
      // Shares only the colour with `SettledBadge`: the text is the stored status itself, where
      // that badge writes "Pending" for whatever isn't settled.
      cell: ({ status }) => <Badge tone={settledTone(status)}>{status}</Badge>,
    },
  ];
  return (
    <ReportSection title="Advance Report" columns={columns} rows={advances} rowKey={({ id }) => id}>
      <StatCard
        Icon={HandCoins}
        tone="sky"
        label="Total Advances Given"
        value={currency(sumOf(advances.map((advance) => advance.amount)))}
      />
      <StatCard
        Icon={Undo2}
        tone="emerald"
        label="Total Repaid"
        value={currency(sumOf(advances.map(({ repaid }) => repaid)))}
      />
      <StatCard Icon={CircleAlert} tone="amber" label="Outstanding Balance" value={currency(advanceDue(advances))} />
    </ReportSection>
  );
}
