/*
 * Checks in which day close a counter's cash ends up when clocks differ, answers get lost, or the
 * server refuses a bill. A test server and one counter run for the whole file, joined by a line
 * that can be broken, and both clocks are set by hand. The tests share the server, the counter's
 * database and the bill number, and run in order: each starts on the day that the closes before it
 * have opened. Most steps save a bill or a return as the screens would, wait until the queue is
 * empty, close the day, and compare totals and dates on both sides.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { calendarBusinessDay, nextBusinessDate } from "../../shared/day/businessDay";
import { clocksAgree, clocksDiffer, type ShownClocks } from "../../shared/day/clocks";
import { ofCounter, openPeriod, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import { cancelExchange, settleExchange } from "../../shared/events/exchange";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import type { SaleReturn } from "../../shared/records/saleReturn";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { sessionMethods } from "../signIn/session";
import { openTestPc, pairPc, type TestPc } from "./testCounter";
import { type Line, openLine } from "./testLine";

/** Far from midnight, whenever the tests run. */
const NOON = new Date().setHours(12, 0, 0, 0);
/**
 * The calendar date of the run. Bills that are put straight into the server carry it, whatever day
 * the tests have reached.
 */
const TODAY = calendarBusinessDay(NOON);
const PRICE = 12;
const HOUR = 3_600_000;
const DAY = 24 * HOUR;

let server: TestServer;
let line: Line;
let pc: TestPc;
/**
 * Counts the bills of the whole file and isn't reset between tests, for a number may be used only
 * once. The next bill gets number + 1, which several tests work out beforehand.
 */
let number = 0;
/**
 * The real time at loading. The counter's clock adds what has passed since then to noon, so it
 * runs on during a test.
 */
const started = Date.now();
/** What the counter's clock shows too much. */
let ahead = 0;
/** The date that the counter's clock shows. */
const shownDay = () => calendarBusinessDay(pc.context.clock());
/**
 * A date and time without a zone is read as local time, which matches how NOON is made.
 */
const noonOf = (day: string) => Date.parse(`${day}T12:00:00`);

/**
 * Sets both clocks to the same moment and the counter's further on by the difference. For noon
 * tomorrow and no difference, ahead becomes 24 hours: the counter reckons from NOON, so the move
 * itself has to be in it.
 */
function setClocks(now: number, difference = 0): void {
  server.time.now = now;
  ahead = now - NOON + difference;
}

async function shownClocks(): Promise<ShownClocks> {
  const clocks = await pc.counter.clocks();
  if (!clocks) throw new Error("The server has not said what its clock shows.");
  return clocks;
}

beforeAll(async () => {
  server = await openTestServer();
  server.time.now = NOON;
  await server.fill({
    pos_cashier_perms: { canCompleteSale: true, canProcessReturn: true },
    pos_cashier_sidebar: { "POS Sales": true, Orders: true, "Day Close": true },
    pos_cashier_features: { "Orders:return": true, "Day Close:create": true },
    pos_products: [{ id: 1001, name: "Urea", category: "", brand: "", description: "", image: "", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1001, sku: "U", barcode: "U", price: PRICE, cost: 9, stock: 1_000 }],
  });
  await server.pair("Main PC");
  // The counter reaches the server through this line, while the tests fill and query the server
  // directly. So the server's records can still be changed while the counter is cut off.
  line = await openLine(Number(new URL(server.url).port));
  // The function reads ahead at each call, so that a test can move the clock of a counter that is
  // already running.
  pc = openTestPc(undefined, () => NOON + Date.now() - started + ahead);
  const cashier = await pairPc(pc, server, "Counter 1", `https://127.0.0.1:${line.port}`);
  await sessionMethods.login(pc.context, { ...cashier, role: "cashier" });
});
/** Each test is a day later, and its day can be closed at noon: it began with a gift in the morning. */
beforeEach(async () => {
  // Also takes back whatever difference the test before has left.
  setClocks(noonOf(openDay()));
  await sellInMorning();
});
afterAll(async () => {
  // The question marks let the clearing up go through when the setup failed halfway and some of
  // these were not made.
  line?.close();
  await pc?.stop();
  pc?.remove();
  await server?.close();
});

const stored = (key: string) => JSON.parse(pc.database.get(key) ?? "null");
const openDay = (): string => stored("pos_business_day");
const queue = () => pc.database.queries.counterWork.counts();
const refresh = () => pc.ask("customer", { op: "refresh" });
/**
 * Asks until the counter has copied everything. While the line is down a refresh rejects; the
 * error becomes a string, which doesn't equal the expected answer, and so the poll goes on for up
 * to 20 seconds.
 */
const isBack = () => expect.poll(() => refresh().catch(String), { timeout: 20_000 }).toEqual({ more: false });

/** Sells for cash, as the screens date it. */
async function sell(
  businessDate = openDay(),
  fields: Partial<SaleOrder> = {},
  along: Parameters<TestPc["patch"]>[0] = {},
): Promise<string> {
  // Raised before the id is made, so that number is the last one used, also when the patch fails.
  number += 1;
  const id = `${pc.database.get<string>("invoice_prefix")}${number}`;
  const item = { cartId: "1-", productId: 1, name: "Urea", sku: "U", quantity: 1, price: PRICE };
  const order = {
    ...{ id, cashier: "Sana", items: [item], subtotal: PRICE, discount: 0, tax: 0, total: PRICE },
    ...{ paymentMethod: "Cash", status: "completed", checkoutFingerprint: `mine ${id}` },
    ...{ time: new Date(pc.context.clock()).toISOString(), businessDate, ...fields },
  };
  // What comes along is saved in the same patch as the bill, as with a credit that the bill uses
  // up.
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(order)], front: true }, ...along });
  return id;
}

/** Whoever counts the drawer soon after the first bill ends the day before. */
const sellInMorning = (day = openDay()) =>
  sell(day, { discount: PRICE, total: 0, time: new Date(pc.context.clock() - 5 * HOUR).toISOString() });

/** What the Day Close screen of this counter shows. */
function totalsHere(today: string) {
  // From the day that is open here to the date given, which may be later than the server's.
  // Without any close yet the list is empty.
  const period = openPeriod({ open: openDay(), today }, stored("pos_day_closes") ?? []);
  const records = {
    sales: withTimes(stored("pos_completed_orders") ?? []),
    returns: withTimes(stored("pos_returns") ?? []),
  };
  // Cash movements and expenses are handed in empty, so only bills and returns make these totals.
  return periodTotals(period, 0, ofCounter({ ...records, cash: [], expenses: [] } as never, "Counter 1"));
}

async function closeDay(date = openDay()): Promise<DayCloseRecord> {
  // The drawer is counted as exactly what is expected, so that no close has a difference to
  // explain. The totals are those of this counter, but what is returned is the close as it came
  // back in the answer, and the tests compare that.
  const totals = totalsHere(date);
  const action = { kind: "dayClose", date, opening: 0, counted: totals.expected, totals, takesOffCounted: true };
  return (await pc.ask("customer", { op: "submit", action })).dayClose as DayCloseRecord;
}

/** The date of a bill and of its stock move, on the counter and at the server. */
async function datesOf(id: string): Promise<unknown[]> {
  const [bill] = pc.database.rows("pos_completed_orders", [id]);
  const [move] = pc.database.rows("pos_stock_moves", [`SM-${id}-1`]);
  // The order matters: pos_completed_orders sorts before pos_stock_moves, so the bill comes first
  // when the rows are taken apart below.
  const rows = await server.store.query<{ data: string }>("SELECT data FROM records WHERE id = ANY($1) ORDER BY list", [
    [id, `SM-${id}-1`],
  ]);
  const [billThere, moveThere] = rows.map(({ data }) => JSON.parse(data));
  // A single date in the result means that all four places agree. A record that is missing, or has
  // no date, adds undefined and so makes the comparison fail.
  return [...new Set([bill?.businessDate, move?.date, billThere?.businessDate, moveThere?.date])];
}

/** The server closes the day, and this counter doesn't hear of it. */
async function loseAnswerToClose(): Promise<void> {
  // At rest: only a connection that stands already can still ask something.
  await new Promise((resolve) => setTimeout(resolve, 500));
  // Everything has to be copied before the line breaks, or the close could fail for another reason
  // than its lost answer.
  await isBack();
  line.break("lost answers");
  await expect(closeDay()).rejects.toThrow("not known yet");
}

async function recoverClose(): Promise<DayCloseRecord> {
  line.mend();
  await isBack();
  // The close is still pending here, so it is sent again and not made anew. Its answer shows what
  // the server has counted the first time.
  const { dayClose } = await pc.ask("customer", { op: "retry" });
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  return dayClose as DayCloseRecord;
}

test("today's cash lies in today's close, also while the counter's clock is a day ahead", async () => {
  const day = openDay();
  const tomorrow = nextBusinessDate(day);
  // Set directly and not through setClocks, because the server's clock has to stay where it is.
  ahead = DAY;
  await sellInMorning(tomorrow);
  const early = await sell(tomorrow);
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  // The bill was saved with tomorrow's date, and the server's day has replaced it on the bill and
  // on its stock move, on both sides.
  expect(await datesOf(early)).toEqual([day]);
  expect(clocksDiffer(await shownClocks())).toBe(true);
  // Nobody has waited until the server has dated it.
  await sell(tomorrow);
  const pressedAt = pc.context.clock();
  const first = await closeDay(tomorrow);
  // Two bills of 12 make 24: the one already dated and the one just saved. The two gifts add
  // nothing.
  expect(first).toMatchObject({ date: day, nextBusinessDate: tomorrow, totals: { cashSales: 2 * PRICE } });
  expect(Date.parse(first.closedAt)).toBeGreaterThanOrEqual(pressedAt);
  await sell(tomorrow);
  ahead = 0;
  await sell(tomorrow);
  const second = await closeDay();
  // The server's day hasn't ended, so a second close lies on the same date. It holds only the two
  // bills sold since the first, again 24.
  expect(second).toMatchObject({ date: day, nextBusinessDate: tomorrow, totals: { cashSales: 2 * PRICE } });
  // The first close has the time of a clock that was a day ahead. The second was pressed at an
  // earlier time, and is put one millisecond after the first so that the closes keep their order.
  expect(Date.parse(second.closedAt)).toBe(Date.parse(first.closedAt) + 1);
  expect(openDay()).toBe(tomorrow);
  expect(clocksAgree(await shownClocks())).toBe(true);
});

test("a counter that is weeks ahead dates no bill later than the server, also after an early close", async () => {
  const day = openDay();
  setClocks(noonOf(day), 20 * DAY);
  const bills = [await sell(shownDay()), await sell(shownDay())];
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  // Saved with a date 20 days later, and now on the server's day.
  for (const id of bills) expect(await datesOf(id)).toEqual([day]);

  const action = { kind: "return", orderId: bills[0], quantities: { "1-": 1 }, reason: "Torn", exchanging: true };
  await pc.ask("customer", { op: "submit", action });
  const credit = (stored("pos_returns") as SaleReturn[]).find(({ originalOrderId }) => originalOrderId === bills[0]);
  // Both the time and the day are those of the wrong clock. Only the day is corrected below; the
  // time stays as the counter gave it.
  const when = { now: new Date(pc.context.clock()), day: shownDay() };
  // A new bill of 0 means that the whole credit is paid back in cash.
  await pc.patch({ pos_returns: { upsert: [JSON.stringify(settleExchange({ exchanged: credit }, 0, when).record)] } });
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  expect(pc.database.rows("pos_returns", [credit?.id ?? ""])).toMatchObject([
    { exchangeSettledDate: day, exchangeSettledAt: when.now.toISOString() },
  ]);

  // The number that sell takes next. A bill of the server has it already, so the counter's own is
  // refused.
  const refusedId = `${pc.database.get<string>("invoice_prefix")}${number + 1}`;
  await server.fill({
    pos_completed_orders: [{ id: refusedId, items: [], total: 5, time: new Date(NOON).toISOString() }],
  });
  await sell(shownDay());
  await expect.poll(queue).toEqual({ waiting: 0, refused: 1 });
  setClocks(noonOf(day));
  // The refused bill counts as well, since its cash is in the drawer: three bills of 12 are 36.
  // The credit that was paid back is the refund of 12.
  expect((await closeDay()).totals).toMatchObject({ cashSales: 3 * PRICE, refunds: PRICE });
  // Closed again at once, nothing may be counted twice, and the refused bill least of all.
  expect((await closeDay()).totals.cashSales).toBe(0);
  // With the other bill gone the number is free, and the retry can succeed.
  await server.store.query("DELETE FROM records WHERE id = $1", [refusedId]);
  await pc.ask("salesReview", { op: "salesRetry", invoiceId: refusedId });
  expect(queue()).toEqual({ waiting: 0, refused: 0 });
});

test("bills keep their dates while the server's clock has lost its own, and the day can be closed", async () => {
  const day = openDay();
  setClocks(noonOf(day));
  await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  setClocks(noonOf(day), 2 * DAY);
  // Has to follow setClocks, which sets the server's clock too. It is now years behind the day
  // that is open.
  server.time.now = Date.parse("2020-01-01T07:00:00Z");
  const later = shownDay();
  await sellInMorning(later);
  const late = await sell(later);
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  // The opposite of the tests above: the server's date lies before the open day, so the counter's
  // own date stands.
  expect(await datesOf(late)).toEqual([later]);
  // One close covers the days from the first bill to the later one, with 12 from each: 24 in all.
  expect(await closeDay(later)).toMatchObject({ firstDate: day, date: later, totals: { cashSales: 2 * PRICE } });
  setClocks(NOON);
});

test("cash that is sold while the answer to a close is lost lies in the next close", async () => {
  const day = openDay();
  const before = await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await loseAnswerToClose();
  // The close is done at the server, but here the old day still looks open, and the bill is saved
  // with that date.
  const after = await sell();
  expect((await recoverClose()).totals.cashSales).toBe(PRICE);
  expect(openDay()).toBe(nextBusinessDate(day));
  // The bill from before keeps its day. The one sold meanwhile has moved to the day that is open
  // now, on the counter and at the server.
  expect([await datesOf(before), await datesOf(after)]).toEqual([[day], [openDay()]]);
  expect((await closeDay()).totals.cashSales).toBe(PRICE);
});

test("so does an exchange credit that is paid back meanwhile, once", async () => {
  const day = openDay();
  const orderId = await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  const action = { kind: "return", orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: true };
  await pc.ask("customer", { op: "submit", action });
  await loseAnswerToClose();
  const [credit] = stored("pos_returns");
  // Works out the record that the screens would save when the exchange is given up; nothing is
  // stored until the patch below.
  const { changes } = cancelExchange.plan(
    { returnId: credit.id, orderId },
    { exchanged: credit, returnedBill: undefined, openDay: day, closes: undefined, lastBillDay: undefined },
    new Date(pc.context.clock()),
  );
  const [settled] = (changes?.pos_returns?.upsert ?? []) as SaleReturn[];
  // It still has the old day here, for the counter knows nothing of the close yet.
  expect(settled).toMatchObject({ exchangeSettledDate: day, cashRefund: PRICE });
  await pc.patch({ pos_returns: { upsert: [JSON.stringify(settled)] } });
  await recoverClose();
  const nextDay = nextBusinessDate(day);
  // Reads the record anew at each call, since the date changes while the test runs.
  const settledOn = () => pc.database.rows("pos_returns", [credit.id])[0]?.exchangeSettledDate;
  expect(settledOn()).toBe(nextDay);
  expect((await closeDay()).totals).toMatchObject({ refunds: PRICE });

  // The answer to it was lost as well.
  const at = settled?.exchangeSettledAt ?? "";
  const again = { kind: "paidBack" as const, returnId: credit.id, orderId, at, businessDate: day };
  // The same work is sent a second time with the old date. The server must answer that it is done,
  // and must not move the refund back into the closed day.
  expect(await pc.counter.link.ask("done", { items: [again] })).toEqual({ results: [{ id: credit.id, ok: true }] });
  await isBack();
  expect(settledOn()).toBe(nextDay);
});

test("so does the cash that goes back where something cheaper is taken for returned goods", async () => {
  const orderId = await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  const action = { kind: "return", orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: true };
  await pc.ask("customer", { op: "submit", action });
  await loseAnswerToClose();
  const credit = (stored("pos_returns") as SaleReturn[]).find(({ originalOrderId }) => originalOrderId === orderId);
  if (!credit) throw new Error("Nothing came back.");
  // Worked out before the sale, because the credit must name the bill that uses it.
  const invoice = `${pc.database.get<string>("invoice_prefix")}${number + 1}`;
  const exchange = { returnId: credit.id, orderId, amount: PRICE };
  await sell(openDay(), { total: 5, exchange }, { pos_returns: { upsert: [settled(credit, 5, invoice)] } });
  expect((await recoverClose()).totals.refunds).toBe(0);
  // Goods for 12 came back and something for 5 was taken, so 7 went out of the drawer. All of it
  // falls after the close.
  expect((await closeDay()).totals.refunds).toBe(PRICE - 5);
});

/** Closes the day, and does something when nothing waits any more and the totals are on their way. */
async function closeWhile(work: () => Promise<string>): Promise<{ totals: DayCloseRecord["totals"]; late: string }> {
  const { link } = pc.counter;
  // Kept before the spy replaces it and bound to the link: calling link.ask from inside the spy
  // would come back to the spy.
  const ask = link.ask.bind(link);
  let late: Promise<string> | undefined;
  let closing: Promise<unknown> = Promise.resolve();
  vi.spyOn(link, "ask").mockImplementation((name, body) => {
    const isFirst = name === "command" && !late;
    if (isFirst) late = work();
    const answer = (isFirst ? late : closing)?.then(() => ask(name, body as never));
    // From here on other requests wait for this answer. Before it, closing is already resolved and
    // holds nothing up.
    if (isFirst) closing = Promise.resolve(answer);
    return answer as never;
  });
  // Taken off also when the close fails, or the following tests would run with the spy.
  const { totals } = await closeDay().finally(() => vi.restoreAllMocks());
  return { totals, late: (await late) ?? "" };
}

test("so does a bill that is saved in the moment of the close", async () => {
  const day = openDay();
  const { totals, late } = await closeWhile(() => sell());
  // The totals were made before the bill was saved, so it can't be in them, and it has to turn up
  // in the next close.
  expect(totals.cashSales).toBe(0);
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  expect(await datesOf(late)).toEqual([nextBusinessDate(day)]);
  expect((await closeDay()).totals).toMatchObject({ cashSales: PRICE });
});

test("a refused bill keeps the day whose close has counted it, and else counts on the first open one", async () => {
  const day = openDay();
  /** Another bill of the shop has the number that comes next here. */
  const takeNumber = () => {
    const id = `${pc.database.get<string>("invoice_prefix")}${number + 1}`;
    const time = new Date(NOON).toISOString();
    return server.fill({ pos_completed_orders: [{ id, items: [], total: 5, time, businessDate: TODAY }] });
  };
  line.break("cut");
  // The counter has to notice the cut first; until then the bill could still be treated as sent.
  await expect.poll(() => pc.counter.link.isUp).toBe(false);
  await takeNumber();
  const counted = await sell();
  line.mend();
  await isBack();
  expect(queue()).toEqual({ waiting: 0, refused: 1 });
  // This bill is refused as well, but it is saved after the totals were made. So the close has 12
  // for the first refused bill alone.
  const { totals, late } = await closeWhile(async () => {
    await takeNumber();
    return sell();
  });
  expect(totals.cashSales).toBe(PRICE);
  await expect.poll(queue).toEqual({ waiting: 0, refused: 2 });
  await isBack();
  const nextDay = openDay();
  // The second refused bill, in the first close that could hold it.
  expect((await closeDay()).totals.cashSales).toBe(PRICE);

  // Removes the server's bills that have these two numbers, so that the counter's own can be
  // taken.
  await server.store.query("DELETE FROM records WHERE id = ANY($1)", [[counted, late]]);
  for (const invoiceId of [counted, late]) await pc.ask("salesReview", { op: "salesRetry", invoiceId });
  await isBack();
  expect(queue()).toEqual({ waiting: 0, refused: 0 });
  // The server has taken both only now, yet each bears the day of the close that counted it. The
  // last close shows that they are not counted again.
  expect([await datesOf(counted), await datesOf(late)]).toEqual([[day], [nextDay]]);
  expect((await closeDay()).totals.cashSales).toBe(0);
});

/** A bill that comes back for an exchange, whose credit is settled while the server is away. */
async function exchangeOffline(settle: (credit: SaleReturn) => Promise<void>): Promise<SaleReturn> {
  const orderId = await sell();
  // The bill must be at the server before the goods come back, as the return is submitted there
  // under its id.
  await expect.poll(() => queue().waiting).toBe(0);
  const action = { kind: "return", orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: true };
  await pc.ask("customer", { op: "submit", action });
  line.break("cut");
  await expect.poll(() => pc.counter.link.isUp).toBe(false);
  const credit = (stored("pos_returns") as SaleReturn[]).find(({ originalOrderId }) => originalOrderId === orderId);
  if (!credit) throw new Error("Nothing came back.");
  await settle(credit);
  line.mend();
  await isBack();
  // Settling has to leave exactly one refused piece of work; a callback that leaves none, or more,
  // fails here.
  await expect.poll(queue).toEqual({ waiting: 0, refused: 1 });
  return credit;
}

/**
 * Gives the record as text, ready for a patch. Without an invoice the credit is paid back; with
 * one it is used for that bill.
 */
const settled = (exchanged: SaleReturn, total: number, invoice?: string) => {
  const when = { now: new Date(pc.context.clock()), day: openDay() };
  return JSON.stringify(settleExchange({ exchanged }, total, when, invoice).record);
};

test("a day can be closed whose exchange credit was paid back, or used, by what the server refuses", async () => {
  const day = openDay();
  // Filled inside the callback and needed after it, when the record is put back.
  let there = { data: "", id: "" };
  const { id } = await exchangeOffline(async (credit) => {
    await pc.patch({ pos_returns: { upsert: [settled(credit, 0)] } });
    const [row] = await server.store.query<{ data: string }>("SELECT data FROM records WHERE id = $1", [credit.id]);
    there = { data: row?.data ?? "", id: credit.id };
    // Without its record of the return the server refuses to settle it, while the cash has left
    // the drawer here.
    await server.store.query("DELETE FROM records WHERE id = $1", [credit.id]);
  });
  // 12 from the bill and 12 paid back, although the server has refused the refund.
  expect((await closeDay()).totals).toMatchObject({ cashSales: PRICE, refunds: PRICE });

  // The server takes it later: it lies in that close, and in no other.
  await server.fill({ pos_returns: [JSON.parse(there.data)] });
  await pc.ask("salesReview", { op: "salesRetry", invoiceId: id });
  await isBack();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  expect(pc.database.rows("pos_returns", [id])[0]).toMatchObject({ exchangeSettledDate: day, cashRefund: PRICE });

  await exchangeOffline(async (credit) => {
    const invoice = `${pc.database.get<string>("invoice_prefix")}${number + 1}`;
    const time = new Date(NOON).toISOString();
    // Takes the number of the bill that uses the credit, so that this time the bill itself is
    // refused.
    await server.fill({ pos_completed_orders: [{ id: invoice, items: [], total: 1, time, businessDate: TODAY }] });
    const exchange = { returnId: credit.id, orderId: credit.originalOrderId, amount: PRICE };
    await sell(openDay(), { total: 5, exchange }, { pos_returns: { upsert: [settled(credit, 5, invoice)] } });
  });
  // The 12 is the bill that was sold first. The refused one is paid with the credit and brings no
  // cash, but gives back 12 less 5. A refund of 19 would mean that the 12 of the day before was
  // counted again.
  expect((await closeDay()).totals).toMatchObject({ cashSales: PRICE, refunds: PRICE - 5 });
});
