/*
 * Pins how written expiries are read: which last day they stand for, from when goods count as
 * expired, and what text and day count follow.
 */
import { expect, test } from "vitest";
import { daysToExpiry, expiryDate, expiryText, isExpired } from "./expiry";

test.each([
  ["2025-02", "2025-02-28", false],
  ["2025-02", "2025-03-01", true],
  ["2025-03-05", "2025-03-05", false],
  ["2025-03-05T00:00:00Z", "2025-03-06", true],
  ["2024-12", "2025-01-01", true],
  ["soon", "2025-01-01", false],
  [undefined, "2025-01-01", false],
])("expiry %s on %s: %s", (expiry, day, expected) => {
  expect(isExpired(expiry, day)).toBe(expected);
});

// Days are counted from 2024-02-29. Day 00 means the month's end, while 30 February rolls over to
// 2 March; month 13 gives no date.
test.each([
  ["2024-02", "2024-02-29", "Exp 02/2024", 0],
  ["2025-06-00", "2025-06-30", "Exp 06/2025", 487],
  ["2025-02-30", "2025-03-02", "Exp 03/2025", 367],
  ["2024-02-28", "2024-02-28", "Exp 02/2024", -1],
  ["2025-13-01", null, "", null],
])("expiry %s is %s", (expiry, last, text, days) => {
  expect([expiryDate(expiry), expiryText(expiry), daysToExpiry(expiry, "2024-02-29")]).toEqual([last, text, days]);
});
