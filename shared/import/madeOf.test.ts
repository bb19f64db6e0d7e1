/*
 * Runs isMadeOf on pairs of a cell and the text it may come from, each with the verdict expected.
 */
import { expect, test } from "vitest";
import { isMadeOf } from "./madeOf";

// The cell comes first, and order counts: 2027-03-02 holds both numbers of 2-3, whichever is the
// month, while 3-2 as a cell does not look like a date and so fails against 2-3.
test.each<[string, string, boolean]>([
  ["12345678901237", "012345678901237", true],
  ["12345678901238", "012345678901237", false],
  ["7", "007", true],
  ["1.5", "1.50", true],
  ["1.5", "1 1/2", true],
  ["120000", "12E4", true],
  ["1.20E+05", "12E4", true],
  ["2.50%", "2.5%", true],
  ["2.5", "2.5%", false],
  // Of a long number Excel has 15 digits, and others what a number has room for.
  ["1234567890123450", "1234567890123456", true],
  ["1234567890123456", "1234567890123457", false],
  ["8.99204123456789e+18", "8992041234567891234", true],
  ["8.992041234567891e+18", "8992041234567891234", true],
  ["2027-03-02", "2-3", true],
  ["2027-02-03", "2-3", true],
  ["02-Mar", "2-3", true],
  ["03/02/27", "2-3", true],
  ["2027-04-03", "2-3", false],
  ["2020-03-01", "3-2020", true],
  ["2027-05-01", "2027-05", true],
  ["2027-03-05", "2027-05-03", false],
  ["3-2", "2-3", false],
  ["Red", "Blue", false],
  ["", "5", false],
])("a spreadsheet can have made %j of %j: %j", (cell, text, isMade) => {
  expect(isMadeOf(cell, text)).toBe(isMade);
});
