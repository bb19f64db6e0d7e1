/*
 * Checks that a day is read by the evidence of its whole column: each case gives a column of cells
 * and what dayReader must return for each of them, in the same order. Undefined is expected
 * wherever a cell could be another day as well, or is no day.
 */
import { expect, test } from "vitest";
import { dayReader } from "./writtenDays";

// 01/05/2028 and 01/12/2027 fit both orders, but day first they are firsts of months in two years,
// which settles it. 05/01/2027 and 08/01/2027 are firsts only with the month first, and in a
// single year, so they stay open.
test.each<[string, string[], (string | undefined)[]]>([
  ["one day above 12 tells of all", ["05/02/2028", "25/02/2028"], ["2028-02-05", "2028-02-25"]],
  ["so it does with the month first", ["2/5/2028", "2/25/2028"], ["2028-02-05", "2028-02-25"]],
  ["old programs add the time", ["5-2-2028 00:00:00", "25-2-2028 12:00:00 AM"], ["2028-02-05", "2028-02-25"]],
  ["without such a day nobody can tell", ["05/02/2028", "01/12/2027"], [undefined, undefined]],
  ["firsts of months are known by the others", ["01/05/2028", "01/12/2027"], ["2028-05-01", "2027-12-01"]],
  ["so they are with the month first", ["5/1/28", "12/1/27", "1/1/29"], ["2028-05-01", "2027-12-01", "2029-01-01"]],
  ["but milk can expire early in January", ["05/01/2027", "08/01/2027"], [undefined, undefined]],
  ["nor where two speak against each other", ["25/02/2028", "02/25/2028"], [undefined, undefined]],
  ["a day that no month has tells nothing", ["31/02/2028", "25/02/2028", "N/A"], [undefined, "2028-02-25", undefined]],
  ["short years behind days up to 12 are years", ["05/02/28", "25/02/28"], ["2028-02-05", "2028-02-25"]],
  ["else they can be days", ["25/02/28", "27/11/30"], [undefined, undefined]],
  [
    "but ends of months have the day in front",
    ["31/05/28", "30/11/29", "28/02/30"],
    ["2028-05-31", "2029-11-30", "2030-02-28"],
  ],
  ["not where a PC has taken days for months", ["2028-05-02", "31/05/2028"], ["2028-05-02", undefined]],
  ["named months are sure", ["31-Dec-28", "5 February 2028"], ["2028-12-31", "2028-02-05"]],
  [
    "and so are years in front",
    ["2028/2/5", "2028-12-31 00:00", "2028-02-30"],
    ["2028-02-05", "2028-12-31", undefined],
  ],
  ["a PC has taken 05/02 for May, and left 25/02", ["2028-05-02", "25/02/2028"], ["2028-05-02", undefined]],
  ["another has read the days rightly", ["2028-02-25", "25/02/2028"], ["2028-02-25", "2028-02-25"]],
  ["months of packs are no days", ["05/28", "2028-05", "28-May"], [undefined, undefined, undefined]],
])("%s", (_, column, days) => {
  // The reader is built once from all cells and then applied to each: built from one cell, it
  // would lose what the others tell.
  expect(column.map(dayReader(column))).toEqual(days);
});
