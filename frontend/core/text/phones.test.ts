/*
 * Puts each typed number through both formatting and validation, since an unfinished or missing
 * one must still be displayable while it counts as invalid.
 */
import { expect, test } from "vitest";
import { formatPhone, isValidPhone } from "./phones";

test.each([
  ["0300 1234567", "0300-1234567", true],
  ["04235761234", "04235761234", true],
  ["12345-67890", "123-4567890", true],
  ["123", "123", false],
  ["+923001234567", "+92 300 1234567", true],
  ["+9", "+9", false],
  [undefined, "", false],
])("phone %s", (typed, shown, valid) => {
  expect(formatPhone(typed)).toBe(shown);
  expect(isValidPhone(typed)).toBe(valid);
});
