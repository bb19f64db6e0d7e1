/*
 * Pins which spellings a search treats alike: case, spacing, both Arabic digit sets, and Arabic
 * letters with their marks; null becomes empty text.
 */
import { expect, test } from "vitest";
import { normalizeSearch } from "./searchText";

test.each([
  ["  Red   Shirt ", "red shirt"],
  ["Red\tShirt", "red shirt"],
  ["\u0661\u0662\u0663", "123"],
  ["\u06f1\u06f2\u06f3", "123"],
  ["\u0643\u064a", "\u06a9\u06cc"], // Arabic kaf and yeh as Urdu writes them
  ["\u0643\u0650\u0640\u0649", "\u06a9\u06cc"],
  [null, ""],
  [12, "12"],
])("%j is searched as %j", (value, expected) => {
  expect(normalizeSearch(value)).toBe(expected);
});
