/*
 * Covers the ranking of matches and the three kinds of filter: text from its beginning, whole
 * records by their words, and amounts. Each has its own rule for where a match may start, so the
 * tables pair near misses with hits.
 */
import { expect, test } from "vitest";
import {
  matchesAmountSearch,
  matchesRecordSearch,
  matchesTextPrefix,
  searchRelevance,
  sortByScore,
} from "./searchMatching";

// A hyphen ends a word, so "red-shirt" scores 1 like "Red Shirt", while "Redshirt" runs on and
// scores 2. Inside a text, a whole word gives 3, the beginning of a word 4, and the middle of one
// 5.
test.each([
  ["Red", 0],
  ["Red Shirt", 1],
  ["red-shirt", 1],
  ["Redshirt", 2],
  ["Dark Red", 3],
  ["Dark Reddish", 4],
  ["Bored", 5],
  ["Blue", 100],
])("red fits %s with score %d", (value, score) => {
  // The leading sign does not change the score, and the extra "Blue" shows that the best value
  // decides.
  for (const query of ["red", "=red", "*Red "]) expect(searchRelevance(query, value, "Blue")).toBe(score);
});

test("the best matches come first, equal ones in their order", () => {
  const rows = ["Dark Red", "Red Shirt", "Deep Red", "Red"];
  const sorted = (query: string) => sortByScore(rows, (row) => searchRelevance(query, row));
  expect(sorted("red")).toEqual(["Red", "Red Shirt", "Dark Red", "Deep Red"]);
  // An empty search scores every row 0, so the order stays.
  expect(sorted("")).toEqual(rows);
});

test.each([
  ["red", true],
  ["shirt", false],
  ["*shirt", true],
  ["=red shirt", true],
  ["=red", false],
  [" ", true],
  ["=", false],
])("filter box %j on Red Shirt: %s", (query, expected) => {
  expect(matchesTextPrefix("Red Shirt", query)).toBe(expected);
});

test.each([
  ["shirt", ["Red Shirt"], false],
  ["sh red", ["Red Shirt"], true],
  ["red 500", ["Red Shirt", 500], true],
  ["red 500", ["Red Shirt", 1500], false],
  ["dark shirt", ["dark red-shirt"], false],
  ["*shirt", ["red-shirt"], true],
  ["=red shirt", ["Red Shirt XL"], true],
  ["\u06f5\u06f0\u06f0", [undefined, 500], true],
])("search %j in %j: %s", (query, values, expected) => {
  expect(matchesRecordSearch(query, ...values)).toBe(expected);
});

// Plain digits fit from the beginning, so "15" finds 1500. "2000-1000" is read as a range that no
// amount can lie in, and "+15" fails because the amount is written without a plus. A missing
// amount fits neither "0" nor "<5".
test.each([
  [
    1500,
    [
      "",
      "15",
      "1500.0",
      "1,500",
      "\u06f1\u06f5\u06f0\u06f0",
      ">=1500",
      "= 1500",
      "1000-2000",
      "1000..2000",
      "1000 - 2000",
    ],
    true,
  ],
  [1500, [">1500", "2000-1000", "1 500", "> =1500", "abc", "+15"], false],
  [12.5, ["12.5", "12.50", "12\u066b5"], true],
  [12.5, ["12.51"], false],
  [-5, ["-", "-5", "<0"], true],
  ["1,500", ["1500"], true],
  [undefined, ["0", "<5"], false],
])("amount %s with %j: %s", (amount, queries, expected) => {
  for (const query of queries) expect(matchesAmountSearch(amount, query), query).toBe(expected);
});
