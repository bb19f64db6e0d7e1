/*
 * Checks how stock splits between godown and shop, also when the stored part exceeds the stock or
 * is not set.
 */
import { expect, test } from "vitest";
import { clampGodown, dukaanOf, godownOf } from "./godown";

test.each([
  [10, 4, 4, 6, 4],
  [3, 5, 3, 0, 3],
  [-2, 4, 0, 0, 0],
  [5, undefined, 0, 5, undefined],
  [1.5, 0.25, 0.25, 1.25, 0.25],
])("of %d in stock, %s of them in the godown", (stock, godownStock, godown, dukaan, clamped) => {
  const variant = { stock, godownStock };
  // clampGodown changes the variant, so both parts are read before it.
  expect([godownOf(variant), dukaanOf(variant), clampGodown(variant).godownStock]).toEqual([godown, dukaan, clamped]);
});
