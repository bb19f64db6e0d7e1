/*
 * Checks a supplier's account over several date ranges, with balances seen from the supplier's
 * side, and then its export as CSV text.
 */
import { expect, test } from "vitest";
import type { LedgerEntry } from "../../../shared/records/ledger";
import { supplierAccount, supplierCsv } from "./supplierAccount";

/**
 * The date doubles as the id, so rows in one account need different dates.
 */
const row = (date: string, debit: number, credit: number, fields: Partial<LedgerEntry> = {}) =>
  ({ id: date, date, type: "purchase", refNo: "", description: "", debit, credit, ...fields }) as LedgerEntry;

/**
 * The third row settles the first two exactly: 1250.1 + 2399.2 = 3649.3. The fourth then leaves
 * 500 paid ahead, shown as -500.
 */
const rows = [
  row("2025-01-10", 0, 1250.1),
  row("2025-02-10", 0, 2399.2),
  row("2025-03-10", 3649.3, 0),
  row("2025-04-10", 500, 0),
];

test.each([
  // from, to, balances of the lines, debit, credit, closing
  ["", "", [1250.1, 3649.3, 0, -500], 4149.3, 3649.3, -500],
  ["2025-02-01", "2025-03-31", [1250.1, 3649.3, 0], 3649.3, 2399.2, 0],
  ["2025-05-01", "", [-500], 0, 0, -500],
  ["2025-01-01", "2025-01-31", [1250.1], 0, 1250.1, 1250.1],
])("from %j to %j", (from, to, balances, debit, credit, closing) => {
  const view = supplierAccount(rows, from, to);
  // `toEqual` tells 0 from -0, so a settled balance must be a plain 0.
  expect(view.lines.map(({ balance }) => balance)).toEqual(balances);
  expect(view).toMatchObject({ debit, credit, closing });
});

// The January row becomes the opening line of 40.5, and paying 100 gives -59.5.
test("the exported lines keep their columns, whatever was typed", () => {
  const typed = row("2025-03-10", 100, 0, { type: "payment", refNo: "PO-5, part 2", description: 'By "cheque"' });
  const { lines } = supplierAccount([row("2025-01-10", 0, 40.5, { refNo: "7" }), typed], "2025-02-01", "");
  expect(supplierCsv(lines)).toBe(
    [
      "Date,Type,Ref No,Description,Debit,Credit,Balance",
      '2025-02-01,opening,,"Opening Balance (b/f)",0,0,40.5',
      '2025-03-10,payment,"PO-5, part 2","By ""cheque""",100,0,-59.5',
    ].join("\n"),
  );
});
