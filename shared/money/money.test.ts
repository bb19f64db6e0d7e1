/*
 * Pins down how amounts become whole paisa and go back to text, and how prices times quantities
 * are rounded. Halves go away from zero on both sides, and what can't be held exactly throws
 * instead of being rounded.
 */
import { expect, test } from "vitest";
import { decimalMoney, fromPaisa, linePaisa, money, toPaisa } from "./money";

// In floating point 1.005 * 100 is 100.49999999999999, so rounding that product would give 100,
// not 101.
test.each([
  [null, 0],
  [" 12.5 ", 1250],
  ["12.", 1200],
  ["+3", 300],
  ["-0", 0],
  [1.005, 101],
  [-1.005, -101],
  [1.0049, 100],
  [0.1 + 0.2, 30],
  ["90071992547409.91", Number.MAX_SAFE_INTEGER],
])("%j rupees are %j paisa", (value, expected) => {
  expect(toPaisa(value)).toBe(expected);
});

test.each(["", " ", ".5", "1,000", "1e3", 1e21, 1e-7, Number.NaN])("%j is no amount", (value) => {
  expect(() => toPaisa(value)).toThrow("Invalid decimal money value");
});

test("amounts beyond exact whole numbers are refused", () => {
  // One paisa above Number.MAX_SAFE_INTEGER, the last amount accepted above.
  expect(() => toPaisa("90071992547409.92")).toThrow("Money exceeds safe paisa range");
  expect(() => fromPaisa(1.5)).toThrow("Invalid paisa");
});

test("paisa are written with two decimals", () => {
  expect([5, 12345, -150, -5, 0].map(fromPaisa)).toEqual(["0.05", "123.45", "-1.50", "-0.05", "0.00"]);
  expect(decimalMoney("7")).toBe("7.00");
});

// 0.01 × 0.5 is half a paisa and becomes 1n. The last product is beyond safe integers, hence
// bigint.
test.each([
  ["12.50", 3, 3750n],
  [10, "0.333", 333n],
  ["0.01", 0.5, 1n],
  ["-0.01", 0.5, -1n],
  ["90071992547409.91", 1000, 9007199254740991000n],
])("%s × %s", (price, quantity, expected) => {
  expect(linePaisa(price, quantity)).toBe(expected);
});

test("a quantity with floating-point dirt is refused", () => {
  expect(() => linePaisa(10, 0.1 + 0.2)).toThrow("Invalid quantity precision");
});

test("sums are taken to paisa", () => {
  expect(money(0.1 + 0.2)).toBe(0.3);
  expect(money(1.005)).toBe(1.01);
  expect(money(0.5 * 16.33)).toBe(8.17);
  expect(money(-1.005)).toBe(-1.01);
  expect(money(90071992547409.91)).toBe(90071992547409.91);
  // Object.is tells -0 from 0.
  expect(Object.is(money(-0.001), 0)).toBe(true);
});
