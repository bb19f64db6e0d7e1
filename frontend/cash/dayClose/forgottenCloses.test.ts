// @vitest-environment jsdom
import { afterEach, expect, test, vi } from "vitest";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { receivePayment } from "../../../shared/events/customerPayment";
import type { SaleOrder } from "../../../shared/records/sale";
import type { StockMove } from "../../../shared/records/stock";
import { stockOf } from "../../catalogue/testing/goods";
import { answerDateQuestion, DateQuestion } from "../../core/dateQuestion";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { performEvent } from "../../core/store/performEvent";
import { openRealShop } from "../../core/testing/realShop";
import { addLine } from "../../sale/cart/lines";
import { completeSale } from "../../sale/checkout/completeSale";
import { cashSale } from "../../sale/testing/cashSale";

// Each test sets its own clock through openForgetful, and without this it would leak into the next
// test.
afterEach(() => void vi.useRealTimers());

const DAY = 86_400_000;
const NOW = Date.parse("2025-06-10T12:00:00+05:00");
const { stored: goods, products } = stockOf({ price: 150 });
const cart = addLine([], products[0] as (typeof products)[0]) ?? [];
const seller = { cashier: "Sana", canCreditSale: true };
const sell = () => completeSale(cashSale(cart, products), seller);

/** A bill of so many days ago. */
const soldBefore = (days: number, more: Partial<SaleOrder> = {}) => {
  // A negative number of days gives a bill from after NOW, as the one of another counter below.
  const time = new Date(NOW - days * DAY);
  const bill = { id: `OLD-${days}`, items: [], total: 0, status: "completed", paymentMethod: "Cash" };
  // The extra fields come last, so they can replace any default of the bill.
  return { ...bill, time: time.toISOString(), businessDate: calendarBusinessDay(time), ...more };
};

/** Opens a shop that has never closed a day, at a moment that its PC takes for now. */
async function openForgetful(now: number, bills: object[]) {
  // Only Date is faked. Real timers keep running, so whatever waits on them while the shop opens
  // or sells can still finish.
  vi.useFakeTimers({ now, toFake: ["Date"] });
  const shop = await openRealShop({
    ...goods,
    pos_business_day: "2025-01-01",
    pos_completed_orders: bills,
    pos_customers: [{ id: 5, name: "Ali", status: "Active" }],
  });
  // Sells twice, the second time after the first sale is through, so a first bill that shifted the
  // date of the next one would show.
  return { shop, dates: async () => [(await sell()).businessDate, (await sell()).businessDate] };
}

test("who sells every day and never closes one sells with the date of today", async () => {
  const { dates } = await openForgetful(NOW, [soldBefore(1), soldBefore(40)]);
  expect(await dates()).toEqual(["2025-06-10", "2025-06-10"]);
});

/** Tries to sell, and answers the question that stops it. */
async function sellAnswering(isRight: boolean): Promise<string> {
  // The catch turns the rejection into a value to look at. A sale that goes through gives no
  // DateQuestion and fails the test on the next line. Answering does not sell anything here: the
  // caller has to sell again.
  const question = await sell().catch((error: unknown) => error);
  if (!(question instanceof DateQuestion)) throw new Error("Nobody was asked.");
  await answerDateQuestion(question, isRight);
  return question.message;
}

test("a wrong clock gets through at no bill, also where the screens hold none of the earlier ones", async () => {
  // What other counters have sold meanwhile, by whatever clock, says nothing of this one.
  const others = soldBefore(-390, { mirrored: true });
  // NOW plus 400 days is 15 Jul 2026. The mirrored bill is dated only ten days before that, so if
  // it counted as sold here, the gap would look short and the question would name another day than
  // 9 Jun 2025.
  const { dates } = await openForgetful(NOW + 400 * DAY, [others, soldBefore(1), soldBefore(40)]);
  expect(await sellAnswering(false)).toBe("Nothing was sold at this PC since 9 Jun 2025. Is today 15 Jul 2026?");
  // After the answer "no", sales go on under the date of this PC's last own bill, the one of the
  // day before NOW.
  expect(await dates()).toEqual(["2025-06-09", "2025-06-09"]);
  // A no holds for the day that was asked about: with the clock one day further the question has
  // to come again, or sellAnswering throws.
  vi.setSystemTime(NOW + 401 * DAY);
  await sellAnswering(false);
  // Once the clock is right again, its date counts without another question, in spite of the two
  // earlier refusals.
  vi.setSystemTime(NOW);
  expect(currentBusinessDay()).toBe("2025-06-10");
});

test("after a holiday all that is entered has today's date once somebody has said that it is right", async () => {
  // 10 June plus 40 days is 20 July, while the last bill is of 9 June, a gap long enough to be
  // asked about.
  const { shop, dates } = await openForgetful(NOW + 40 * DAY, [soldBefore(1)]);
  await sellAnswering(true);
  // Also before the first sale: a customer pays, or brings a phone back.
  expect(currentBusinessDay()).toBe("2025-07-20");
  await performEvent(receivePayment, {
    id: "RCV-1",
    customerId: "5",
    amount: 100,
    date: currentBusinessDay(),
    userName: "Sana",
  });
  expect(shop.value("pos_cash_txns")).toMatchObject([{ amount: 100, date: "2025-07-20" }]);
  expect(await dates()).toEqual(["2025-07-20", "2025-07-20"]);
  const moves = shop.value("pos_stock_moves") as StockMove[];
  // The set folds equal dates into one, so a single move with another date fails here, and so does
  // a shop without moves.
  expect(new Set(moves.map(({ date }) => date))).toEqual(new Set(["2025-07-20"]));
});
