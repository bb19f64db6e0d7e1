/*
 * Checks which labels `fittingChoices` finds for a typed text, and in which order.
 */
import { expect, test } from "vitest";
import { fittingChoices } from "./choices";

const LABELS = [
  "MAGGI 2 MIN MASALA — 70 g (Barcode: 8961)",
  "Shan Masala Maggi Style (Barcode: 8962)",
  "Maggi Masala Mix (Barcode: 8963)",
  "Men Chino (32 / Black)",
  "Men Chino (34 / Black)",
];
const [noodles, shan, mix, chino32, chino34] = LABELS;
/**
 * No `code` is given, so a match comes from the label alone.
 */
const choices = LABELS.map((label) => ({ value: label, label }));

test.each([
  ["maggi masala", [mix, noodles, shan]],
  ["masala  MAGGI ", [shan, noodles, mix]],
  ["masala 70", [noodles]],
  ["chino 32", [chino32]],
  ["black chino", [chino32, chino34]],
  // A word is found by its beginning, one alone anywhere.
  ["maggi asala", []],
  ["asala", [noodles, shan, mix]],
  ["maggi tea", []],
])("%j finds %j", (typed, found) => {
  // The order counts: "maggi masala" stands in one piece in `mix` alone, which is expected first.
  expect(fittingChoices(choices, typed).map(({ label }) => label)).toEqual(found);
});
