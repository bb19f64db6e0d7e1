/*
 * Checks what a day's report contains, which dates still need one, and which PCs are named as not
 * closed. Most tests write lists of bills, closes and ledger rows into a test database, read a day
 * with `readReportedDay` and compare its figures or the blocks made of them. The tests on reported
 * dates also call `keepReported`, whose note in the same database decides what `untoldDates`
 * answers next, so the order of those calls is part of the test. Dates and times are fixed, mostly
 * around one evening at +05:00, and the expected sums follow from the rows by hand.
 */
import { expect, test } from "vitest";
import type { ReportSection } from "../../shared/reports/reportSections";
import type { CounterState } from "../../shared/shopServer/operations";
import type { ReportSums } from "../database/queries/reportLetters";
import { openTestShop } from "../database/testShop";
import type { CountedDrawer } from "./countedDrawers";
import { openPcs } from "./openPcs";
import { reportBlocks } from "./reportBlocks";
import { keepReported, reportedBy, untoldDates } from "./reportedCloses";
import { readReportedDay } from "./reportedDay";
import { headingLines } from "./reportText";

const DAY = "2026-03-10";
/**
 * 20:00 at +05:00 is 15:00 UTC, so both name the same date.
 */
const clock = () => Date.parse(`${DAY}T20:00:00+05:00`);

function openShop(lists: object) {
  const database = openTestShop({ clock });
  // Lists are stored as JSON text under their keys, which is the form the readers parse.
  database.setMany(Object.fromEntries(Object.entries(lists).map(([key, rows]) => [key, JSON.stringify(rows)])));
  return database;
}

/** What the day's report says under these headings, in a shop with these lists. */
function reported(lists: object, ...sections: ReportSection[]) {
  const database = openShop(lists);
  // Only the sections asked for get a key, hence the cast; a test can then take its block as the
  // first of the result.
  const asked = Object.fromEntries(sections.map((section) => [section, true])) as Record<ReportSection, boolean>;
  return reportBlocks(readReportedDay({ database, clock }, { date: DAY }), asked);
}

test("the credit in the report is that of Collection: without down payments, and without deleted customers", () => {
  // `amounts` is spread last, so a row can replace the zero sums and also the date, as RCV-0 does.
  const row = (id: string, partyId: string, type: string, amounts: object) => ({
    ...{ id, partyId, type, party: "customer", date: DAY, debit: 0, credit: 0, ...amounts },
  });
  const [credit] = reported(
    {
      pos_customers: [
        { id: 1, name: "Aslam" },
        { id: 2, name: "Gone", deletedAt: DAY },
        { id: 3, name: "Sana" },
      ],
      pos_ledger_txns: [
        row("INV-1:khata:sale", "1", "sale", { debit: 1_000 }),
        row("INV-1:khata:paid", "1", "receipt", { credit: 300 }),
        row("RCV-1", "1", "receipt", { credit: 50 }),
        row("RCV-0", "1", "receipt", { credit: 7, date: "2026-03-09" }),
        row("old-1", "2", "opening", { debit: 900 }),
        row("old-2", "3", "opening", { credit: 80 }),
      ],
    },
    "credit",
  );
  // Aslam owes 1,000 - 300 - 50 - 7 = 643. The 300 paid with the bill lowers his debt but is not
  // "received", and the 7 came a day earlier, which leaves 50. Gone's 900 is left out with the
  // deleted customer, and Sana's 80 in credit neither counts her as owing nor lowers the sum.
  expect(credit?.lines).toEqual([
    ["Sold on credit", "Rs. 0"],
    ["Received from customers", "Rs. 50"],
    ["Owed by 1 customer now", "Rs. 643"],
  ]);
});

test("a cashier's withdrawn bill stands in the report as sold and as returned", () => {
  const bill = (id: string, cashier: string, total: number) => ({
    ...{ id, cashier, total, subtotal: total, items: [], paymentMethod: "Cash", status: "completed" },
    ...{ businessDate: DAY, time: `${DAY}T08:00:00.000Z` },
  });
  // The return names no cashier; it reaches Bilal only through `originalOrderId`.
  const back = { id: "RTN-1", originalOrderId: "INV-2", type: "full", refundTotal: 5_000, items: [] };
  const [cashiers] = reported(
    {
      pos_completed_orders: [bill("INV-1", "Bilal", 200), bill("INV-2", "Bilal", 5_000), bill("INV-3", "Sana", 700)],
      pos_returns: [{ ...back, businessDate: DAY, time: `${DAY}T09:00:00.000Z` }],
    },
    "cashiers",
  );
  // Bilal's two bills make 200 + 5,000 = 5,200, and the return stands beside them as -5,000
  // instead of lowering the sales.
  expect(cashiers?.table?.rows).toEqual([
    ["Bilal", "2", "Rs. 5,200", "-Rs. 5,000"],
    ["Sana", "1", "Rs. 700", "Rs. 0"],
  ]);
});

test("the report says why the drawer has less than the day's cash sales: part of them was counted the evening before", () => {
  const bill = (id: string, total: number) => ({
    ...{ id, total, subtotal: total, items: [], paymentMethod: "Cash", status: "completed" },
    ...{ businessDate: DAY, time: `${DAY}T08:00:00.000Z` },
  });
  // The day's bills are always 300 + 100 = 400, so the note depends only on the cash sales that
  // the close has recorded.
  const noteOf = (cashSales: number) => {
    const totals = { opening: 0, cashSales, expected: cashSales };
    const close = { id: "1", date: DAY, nextBusinessDate: "2026-03-11", closedAt: `${DAY}T15:00:00.000Z`, totals };
    const [drawer] = reported(
      { pos_completed_orders: [bill("INV-1", 300), bill("INV-2", 100)], pos_day_closes: [close] },
      "drawer",
    );
    return drawer?.note;
  };
  // With 400 in the close nothing needs explaining. With 100 the two figures differ, and the note
  // gives the day's 400.
  expect([noteOf(400), noteOf(100)]).toEqual([
    undefined,
    "Cash sales are those since the last Day Close. Those of the day come to Rs. 400.",
  ]);
});

// Saturday's evening sale counts for Sunday, on which nobody closes. It has to appear once, in the
// report of the close whose period it fell into.
test("what was sold on the evening before a day of rest is in no other day's report, unless that says so", () => {
  const [SUNDAY, MONDAY] = ["2026-03-08", "2026-03-09"];
  // The business date and the moment are given apart, so that a bill rung up on the 7th can count
  // for the 8th.
  const bill = (businessDate: string, time: string, total: number) => ({
    ...{ id: `${total}`, total, subtotal: total, items: [], paymentMethod: "Cash", status: "completed" },
    ...{ businessDate, time: `2026-03-${time}:00+05:00` },
  });
  const totals = { opening: 0, cashSales: 0, expected: 0 };
  // The drawer was counted at noon, and again in the evening.
  const evening = { id: "1", date: "2026-03-07", closedAt: "2026-03-07T18:00:00.000Z", nextBusinessDate: SUNDAY };
  // Monday's close reaches back to Sunday through `firstDate`, while its period starts only where
  // the evening close ended.
  const after = { id: "2", date: MONDAY, firstDate: SUNDAY, closedAt: "2026-03-09T18:00:00.000Z", totals };
  const pos_day_closes = [
    { ...after, periodFrom: evening.closedAt, nextBusinessDate: DAY },
    { ...evening, periodFrom: "2026-03-07T09:00:00.000Z", leavesDayOpen: true, totals },
  ];
  // The 5,000 was sold at 20:00 on Saturday, after the count at 14:00 (09:00 UTC) and before the
  // one at 23:00 (18:00 UTC).
  const sold = [bill(SUNDAY, "07T20:00", 5_000), bill(MONDAY, "09T11:00", 300)];
  const reportOf = (closeId: string, lists: object) => {
    const database = openShop({ pos_completed_orders: sold, pos_day_closes, ...lists });
    const day = readReportedDay({ database, clock }, { date: MONDAY, closeId });
    const blocks = reportBlocks(day, { sales: true, profit: true } as Record<ReportSection, boolean>);
    const news = blocks.flatMap(({ lines }) => lines.filter(([label]) => label === "Not in earlier reports"));
    // The label stands once under sales and once under profit, so a report with news adds two
    // amounts, in that order.
    return [day.from, day.summary.total, day.figures.expenses, ...news.map(([, amount]) => amount)];
  };
  // Asked for by its id, the evening close tells of the 5,000 alone, although the date asked for
  // is Monday.
  expect(reportOf("1", {})).toEqual([SUNDAY, 5_000, 0]);
  expect(reportOf("2", {})).toEqual([MONDAY, 300, 0]);
  const painter = {
    id: "exp-1",
    date: SUNDAY,
    amount: 40,
    paymentMethod: "cash",
    createdAt: "2026-03-08T09:00:00.000Z",
  };
  // An expense on Sunday draws that day into Monday's report: 5,000 + 300 = 5,300 in all. As the
  // 5,000 was told before, the news is 300 in sales and 300 - 40 = 260 in profit.
  expect(reportOf("2", { pos_expenses: [painter] })).toEqual([SUNDAY, 5_300, 40, "Rs. 300", "Rs. 260"]);
});

test("the report of a shop with several PCs misses neither a day nor a drawer", () => {
  const day = (date: number) => `2026-03-${String(date).padStart(2, "0")}`;
  // No close states what was expected, so it has to be worked out: 90 counted with a difference of
  // -10 means 100.
  const close = (id: string, date: number, counterId?: string, more: object = {}) => ({
    ...{ id, date: day(date), counterId, counted: 90, difference: -10, ...more },
  });
  const bill = (id: string, date: number, counterId?: string) => ({
    ...{ id, counterId, total: 100, items: [], paymentMethod: "Cash", status: "completed", businessDate: day(date) },
    time: `${day(date)}T08:00:00.000Z`,
  });
  const database = openShop({
    pos_completed_orders: [bill("1", 7), bill("2", 9, "Till 1"), bill("3", 10), bill("4", 10, "Till 3"), bill("5", 11)],
    // The server PC has forgotten the 9th, on which nobody else has closed either.
    pos_day_closes: [close("c", 10, undefined, { firstDate: day(9) }), close("a", 7)],
    mc_counter_day_closes: [close("d", 10, "Till 2"), close("b", 8, "Till 1")],
  });
  const { counterWork } = database.queries;
  // These two notes make the database that of the server PC in a shop with several PCs. "Main PC"
  // is also the name under which its own closes appear, as they carry no `counterId`.
  counterWork.keepNote("paired", true);
  counterWork.keepNote("state", { counterId: "Main PC", isServer: true } as CounterState);
  const place = { database, clock };
  const drawers = () => {
    const { from, to, sales, drawer } = readReportedDay(place, { date: DAY });
    // Only the report of several PCs has `open`; the check narrows the type and stops the test if
    // the notes above were not heeded.
    if (!("open" in drawer)) throw new Error("The report is that of a single PC.");
    const counted = drawer.counted.map(({ id, pc, expected }) => `${id} ${pc} ${expected}`);
    return { from, to, sales: sales.length, counted, open: drawer.open };
  };
  const ofDate = ["c Main PC 100", "d Till 2 100"];
  // Close c covers the 9th as well, so the report starts there and takes in bills 2, 3 and 4. Till
  // 1 sold on the 9th but last closed on the 8th, and Till 3 has never closed, so both are open.
  expect(drawers()).toEqual({ from: day(9), to: DAY, sales: 3, counted: ofDate, open: ["Till 1", "Till 3"] });

  // An older version has told of the days before.
  expect(untoldDates(place)).toEqual([DAY]);
  keepReported(place, reportedBy(place, DAY));
  expect(untoldDates(place)).toEqual([]);
  // Two days were closed while no report could be written: each has its own.
  counterWork.keepNote("reported", ["a"]);
  // With only a noted, b is news on the 8th, and c and d on the 10th. The 9th has no close dated
  // to it and therefore gets no report of its own.
  expect(untoldDates(place)).toEqual([day(8), DAY]);
  keepReported(place, reportedBy(place, day(8)));
  expect([untoldDates(place), drawers().counted]).toEqual([[DAY], ofDate]);
});

/** A shop with several PCs, where these drawers were counted. */
function openServerPc(mc_counter_day_closes: object[], lists: object = {}) {
  const database = openShop({ mc_counter_day_closes, ...lists });
  database.queries.counterWork.keepNote("paired", true);
  database.queries.counterWork.keepNote("state", { counterId: "Main PC", isServer: true } as CounterState);
  return database;
}

test("what a till has done on a date that was reported without it is told once it is counted", () => {
  const [SATURDAY, SUNDAY, MONDAY] = ["2026-03-07", "2026-03-08", "2026-03-09"];
  const close = (id: string, pc: string, date: string, more: object = {}) => ({
    ...{ id, counterId: pc, date, closedAt: `${date}T17:00:00Z`, ...more },
  });
  // `told` holds the sums of a letter already sent for Sunday. Without it no letter exists, and
  // Sunday is compared with sums of zero.
  const untold = (lists: object, told?: ReportSums) => {
    const closes = [
      close("c", "Till 2", MONDAY, { firstDate: SUNDAY }),
      close("b", "Till 1", SUNDAY),
      close("a", "Till 2", SATURDAY),
    ];
    const database = openServerPc(closes, lists);
    keepReported({ database, clock }, ["a", "b"]);
    const letter = { report: SUNDAY, first: SUNDAY, date: SUNDAY, address: "owner@example.com", subject: "", text: "" };
    if (told) database.queries.reportLetters.put([{ ...letter, ...told, pdf: Buffer.from(""), made: 0 }]);
    return untoldDates({ database, clock });
  };
  // One record serves as bill and as expense: a bill is read by `total`, an expense by `amount`.
  const done = { id: "1", counterId: "Till 2", items: [], total: 40, amount: 40 };
  const [sold, spent] = [{ businessDate: SUNDAY, time: `${SUNDAY}T09:00:00Z` }, { date: SUNDAY }];
  // Till 2's drawer reaches back to Sunday, but nothing was done on that day, so its sums are
  // unchanged and Monday stands alone.
  expect(untold({})).toEqual([MONDAY]);
  // Its line was broken until Monday.
  expect(untold({ pos_completed_orders: [{ ...done, ...sold }] })).toEqual([SUNDAY, MONDAY]);
  // Here the total stays 0 and only the profit moves, to -40, which is enough to tell Sunday
  // again.
  expect(untold({ pos_expenses: [{ ...done, ...spent, createdAt: sold.time }] })).toEqual([SUNDAY, MONDAY]);
  // The others' report has told of it already.
  expect(untold({ pos_completed_orders: [{ ...done, ...sold }] }, { total: 40, profit: 40 })).toEqual([MONDAY]);
});

test("a shortage is known again by the time of its drawer", () => {
  const close = (id: string, date: string, closedAt?: string, counterId = "till-2") => ({
    ...{ id, date, closedAt, counterId, user: "bilal", counted: 500, difference: -500 },
  });
  const database = openServerPc([
    close("d", DAY, undefined, "till-1"),
    close("c", DAY, `${DAY}T14:08:00+05:00`),
    close("b", "2026-03-09", "2026-03-09T14:08:00+05:00"),
    close("a", "2026-03-08"),
  ]);
  const drawersOf = (date: string) => {
    const day = readReportedDay({ database, clock }, { date });
    const [drawer] = reportBlocks(day, { drawer: true } as Record<ReportSection, boolean>);
    return drawer?.table?.rows.map(([name]) => name);
  };
  // A drawer's period begins where the same till was counted before: c starts at b's time. Till 1
  // has no time of closing and is named without one.
  expect(drawersOf(DAY)).toEqual(["till-2 · bilal, 9 Mar, 2:08 pm to 10 Mar, 2:08 pm", "till-1 · bilal"]);
  // The close before this one has no time, so just the end is given.
  expect(drawersOf("2026-03-09")).toEqual(["till-2 · bilal, 9 Mar, 2:08 pm"]);
});

test("the report of a date that is still to come says why", () => {
  const database = openServerPc([]);
  const headingOf = (date: string) => headingLines(readReportedDay({ database, clock }, { date }));
  const why = "Sold after the day was counted, so it counts for Wed, 11 Mar 2026.";
  // At 20:00 on the 10th, the 10th is not to come and the 11th is. Nobody has closed, so no line
  // about that joins the heading in either case.
  expect([headingOf(DAY), headingOf("2026-03-11")]).toEqual([[], [why]]);
});

test("a day on which nobody had counted stays in the report that has told of it", () => {
  const sold = { businessDate: "2026-03-09", time: "2026-03-09T09:00:00Z" };
  const bill = { ...sold, id: "1", counterId: "Till 2", items: [], total: 40, paymentMethod: "Cash" };
  const close = (counterId: string, date: string) => ({ id: counterId, counterId, date, closedAt: `${DAY}T12:00:00Z` });
  // Ids equal the names of the PCs here, which is why `keepReported` below can be given those
  // names.
  const closes = [close("Till 1", DAY), { ...close("Till 3", "2026-03-08"), closedAt: "2026-03-08T12:00:00Z" }];
  const database = openServerPc(closes, { pos_completed_orders: [bill] });
  // The letter sent under the 10th starts at the 9th, so it has told of Till 2's bill before that
  // drawer was counted.
  const letter = { report: DAY, first: "2026-03-09", date: DAY, address: "owner@example.com", subject: "", text: "" };
  database.queries.reportLetters.put([{ ...letter, total: 40, profit: 40, pdf: Buffer.from(""), made: 0 }]);
  keepReported({ database, clock }, ["Till 1", "Till 3"]);
  // Only now somebody counts the drawer of the day before.
  database.set("mc_counter_day_closes", JSON.stringify([close("Till 2", "2026-03-09"), ...closes]));
  // The new drawer is dated the 9th, yet the date to be told again is the 10th, under which its
  // bill was reported.
  expect(untoldDates({ database, clock })).toEqual([DAY]);
  // Asking for the 9th leads to that same report, from the 9th to the 10th, now with both drawers
  // in it.
  const { from, to, summary, drawer } = readReportedDay({ database, clock }, { date: "2026-03-09" });
  expect([from, to, summary.total]).toEqual(["2026-03-09", DAY, 40]);
  expect("open" in drawer && drawer.counted.map(({ pc }) => pc)).toEqual(["Till 1", "Till 2"]);
});

test("a server PC whose clock is wrong mails no report a second time, and none of long ago", () => {
  const dates = ["2025-11-03", "2026-03-08", "2026-03-09", DAY];
  const closes = dates.map((date) => ({ id: date, date, closedAt: `${date}T17:00:00Z` }));
  const database = openShop({ pos_day_closes: closes.reverse() });
  database.queries.counterWork.keepNote("paired", true);
  // Only the year of the clock is wrong; the database and its note stay the same between the
  // calls.
  const untoldIn = (year: string) => untoldDates({ database, clock: () => Date.parse(`${year}T09:00:00Z`) });
  keepReported({ database, clock }, dates.slice(1, 3));
  // Its battery is dead, and the internet sets it a few minutes after the start.
  expect(untoldIn("2015-01-01")).toEqual([DAY]);
  // In 2027 no close is recent any more, so the 8th and 9th stay in the note only because
  // `keepReported` carries over what it held. Without that, they would be news again in the next
  // line.
  keepReported({ database, clock: () => Date.parse("2027-01-01T09:00:00Z") }, [DAY]);
  expect([untoldIn("2015-01-01"), untoldIn("2026-03-11")]).toEqual([[], []]);
});

const at = (time: string) => `${DAY}T${time}:00+05:00`;
const TOMORROW = "2026-03-11";
const atNoon = { date: DAY, closedAt: at("14:00") };

// Times count from midnight at the start of the 10th and may leave that day: "29:00" is 05:00 on
// the 11th, "-6:00" is 18:00 on the 9th. A sale 50 minutes after the count at 14:00 opens no
// second drawer, while one four hours after it does.
test.each<[what: string, closes: Partial<CountedDrawer>[], sold: [date: string, time: string], isOpen: boolean]>([
  ["nobody has counted its drawer", [], [DAY, "10:00"], true],
  ["it was counted after that", [atNoon], [DAY, "10:00"], false],
  ["a customer came late", [atNoon], [TOMORROW, "14:50"], false],
  ["nobody has counted its second drawer", [atNoon], [TOMORROW, "18:00"], true],
  [
    "its second drawer was counted, too",
    [atNoon, { date: TOMORROW, closedAt: at("19:00") }],
    [TOMORROW, "18:00"],
    false,
  ],
  ["it has sold on the next morning", [atNoon], [TOMORROW, "29:00"], false],
  ["an older server doesn't say when it was counted", [{ date: DAY }], [TOMORROW, "18:00"], false],
  ["the same, the day before", [{ date: "2026-03-09" }], [DAY, "18:00"], true],
  ["its clock was a day ahead for an hour", [{ ...atNoon, nextBusinessDate: TOMORROW }], [DAY, "35:00"], false],
  ["it was counted the day before by such a server", [{ date: "2026-03-09" }], ["2026-03-09", "-6:00"], false],
  ["a clock was ahead", [{ date: "2026-03-09", closedAt: "2026-04-01T10:00:00Z" }], [DAY, "18:00"], true],
])("whether a PC is named as not closed where %s", (_what, closes, [date, time], isOpen) => {
  const drawers = closes.map((close) => ({ ...close, pc: "Till 1" }) as CountedDrawer);
  const [hour = 0, minute = 0] = time.split(":").map(Number);
  const sale = { pc: "Till 1", date, time: Date.parse(at("00:00")) + (hour * 60 + minute) * 60_000 };
  // Noon on the 11th. The close stamped 1 April lies beyond it, and so doesn't prove that the sale
  // before it was counted.
  const now = Date.parse(at("00:00")) + 36 * 3_600_000;
  const imported = { ...sale, pc: "Old Kavro POS (imported)" };
  // The imported sale has the same date and time but must not show up in either outcome, as no
  // drawer belongs to it.
  expect(openPcs(drawers, [sale, imported], DAY, now)).toEqual(isOpen ? ["Till 1"] : []);
});
