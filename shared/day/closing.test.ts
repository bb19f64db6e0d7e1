/*
 * Pins which money a day close counts and which date it closes. Small builders make bills, records
 * and closes, and these go through an open period into the totals, the closing date or the
 * warnings about odd dates. The business date of a bill and the time of its sale are set apart on
 * purpose, since many cases turn on their disagreement. Clock times are meant at UTC+5.
 */
import { expect, test } from "vitest";
import type { CashEntry, Expense } from "../records/cash";
import type { DayCloseRecord } from "../records/dayClose";
import { enteredDate } from "./cashDate";
import { cashDatedAhead, closesEarlierDay, daysWithoutBill, periodClosingDate } from "./closing";
import type { CountedSale } from "./dayCloseTotals";
import { type DayRecords, openingKey, openPeriod, periodTotals } from "./openPeriod";

const at = (time: string) => Date.parse(`${time}:00+05:00`);
/**
 * A bill is sold at noon of its business date unless `more`, spread last, gives another time.
 */
const sale = (businessDate: string, total: number, more: object = {}): CountedSale => ({
  ...{ id: `${businessDate} ${total}`, time: `${businessDate}T12:00:00+05:00`, businessDate, total },
  ...{ status: "completed", paymentMethod: "Cash", ...more },
});
const records = (more: Partial<DayRecords>): DayRecords => ({
  sales: [],
  returns: [],
  cash: [],
  expenses: [],
  ...more,
});
/**
 * The cast lets a close carry just the fields that a case is about; whatever else the code reads
 * from it is undefined.
 */
const close = (more: Partial<DayCloseRecord>) => ({ id: "1", totals: {}, ...more }) as DayCloseRecord;

const open = "2025-03-05";
const days = { open, today: open };
const evening = close({ date: "2025-03-04", closedAt: "2025-03-04T17:00:00Z", nextBusinessDate: open });

// The bills are 100 on the open day and 600 dated three days ahead. A close that has already
// counted 200 ahead leaves 100 + 600 - 200 = 500. Without such a note, or with a close that opened
// another day, only the 100 counts; with no close at all, the full 700 does.
test.each([
  [
    "after a close that says what it has counted",
    [{ ...evening, countedAhead: { cashSales: 200, expected: 200 } }],
    500,
  ],
  ["after one of an earlier version: what is dated ahead lay in older drawers", [evening], 100],
  ["where a restore has opened another day", [{ ...evening, nextBusinessDate: "2025-03-04", countedAhead: {} }], 100],
  ["before any close", [], 700],
])("cash of bills dated ahead, %s", (_, closes, expected) => {
  const sales = [sale(open, 100), sale("2025-03-08", 600)];
  expect(periodTotals(openPeriod(days, closes), 0, records({ sales }))).toMatchObject({
    cashSales: expected,
    expected,
  });
});

test("what somebody has dated ahead waits for its day, and what a clock has dated ahead doesn't", () => {
  const paid = (id: string, date: string, createdAt: string): Expense => ({
    ...{ id, date, category: "Rent", description: "", paymentMethod: "cash", createdAt, amount: 100 },
  });
  const entry = (id: string, date: string, createdAt: string): CashEntry => ({
    ...{ id, date, direction: "in", head: "Other", method: "cash", createdAt, amount: 10 },
  });
  // Each kind has a row that must wait and, for cash and expenses, one that must not. The rows
  // created on the 5th for the 8th were dated ahead by a person; those created on the 8th itself
  // got their date from a clock and count at once. Imported bills wait as well, whichever of the
  // two fields marks them.
  const all = records({
    sales: [
      sale("2025-03-08", 1_000, { importedAt: "2025-03-01T10:00:00Z" }),
      sale("2025-03-08", 2_000, { imported: true }),
    ],
    cash: [entry("1", "2025-03-08", "2025-03-05T10:00:00Z"), entry("2", "2025-03-08", "2025-03-08T10:00:00Z")],
    expenses: [paid("1", "2025-03-08", "2025-03-05T10:00:00Z"), paid("2", "2025-03-08", "2025-03-08T10:00:00Z")],
  });
  const expectedOn = (today: string) => periodTotals(openPeriod({ open, today }, []), 0, all);
  expect(expectedOn(open)).toMatchObject({ cashSales: 0, cashReceived: 10, cashExpenses: 100 });
  expect(expectedOn("2025-03-08")).toMatchObject({ cashSales: 3_000, cashReceived: 20, cashExpenses: 200 });
});

test("what is taken from the drawer in the afternoon counts on the open day, also where that is tomorrow", () => {
  // It is 17:00 on the 4th and the open day is already the 5th, as after a count at noon. Only
  // cash that is dated today moves to the 5th: a bank payment never touched the drawer, and a date
  // of the 2nd was meant as the 2nd.
  const [now, cash] = [at("2025-03-04T17:00"), { date: "2025-03-04", by: "cash" }];
  expect(enteredDate(cash, undefined, open, now)).toBe(open);
  expect(enteredDate({ ...cash, by: "bank" }, undefined, open, now)).toBe("2025-03-04");
  expect(enteredDate({ ...cash, date: "2025-03-02" }, undefined, open, now)).toBe("2025-03-02");
  // Corrected after it was counted, it would be counted again.
  expect(enteredDate(cash, cash, open, now)).toBe("2025-03-04");
});

test("the screen names the cash of bills dated ahead until a close has counted it", () => {
  // The bill of 70 was sold at 21:00 on the 4th, an hour before the close, but is dated the 5th. A
  // close that counted 70 ahead has thus covered that bill alone and the 600 is still named; one
  // that counted 670 has covered both.
  const sales = [sale(open, 70, { time: "2025-03-04T16:00:00Z" }), sale(open, 100), sale("2025-03-08", 600)];
  const named = (countedAhead: DayCloseRecord["countedAhead"], now = "2025-03-05T13:00", more = {}) =>
    cashDatedAhead(openPeriod(days, [{ ...evening, countedAhead, ...more }]), records({ sales }), at(now));
  expect(named({ cashSales: 70 })).toEqual({ amount: 600, first: "2025-03-08", last: "2025-03-08" });
  expect(named({ cashSales: 670 })).toBeUndefined();
  // The last close is from the day that the clock has shown: what was sold since is older.
  expect(named({ cashSales: 600 }, "2025-03-05T13:00", { closedAt: "2025-03-09T17:00:00Z" })).toBeUndefined();
});

test("only what was sold since the last close makes a day a forgotten one", () => {
  const period = openPeriod({ open: "2025-03-04", today: open }, [
    close({ date: "2025-03-03", closedAt: "2025-03-04T06:00:00Z", nextBusinessDate: "2025-03-04", countedAhead: {} }),
  ]);
  // Both times lie on the 4th, around the close at 11:00: 10:00 was in the drawer that it counted,
  // 15:00 came after. The bill has the same business date either way, so its time alone decides
  // whether the 4th still needs a close.
  const [early, late] = [{ time: "2025-03-04T05:00:00Z" }, { time: "2025-03-04T10:00:00Z" }];
  const now = at("2025-03-05T11:00");
  const look = (time: object) => {
    const all = records({ sales: [sale("2025-03-04", 50, time), sale(open, 60, { time: "2025-03-05T05:00:00Z" })] });
    return [periodClosingDate(period, all, now), closesEarlierDay(period, open, all, now)];
  };
  expect([look(early), look(late)]).toEqual([
    [open, false],
    ["2025-03-04", true],
  ]);
});

const night = ["04T15:00", "04T18:30", "04T21:30"];

// The columns after the name are the last count, the day it opened, the bills, the time of the new
// count and the day that this one must end. Neighbouring rows mark the limits: with a first bill
// at 15:00, a count at 15:50 still ends the 4th, and one at 16:10 ends the 5th.
test.each([
  ["a night's drawer that is counted again", "05T04:30", "05", night, "05T04:45", "04"],
  ["the same before opening, with a late customer", "05T04:30", "05", [...night, "05T04:50"], "05T14:50", "04"],
  [
    "a night that went on after its second count",
    "05T01:15",
    "05",
    [...night, "04T23:50", "05T01:45", "05T04:05"],
    "05T14:30",
    "04",
  ],
  ["the same soon after opening", "05T04:30", "05", [...night, "05T15:00"], "05T15:50", "04"],
  ["the next day, an hour after its first bill", "05T04:30", "05", [...night, "05T15:00"], "05T16:10", "05"],
  ["a till that has long sold nothing", "04T02:00", "04", night, "05T04:30", "04"],
  ["a forgotten day, at noon of the next", "03T22:00", "04", [...night, "05T09:00"], "05T12:00", "04"],
  ["the same in the afternoon", "03T22:00", "04", [...night, "05T09:00"], "05T13:00", "05"],
  ["after a day without a bill", "03T22:00", "04", ["03T15:00", "05T09:00"], "05T09:30", "04"],
  ["without any bill", "04T22:00", "05", [], "05T09:30", "05"],
  ["a night's drawer that has sold nothing for days", "04T04:45", "04", [], "05T04:45", "04"],
  ["the same with a first customer at its end", "04T04:45", "04", ["05T04:30"], "05T04:45", "04"],
])("a count ends the day on which its selling began: %s", (_, counted, opened, bills, time, expected) => {
  const [openDate, now] = [`2025-03-${opened}`, at(`2025-03-${time}`)];
  const last = { closedAt: `2025-03-${counted}:00+05:00`, nextBusinessDate: openDate };
  // The business date is simply the calendar date of the bill, so a sale at 01:45 is dated the 5th
  // although its night began on the 4th. Such a night can be recognised by the times only.
  const sales = bills.map((bill) => sale(`2025-03-${bill.slice(0, 2)}`, 50, { time: `2025-03-${bill}:00+05:00` }));
  const ends = (more: object) =>
    periodClosingDate(
      openPeriod({ open: openDate, today: open }, [close({ ...last, ...more })]),
      records({ sales }),
      now,
    );
  // The result may lie before the open day: a drawer recounted at 04:45 on the 5th ends the 4th,
  // though the 5th is open. Without `countedAhead` the later of the two dates is expected, here
  // the 5th.
  expect(ends({ countedAhead: {} })).toBe(`2025-03-${expected}`);
  // Where the last close doesn't tell what it has counted, the open day can't stay open.
  expect(ends({})).toBe(`2025-03-${[expected, opened].sort().at(-1)}`);
});

test("a PC that was restored after another one's count at noon closes no date that has not started", () => {
  const period = openPeriod({ open: "2025-03-06", today: "2025-03-06" }, []);
  // The bill is dated the 6th but was sold at 15:00 on the 5th, and the clock still shows the 5th.
  const sales = [sale("2025-03-06", 100, { time: at("2025-03-05T15:00") })];
  expect(periodClosingDate(period, records({ sales }), at("2025-03-05T18:00"))).toBe(open);
});

test("at the shop server the times of the counter count, and the date of the server", () => {
  const period = openPeriod(days, [{ ...evening, countedAhead: {} }]);
  const now = at("2025-03-05T04:30");
  // The counter's clock runs 45 minutes behind, right, or 10 hours ahead. The bills are placed 1,
  // 4 and 8 hours before that clock, so their ages must be measured against it, while the date
  // comes from `now`.
  for (const wrong of [-45, 0, 600]) {
    const clock = now + wrong * 60_000;
    const sales = [1, 4, 8].map((hours) => sale("2025-03-04", hours, { time: new Date(clock - hours * 3_600_000) }));
    expect(periodClosingDate(period, records({ sales }), now, clock)).toBe("2025-03-04");
  }
});

test("a date that was carried on for more than a week without a bill is asked about", () => {
  const period = openPeriod({ open, today: "2025-04-04" }, []);
  const gap = (...dates: string[]) =>
    daysWithoutBill(
      period,
      dates.at(-1) ?? "",
      dates.map((date) => sale(date, 1)),
    );
  // From 6 March to 4 April is 29 days, so that gap is reported by its two ends. From the 5th to
  // the 12th is exactly 7, which is not yet more than a week.
  expect(gap(open, "2025-03-06", "2025-04-04")).toEqual({ since: "2025-03-06", until: "2025-04-04" });
  expect(gap(open, "2025-03-12")).toBeUndefined();
});

test("each period has an opening cash of its own", () => {
  // Both closes name the 5th as next date, but this one left the day open, so what follows is a
  // second period of the same date and needs a key apart from the first.
  const left = { date: "2025-03-04", nextBusinessDate: open, leavesDayOpen: true } as const;
  expect(openingKey(open, [evening])).toBe(open);
  expect(openingKey(open, [left, evening])).toBe(`${open}#2`);
});
