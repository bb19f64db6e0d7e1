/*
 * Checks the running balance, the sums and the exported text of an account. One set of rows is
 * read as a customer's and as a supplier's account, whose balances must mirror each other while
 * debit and credit totals stay the same.
 */
import { expect, test } from "vitest";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { accountCsv, accountView } from "./accountView";

/**
 * The date doubles as the id, which becomes the key of the line.
 */
const row = (date: string, debit: number, credit: number, fields: Partial<LedgerEntry> = {}) =>
  ({ id: date, date, type: "sale", refNo: "", description: "", debit, credit, ...fields }) as LedgerEntry;

/**
 * For a customer these run 200, 150, -50, 25.
 */
const rows = [row("2025-01-10", 200, 0), row("2025-02-10", 0, 50), row("2025-03-10", 0, 200), row("2025-04-10", 75, 0)];

// From March on, 200 - 50 = 150 is brought forward as a line of its own, but counts in neither
// total. A range that starts on the first row's day has nothing earlier and so no such line.
test.each([
  // from, to, balances of the lines, debit, credit, closing
  ["", "", [200, 150, -50, 25], 275, 250, 25],
  ["2025-03-01", "2025-03-31", [150, -50], 0, 200, -50],
  ["", "2025-02-10", [200, 150], 200, 50, 150],
  ["2025-01-10", "", [200, 150, -50, 25], 275, 250, 25],
  ["2025-05-01", "", [25], 0, 0, 25],
  ["", "2024-12-31", [], 0, 0, 0],
])("from %j to %j a customer owes what was sold, and a supplier the opposite", (from, to, balances, ...sums) => {
  const [debit, credit, closing] = sums;
  const customer = accountView("customer", rows, from, to);
  expect(customer.lines.map(({ balance }) => balance)).toEqual(balances);
  expect(customer).toMatchObject({ debit, credit, closing });
  const supplier = accountView("supplier", rows, from, to);
  expect(supplier.lines.map(({ balance }) => 0 - balance)).toEqual(balances);
  // Subtracting from 0 keeps a closing of zero at 0; a minus sign would give -0, which the matcher
  // treats as different.
  expect(supplier).toMatchObject({ debit, credit, closing: 0 - closing });
});

test("what came before is brought forward, also when it is nothing, and paisa never drift", () => {
  // In plain floating point 0.1 + 0.2 - 0.3 is not zero; in paisa it is 10 + 20 - 30 = 0.
  const settled = [row("2025-01-01", 0.1, 0), row("2025-01-02", 0.2, 0), row("2025-01-03", 0, 0.3)];
  const { lines } = accountView("customer", settled, "2025-02-01", "");
  expect(lines).toMatchObject([{ date: "2025-02-01", description: "Opening Balance (b/f)", balance: 0 }]);
  expect(accountView("supplier", settled, "", "").closing).toBe(0);
});

test("the exported lines keep their columns, whatever was typed", () => {
  const typed = row("2025-03-10", 1250.5, 0, { refNo: "A, 7", description: 'The "big" one' });
  const lines = (party: LedgerEntry["party"]) =>
    accountCsv(party, accountView(party, [row("2025-01-10", 0, 200), typed], "2025-02-01", "").lines).split("\n");
  // A customer's reference is always quoted, even when empty. The balance is -200 + 1250.5 =
  // 1050.5.
  expect(lines("customer")).toEqual([
    "Date,Type,Ref No,Description,Debit,Credit,Balance",
    '2025-02-01,opening,"","Opening Balance (b/f)",0,0,-200',
    '2025-03-10,sale,"A, 7","The ""big"" one",1250.5,0,1050.5',
  ]);
  // A supplier's reference is quoted only if it holds a comma, a quote or a line break, so the
  // empty one stays bare.
  expect(lines("supplier").slice(1)).toEqual([
    '2025-02-01,opening,,"Opening Balance (b/f)",0,0,200',
    '2025-03-10,sale,"A, 7","The ""big"" one",1250.5,0,-1050.5',
  ]);
});
