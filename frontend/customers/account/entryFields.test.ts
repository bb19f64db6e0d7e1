import { expect, test } from "vitest";
import { entryProblems, newEntry } from "./entryFields";

test.each([
  [{}, []],
  [{ description: "  " }, ["description"]],
  [{ amount: "" }, ["amount"]],
  [{ amount: "0.004" }, ["amount"]],
  [{ amount: "-5", date: "" }, ["date", "amount"]],
])("an entry with %o has these wrong: %j", (changes, wrong) => {
  const entry = { ...newEntry("customer", "2025-03-20"), description: "Old bill", amount: "50", ...changes };
  const problems = Object.entries(entryProblems(entry));
  expect(problems.flatMap(([name, problem]) => (problem ? [name] : []))).toEqual(wrong);
});
