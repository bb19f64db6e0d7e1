import type { LedgerEntry } from "../../../shared/records/ledger";
import { type AccountLine, type AccountView, accountView } from "../../customers";

/** What a customer owes the shop is a debit; what the shop owes a supplier is a credit. */
const owedToSupplier = (balance: number) => 0 - balance;

/** A supplier's account between two days, an empty one leaving that side open. The rows come in order of their dates. */
export function supplierAccount(rows: readonly LedgerEntry[], from: string, to: string): AccountView {
  const view = accountView(rows, from, to);
  return {
    ...view,
    lines: view.lines.map((line) => ({ ...line, balance: owedToSupplier(line.balance) })),
    closing: owedToSupplier(view.closing),
  };
}

const quoted = (text: string) => `"${text.replaceAll('"', '""')}"`;

/** The shown lines as a spreadsheet file. */
export function supplierCsv(lines: readonly AccountLine[]): string {
  const rows = lines.map(({ date, type, refNo = "", description = "", debit, credit, balance }) => {
    const reference = /[",\r\n]/.test(refNo) ? quoted(refNo) : refNo;
    return [date, type, reference, quoted(description), debit || 0, credit || 0, balance].join(",");
  });
  return ["Date,Type,Ref No,Description,Debit,Credit,Balance", ...rows].join("\n");
}
