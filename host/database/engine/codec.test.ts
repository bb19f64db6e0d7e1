/*
 * Checks how amounts turn into whole paisa, which inputs are refused, and that money survives
 * packing and unpacking while values that merely resemble it stay untouched.
 */
import { expect, test } from "vitest";
import { pack, paisa, unpack } from "./codec";

// Halves round away from zero on both sides: "-0.005" gives -1, and 1.005 gives 101 although its
// binary value lies slightly below the half.
test.each([
  ["12.345", 1235],
  ["12.344", 1234],
  ["-0.005", -1],
  ["0.0049", 0],
  ["007.1", 710],
  [" 7 ", 700],
  ["", 0],
  ["12.", 1200],
  ["+5", 500],
  [null, 0],
  [12.34, 1234],
  [10.125, 1013],
  [1.005, 101],
  [0.1 + 0.2, 30],
  [-12.345, -1235],
  [1e-7, 0],
])("%j rupees are %i paisa", (value, amount) => expect(paisa(value)).toBe(amount));

test.each([
  [".5", "Money must be decimal text"],
  ["1e3", "Money must be decimal text"],
  ["1,000", "Money must be decimal text"],
  [Number.NaN, "Money must be finite"],
  [1e14, "Money exceeds safe paisa range"],
])("%j is refused", (value, message) => expect(() => paisa(value)).toThrow(message));

test("money is stored in paisa at any depth and comes back in rupees", () => {
  const value = {
    price: "12.50",
    items: [{ total: 3, tax: 0, cost: null, discount: 0.05 }],
    balance: -1234.5,
    cash: 3,
  };
  expect(pack(value)).toContain('"price":{"$paisa":1250},"items":[{"total":{"$paisa":300}');
  expect(unpack(pack(value))).toEqual({ ...value, price: 12.5 });

  // Only what is exactly an amount is one.
  const others = { price: [1, 2], a: { $paisa: 5, b: 1 }, b: { $paisa: 1.5 }, c: '{"$paisa":500}', "d{": "{" };
  expect(unpack(pack(others))).toEqual(others);
  expect(unpack('{"x":{"$paisa":5}}')).toEqual({ x: 0.05 });
  // This number is beyond the safe integers, so the text stays as it is and JSON.parse alone
  // rounds it to the neighbouring 9007199254740992.
  expect(unpack('{"x":{"$paisa":9007199254740993}}')).toEqual({ x: { $paisa: 9007199254740992 } });
});
