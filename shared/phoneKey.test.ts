/*
 * Spellings of one mobile number must all give one key, while landlines keep their own and too few
 * digits give the empty text.
 */
import { expect, test } from "vitest";
import { mobileBegins, phoneKey } from "./phoneKey";

const MOBILE = "03017654321";

test.each([
  ["03017654321", MOBILE],
  ["0301-7654321", MOBILE],
  ["0301 765 43 21", MOBILE],
  ["3017654321", MOBILE],
  ["923017654321", MOBILE],
  ["92 301-7654321", MOBILE],
  ["+92 301 7654321", MOBILE],
  ["+92 0301 7654321", MOBILE],
  ["(+92) 301 7654321", MOBILE],
  ["0092 301 7654321", MOBILE],
  ["0092 0301-7654321", MOBILE],
  ["۰۳۰۱۷۶۵۴۳۲۱", MOBILE],
  [3017654321, MOBILE],
  ["042-35761234", "04235761234"],
  ["0092 42 35761234", "04235761234"],
  ["42 35761234", "4235761234"],
  ["5761234", "5761234"],
  // A number in Brussels, which has as many digits as a mobile one without its 0.
  ["+32 21 234 567", "3221234567"],
  ["0", ""],
  ["", ""],
  [undefined, ""],
])("the number %s is known as %j", (written, key) => expect(phoneKey(written)).toBe(key));

// "920301" fits only the beginning "920", which makes 9203017654321 of the key without its 0.
test.each(["3", "0301", "92301", "920301", "0092", "00920301765", MOBILE])("it can begin with %s", (digits) => {
  expect(mobileBegins(MOBILE, digits)).toBe(true);
  // A landline's key isn't 03 and nine digits, so it fails before a beginning is tried, even for
  // "0092".
  expect(mobileBegins("04235761234", digits)).toBe(false);
});
