/*
 * Sends sales, payments and a day close through a paired counter to a test server and reads back
 * under which business date each was stored. All tests share one server, one counter and one
 * clock, `server.time.now`, which they only move forward. They therefore depend on their order:
 * records and open days of earlier tests are still there in later ones. Dates are worked out from
 * the server's clock at the time of asking, so the same day offset means another date once the
 * clock has moved.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { periodTotals } from "../../../shared/day/openPeriod";
import { recordCashEntry } from "../../../shared/events/cashEntry";
import { recordExpense } from "../../../shared/events/expenses";
import type { SentCommand } from "../../../shared/shopServer/commandSchema";
import { openTestServer, type TestCounter, type TestServer } from "../testServer";

/**
 * One day in milliseconds, the unit of `server.time.now`.
 */
const DAY = 86_400_000;

let server: TestServer;
let main: TestCounter;

beforeAll(async () => {
  server = await openTestServer();
  main = await server.pair("Main PC");
});
// The optional call keeps a failed start from adding a second error here, as `server` is then
// still undefined.
afterAll(() => server?.close());

/**
 * A cash bill of 10 for one Tea. The date follows from the time unless a test gives its own, which
 * is how a wrong clock or another time zone is played. The id doubles as the checkout fingerprint,
 * so bills with different ids also differ there.
 */
const bill = (id: string, time: number, businessDate = calendarBusinessDay(time)) => ({
  ...{
    id,
    cashier: "owner",
    items: [{ cartId: "1-", productId: null, name: "Tea", sku: "T", quantity: 1, price: 10 }],
    subtotal: 10,
    discount: 0,
    tax: 0,
    total: 10,
  },
  ...{ paymentMethod: "Cash", status: "completed" as const, checkoutFingerprint: id },
  ...{ time: new Date(time).toISOString(), businessDate },
});

test("a counter that sells every day closes all of 60 days at once", async () => {
  const start = server.time.now;
  // 61 entries, day 0 to day 60: the 60 days that have passed and the one on which the close is
  // made.
  const days = Array.from({ length: 61 }, (_, day) => start + day * DAY);
  const yesterday = calendarBusinessDay(start + 59 * DAY);
  const orders = [
    ...days.map((time, day) => bill(`INV-${day + 1}`, time)),
    // Made with a wrong clock, which dated it with the last bill's day.
    bill("INV-99", start + 900 * DAY, yesterday),
  ];
  // The clock moves before the bills are sent, so the server gets two months of sales in one go,
  // as from a counter that was long cut off.
  server.time.now = start + 60 * DAY;
  await main.ask("done", { items: orders.map((order) => ({ kind: "sale" as const, order })) });
  const today = calendarBusinessDay(server.time.now);
  const lastDay = (counter: string) => server.store.change((turn) => turn.lastBillDay(counter));
  // The last bill day is kept by counter: Main PC has today from the bill of day 60, and a name
  // that sold nothing has none.
  expect([await lastDay("Main PC"), await lastDay("Counter 1")]).toEqual([today, undefined]);

  // The period is built by hand, from the first bill's day and from time 0, so that the totals
  // sent don't come from the server's own reckoning.
  const period = { openDate: calendarBusinessDay(start), today, from: 0 };
  const sales = orders.map((order) => ({ ...order, time: new Date(order.time) }));
  const totals = periodTotals(period, 0, { sales, returns: [], cash: [], expenses: [] });
  // 61 daily bills and the one with the wrong clock are 62, at 10 each: 620. Were the bill stamped
  // 900 days on left out, this would be 610.
  expect(totals.cashSales).toBe(620);
  const closedAt = new Date(server.time.now).toISOString();
  // An older version has no sum for a way to pay that came later.
  const sent = { ...totals, kissanSales: undefined };
  // Without `takesOffCounted` the server closes by the dates. Counted 620 against 620 expected,
  // with opening 0, gives the difference 0 below.
  const action = { kind: "dayClose", date: today, opening: 0, counted: 620, totals: sent, closedAt };
  // The cast is needed because the action leaves out fields that the type asks for.
  const command = { to: "customer", request: { op: "submit", action } } as unknown as SentCommand;
  expect((await main.send(command)).dayClose).toMatchObject({ firstDate: period.openDate, date: today, difference: 0 });
});

test("a bill that another time zone has dated tomorrow counts today", async () => {
  // A day later, so that the close of the test before doesn't cover the day of this bill.
  server.time.now += DAY;
  const today = calendarBusinessDay(server.time.now);
  const tomorrow = calendarBusinessDay(server.time.now + DAY);
  await main.ask("done", { items: [{ kind: "sale", order: bill("INV-100", server.time.now, tomorrow) }] });
  const [row] = await server.store.query<{ data: string }>("SELECT data FROM records WHERE id = 'INV-100'");
  expect(JSON.parse(row?.data ?? "{}")).toMatchObject({ businessDate: today });
});

test("cash that only the clock of a counter has dated tomorrow stands on the account today, and a cheque on its own day", async () => {
  await server.fill({ pos_customers: [{ id: 5, name: "Aslam", phone: "" }] });
  const day = (days: number) => calendarBusinessDay(server.time.now + days * DAY);
  // Sent one day ahead, one day back and seven days ahead. Only the first is moved, to day 0; the
  // cash of yesterday and the cheque keep their dates.
  for (const [date, method] of [
    [day(1), "cash"],
    [day(-1), "cash"],
    [day(7), "cheque"],
  ] as const) {
    const payment = {
      kind: "receive",
      localId: 5,
      amount: 100,
      date,
      method,
      refNo: "",
      description: "",
    } as const;
    await main.send({ to: "customer", request: { op: "submit", action: payment } });
  }
  // Dates written year first sort as text in the order of time, so the latest comes first and the
  // expected list runs 7, 0, -1.
  const rows = await server.store.query<{ date: string }>(
    "SELECT data::json->>'date' AS date FROM records WHERE list = 'pos_ledger_txns' ORDER BY date DESC",
  );
  expect(rows.map(({ date }) => date)).toEqual([day(7), day(0), day(-1)]);
});

test("whoever takes cash after the evening's count hears under which day it stands", async () => {
  const [today = "", tomorrow = ""] = [0, DAY].map((later) => calendarBusinessDay(server.time.now + later));
  // Puts the counter's open day on tomorrow by hand, as it stands once today has been counted and
  // closed.
  await server.store.change(async (turn) => turn.setValue("pos_business_day", JSON.stringify(tomorrow), "Main PC"));
  const cash = { date: today, direction: "out", head: "Cash in Hand", amount: 5, method: "cash" } as const;
  const tea = { date: today, category: "Food", description: "Tea", amount: 5, paymentMethod: "cash" } as const;
  const sent = [
    [recordCashEntry.inShop, { id: "c-1", entry: cash }],
    [recordExpense.inShop, { id: "e-1", entry: tea }],
  ] as const;
  // Both entries are dated today, yet each answer must name tomorrow. Going through `command` and
  // `answer` of the events covers the way the screens take, not just the handler.
  for (const [inShop, request] of sent) {
    const command = inShop?.command(request as never, {} as never) as SentCommand;
    expect(inShop?.answer(await main.send(command), {} as never)).toBe(tomorrow);
  }
});

test("after a holiday a bill has the date that its cashier has confirmed, but none that is still to come here", async () => {
  await server.fill({ pos_customers: [{ id: 5, name: "Aslam", phone: "" }], pos_variants: [{ id: 7, stock: 9 }] });
  const day = (days: number) => calendarBusinessDay(server.time.now + days * DAY);
  const dateOf = async (id: string) => {
    const [row] = await server.store.query<{ data: string }>("SELECT data FROM records WHERE id = $1", [id]);
    return JSON.parse(row?.data ?? "{}").businessDate;
  };
  // Forty days without a sale make the holiday. The bill's clock is a day ahead, so it arrives
  // dated tomorrow and must be stored under today.
  server.time.now += 40 * DAY;
  await main.ask("done", { items: [{ kind: "sale", order: bill("INV-101", server.time.now + DAY) }] });
  expect(await dateOf("INV-101")).toBe(day(0));

  server.time.now += 40 * DAY;
  const sellOnCredit = (id: string, businessDate: string) => {
    const sold = bill(id, server.time.now, businessDate);
    // The line gets a product id so that it points at the variant filled in above, with 9 in
    // stock.
    const items = sold.items.map((line) => ({ ...line, productId: 7 }));
    const owed = {
      paymentMethod: "Credit",
      customerId: "5",
      khata: { previous: 0, paid: 0, onKhata: 10, balance: 10 },
    };
    const pricing = { policyRevision: 0, taxEnabled: false, wholesale: false };
    const action = { kind: "credit", order: { ...sold, items, ...owed }, pricing };
    return main.send({ to: "customer", request: { op: "submit", action } } as unknown as SentCommand);
  };
  // Unlike the finished cash bill, which was stored under another date, a credit sale dated ahead
  // is refused outright. The same id can then be used again with the right date, as the refusal
  // stored nothing.
  await expect(sellOnCredit("INV-102", day(1))).rejects.toThrow("The counter business date changed.");
  await sellOnCredit("INV-102", day(0));
  expect(await dateOf("INV-102")).toBe(day(0));
});

test("before the first sale after a holiday, cash has the date that somebody has called right, but none that is to come", async () => {
  await server.fill({ pos_customers: [{ id: 5, name: "Aslam", phone: "" }] });
  const day = (days: number) => calendarBusinessDay(server.time.now + days * DAY);
  // This sale sets the counter's last day before the holiday; after the jump it is `day(-40)`.
  await main.ask("done", { items: [{ kind: "sale", order: bill("INV-103", server.time.now, day(0)) }] });
  server.time.now += 40 * DAY;
  // With no confirmed day the cash stays on the last day, 40 days back. A confirmed tomorrow is
  // still to come and changes nothing; only a confirmed today moves it.
  for (const confirmedDay of [undefined, day(1), day(0)]) {
    const payment = { amount: 100, date: day(0), method: "cash", refNo: "", description: "" } as const;
    const action = { kind: "receive", localId: 5, ...payment } as const;
    const command = { to: "customer", request: { op: "submit", action } } as const;
    // Each round needs a request id of its own, or the server could take the second for a repeat
    // of the first.
    await main.ask("command", { requestId: crypto.randomUUID(), command, confirmedDay });
  }
  const rows = await server.store.query<{ date: string }>(
    "SELECT data::json->>'date' AS date FROM records WHERE list = 'pos_cash_txns' ORDER BY revision",
  );
  // Earlier tests left cash entries in this list too, so only the last three by revision are
  // compared.
  expect(rows.slice(-3).map(({ date }) => date)).toEqual([day(-40), day(-40), day(0)]);
});
