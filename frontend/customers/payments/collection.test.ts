/*
 * Checks the pure functions behind the collection screen against one small ledger shared by both
 * tests. The rows are chosen so that each rule has a case: another day, another id prefix, a
 * missing time, a missing cash entry and an advance. The amounts have paisa, so sums must come out
 * exact.
 */
import { expect, test } from "vitest";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { accountsOf } from "../accounts";
import { collectionTable, dayFigures, outstandingOf, paymentsOf } from "./collection";

const DAY = "2026-03-14";
/**
 * The reference defaults to the row's own id, which counts as having no note and is exported as
 * empty text.
 */
const row = (id: string, partyId: string, credit: number, more: Partial<LedgerEntry> = {}) =>
  ({ id, party: "customer", partyId, type: "receipt", date: DAY, refNo: id, debit: 0, credit, ...more }) as LedgerEntry;

/**
 * Three rows are payments of the day. RCV-d has another date, though it was entered on this one,
 * and the last row lacks the RCV- prefix; both still lower the first balance: 1000 - 100.1 - 0.1 -
 * 5 - 70 = 824.8.
 */
const ledger = [
  row("S1", "1", 0, { type: "sale", debit: 1000 }),
  row("S2", "2", 0, { type: "sale", debit: 50 }),
  row("RCV-a", "1", 100.1, { createdAt: "2026-03-14T05:00:00.000Z" }),
  row("RCV-b", "2", 200.2, { createdAt: "2026-03-14T06:30:00.000Z", refNo: "Slip 7" }),
  row("RCV-c", "1", 0.1),
  row("RCV-d", "1", 5, { date: "2026-03-13", createdAt: "2026-03-14T06:00:00.000Z" }),
  row("INV-1:khata:paid", "1", 70),
];
/**
 * Only RCV-b has a cash entry, so the other two fall back to cash.
 */
const cashBook = [{ id: "RCV-b", method: "bank" }] as CashEntry[];
const payments = paymentsOf(DAY, ledger, cashBook);

test("a day's payments are listed the newest first, and add up to the paisa", () => {
  expect(payments.map(({ row: { id }, method }) => [id, method])).toEqual([
    ["RCV-b", "bank"],
    ["RCV-a", "cash"],
    ["RCV-c", "cash"],
  ]);
  expect(dayFigures(payments)).toEqual({
    collected: 300.4,
    payments: 3,
    customers: 2,
    byMethod: { cash: 100.2, bank: 200.2, cheque: 0 },
  });
  // What the shop owes the second customer does not lower what the first one owes.
  const customers = [{ id: 1 }, { id: 2 }, { id: 3, deletedAt: DAY }] as Customer[];
  // The third customer owes 70 but is deleted, so neither the amount nor the count of 2 includes
  // them.
  const accounts = accountsOf([...ledger, row("S3", "3", 0, { type: "sale", debit: 70 })]);
  expect(outstandingOf(accounts, customers)).toEqual({ amount: 824.8, owing: 1, customers: 2 });
});

test("the exported table ends with the total, also on a day without payments", () => {
  const texts = { names: new Map([["2", "Bilal"]]), codes: new Map([["2", "C002"]]) };
  const table = collectionTable(DAY, payments, accountsOf(ledger), texts);
  // The expected times are five hours ahead of the UTC times in the ledger. The first customer has
  // no code or name here, so the id stands in for the code and the name is undefined.
  expect(table.slice(1, 3)).toEqual([
    [DAY, expect.stringContaining("11:30"), "C002", "Bilal", "Slip 7", "bank", 200.2, -150.2],
    [DAY, expect.stringContaining("10:00"), "1", undefined, "", "cash", 100.1, 824.8],
  ]);
  expect(table.at(-1)).toEqual(["", "", "", "Total", "", "", 300.4, ""]);
  expect(collectionTable(DAY, [], new Map(), texts).at(-1)?.[6]).toBe(0);
});
