/*
 * Follows a typed shop number through its two steps, national digits first and the stored form
 * made from them second. Length while typing and validity when checked are tested apart, because
 * they answer different questions.
 */
import { expect, test } from "vitest";
import {
  businessPhoneNationalDraft,
  fitsBusinessPhoneDigits,
  normalizeBusinessPhone,
  validBusinessPhone,
} from "./businessPhone";

// Italian numbers keep their first zero where the others lose it. A lone "0" leaves no digits, so
// nothing is stored instead of a bare calling code.
test.each([
  ["PK", "0300-1234567", "3001234567", "+923001234567"],
  ["PK", "92 300 1234567", "3001234567", "+923001234567"],
  ["PK", "0", "", ""],
  ["GB", "07911 123456", "7911123456", "+447911123456"],
  ["IT", "06 1234 5678", "0612345678", "+390612345678"],
] as const)("in %s %j is kept as %j and stored as %j", (country, typed, digits, stored) => {
  expect(businessPhoneNationalDraft(typed, country)).toBe(digits);
  expect(normalizeBusinessPhone(digits, country)).toBe(stored);
});

test("a number may be unfinished while it is typed, but neither too long nor unfinished when it is checked", () => {
  expect([fitsBusinessPhoneDigits("300", "PK"), fitsBusinessPhoneDigits("3001234567890", "PK")]).toEqual([true, false]);
  // "03001234567" passes without a calling code because the check falls back on the home country.
  const checked = ["+923001234567", "03001234567", "+92300", "", "call me"].map(validBusinessPhone);
  expect(checked).toEqual([true, true, false, false, false]);
});
