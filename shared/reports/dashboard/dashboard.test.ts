/*
 * Checks the dashboard's figures on small made-up shops of one fixed day, and how categories are
 * gathered for its chart. The helpers make records with only the fields that matter here, and
 * figures fills each list that a test leaves out with an empty one.
 */
import { expect, test } from "vitest";
import type { DayCloseRecord } from "../../records/dayClose";
import type { LedgerEntry } from "../../records/ledger";
import type { SaleReturn } from "../../records/saleReturn";
import { type DashboardRecords, dashboardFigures, type ShownSale } from "./dashboardFigures";
import { topSalesCategories } from "./topSalesCategories";

const TODAY = "2026-05-05";
const line = { cartId: "1", productId: 1, sku: "1", price: 100, quantity: 2 };
const sale = (id: string, time: string, more: object = {}) =>
  ({
    id,
    time: `${TODAY}T${time}:00+05:00`,
    status: "completed",
    total: 200,
    paymentMethod: "Cash",
    items: [line],
    ...more,
  }) as ShownSale;
/**
 * With a returnQty of 0, money was given back but no goods came in.
 */
const back = (id: string, originalOrderId: string, refundTotal: number, returnQty = 0, time = "20:00") =>
  ({
    id,
    originalOrderId,
    refundTotal,
    time: `${TODAY}T${time}:00+05:00`,
    items: [{ cartId: "1", returnQty }],
  }) as SaleReturn;
/**
 * Spread over a sale, this moves it to the day before although its time is today's.
 */
const yesterday = { businessDate: "2026-05-04" };

const figures = (records: Partial<DashboardRecords>) =>
  dashboardFigures({ closes: [], orders: [], returns: [], txns: [], items: [], ...records }, TODAY);

test("today against yesterday, after what came back", () => {
  const orders = [
    sale("A", "09:10"),
    sale("B", "20:59"),
    sale("C", "21:00"),
    sale("D", "08:59", { status: "fully_returned" }),
    sale("Y", "03:00", yesterday),
    sale("Z", "03:10", { ...yesterday, total: 100 }),
  ];
  // One of them for last week's bill.
  const returns = [
    back("1", "A", 50, 1),
    back("2", "A", 30),
    back("3", "D", 200),
    back("4", "old", 10),
    back("5", "", 10),
    back("6", "", 10),
  ];
  // Sales of 800 less refunds of 280 for A and D make 520, against 300 yesterday: up 73.3 percent.
  // The two returns of bill A count as one, those without a bill singly, hence 5. Categories
  // follow the goods: one of A's two pieces is back, so 100 + 200 + 200.
  const today = figures({ orders, returns, items: [{ id: 1, sku: "1", category: "Soap" }] });
  expect(today).toMatchObject({
    rangeTotal: 520,
    orderCount: 3,
    salesChange: 73.3,
    ordersChange: 50,
    returnCount: 5,
    categoryData: [{ name: "Soap", value: 500 }],
    categoryTotal: 500,
  });
  // Twelve hours from nine in the morning: B at 20:59 falls into the last, C at 21:00 into none.
  expect(today.chartData.map(({ sales }) => sales)).toEqual([120, ...Array(10).fill(0), 200]);
  expect(today.chartData[0]?.time).toMatch(/^9.am$/i);
  expect(today.recentSales.map(({ id, total, itemCount }) => [id, total, itemCount])).toEqual([
    ["C", 200, 2],
    ["B", 200, 2],
    ["A", 120, 1],
  ]);
  // With no sales yesterday there is nothing to compare with, so the change is null, not 0.
  expect(figures({ orders: orders.slice(0, 3) })).toMatchObject({ salesChange: null, ordersChange: null });
});

test("after a night that was closed on today's date only what came after it counts", () => {
  const closes = [
    { closedAt: `${TODAY}T00:30:00+05:00` },
    // Yesterday, closed after the morning's first bills, whether they were paid or put on account.
    { closedAt: `${TODAY}T10:30:00+05:00`, countedAhead: {} },
    { closedAt: `${TODAY}T01:30:00+05:00`, leavesDayOpen: true },
    { closedAt: "2026-05-04T23:00:00+05:00" },
  ] as DayCloseRecord[];
  const orders = [sale("A", "00:30"), sale("B", "00:31")];
  const returns = [back("1", "X", 10, 0, "00:10"), back("2", "X", 10, 0, "10:00")];
  // Only the first close counts, and a bill made at its very minute still belongs to the night
  // before. Were the 10:30 close taken instead, both bills and both returns would drop out.
  expect(figures({ closes, orders, returns })).toMatchObject({
    orderCount: 1,
    returnCount: 1,
    closedSince: Date.parse(`${TODAY}T00:30+05:00`),
  });
  expect(figures({ closes: closes.slice(1), orders })).toMatchObject({ orderCount: 2, closedSince: null });
});

// The balance is laid on today's bills from the newest back: 900 covers the 700 and 200 of the
// older 500, while 600 stays within the newest. It never exceeds the 1,200 of both bills, and
// without ledger entries they count in full.
test.each([
  [900, 900, 2],
  [600, 600, 1],
  [0, 0, 0],
  [5_000, 1_200, 2],
  [undefined, 1_200, 2],
])("of a balance of %s, %i are owed for %i of today's bills", (balance, creditAmount, creditBillCount) => {
  const onCredit = (id: string, time: string, onKhata: number) =>
    sale(id, time, { paymentMethod: "Credit", customerId: "7", total: onKhata, khata: { paid: 0, onKhata } });
  const orders = [onCredit("older", "10:00", 500), onCredit("newest", "11:00", 700)];
  const txns =
    balance === undefined ? [] : ([{ party: "customer", partyId: "7", debit: balance, credit: 0 }] as LedgerEntry[]);
  expect(figures({ orders, txns })).toMatchObject({ creditAmount, creditBillCount });
});

test("beyond five categories the others are one", () => {
  // Values fall from 10 by one for each letter, so of "abcdefg" the last two, 5 and 4, are put
  // together as 9.
  const totals = (names: string) =>
    new Map([...names].map((name, index) => [name === "O" ? "Others" : name, 10 - index]));
  const names = (text: string) => topSalesCategories(totals(text)).map(({ name, value }) => `${name} ${value}`);
  expect(names("abcde")).toHaveLength(5);
  expect(names("abcdefg").at(-1)).toBe("Others 9");
  // The shop has a category called "Others" itself, so the remainder takes another name.
  expect(names("Oabcdef").at(-1)).toBe("Other categories 9");
  // Equal values are ordered by name, and a category that sold nothing is left out.
  expect(
    topSalesCategories(
      new Map([
        ["b", 1],
        ["a", 1],
        ["none", 0],
      ]),
    ).map(({ name }) => name),
  ).toEqual(["a", "b"]);
});
