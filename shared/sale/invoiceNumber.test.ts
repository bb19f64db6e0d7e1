/*
 * Checks that numbers continued from an old copy lie beyond those sold since, even with a clock
 * set back.
 */
import { expect, test } from "vitest";
import { afterGap } from "./invoiceNumber";

const MONTH = 30 * 24 * 60;

test.each([
  ["an hour with a queue at the counter", 60, 200],
  ["a day", 24 * 60, 900],
  ["a month", MONTH, 20_000],
  ["a wrong clock", -MONTH, 900],
])("after %s no number is given twice", (_name, minutes, soldSince) => {
  expect(afterGap(500, minutes)).toBeGreaterThan(500 + soldSince);
});

test("the same copy used once more goes on behind what was sold after its first use", () => {
  // 1,560 here; the later use gives 500 + 1,000 + 1,500 = 3,000, above 1,560 + 900.
  const first = afterGap(500, 60);
  const soldUntilTheNextDay = 900;
  expect(afterGap(500, 60 + 24 * 60)).toBeGreaterThan(first + soldUntilTheNextDay);
});
