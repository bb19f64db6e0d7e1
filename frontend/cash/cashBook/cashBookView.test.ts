/*
 * Checks the running balances, the totals and the spreadsheet text on one small book of four
 * entries. They are given out of order and sorted once, and each test then cuts the same book by
 * other dates.
 */
import { expect, test } from "vitest";
import type { CashEntry } from "../../../shared/records/cash";
import { cashBookCsv, cashBookLines, cashBookTotals, inOrder } from "./cashBookView";

/**
 * A negative amount means money out: -3649.3 becomes 3649.3 with direction "out". The id is also
 * the hour of creation, which orders entries 1 and 2 of the same day, so it must be a single
 * digit.
 */
const entry = (id: string, date: string, amount: number, details: Partial<CashEntry> = {}): CashEntry => ({
  id,
  date,
  direction: amount < 0 ? "out" : "in",
  amount: Math.abs(amount),
  head: "Bank",
  method: "cash",
  createdAt: `${date}T0${id}:00:00Z`,
  ...details,
});

const book = inOrder([
  entry("3", "2025-03-11", -3649.3, { description: 'Rent, "March"', refNo: "V-1", party: "Ali" }),
  entry("2", "2025-03-10", 2399.2),
  entry("1", "2025-03-10", 1250.1),
  entry("4", "2025-03-12", 0.1, { method: "cheque" }),
]);
const balances = (from: string, to: string) => {
  const { opening, lines } = cashBookLines(book, from, to);
  return [opening, ...lines.map(({ entry: { id }, balance }) => `${id}: ${balance}`)];
};

test("each entry has the balance that all entries up to it leave, to the paisa", () => {
  expect(balances("", "")).toEqual([0, "1: 1250.1", "2: 3649.3", "3: 0", "4: 0.1"]);
  // The opening is what came before 11 March: 1250.1 + 2399.2 = 3649.3.
  expect(balances("2025-03-11", "2025-03-11")).toEqual([3649.3, "3: 0"]);
  expect(balances("", "2025-03-10")).toEqual([0, "1: 1250.1", "2: 3649.3"]);
  expect(balances("2025-04-01", "")).toEqual([0.1]);
});

test("the closing balance is the opening one with the shown entries", () => {
  const { opening, lines } = cashBookLines(book, "2025-03-11", "");
  expect(cashBookTotals(opening, lines)).toEqual({ totalIn: 0.1, totalOut: 3649.3, closing: 0.1 });
  // Without the rent line nothing goes out, so 3649.3 + 0.1 = 3649.4.
  expect(cashBookTotals(opening, lines.slice(1))).toEqual({ totalIn: 0.1, totalOut: 0, closing: 3649.4 });
});

test("the file has the opening balance and every shown entry", () => {
  const { opening, lines } = cashBookLines(book, "2025-03-11", "2025-03-11");
  expect(cashBookCsv(opening, lines).split("\n")).toEqual([
    '"Date","Head","Description","Party","Ref No","Method","In","Out","Balance"',
    '"Opening Balance","","","","","","","","3649.30"',
    '"2025-03-11","Bank","Rent, ""March""","Ali","V-1","Cash","","3649.30","0.00"',
  ]);
});
