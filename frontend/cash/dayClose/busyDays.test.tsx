// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { editBill } from "../../../shared/events/billEdit";
import { recordCashEntry } from "../../../shared/events/cashEntry";
import { cancelPayment, correctPayment, newPaymentId, receivePayment } from "../../../shared/events/customerPayment";
import { cancelExchange } from "../../../shared/events/exchange";
import { recordExpense } from "../../../shared/events/expenses";
import { savePurchase } from "../../../shared/events/purchase";
import { returnWithoutReceipt } from "../../../shared/events/receiptlessReturn";
import { returnSoldGoods } from "../../../shared/events/saleReturn";
import { recordSupplierEntry } from "../../../shared/events/supplierAccount";
import { momentId } from "../../../shared/ids";
import { money, toPaisa } from "../../../shared/money/money";
import type { SessionUser } from "../../../shared/records/account";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import type { Purchase } from "../../../shared/records/purchase";
import type { SaleOrder } from "../../../shared/records/sale";
import { newReturnId } from "../../../shared/returns/restock";
import { dice } from "../../../shared/testing/dice";
import { stockOf } from "../../catalogue/testing/goods";
import { type Auth, AuthContext } from "../../core/auth";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { CashBookProvider } from "../../core/providers/cashBook";
import { ExpensesProvider, useExpenses } from "../../core/providers/expenses";
import { LedgerProvider } from "../../core/providers/ledger";
import { OrdersProvider } from "../../core/providers/orders";
import { showToast } from "../../core/showToast";
import { performEvent } from "../../core/store/performEvent";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { pendingExchangeCredit } from "../../returns/pendingExchangeCredit";
import { heldEditContext } from "../../sale/billEdit/editContext";
import { openBill } from "../../sale/billEdit/openBill";
import { previewBillEdit } from "../../sale/billEdit/previewBillEdit";
import { addLine } from "../../sale/cart/lines";
import { completeSale, saleFigures } from "../../sale/checkout/completeSale";
import type { SaleToComplete } from "../../sale/checkout/saleToComplete";
import { cashSale } from "../../sale/testing/cashSale";
import { useDayClose } from "./useDayClose";

/** The same adventures in every run. */
const { below, pick } = dice(5);

/**
 * Twelve goods with prices from Rs. 50 upwards, most of them with paisa, so that rounding is
 * exercised. The stock is far larger than 200 bills can use up, so no sale fails for want of
 * goods.
 */
const { stored, products } = stockOf(
  ...Array.from({ length: 12 }, () => ({ price: (below(60_000) + 5_000) / 100, stock: 100_000 })),
);
const KARACHI = "+05:00";
const CUSTOMER = { customerId: "5", name: "Bilal", phone: "", credit: true, creditLimit: 0 };
const SELLER = { cashier: "Sana", canCreditSale: true };

/** The cash in the drawer, in paisa, as a hand that puts it in and takes it out would count it. */
let drawer = 0;
/**
 * Counts in whole paisa, because hundreds of additions of decimal rupees would drift and break the
 * exact comparisons below. A negative amount takes cash out.
 */
const put = (rupees: number) => {
  drawer += toPaisa(rupees);
};
const take = (rupees: number) => put(-rupees);

/**
 * Rings up one random bill and, beside it, works out by hand what that does to the drawer. The
 * hand count must not use the day close's own figures, or the test would compare them with
 * themselves.
 */
async function sell(): Promise<void> {
  // One to four picks, with the same product possible twice. If addLine refuses a pick, the cart
  // stays as it was.
  const cart = Array.from({ length: below(4) + 1 }).reduce<SaleToComplete["cart"]>(
    (lines) => addLine(lines, pick(products), below(3) + 1) ?? lines,
    [],
  );
  const sale = cashSale(cart, products, { exchange: pendingExchangeCredit() });
  const { total, due } = saleFigures(sale);
  // Cash is listed twice and so comes up about twice as often as another way.
  const way = pick(["Cash", "Cash", "Card", "Split", "Kissan Card", "Credit"]);
  if (way === "Cash") put(due);
  // With an exchange in the bill, the card isn't used: the sale stays the cash sale it was made
  // as, and the amount due goes into the drawer.
  if (way === "Card" && !sale.exchange) sale.paymentMethod = way;
  else if (way === "Card") put(due);
  // Just the part that isn't on the card reaches the drawer: of Rs. 500 due with 200 by card, 300
  // is put in.
  if (way === "Split") {
    const card = below(due + 1);
    sale.showSplit = true;
    sale.splitAmounts = { card: String(card), bank: "", easypaisa: "" };
    put(due - card);
  }
  // Nothing is put in the drawer for this way of paying.
  if (way === "Kissan Card") sale.kissanCard = { name: "Aslam", cnic: "3520212345671", reference: "" };
  // A random part is paid at once and goes into the drawer; the rest goes on the customer's
  // account and moves no cash.
  if (way === "Credit") {
    const paid = below(due + 1);
    sale.account = { ...CUSTOMER, paid: String(paid) };
    put(paid);
  }
  // What the new goods leave of an exchange goes back the way that the old ones were paid.
  const { amount = 0, khata = 0 } = sale.exchange ?? {};
  // For goods worth 500, of which 100 was on account, exchanged for goods worth 300, the customer
  // gets 500 - 300 - 100 = 100 in cash. Without an exchange the sum is negative or zero, and
  // nothing is taken.
  take(Math.max(0, money(amount - total - khata)));
  await completeSale(sale, SELLER);
}

let shop: RealShop;
/**
 * Reads the shop's store at each call, so it works just after the test has opened the shop, and
 * sees what the last event wrote.
 */
const bills = () => shop.value("pos_completed_orders") as SaleOrder[];
/** What of a bill was never paid: it took the place of goods on account. */
const unpaidOf = ({ exchange, total }: SaleOrder) =>
  exchange ? Math.max(0, money((exchange.khata ?? 0) - Math.max(0, exchange.amount - total))) : 0;

/**
 * Takes back one piece from the first line of a random bill, of whatever day. It does nothing
 * while an exchange is pending, or if the bill is no longer "completed".
 */
async function takeBack(): Promise<void> {
  const bill = pick(bills());
  if (bill.status !== "completed" || pendingExchangeCredit()) return;
  const [line] = bill.items;
  if (!line) return;
  const request = {
    id: newReturnId(),
    orderId: bill.id,
    quantities: { [line.cartId]: 1 },
    reason: "Other",
    user: "Sana",
  };
  // About a third become exchanges. Those pay out nothing now: the credit stays pending until a
  // later sale uses it or the exchange is cancelled.
  const exchanging = below(3) === 0;
  const { amount } = await performEvent(returnSoldGoods, { ...request, exchanging });
  // A bill on account is refunded without cash. Others, card bills included, are paid back from
  // the drawer, less what was never paid: a refund of 200 with 50 unpaid takes out 150.
  if (!exchanging && bill.paymentMethod !== "Credit") take(Math.max(0, money(amount - unpaidOf(bill))));
}

/**
 * Sends back a whole cash bill as not collected. The sale had already put its money in the hand
 * count, so the full total comes out again. Bills with an exchange are skipped, as their total
 * isn't what was put in.
 */
async function cancelUncollected(): Promise<void> {
  const [bill] = bills();
  if (bill?.paymentMethod !== "Cash" || bill.status !== "completed" || bill.exchange) return;
  if (bill.businessDate !== currentBusinessDay()) return;
  const quantities = Object.fromEntries(bill.items.map(({ cartId, quantity }) => [cartId, quantity]));
  const request = { id: newReturnId(), orderId: bill.id, quantities, reason: "Not paid", user: "Sana" };
  await performEvent(returnSoldGoods, { ...request, uncollected: true });
  take(bill.total);
}

/**
 * Gives the lines of an open-day bill new random quantities, so its total may rise or fall. Bills
 * of a closed date are left alone, as are those that were fully returned.
 */
async function correctBill(): Promise<void> {
  const bill = bills().find(({ paymentMethod, exchange }) => ["Cash", "Credit"].includes(paymentMethod) && !exchange);
  if (!bill || bill.status === "fully_returned" || bill.businessDate !== currentBusinessDay()) return;
  const opened = await openBill(bill.id);
  const items = opened.cart.map((line) => ({ ...line, quantity: below(4) + 1 }));
  const change = { items, reason: "Miscounted", user: "Sana" };
  // The preview yields both the request to save and the audit with the amounts, so the hand count
  // uses the same edit that is stored.
  const edit = previewBillEdit(opened.billEditing, change, heldEditContext(opened.billEditing.order));
  await performEvent(editBill, { bill, request: edit.request });
  const { difference, cashRefund } = edit.audit;
  // A cash bill settles the whole difference in the drawer, and a negative one takes cash out. On
  // a credit bill just the cash refund moves; the rest is a matter of the account.
  if (bill.paymentMethod === "Cash") put(difference);
  else take(cashRefund);
}

const around = (screen: ReactNode) => (
  <AuthContext value={{ user: { name: "Sana" } as SessionUser, canFeature: () => true } as unknown as Auth}>
    <OrdersProvider>
      <ExpensesProvider>
        <CashBookProvider>
          <LedgerProvider>{screen}</LedgerProvider>
        </CashBookProvider>
      </ExpensesProvider>
    </OrdersProvider>
  </AuthContext>
);

// Each bill is saved, shown and counted: long beside other tests.
test("the drawer holds what was put in and taken out since the last close, on three days with 200 bills", {
  timeout: 90_000,
}, async () => {
  // The clock and the intervals alone are faked. setTimeout stays real, so that polling and
  // asynchronous saving go on while the date jumps ahead.
  vi.useFakeTimers({
    toFake: ["Date", "setInterval", "clearInterval"],
    now: new Date(`2025-03-10T09:00:00${KARACHI}`),
  });
  onTestFinished(() => void vi.useRealTimers());
  // Refusals come as error toasts, so they are collected here and must be none at the end.
  // Otherwise a refused action could pass unnoticed.
  const problems = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
  shop = await openRealShop({
    ...stored,
    pos_customers: [{ id: 5, name: "Bilal", phone: "" }],
    pos_suppliers: [{ id: 7, name: "Madina Traders" }],
    pos_customer_sales_settings: { customerSelection: true, creditSales: true },
  });
  const screen = await renderHook(
    () => ({
      close: useDayClose(() => undefined),
      expenses: useExpenses(),
    }),
    around,
  );
  // A function, because the business day moves on during the run and a value read once would go
  // stale.
  const today = () => screen.current.close.period.today;

  // Returns and corrections are listed twice to come up more often. An event that doesn't fit the
  // moment returns early and leaves both counts as they are.
  const events: (() => Promise<unknown>)[] = [
    takeBack,
    takeBack,
    cancelUncollected,
    correctBill,
    correctBill,
    async () => {
      // Cancelling an exchange pays out its value in cash, without the part that was on account.
      const pending = pendingExchangeCredit();
      if (!pending) return;
      take(money(pending.amount - (pending.khata ?? 0)));
      await performEvent(cancelExchange, pending);
    },
    async () => {
      if (pendingExchangeCredit()) return;
      const lines = [{ variantId: products[0]?.id as number, qty: 1, name: "Goods" }];
      const request = { id: newReturnId(), lines, reason: "Other", user: "Sana" };
      // The amount is taken from the event's answer, since the request names goods but no price.
      take((await performEvent(returnWithoutReceipt, request)).amount);
    },
    async () => {
      // Amounts run from 1.00 to 100.98. A bank expense is recorded like a cash one but must leave
      // the drawer as it is.
      const [amount, paymentMethod] = [below(9_999) / 100 + 1, pick(["cash", "bank"])];
      const entry = { date: today(), category: "Rent", description: "Tea", amount, paymentMethod };
      await performEvent(recordExpense, { id: momentId("exp-", Date.now()), entry });
      if (paymentMethod === "cash") take(amount);
    },
    async () => {
      const [expense] = screen.current.expenses.expenses;
      // What is taken out of a closed day changes no drawer any more.
      if (!expense || expense.date < screen.current.close.period.openDate) return;
      await performEvent(recordExpense, { id: expense.id, entry: null });
      if (expense.paymentMethod === "cash") put(expense.amount);
    },
    async () => {
      const amount = below(99_999) / 100 + 1;
      const [direction, method] = [pick(["in", "out"]), pick(["cash", "bank", "cheque"])] as const;
      const entry = { date: today(), direction, head: "Bank", amount, method };
      await performEvent(recordCashEntry, { id: momentId("ctxn-", Date.now()), entry });
      if (method === "cash") (direction === "in" ? put : take)(amount);
    },
    async () => {
      const amount = below(99_999) / 100 + 1;
      // This entry names no payment method and counts as cash, so its full amount leaves the
      // drawer.
      const payment = { supplierId: "7", type: "payment", side: "debit", refNo: "", description: "" } as const;
      await performEvent(recordSupplierEntry, { id: crypto.randomUUID(), ...payment, date: today(), amount });
      take(amount);
    },
    async () => {
      const id = newPaymentId();
      await performEvent(receivePayment, { id, customerId: "5", amount: 200.25, date: today(), userName: "Sana" });
      // A cancelled payment leaves 0 in the drawer, a corrected one 99.5 and an untouched one
      // 200.25. The hand count books just this end result.
      const fate = below(3);
      if (fate === 0) await performEvent(cancelPayment, { id });
      if (fate === 1) await performEvent(correctPayment, { id, amount: 99.5, method: "cash" });
      put([0, 99.5, 200.25][fate] ?? 0);
    },
    async () => {
      // Three pieces at 33.35 make the 100.05 taken out below. The purchase is sent with a
      // totalCost of 0, so the cash must follow from its items. If it is cancelled again, nothing
      // is taken.
      const items = [{ productId: products[1]?.id as number, name: "Goods", sku: "", qty: 3, cost: 33.35 }];
      const bill = { supplierId: 7, supplier: "Madina Traders", invoice: "1", supplierInvoice: "", date: today() };
      const purchase = {
        ...bill,
        id: crypto.randomUUID(),
        paymentMode: "Cash",
        status: "Received",
        items,
        totalCost: 0,
      };
      await performEvent(savePurchase, { purchase: purchase as Purchase });
      if (below(2) === 0) return take(100.05);
      await performEvent(savePurchase, { purchase: purchase as Purchase, operation: "cancel" });
    },
  ];
  /** Somebody counts the drawer and begins with an empty one, at whatever hour. */
  const count = async (missing = 0) => {
    const { closes } = screen.current.close;
    await act(async () => screen.current.close.setCounted(String(money(drawer / 100 - missing))));
    // Written as 0 - missing because toBe tells -0 from 0: a plain minus would give -0 for an
    // exact count, and the comparison would fail.
    expect(screen.current.close.difference).toBe(0 - missing);
    // Pressed twice at once, as a hasty hand does: exactly one more close may come of it.
    await act(async () => {
      screen.current.close.closeDay(true);
      screen.current.close.closeDay(true);
    });
    await expect.poll(() => screen.current.close.closes).toHaveLength(closes.length + 1);
    // The counted cash is taken away, so the next period starts from nothing.
    drawer = 0;
  };
  // 200 bills at 20 minutes each are 66 hours and 40 minutes: from 9:00 on the 10th to 3:40 on the
  // 13th, when the business day is still the 12th.
  for (let bill = 0; bill < 200; bill += 1) {
    await act(sell);
    await act(() => vi.advanceTimersByTimeAsync(20 * 60_000));
    if (below(4) !== 0) await act(pick(events));
    // The bill's number stands on both sides so that a failure tells at which bill the counts
    // parted.
    await expect.poll(() => [bill, screen.current.close.totals.expected]).toEqual([bill, drawer / 100]);
    // About one round in fifteen closes the day, at any hour. A drawer at or below zero isn't
    // counted, since a negative amount can't be entered.
    if (below(15) === 0 && drawer > 0) await count();
  }
  expect(bills()).toHaveLength(200);
  expect(problems.mock.calls).toEqual([]);

  await act(sell);
  // Read before the count, because closing starts a new period and resets the totals.
  const { expected } = screen.current.close.totals;
  await count(0.4);
  expect(problems.mock.calls).toEqual([]);
  const closes = shop.value("pos_day_closes") as DayCloseRecord[];
  expect(closes[0]).toMatchObject({ counted: money(expected - 0.4), difference: -0.4, totals: { expected } });
  expect(closes.length).toBeGreaterThan(5);
  // Sold day and night, and however often it was counted, each bill has the date of its day.
  expect(shop.value("pos_business_day")).toBe("2025-03-12");

  // The next period begins with an empty drawer, and has what is sold from now on.
  await act(sell);
  // Both sides come from whole paisa, so an exact comparison holds.
  expect(screen.current.close.totals.expected).toBe(drawer / 100);
});
