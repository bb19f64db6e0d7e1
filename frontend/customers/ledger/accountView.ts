import type { LedgerEntry } from "../../../shared/records/ledger";
import { cents } from "../../core/providers/customerCredit";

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
  /** After this line: above 0 the customer owes it, below 0 the shop holds it. */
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

type Amounts = Pick<LedgerEntry, "debit" | "credit">;

const paisaOf = ({ debit, credit }: Amounts) => cents(debit) - cents(credit);

/** A customer's account between two days, an empty one leaving that side open. The rows come in order of their dates. */
export function accountView(rows: readonly LedgerEntry[], from: string, to: string): AccountView {
  const earlier = from ? rows.filter(({ date }) => date < from) : [];
  const shown = from || to ? rows.filter(({ date }) => date >= from && (!to || date <= to)) : rows;
  let balance = earlier.reduce((sum, row) => sum + paisaOf(row), 0);
  const lines = earlier.length > 0 ? [openingLine(from, balance / 100)] : [];
  let debits = 0;
  let credits = 0;
  for (const row of shown) {
    const { id, date, type, refNo, documentId, description, debit, credit } = row;
    balance += paisaOf(row);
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

const quoted = (text = "") => `"${text.replaceAll('"', '""')}"`;

/** The shown lines as a spreadsheet file. */
export function accountCsv(lines: readonly AccountLine[]): string {
  const rows = lines.map(({ date, type, refNo, description, debit, credit, balance }) =>
    [date, type, quoted(refNo), quoted(description), debit || 0, credit || 0, balance].join(","),
  );
  return ["Date,Type,Ref No,Description,Debit,Credit,Balance", ...rows].join("\n");
}
