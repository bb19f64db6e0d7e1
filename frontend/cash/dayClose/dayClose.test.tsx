// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay, nextBusinessDate } from "../../../shared/day/businessDay";
import { openingKey } from "../../../shared/day/openPeriod";
import { recordCashEntry } from "../../../shared/events/cashEntry";
import { closeBusinessDay } from "../../../shared/events/closeBusinessDay";
import { recordExpense } from "../../../shared/events/expenses";
import type { SessionUser } from "../../../shared/records/account";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { stockOf } from "../../catalogue/testing/goods";
import { type Auth, AuthContext } from "../../core/auth";
import { CashBookProvider } from "../../core/providers/cashBook";
import { ExpensesProvider } from "../../core/providers/expenses";
import { LedgerProvider } from "../../core/providers/ledger";
import { OrdersProvider } from "../../core/providers/orders";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import { openRealShop, type StoredForTest } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { addLine } from "../../sale/cart/lines";
import { completeSale } from "../../sale/checkout/completeSale";
import { cashSale } from "../../sale/testing/cashSale";
import { DayClose } from "./DayClose";
import { dayAndTime } from "./dayCloseText";
import { useDayClose } from "./useDayClose";
import { useStillOwed } from "./useStillOwed";

/**
 * One spy serves the whole file. Clearing it before each test forgets the calls but keeps the
 * silent implementation.
 */
const problem = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
beforeEach(() => void problem.mockClear());

const today = calendarBusinessDay(Date.now());
const yesterday = calendarBusinessDay(Date.now() - 86_400_000);
const { stored: goods, products } = stockOf({ price: 150 });
const cart = addLine([], products[0] as (typeof products)[0]) ?? [];
/**
 * One bill for a single item at Rs. 150, the amount that many expectations below count in.
 */
const sell = () => completeSale(cashSale(cart, products), { cashier: "Sana", canCreditSale: true });

/**
 * Takes the user first and the screen second, so that a test can choose the user, above all one in
 * a shop with several counters.
 */
const around = (user: Partial<SessionUser>) => (screen: ReactNode) => (
  <AuthContext value={{ user, isShared: user.multiCounter, canFeature: () => true } as unknown as Auth}>
    <OrdersProvider>
      <ExpensesProvider>
        <CashBookProvider>{screen}</CashBookProvider>
      </ExpensesProvider>
    </OrdersProvider>
  </AuthContext>
);

/**
 * Opens a shop on today's date with the day close hook running; the given values are spread last
 * and so override the defaults. It waits for isComplete, because a close is refused until the
 * records are loaded.
 */
async function openDay(values: StoredForTest = {}, user: Partial<SessionUser> = { name: "Sana" }) {
  const shop = await openRealShop({ pos_business_day: today, ...goods, ...values });
  const onClosed = vi.fn();
  const screen = await renderHook(() => useDayClose(onClosed), around(user));
  await expect.poll(() => screen.current.isComplete).toBe(true);
  // Reads what was stored, not what the screen shows, so the tests check the saved result.
  const closes = () => (shop.value("pos_day_closes") ?? []) as DayCloseRecord[];
  const count = (cash: number) => act(async () => screen.current.setCounted(String(cash)));
  return { shop, screen, closes, count, onClosed };
}

/**
 * Saves a close directly, past the checks and questions of the screen. The tests use it to send
 * closes that are out of date or sent twice.
 */
const saveDayClose = (close: DayCloseRecord) =>
  performEvent(closeBusinessDay, { close, openDate: close.firstDate ?? close.date });

/** The close that a press would make now. */
function closeOf({ current }: Awaited<ReturnType<typeof openDay>>["screen"]): DayCloseRecord {
  // Takes the totals as they stand on the screen now and counts exactly the expected cash. If cash
  // moves afterwards, this close is out of date, which is what the tests of simultaneous saving
  // rely on.
  const { closing: date, totals, period } = current;
  const periodFrom = new Date(period.from).toISOString();
  const counted = { counted: totals.expected, difference: 0, closedAt: new Date().toISOString(), user: "Sana" };
  return { id: crypto.randomUUID(), date, periodFrom, totals, ...counted };
}

const CASH_MOVES: [string, () => Promise<unknown>][] = [
  [
    "an expense",
    () =>
      performEvent(recordExpense, {
        id: "exp-1",
        entry: { date: today, category: "Rent", description: "Tea", amount: 20, paymentMethod: "cash" },
      }),
  ],
  [
    "a cash entry",
    () =>
      performEvent(recordCashEntry, {
        id: "ctxn-1",
        entry: { date: today, direction: "in", head: "Bank", amount: 5, method: "cash" },
      }),
  ],
];

test.each(CASH_MOVES)("%s that is saved while the day is being closed stops the close", async (_name, move) => {
  const { screen, closes } = await openDay();
  const close = closeOf(screen);
  // Both are sent together, the cash move first. The close still carries totals without that move,
  // so it must be rejected. allSettled keeps the rejection from ending the test.
  const [saved, closed] = await act(() => Promise.allSettled([move(), saveDayClose(close)]));
  expect([saved.status, closed.status, closes()]).toEqual(["fulfilled", "rejected", []]);
  // The screen has to take in the move before a new close is built; otherwise the second attempt
  // would carry the same old totals.
  await expect.poll(() => screen.current.totals).not.toEqual(close.totals);
  await act(() => saveDayClose(closeOf(screen)));
  expect(closes()).toHaveLength(1);
});

test("a bill counts in the day that was closed with it, or in the next one, and in that alone", async () => {
  const { screen, closes } = await openDay();
  // Made before the sale on purpose: its totals lack the bill, so saving it after the sale must
  // fail.
  const before = closeOf(screen);
  await act(sell);
  await expect(saveDayClose(before)).rejects.toThrow("Cash has moved while closing.");
  await expect.poll(() => screen.current.totals.cashSales).toBe(150);
  // Now the close goes first and a sale follows at once. The close holds just the first bill.
  const [closed, sold] = await act(() => Promise.allSettled([saveDayClose(closeOf(screen)), sell()]));
  expect(closed.status).toBe("fulfilled");
  // The bill that came meanwhile is refused, or is one of the next day already.
  const bill = sold.status === "fulfilled" ? sold.value : await act(sell);
  // The second bill belongs to the next date, and the close keeps 150 rather than 300: no bill is
  // counted twice or left out.
  expect([bill.businessDate, closes()[0]?.totals.cashSales]).toEqual([nextBusinessDate(today), 150]);
  await expect.poll(() => screen.current.totals.expected).toBe(150);
});

test("also while the shop server is away, the drawer holds what customers have paid at this counter", async () => {
  // The promise is resolved by hand, so the test can look at the screen while the server's answer
  // is still outstanding.
  let answer!: (answer: object) => void;
  const answered = new Promise<object>((resolve) => {
    answer = resolve;
  });
  vi.stubGlobal("posCounter", { customer: () => answered });
  onTestFinished(() => void vi.stubGlobal("posCounter", undefined));
  // Two payments received at different counters. Just the 600 of Counter 1 belongs in this drawer,
  // not the 70 of the Main PC.
  const paid = { direction: "in", method: "cash", head: "Customer Receipt", date: today, createdAt: new Date() };
  const { screen } = await openDay(
    {
      pos_cash_txns: [
        { ...paid, id: "RCV-1", documentId: "RCV-1", amount: 600, counterId: "Counter 1" },
        { ...paid, id: "RCV-2", documentId: "RCV-2", amount: 70, counterId: "Main PC" },
      ],
    },
    { name: "Sana", multiCounter: true, counterId: "Counter 1" },
  );
  expect(screen.current.totals).toMatchObject({ cashReceived: 600, expected: 600 });
  // A press would be refused until the server has said how the shop stands.
  expect(screen.current.canClose).toBe(false);
  // A failed answer is an answer too: it ends the waiting, and closing becomes possible without
  // the server.
  await act(async () => answer({ ok: false, error: "The shop server does not answer." }));
  await expect.poll(() => screen.current.canClose).toBe(true);
});

test("what customers have paid or brought back since isn't still to collect", async () => {
  // Each bill is Rs. 400, wholly on account and sold today.
  const bill = (id: string, customerId: string, more = {}) => ({
    ...{ id, customerId, total: 400, status: "completed", paymentMethod: "Credit", items: [] },
    ...{ time: new Date().toISOString(), businessDate: today, khata: { paid: 0, onKhata: 400 }, ...more },
  });
  // A debit adds to what the customer owes and a credit lowers it.
  const row = (partyId: string, debit: number, credit: number) => ({ party: "customer", partyId, debit, credit });
  await openRealShop({
    pos_business_day: today,
    pos_completed_orders: [bill("INV-1", "1"), bill("INV-2", "2", { status: "partially_returned" })],
    pos_returns: [
      { id: "RTN-1", originalOrderId: "INV-2", type: "partial", items: [], refundTotal: 100, khataRefund: 100 },
    ],
    pos_ledger_txns: [row("1", 400, 0), row("1", 0, 250), row("2", 900, 0), row("2", 0, 100)].map((entry, place) => ({
      id: String(place),
      date: today,
      type: "sale",
      ...entry,
    })),
  } as unknown as StoredForTest);
  const screen = await renderHook(
    () => useStillOwed(useDayClose(() => undefined)),
    (inner) => around({ name: "Sana" })(<LedgerProvider>{inner}</LedgerProvider>),
  );
  // Customer 1 has paid 250 of the 400, which leaves 150. Customer 2 brought back goods for 100,
  // which leaves 300 of the bill, although the account as a whole stands at 900 - 100 = 800: older
  // debts aren't part of this figure.
  await expect.poll(() => screen.current.byCustomers).toBe(150 + 300);
});

test("a close is saved once, whatever is sent twice, and nothing of it changes", async () => {
  const { shop, screen, closes } = await openDay();
  const close = closeOf(screen);
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  // Lets the first patch be stored and then throws in place of its answer, as when a connection
  // breaks after the write. It puts the former function back first, so that the next attempt gets
  // through.
  channel.requestAsync = async (input) => {
    const answer = await requestAsync(input);
    if (input.op !== "patch") return answer;
    channel.requestAsync = requestAsync;
    throw new TypeError("Failed to fetch");
  };
  await act(() => saveDayClose(close));
  // The same close once more is accepted without adding a record. The same id with other details
  // is refused, and so is another id for a period that is already closed.
  await act(() => saveDayClose(close));
  await expect(saveDayClose({ ...close, counted: 5 })).rejects.toThrow("already saved with different details");
  await expect(saveDayClose({ ...close, id: "2" })).rejects.toThrow("Another day close was saved.");
  expect(closes()).toEqual([{ ...close, nextBusinessDate: nextBusinessDate(today), countedAhead: {} }]);
  expect(shop.value("pos_business_day")).toBe(nextBusinessDate(today));
});

test("after a close with a clock that was a year ahead, each day is still closed, in order", async () => {
  // The last close carries a time a year ahead, so the present time would sort new closes before
  // it.
  const inAYear = Date.now() + 365 * 86_400_000;
  const closedAt = new Date(inAYear).toISOString();
  const last = { id: "1", date: yesterday, closedAt, nextBusinessDate: today, totals: {} } as DayCloseRecord;
  const { screen, closes } = await openDay({ pos_day_closes: [last] });
  for (const after of [1, 2]) {
    await act(sell);
    await expect.poll(() => screen.current.totals.cashSales).toBe(150);
    await act(() => saveDayClose(closeOf(screen)));
    // New closes get the last close's time plus one millisecond, then two. That keeps their order
    // although the real clock lies far behind.
    expect(closes()[0]).toMatchObject({
      closedAt: new Date(inAYear + after).toISOString(),
      totals: { cashSales: 150 },
    });
    // The new period has to show empty totals before the next sale; otherwise the next wait for
    // 150 could be met by the old figures.
    await expect.poll(() => screen.current.totals.cashSales).toBe(0);
  }
});

test("the close is written for the last day with records, and opens the one after it", async () => {
  // The open day is two days back, the one expense is from yesterday and today has no records. The
  // close therefore runs from the open day to yesterday, and today is opened next.
  const before = calendarBusinessDay(Date.now() - 2 * 86_400_000);
  const expense = {
    id: "exp-1",
    date: yesterday,
    category: "Rent",
    description: "",
    amount: 0.4,
    paymentMethod: "cash",
  };
  const { screen, closes, count, onClosed } = await openDay({
    pos_business_day: before,
    pos_expenses: [expense],
    pos_day_openings: { [before]: "500" },
  });
  await count(499.2);
  // Opening cash of 500 less the expense of 0.40 gives 499.60 expected; with 499.20 counted, 0.40
  // is missing.
  expect(screen.current).toMatchObject({ closing: yesterday, difference: -0.4, totals: { expected: 499.6 } });
  await act(async () => screen.current.closeDay());
  await expect.poll(() => onClosed).toHaveBeenCalledOnce();
  expect(closes()).toMatchObject([
    { date: yesterday, firstDate: before, nextBusinessDate: today, counted: 499.2, difference: -0.4, user: "Sana" },
  ]);
  // After the close the count is cleared and the opening is 0, ready for the new period.
  await expect.poll(() => screen.current).toMatchObject({ counted: "", opening: "0", closing: today });
});

test("what can't be right is not closed", async () => {
  // A split payment with no amounts stored for its parts, so its cash share can't be known.
  const split = { id: "1", items: [], total: 5, paymentMethod: "Split", businessDate: today, time: new Date() };
  const { shop, screen, count } = await openDay({ pos_completed_orders: [split] });
  const close = () => act(async () => screen.current.closeDay());
  // Nothing has been counted yet, and an empty field must not pass for a count of zero.
  await close();
  expect(problem).toHaveBeenLastCalledWith("Enter valid opening and counted cash.");
  await count(5);
  await close();
  expect(problem).toHaveBeenLastCalledWith("Historical split payments need a cash breakdown before closing this date.");

  // A cash book that can't be read makes a day without its entries.
  await act(async () => shop.loseStore("pos_cash_txns"));
  // The count and the split bill are as before, but now a store can't be read. That is reported
  // ahead of the split payment, since the totals themselves are incomplete.
  await expect.poll(() => screen.current.isComplete).toBe(false);
  await close();
  expect(problem).toHaveBeenLastCalledWith("Wait for sales history to load, then refresh the totals.");
});

test("a date that has not started is closed only when the cashier says so", async () => {
  const tomorrow = nextBusinessDate(today);
  const closedAt = new Date(Date.now() - 60_000).toISOString();
  // Today is closed already and the open date is tomorrow, so this close would be for a date that
  // hasn't begun.
  const { screen, closes, count } = await openDay({
    pos_business_day: tomorrow,
    pos_day_closes: [{ id: "1", date: today, closedAt, nextBusinessDate: tomorrow }],
  });
  await count(0);
  await act(async () => screen.current.closeDay());
  // The first press asks and saves nothing; the second passes true as the cashier's answer and
  // goes through.
  expect([screen.current.question, closes().length]).toEqual(["ahead", 1]);
  await act(async () => screen.current.closeDay(true));
  await expect.poll(() => closes()).toMatchObject([{ date: tomorrow }, { id: "1" }]);
});

test("whoever counts the drawer a second time on a day is asked nothing, and puts the date no further ahead", async () => {
  const { shop, screen, closes, count } = await openDay();
  const tomorrow = nextBusinessDate(today);
  // Three rounds of selling, counting and closing on one calendar day. Each waits for the expected
  // cash to return to 0, so that the next sale is measured in its own period.
  for (const after of [1, 2, 3]) {
    await act(sell);
    await expect.poll(() => screen.current.totals.expected).toBe(150);
    await count(150);
    await act(async () => screen.current.closeDay());
    await expect.poll(() => closes()).toHaveLength(after);
    await expect.poll(() => screen.current.totals.expected).toBe(0);
  }
  expect(shop.value("pos_business_day")).toBe(tomorrow);
  // The first close moves the open date to tomorrow. The second and third are written for today
  // again and marked leavesDayOpen, so the open date stays at tomorrow instead of running on with
  // each count. The newest stand first.
  const second = { date: today, nextBusinessDate: tomorrow, leavesDayOpen: true, difference: 0 };
  expect(closes()).toMatchObject([second, second, { date: today, nextBusinessDate: tomorrow }]);
  await expect.poll(() => screen.current).toMatchObject({ closing: today, soldBefore: 300 });
});

test("nobody is asked either while the date is days ahead, since a clock was", async () => {
  // Negative numbers of days lie ahead: the open date is three days from now, and the last close
  // is dated two days from now.
  const [openDate, date] = [dayBefore(-3), dayBefore(-2)];
  const closedAt = new Date(Date.now() - 60_000).toISOString();
  const { shop, screen, closes, count } = await openDay({
    pos_business_day: openDate,
    pos_day_closes: [{ id: "1", date, closedAt, nextBusinessDate: openDate, countedAhead: {} }],
  });
  await count(0);
  await act(async () => screen.current.closeDay());
  expect(screen.current.question).toBeNull();
  // The new close takes the date of the last one and leaves the open date alone, so the shop
  // doesn't drift further into the future.
  await expect.poll(() => closes()).toMatchObject([{ date, leavesDayOpen: true }, { id: "1" }]);
  expect(shop.value("pos_business_day")).toBe(openDate);
});

test("a date that a wrong clock may have carried on is closed only when the cashier says so", async () => {
  // The open day is 20 days back, so closing with today's sale would cover a long range of dates
  // at once. The cashier must confirm that.
  const { screen, closes, count } = await openDay({ pos_business_day: dayBefore(20) });
  await act(sell);
  await expect.poll(() => screen.current.totals.expected).toBe(150);
  await count(150);
  await act(async () => screen.current.closeDay());
  expect([screen.current.question, closes()]).toEqual(["long gap", []]);
  await act(async () => screen.current.closeDay(true));
  await expect.poll(() => closes()).toMatchObject([{ firstDate: dayBefore(20), date: today }]);
});

/**
 * A negative number gives a later date. The tests above can use this constant because their bodies
 * run after the whole module has been evaluated.
 */
const dayBefore = (days: number) => calendarBusinessDay(Date.now() - days * 86_400_000);

// The columns are the case's name, how many days ago the open day lies, on which days back there
// were sales besides today's, and whether the question must come. An open day without sales asks
// nothing.
test.each([
  ["a day of rest", 1, [], false],
  ["a forgotten day", 1, [1], true],
  ["a forgotten day and a day of rest", 2, [2], true],
])(
  "whether today is closed as well is asked at any hour, and only where that closes another day's sales: after %s",
  async (_name, openSince, soldBefore, isAsked) => {
    vi.useFakeTimers({ now: new Date(`${today}T10:30:00`), toFake: ["Date"] });
    onTestFinished(() => void vi.useRealTimers());
    // The leading 0 puts a sale of Rs. 50 on today in each case. The third case adds one from two
    // days ago, so 100 is counted.
    const sales = [0, ...soldBefore].map((days) => ({
      ...{ id: `INV-9${days}`, items: [], total: 50, paymentMethod: "Cash", status: "completed" },
      ...{ businessDate: dayBefore(days), time: new Date(`${dayBefore(days)}T06:00:00`) },
    }));
    const firstDate = dayBefore(openSince);
    const { screen, closes, count } = await openDay({ pos_business_day: firstDate, pos_completed_orders: sales });
    await expect.poll(() => screen.current.closing).toBe(today);
    await count(50 * sales.length);
    await act(async () => screen.current.closeDay());
    if (isAsked) {
      expect([screen.current.question, closes()]).toEqual(["today too", []]);
      // The answer closes both days in one record, from the first open date to today.
      await act(async () => screen.current.closeDay(true));
    }
    await expect.poll(() => closes()).toMatchObject([{ firstDate, date: today }]);
  },
);

test("each of two closes names what was sold on account since the one before", async () => {
  // Both bills carry today's business date, so the date can't tell which close they belong to;
  // their times have to.
  const owed = (id: string, onKhata: number, time: string) => ({
    ...{ id, items: [], total: onKhata, paymentMethod: "Credit", status: "completed", khata: { paid: 0, onKhata } },
    ...{ businessDate: today, time },
  });
  // The evening close covers yesterday from 14:00 to 22:00 and takes the bill of 20:00. The noon
  // close runs from there to today at 14:00 and takes the bill of 11:00.
  const evening = { closedAt: `${yesterday}T22:00:00+05:00`, nextBusinessDate: today, leavesDayOpen: true };
  const noon = { closedAt: `${today}T14:00:00+05:00`, nextBusinessDate: nextBusinessDate(today) };
  const { press, texts, until } = await openScreen(<DayClose />, {
    stored: {
      pos_business_day: nextBusinessDate(today),
      pos_completed_orders: [
        owed("INV-2", 50, `${today}T11:00:00+05:00`),
        owed("INV-1", 300, `${yesterday}T20:00:00+05:00`),
      ],
      pos_day_closes: [
        { id: "2", date: today, periodFrom: evening.closedAt, ...noon },
        { id: "1", date: yesterday, periodFrom: `${yesterday}T14:00:00+05:00`, ...evening },
      ],
    },
  });
  for (const [date, credit] of [
    [today, 50],
    [yesterday, 300],
  ]) {
    await press(`View day close ${date}`);
    // Label and amount join without a space because the text of the whole line is read at once.
    const shown = `Credit (customer accounts)Rs. ${credit}`;
    await until(() => expect(texts("[role=dialog] .amount-line")).toContain(shown));
    await press("Close", "[role=dialog] button");
  }
});

test("whoever miscounted the drawer reads at the last close how to set it right", async () => {
  // 9,058 counted against 9,508 expected is 450 short, as if two digits had been swapped.
  const short = { counted: 9_058, difference: -450, totals: { expected: 9_508 } };
  const closes = [today, yesterday].map((date) => ({ id: date, date, closedAt: `${date}T21:00:00+05:00`, ...short }));
  const { press, texts } = await openScreen(<DayClose />, { stored: { pos_day_closes: closes } });
  // The advice belongs to the latest close alone: once another close has followed, counting again
  // can't set the older one right.
  for (const [date, isSaid] of [
    [today, true],
    [yesterday, false],
  ]) {
    await press(`View day close ${date}`);
    expect(texts("[role=dialog]")[0]?.includes("close once more with Rs. 9,058 as opening cash")).toBe(isSaid);
    await press("Close", "[role=dialog] button");
  }
});

test("the opening cash is stored when its field is left, and counts before", async () => {
  const { shop, screen } = await openDay({ pos_day_openings: {} });
  // The total follows each keystroke, while the store stays empty until the field is left. Storing
  // at once would also keep the half-typed 2 and 25.
  for (const text of ["2", "25", "250"]) await act(async () => void screen.current.setOpening(text));
  expect([screen.current.totals.opening, shop.value("pos_day_openings")]).toEqual([250, {}]);
  await act(async () => screen.current.keepOpening());
  await expect.poll(() => shop.value("pos_day_openings")).toEqual({ [today]: "250" });
  expect(screen.current.opening).toBe("250");

  // A minus is a mistake that waits in its field.
  await act(async () => void screen.current.setOpening("−250"));
  // Leaving the field keeps the wrong text on the screen for correction, but the store holds on to
  // the last valid 250. A count that can't be read gives a difference of null, not a number.
  await act(async () => screen.current.keepOpening());
  await act(async () => screen.current.setCounted("−5"));
  expect([screen.current.opening, screen.current.difference]).toEqual(["−250", null]);
  expect(shop.value("pos_day_openings")).toEqual({ [today]: "250" });
  await act(async () => screen.current.closeDay());
  expect(problem).toHaveBeenLastCalledWith("Enter valid opening and counted cash.");
});

test("the opening cash is stored soon after it was typed, though its field is never left", async () => {
  const { shop, screen } = await openDay({ pos_day_openings: {} });
  await act(async () => void screen.current.setOpening("81821"));
  // keepOpening isn't called here, so the value must be stored by a delay of its own after typing.
  await act(() => vi.waitFor(() => expect(shop.value("pos_day_openings")).toEqual({ [today]: "81821" })));
  expect(screen.current.totals.opening).toBe(81_821);
});

test("goods that are scanned while the page is still open from last evening are no cash", async () => {
  const { shop, type, key, field, until } = await openScreen(<DayClose />, {
    stored: { pos_business_day: today, pos_day_openings: { [today]: "2000" } },
  });
  await until(() => expect(field("Opening cash").value).toBe("2000"));
  await type("Counted cash", "350");
  for (const label of ["Opening cash", "Counted cash"]) {
    // Imitates a barcode scanner: 13 characters, 5 milliseconds apart, with Enter at 65. That
    // speed is what sets a scan apart from typing.
    for (const [place, character] of [..."8961014001230"].entries()) {
      await key(character, field(label), { at: 5 * place });
      await type(label, field(label).value + character);
    }
    await key("Enter", field(label), { at: 65 });
  }
  // Both fields are back at the amounts from before the scan. An amount typed by hand afterwards
  // must still be accepted and stored.
  expect([field("Opening cash").value, field("Counted cash").value]).toEqual(["2000", "350"]);
  await type("Opening cash", "2500");
  await act(() => vi.waitFor(() => expect(shop.value("pos_day_openings")).toEqual({ [today]: "2500" })));
});

test("once cash has moved since the last close, the opening cash says which moment it means", async () => {
  const closedAt = new Date(Date.now() - 60_000);
  const close = { id: "1", date: yesterday, closedAt: closedAt.toISOString(), nextBusinessDate: today, user: "Sana" };
  const stored = { pos_business_day: today, pos_day_closes: [close] } as unknown as StoredForTest;
  const { field, until } = await openScreen(<DayClose />, { stored });
  // Follows the field's aria-describedby as a screen reader would. Without that attribute the
  // lookup finds nothing and gives undefined.
  const hint = () => document.getElementById(field("Opening cash").getAttribute("aria-describedby") ?? "")?.textContent;
  expect(hint()).toBeUndefined();
  const entry = { date: today, category: "Rent", description: "Shop", amount: 1000, paymentMethod: "cash" } as const;
  // The close was a minute ago, so this expense falls after it. From then on the opening cash and
  // the cash now in the drawer differ, and the hint must name the moment and the Rs. 1,000.
  await act(() => performEvent(recordExpense, { id: "exp-1", entry }));
  await until(() =>
    expect(hint()).toBe(`What was in the drawer on ${dayAndTime(closedAt.getTime())}. Rs. 1,000 has gone out since.`),
  );
});

test("the second period of a date has an opening of its own", () => {
  // With no close of that date, the date itself is the key. After one close of the same date the
  // key gets "#2", so the second period doesn't take over the first one's opening cash.
  expect(openingKey("2025-03-14", [{ date: "2025-03-13" }])).toBe("2025-03-14");
  expect(openingKey("2025-03-14", [{ date: "2025-03-14" }, { date: "2025-03-13" }])).toBe("2025-03-14#2");
});
