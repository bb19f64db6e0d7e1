/*
 * Checks when a fully returned bill still keeps its instalments, by following the chain of
 * exchanges from bill A to B and C.
 */
import { expect, test } from "vitest";
import { keepsPlan } from "./keepsPlan";

type Returned = Parameters<typeof keepsPlan>[1][number];

const swapped = (bill: string, exchangeSettled?: string, type: Returned["type"] = "full"): Returned => ({
  originalOrderId: bill,
  type,
  exchangeCredit: 40_000,
  exchangeSettled,
});
const back = (bill: string, type: Returned["type"] = "full"): Returned => ({ originalOrderId: bill, type });

// In the longest chain A went into B and B into C; C came back without an exchange credit, so
// nothing is left to pay for.
test.each<[string, Returned[], boolean]>([
  ["came back for good", [back("A")], false],
  ["waits for the new phone", [swapped("A")], true],
  ["its credit was paid back", [swapped("A", "cash-refund")], false],
  ["was swapped", [swapped("A", "B")], true],
  ["part of the new goods came back", [back("B", "partial"), swapped("A", "B")], true],
  ["the new phone came back for good", [back("B"), swapped("A", "B")], false],
  ["was swapped twice", [swapped("B", "C"), swapped("A", "B")], true],
  ["was swapped twice, and the last one came back", [back("C"), swapped("B", "C"), swapped("A", "B")], false],
  ["its cover came back after the swap", [back("A"), swapped("A", "B", "partial")], true],
])("the plan of a phone that %s", (_what, returns, keeps) => {
  expect(keepsPlan({ id: "A", status: "fully_returned" }, returns)).toBe(keeps);
  // The same returns can't end the plan while part of the bill is still with the customer.
  expect(keepsPlan({ id: "A", status: "partially_returned" }, returns)).toBe(true);
});
