/*
 * Shows ledger lines with their credit, debit and balance, for one person or for several. The
 * lines arrive in order and with their balances already worked out, so nothing is added up here.
 * Passing `nameOf` is what adds the employee column.
 */
import { BookOpen } from "lucide-react";
import type { StaffLedgerLine } from "../../../shared/staff/staffLedger";
import { balanceText, currency, fmtDate } from "../../../shared/staff/staffText";
import { type Column, DataTable, EmptyState, LongText } from "../../kit";

const side = (key: "credit" | "debit", title: string): Column<StaffLedgerLine> => ({
  key,
  title,
  width: "9rem",
  right: true,
  // Only an amount above zero is written out: a line with a credit of 500 and a debit of 0 shows
  // the 500 under Credit and a dash under Debit.
  cell: (line) => (line[key] > 0 ? currency(line[key]) : "—"),
});

interface Props {
  /**
   * Expected with the oldest first, as the table is told `newestLast`.
   */
  lines: readonly StaffLedgerLine[];
  /** Whose line it is, where the lines are several people's. */
  nameOf?(employeeId: string): string;
  none: string;
}

/** What the staff earned and got, line by line. */
export function LedgerTable({ lines, nameOf, none }: Props) {
  const columns: Column<StaffLedgerLine>[] = [
    { key: "date", title: "Date", width: "7rem", cell: ({ date }) => fmtDate(date) },
    ...(nameOf ? [nameColumn(nameOf)] : []),
    { key: "description", title: "Description", cell: ({ description }) => <LongText>{description}</LongText> },
    side("credit", "Credit"),
    side("debit", "Debit"),
    {
      key: "balance",
      title: "Balance",
      width: "9rem",
      right: true,
      // `StaffLedger` colours its total by the same `balanceInk`, so the two agree. A balance of
      // zero takes the accent colour, not red.
      cell: ({ balance }) => <span className={`font-semibold ${balanceInk(balance)}`}>{balanceText(balance)}</span>,
    },
  ];
  // A line's place serves as its key, so a line put in the middle shifts the keys of those after
  // it.
  return (
    <DataTable
      label="Ledger"
      columns={columns}
      rows={lines}
      rowKey={(_, place) => place}
      newestLast
      empty={<EmptyState icon={BookOpen} title={none} />}
    />
  );
}

const nameColumn = (nameOf: (employeeId: string) => string): Column<StaffLedgerLine> => ({
  key: "employee",
  title: "Employee",
  width: "14rem",
  gives: true,
  cell: ({ employeeId }) => <LongText>{nameOf(employeeId)}</LongText>,
});

/** Red where the staff owe the shop. */
export const balanceInk = (balance: number): string => (balance < 0 ? "text-bad" : "text-accent");
