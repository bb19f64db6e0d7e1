/*
 * Checks which fields of a hand-made entry are refused, and which types settle their side by
 * themselves. The first test changes a valid entry one way at a time.
 */
import { expect, test } from "vitest";
import { type EntryType, entryProblems, newEntry, TXN_TYPES, withType } from "./entryFields";

// 0.004 is above zero as typed but rounds to nothing. The 21st is refused for a receipt, as it is
// not among the present days, yet allowed for a sale.
test.each([
  [{}, []],
  [{ description: "  " }, ["description"]],
  [{ amount: "" }, ["amount"]],
  [{ amount: "0.004" }, ["amount"]],
  [{ amount: "-5", date: "" }, ["date", "amount"]],
  [withType("customer", "adjustment"), ["side"]],
  [{ date: "2025-03-21" }, ["date"]],
  [{ ...withType("customer", "sale"), date: "2025-03-21" }, []],
])("an entry with %o has these wrong: %j", (changes, wrong) => {
  const entry = { ...newEntry("customer", "2025-03-20"), description: "Old bill", amount: "50", ...changes };
  const problems = Object.entries(entryProblems("customer", entry, ["2025-03-20", "2025-03-19"]));
  // Names come in the order in which entryProblems lists its fields.
  expect(problems.flatMap(([name, problem]) => (problem ? [name] : []))).toEqual(wrong);
});

test("the side of an entry is known by its type, or has to be chosen", () => {
  const sides = (party: "customer" | "supplier") => TXN_TYPES.map((type: EntryType) => withType(party, type).side);
  expect(TXN_TYPES).toEqual(["opening", "purchase", "sale", "payment", "receipt", "return", "adjustment"]);
  // An empty side means that the person has to choose.
  expect(sides("customer")).toEqual(["debit", "", "debit", "", "credit", "", ""]);
  expect(sides("supplier")).toEqual(["credit", "credit", "", "debit", "credit", "debit", ""]);
});
