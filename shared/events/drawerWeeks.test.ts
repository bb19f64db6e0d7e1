/*
 * Plays sales, corrections, refunds, expenses and day closes on a drawer held in memory. Two
 * things are checked: a close expects exactly the cash that moved since the one before, and a
 * day's first bill bears that day's date. The drawer keeps its lists under the names that the day
 * rules and the planned events read, so it can hand itself to them as what is stored. Its cash is
 * added up separately, without looking at dates or periods, which makes it an independent sum to
 * compare with. What a close plans is stored back, and later records are dated by it.
 */
import { expect, test } from "vitest";
import { calendarBusinessDay, daysBetween, localDay } from "../day/businessDay";
import { businessDays } from "../day/businessDays";
import { periodClosingDate } from "../day/closing";
import { openPeriod, periodTotals } from "../day/openPeriod";
import { withTimes } from "../day/recordTime";
import type { Expense } from "../records/cash";
import type { DayCloseRecord } from "../records/dayClose";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { dice } from "../testing/dice";
import { daysOf, momentsOf, SHOPS, type ShopHours, WEEKS } from "../testing/drawerWeeks";
import { closeBusinessDay } from "./closeBusinessDay";
import { recordExpense } from "./expenses";

const FIRST = "2025-03-03";
const HOUR = 3_600_000;
const DAY = 24 * HOUR;

/** One PC with its drawer. */
class Drawer {
  sales: SaleOrder[] = [];
  returns: SaleReturn[] = [];
  expenses: Expense[] = [];
  closes: DayCloseRecord[] = [];
  openDay = FIRST;
  /**
   * Stays undefined, so businessDays has to find the day from the rest of what the drawer holds.
   */
  lastBillDay = undefined;
  /**
   * The cash since the last close, by plain addition: a sale of 500, a refund of 200 and an
   * expense of 100 leave 200. It may go below zero, and the close must then expect the same
   * negative sum.
   */
  inDrawer = 0;

  sell(amount: number, now: number) {
    const time = new Date(now).toISOString();
    const bill = { cashier: "", items: [], subtotal: amount, discount: 0, tax: 0, total: amount, time };
    // Worked out before the bill is added, so a bill has no say in its own date.
    const { today: businessDate } = businessDays(this, now);
    const id = String(this.sales.length);
    this.sales.push({ ...bill, id, businessDate, paymentMethod: "Cash", status: "completed" });
    this.inDrawer += amount;
    return businessDate;
  }

  /** Of a bill of today, also one that was counted. */
  correct(amount: number, now: number) {
    const { today } = businessDays(this, now);
    // The latest bill of the open day. Without one, nothing is changed on either side, so the two
    // sums still agree.
    const corrected = this.sales.findLast(({ businessDate }) => businessDate === today);
    if (!corrected) return;
    // The bill keeps its time and date. If 500 of it were counted already and it grows by 40, the
    // next close has to expect those 40.
    this.sales = this.sales.map((bill) => (bill === corrected ? { ...bill, total: bill.total + amount } : bill));
    this.inDrawer += amount;
  }

  payBack(amount: number, now: number) {
    const { today: businessDate } = businessDays(this, now);
    const refund = { originalOrderId: "", refundTotal: amount, cashRefund: amount, time: new Date(now).toISOString() };
    this.returns.push({ ...refund, id: String(this.returns.length), type: "partial", items: [], businessDate });
    this.inDrawer -= amount;
  }

  /** Dated as the form proposes it, or as the calendar says. */
  spend(amount: number, now: number, isByCalendar: boolean) {
    // The two dates can differ, for instance after midnight or once the day was closed early; the
    // expense must be counted once either way.
    const date = isByCalendar ? localDay(now) : businessDays(this, now).today;
    const entry = { date, category: "Rent", description: "", amount, paymentMethod: "cash" };
    const request = { id: String(this.expenses.length), entry };
    const { changes } = recordExpense.plan(request, { ...this, known: undefined }, new Date(now));
    // A plan only says what is to be written, so the drawer stores it itself. Were nothing
    // planned, inDrawer would still fall and the next close would not match.
    this.expenses.push(...(changes?.pos_expenses?.upsert ?? []));
    this.inDrawer -= amount;
  }

  close(now: number) {
    // The period follows from the closes so far, so it must be taken before this close is added to
    // them.
    const period = openPeriod(businessDays(this, now), this.closes);
    const { sales, returns, expenses } = this;
    const records = { sales: withTimes(sales), returns: withTimes(returns), cash: [], expenses };
    const totals = periodTotals(period, 0, records);
    const close = {
      id: crypto.randomUUID(),
      date: periodClosingDate(period, records, now),
      periodFrom: new Date(period.from).toISOString(),
      closedAt: new Date(now).toISOString(),
      totals,
    };
    const { sets } = closeBusinessDay.plan({ close, openDate: period.openDate }, { ...this, cash: [] }, new Date(now));
    // The open day and the closes are both taken over, as the next date and the next period are
    // worked out from them.
    this.openDay = sets?.pos_business_day as string;
    this.closes = sets?.pos_day_closes as DayCloseRecord[];
    const { inDrawer } = this;
    this.inDrawer = 0;
    return { expected: totals.expected, inDrawer };
  }
}

test.each(WEEKS)("each rupee lies in one close: $name", (weeks) => {
  const drawer = new Drawer();
  const moments = momentsOf(weeks, FIRST);
  for (const { name, what, shown } of moments) {
    if (what !== "close") drawer.sell(what, shown);
    else {
      const { expected, inDrawer } = drawer.close(shown);
      expect(expected, name).toBe(inDrawer);
    }
  }
  // Turns dates into day numbers counted from 1, so 2025-03-05 is 3, and puts the oldest close
  // first.
  const closes = drawer.closes.map(({ date }) => daysBetween(FIRST, date) + 1).reverse();
  // Taken from now, whereas the drawer was only told the shown time. The difference below is how
  // many days the open day is ahead of the calendar.
  const today = calendarBusinessDay(moments.at(-1)?.now ?? 0);
  const ahead = daysBetween(today, drawer.openDay);
  expect({ closes, ahead }).toEqual({ closes: weeks.closes, ahead: weeks.ahead });
});

function expectOwnDates(shop: ShopHours) {
  const drawer = new Drawer();
  for (const { name, what, now, isOfItsDay } of daysOf(shop, FIRST)) {
    if (what === "close") drawer.close(now);
    else {
      const date = drawer.sell(what, now);
      if (isOfItsDay) expect(date, `${name}, ${JSON.stringify(shop)}`).toBe(calendarBusinessDay(now));
    }
  }
}

test.each(SHOPS)("each day's first bill has that day's date, whatever was counted before: $name", expectOwnDates);

test("so it has in every other shop", () => {
  for (let seed = 0; seed < 200; seed++) {
    const { below, chance } = dice(seed);
    // Draws of 30 and 20 open the shop at 19 and close it at 31, which is 7 in the morning of the
    // next day.
    const opens = 4 + below(34) / 2;
    const closes = opens + 2 + below(40) / 2;
    // Each extra count is kept or dropped by its own draw. In a shop open from 9 to 19 they fall
    // at 12 and 15.
    const shifts = [0.3, 0.6].filter(() => chance(0.4)).map((part) => opens + part * (closes - opens));
    expectOwnDates({ name: `${seed}`, opens, closes, counts: [...shifts, closes], forgets: below(9) });
  }
});

test("each rupee lies in one close whatever the hour and the clock", () => {
  for (let seed = 0; seed < 40; seed++) walkAtRandom(seed);
});

function walkAtRandom(seed: number): void {
  const { below, pick, chance } = dice(seed);
  const drawer = new Drawer();
  const told: string[] = [];
  let now = Date.parse(`${FIRST}T09:00:00`);
  let clockError = 0;
  for (let step = 0; step < 300; step++) {
    now += below(300) * 60_000;
    // The error stays until the next draw changes it. Real time only moves on, but the shown time
    // can jump back, by five days when 3 days ahead turns into 2 days behind.
    if (chance(0.03)) clockError = pick([0, 0, 3 * DAY, HOUR, -HOUR, -2 * DAY, -900 * DAY]);
    const [shown, amount] = [now + clockError, 1 + below(900)];
    const what = pick(["sell", "sell", "sell", "correct", "payBack", "spend", "close"]);
    // Noted before the step is done, so a failure message ends with the step that failed and the
    // day that was open before it.
    told.push(`${new Date(shown).toISOString()} ${what} ${amount}, open ${drawer.openDay}`);
    if (what === "spend") drawer.spend(amount, shown, chance(0.5));
    else if (what !== "close") drawer[what](amount, shown);
    else {
      const { expected, inDrawer } = drawer.close(shown);
      expect(expected, [`walk ${seed}`, ...told.slice(-12)].join("\n")).toBe(inDrawer);
    }
  }
}
