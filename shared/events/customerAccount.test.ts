/*
 * Checks the sums of customer accounts and the numbering of customers on plain values, with no
 * store behind them. Ledger rows go in and balances come out, while the counter payment, the
 * credit limit and the codes run as tables of input and expected result. The tests share no
 * changing state and pass the time in as an argument, so they can run in any order.
 */
import { expect, test } from "vitest";
import type { LedgerEntry } from "../records/ledger";
import {
  cents,
  creditLimitProblem,
  creditReturnRow,
  creditSaleRows,
  customerAccounts,
  customerDue,
  customerPurchaseTotal,
  owed,
  paidNow,
} from "./customerAccount";
import { assignCustomerCodes, customerCodeIndex, nextCustomerCode, nextCustomerId } from "./customerCodes";

/**
 * The id is `unknown` so that a number can stand where the ledger has text; the cast leaves out
 * fields that the sums don't read.
 */
const row = (partyId: unknown, debit: number, credit: number, type = "sale", party = "customer") =>
  ({ party, partyId, type, debit, credit }) as LedgerEntry;

test("balances are summed in whole paisa", () => {
  const rows = [
    row("5", 1250.1, 0),
    row("5", 2399.2, 0),
    row("5", 0, 3649.3, "receipt"),
    row(5, 100, 0),
    row("5", 70, 0, "purchase", "supplier"),
    row("6", 0, Number.NaN, "receipt"),
  ];
  // In paisa: 125010 + 239920 - 364930 = 0. The row with the numeric id 5 is left out here by the
  // strict comparison, but `customerAccounts` turns ids into text and so arrives at 100.
  expect(customerDue(rows, "5")).toBe(0);
  expect([...customerAccounts(rows)]).toEqual([
    ["5", { balance: 100, received: 3649.3 }],
    ["6", { balance: 0, received: 0 }],
  ]);
  // For a supplier credits raise the debt. `toBe` tells -0 from 0, so the sum must be subtracted
  // from 0, not negated.
  expect(owed("supplier", [row("1", 0, 1250.1), row("1", 0, 2399.2), row("1", 3649.3, 0)])).toBe(0);
  expect([cents(12.345), cents("12"), cents(Number.POSITIVE_INFINITY)]).toEqual([1235, 0, 0]);
  expect(customerPurchaseTotal(undefined, 0.1)).toBe(0.1);
});

// Rounding comes before the cap: "700.6" becomes 701, then 500. Text that is no number ends as 0.
test.each([
  ["700.6", 500, 500],
  ["-20", 500, 0],
  ["", 500, 0],
  ["abc", 500, 0],
  [120.5, 499.5, 121],
])("paid now: %s of %d is %d", (paid, total, expected) => {
  expect(paidNow({ paid }, total)).toBe(expected);
});

// The balance is rounded before it is compared: 480 + 20.4 gives 500, which doesn't cross 500.
// With nothing added, even 900 due passes.
test.each([
  [500, 480, 30, "Credit limit Rs. 500 would be crossed (balance after sale Rs. 510). Rs. 20 more can go on account."],
  [500, 520, 30, "Credit limit Rs. 500 would be crossed (balance after sale Rs. 550). Rs. 0 more can go on account."],
  ["1000", 0, 1200, expect.stringContaining("Rs. 1,000 would be crossed (balance after sale Rs. 1,200)")],
  [500, 480, 20.4, null],
  [500, 900, 0, null],
  [0, 480, 30, null],
  [undefined, 480, 30, null],
])("limit %s, due %d, %d more on the account", (limit, due, added, problem) => {
  expect(creditLimitProblem(limit, due, added)).toEqual(problem);
});

test("a credit sale and a return are rows of their documents, on the local day", () => {
  // At 20:00 UTC the shop's local day is already 10 March.
  const now = new Date("2025-03-09T20:00:00Z");
  const [sale, paid, ...others] = creditSaleRows("INV-7", "5", 999.5, 200, now);
  expect(others).toEqual([]);
  expect(sale).toMatchObject({
    id: "INV-7:khata:sale",
    documentId: "INV-7",
    date: "2025-03-10",
    debit: 1000,
    credit: 0,
  });
  expect(paid).toMatchObject({ id: "INV-7:khata:paid", type: "receipt", refNo: "INV-7", debit: 0, credit: 200 });
  expect(creditSaleRows("INV-7", "5", 999.5, 0, now)).toHaveLength(1);
  expect(creditReturnRow("RET-1", "INV-7", "5", 99.6, now)).toMatchObject({
    id: "RET-1:khata",
    documentId: "RET-1",
    description: "Return RET-1 (order INV-7)",
    credit: 100,
  });
});

// "c002" is valid but gets capitals, so the second "C002" is a duplicate and takes the lowest free
// code. "C0001" is a code apart from "C001"; "C12" has too few digits.
test.each([
  [["c002", "C002", undefined], ["C002", "C001", "C003"], "C004"],
  [["C001", "", "C0001"], ["C001", "C002", "C0001"], "C003"],
  [["C003", "X1", "C12"], ["C003", "C001", "C002"], "C004"],
  [[], [], "C001"],
])("codes %j become %j", (codes, assigned, next) => {
  const customers = codes.map((customerCode, index) => ({ id: index + 1, customerCode }));
  const coded = assignCustomerCodes(customers);
  expect(coded.map(({ customerCode }) => customerCode)).toEqual(assigned);
  // `storeCustomerCodes` finds what to write by comparing records by identity, so an unchanged
  // code must give back the same object.
  for (const [index, customer] of customers.entries()) {
    expect(coded[index] === customer).toBe(customer.customerCode === assigned[index]);
  }
  expect([...customerCodeIndex(customers).values()]).toEqual(assigned);
  expect(nextCustomerCode(customers)).toBe(next);
});

test("a new customer's id follows the highest number", () => {
  expect(nextCustomerId([{ id: 5 }, { id: "7" }, { id: "x" }])).toBe(8);
  expect(nextCustomerId([])).toBe(1);
  // One more would leave the range in which whole numbers are exact.
  expect(() => nextCustomerId([{ id: Number.MAX_SAFE_INTEGER }])).toThrow("Customer ID limit reached.");
});
