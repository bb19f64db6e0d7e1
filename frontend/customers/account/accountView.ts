import { cents } from "../../../shared/events/customerAccount";
import type { LedgerEntry, LedgerParty } from "../../../shared/records/ledger";

/** A line of an account as it is shown. Rupees. */
export interface AccountLine {
  key: string;
  date: string;
  type: string;
  refNo: string;
  documentId?: string;
  description: string;
  debit: number;
  credit: number;
  /** After this line: what a customer owes the shop, or the shop a supplier. Below 0 it is an advance. */
  balance: number;
  /** What was there before the first shown day. */
  isOpening?: true;
}

export interface AccountView {
  lines: readonly AccountLine[];
  debit: number;
  credit: number;
  closing: number;
}

/** An account between two days, an empty one leaving that side open. The rows come in order of their dates. */
export function accountView(party: LedgerParty, rows: readonly LedgerEntry[], from: string, to: string): AccountView {
  /** What a row adds to the balance, in paisa. */
  const added = ({ debit, credit }: LedgerEntry) =>
    party === "customer" ? cents(debit) - cents(credit) : cents(credit) - cents(debit);
  const earlier = from ? rows.filter(({ date }) => date < from) : [];
  const shown = from || to ? rows.filter(({ date }) => date >= from && (!to || date <= to)) : rows;
  let balance = earlier.reduce((sum, row) => sum + added(row), 0);
  const lines = earlier.length > 0 ? [openingLine(from, balance / 100)] : [];
  let debits = 0;
  let credits = 0;
  for (const row of shown) {
    const { id, date, type, refNo, documentId, description, debit, credit } = row;
    balance += added(row);
    debits += cents(debit);
    credits += cents(credit);
    lines.push({ key: id, date, type, refNo, documentId, description, debit, credit, balance: balance / 100 });
  }
  return { lines, debit: debits / 100, credit: credits / 100, closing: balance / 100 };
}

function openingLine(from: string, balance: number): AccountLine {
  return {
    key: "opening",
    date: from,
    type: "opening",
    refNo: "",
    description: "Opening Balance (b/f)",
    debit: 0,
    credit: 0,
    balance,
    isOpening: true,
  };
}

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** The shown lines as a spreadsheet file. */
export function accountCsv(party: LedgerParty, lines: readonly AccountLine[]): string {
  const referenceCell = (text: string) => (party === "customer" || /[",\r\n]/.test(text) ? quoted(text) : text);
  const rows = lines.map(({ date, type, refNo = "", description = "", debit, credit, balance }) =>
    [date, type, referenceCell(refNo), quoted(description), debit || 0, credit || 0, balance].join(","),
  );
  return ["Date,Type,Ref No,Description,Debit,Credit,Balance", ...rows].join("\n");
}
