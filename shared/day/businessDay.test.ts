/*
 * Pins how moments become business dates. A clock time falls on a day that starts at 4, and the
 * open day, the closes and the last bill decide whether the date may follow that clock. Records
 * without a business date fall back on their time, then on their date. Several expected values
 * hold only where local time is UTC+5, so the test process must run in such a zone.
 */
import { expect, test } from "vitest";
import {
  activeBusinessDate,
  calendarBusinessDay,
  currentDateFor,
  endOfDay,
  localDay,
  nextBusinessDate,
  recordDay,
  startOfDay,
  validBusinessDate,
} from "./businessDay";
import { salesWindowStart, windowStartDay } from "./salesWindow";

test("the business day changes at 4 in the morning", () => {
  expect(calendarBusinessDay("2024-03-11T03:59:59.999+05:00")).toBe("2024-03-10");
  expect(calendarBusinessDay("2024-03-11T04:00:00+05:00")).toBe("2024-03-11");
});

// The gap runs from the latest of open day, last close and last bill to today: from 5 January, 5
// February is 31 days off and rolls, 6 February is 32 and stays.
test.each([
  ["a day that was not closed rolls on", "2024-01-11", "2024-01-10T22:00", "", "2024-01-12T10:00", "2024-01-12"],
  ["a bill after midnight still counts on the open day", "2024-01-11", "", "", "2024-01-12T02:00", "2024-01-11"],
  ["after 31 days it still rolls", "2024-01-05", "", "", "2024-02-05T10:00", "2024-02-05"],
  ["after more it waits for a close", "2024-01-05", "", "", "2024-02-06T10:00", "2024-01-05"],
  ["a late close lets it roll again", "2024-01-06", "2024-03-01T10:00", "", "2024-03-01T10:05", "2024-03-01"],
  ["a clock behind the open day changes nothing", "2024-01-11", "", "", "2024-01-03T10:00", "2024-01-11"],
  ["a shop that sells every day needs no close", "2024-01-05", "", "2024-04-09", "2024-04-10T10:00", "2024-04-10"],
  ["a wrong clock leaves it at the last bill", "2024-01-05", "", "2024-04-09", "2025-04-10T10:00", "2024-04-09"],
  ["or at the last close", "2024-01-06", "2024-03-01T10:00", "2024-02-20", "2024-04-10T10:00", "2024-03-01"],
])("%s", (_what, openDay, closedAt, lastBillDay, now, expected) => {
  // The unreadable close parses to not-a-number and must be passed over, not taken as the latest.
  const closes = closedAt ? [{ closedAt: new Date(closedAt).toISOString() }, { closedAt: "unreadable" }] : [];
  expect(currentDateFor(openDay, closes, new Date(now), lastBillDay)).toBe(expected);
});

test("only real calendar dates are business dates", () => {
  expect(validBusinessDate("2024-02-29")).toBe(true);
  // 2023-02-29 has the right shape, so only writing the parsed date back and comparing it can
  // reject it.
  for (const wrong of ["2023-02-29", "2024-02-30", "2024-13-01", "2024-1-1", "2024-01-01T00:00", 20240101, null]) {
    expect(validBusinessDate(wrong), String(wrong)).toBe(false);
  }
  expect(nextBusinessDate("2024-02-28")).toBe("2024-02-29");
  expect(nextBusinessDate("2024-12-31")).toBe("2025-01-01");
  expect(() => nextBusinessDate("2024-13-01")).toThrow("Invalid business date.");
});

test("the latest close says which date is open", () => {
  // The last close is the newest but names no next date, so the one before it decides.
  const closes = [
    { closedAt: "2024-01-10T18:00:00Z", nextBusinessDate: "2024-01-11" },
    { closedAt: "2024-01-12T18:00:00Z", nextBusinessDate: "2024-01-13" },
    { closedAt: "2024-01-14T18:00:00Z" },
  ];
  expect(activeBusinessDate(closes, "2024-01-01")).toBe("2024-01-13");
  expect(activeBusinessDate([], "2024-01-01")).toBe("2024-01-01");
});

test("a record counts on its business date, else on the local day of its time, else on its date", () => {
  const time = "2024-03-10T20:30:00Z"; // half past one on the 11th
  expect(recordDay({ businessDate: "2024-03-10", time })).toBe("2024-03-10");
  // Local midnight divides these days, not 4 o'clock: 01:30 counts on the 11th, where the business
  // day by the clock would be the 10th.
  expect(recordDay({ businessDate: "", time, date: "2024-03-01" })).toBe("2024-03-11");
  expect(recordDay({ date: "2024-03-01" })).toBe("2024-03-01");
  expect(localDay("no time")).toBe("");
});

test("a day lasts until the millisecond before the next", () => {
  expect(endOfDay("2024-02-29")).toBe(startOfDay("2024-03-01") - 1);
  expect(startOfDay("2024-02-30")).toBeNaN();
});

test("the screens hold 90 days of sales, from a local midnight on", () => {
  const now = Date.parse("2024-03-31T00:30:00+05:00");
  expect(new Date(salesWindowStart(now)).toISOString()).toBe("2023-12-31T19:00:00.000Z");
  expect(windowStartDay(now)).toBe("2024-01-01");
});
