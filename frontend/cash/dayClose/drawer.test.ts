import { expect, test } from "vitest";
import { balanceOf, shownDifference } from "./drawer";

test.each([
  [25_500, 25_532.5, -33, "Shortage"],
  [25_550, 25_532.5, 17, "Excess"],
  [25_533, 25_532.5, 0, "Balanced"],
  [25_500.4, 25_500.4, 0, "Balanced"],
])("%d counted and %d expected differ by what is read beside them", (counted, expected, shown, text) => {
  const difference = shownDifference(counted, counted - expected);
  expect([difference, balanceOf(difference).text]).toEqual([shown, text]);
});
