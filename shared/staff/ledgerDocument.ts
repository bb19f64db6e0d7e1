/*
 * Turns ledger lines whose balances are already worked out into one HTML table, a row for each
 * line in the order given. The finished markup goes to staffDocument, which puts it into the page
 * as it is, so names, descriptions and amounts are escaped here first.
 */
import { escapeHtml } from "../escapeHtml";
import type { Employee } from "../records/staff";
import { staffDocument } from "./staffDocument";
import type { StaffLedgerLine } from "./staffLedger";
import { balanceText, currency, fmtDate } from "./staffText";

/** An employee's account as a page that can be printed. */
export function ledgerHtml({ name, employeeId }: Employee, lines: readonly StaffLedgerLine[]): string {
  // Zero shows as a dash: credit 0 and debit 4000 read "—" and "Rs 4,000".
  const side = (amount: number) => escapeHtml(amount > 0 ? currency(amount) : "—");
  const row = ({ date, description, credit, debit, balance }: StaffLedgerLine) =>
    `<tr><td>${escapeHtml(fmtDate(date))}</td><td>${escapeHtml(description)}</td><td class="credit">${side(credit)}</td><td class="debit">${side(debit)}</td><td class="balance">${escapeHtml(balanceText(balance))}</td></tr>`;
  return staffDocument(
    "Employee Ledger",
    `<h1>${escapeHtml(`Employee Ledger — ${name} (${employeeId})`)}</h1>
<table class="ledger">
<thead><tr><th>Date</th><th>Description</th><th>Credit</th><th>Debit</th><th>Balance</th></tr></thead>
<tbody>
${lines.map(row).join("\n")}
</tbody>
</table>`,
  );
}
