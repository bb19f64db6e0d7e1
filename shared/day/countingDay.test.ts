/*
 * Work that a counter reports late keeps its day while that day is open or a close has counted it;
 * otherwise it moves to the first open one.
 */
import { expect, test } from "vitest";
import { countingDay } from "./countingDay";

const closes = [{ refusedSales: ["INV-2-7"] }, {}];

test.each([
  ["of an open day keeps it", "2024-03-12", "INV-2-8", "2024-03-12"],
  ["from a clock that is ahead keeps its day", "2024-03-14", "INV-2-8", "2024-03-14"],
  ["of a closed day counts on the first open one", "2024-03-11", "INV-2-8", "2024-03-12"],
  ["that a close has counted keeps its day", "2024-03-11", "INV-2-7", "2024-03-11"],
])("a late bill %s", (_what, day, bill, counted) => {
  expect(countingDay(day, { open: "2024-03-12", closes }, bill)).toBe(counted);
});
