// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { MemoryRouter } from "react-router";
import { expect, test, vi } from "vitest";
import { localDay } from "../../../../shared/day/businessDay";
import type { SaleOrder } from "../../../../shared/records/sale";
import type { SaleReturn } from "../../../../shared/records/saleReturn";
import { AuthContext } from "../../../core/auth";
import { OrdersProvider, type TimedSale, useOrders } from "../../../core/providers/orders";
import { showToast } from "../../../core/showToast";
import { signedIn } from "../../../core/testing/openScreen";
import { openRealShop } from "../../../core/testing/realShop";
import { renderHook } from "../../../core/testing/renderHook";
import { bulkReturnAmounts, type CancelPlan, checkUncollectedPlans } from "./cancelPlans";
import { useBulkCancellation } from "./useBulkCancellation";

/**
 * Taken once when the module loads, so the bills and the direct plan checks further down are all
 * measured against the same day.
 */
const TODAY = localDay(new Date());
/**
 * One piece at 100, so a default bill totals 100 and puts one piece back into stock when it is
 * cancelled.
 */
const shirt = { cartId: "1-", productId: 1, name: "Shirt", sku: "S-1", quantity: 1, price: 100 };
const bill = (id: string, more: Partial<SaleOrder> = {}): SaleOrder => ({
  id,
  cashier: "Ali",
  items: [shirt],
  subtotal: 100,
  discount: 0,
  tax: 0,
  total: 100,
  paymentMethod: "Cash",
  time: new Date().toISOString(),
  businessDate: TODAY,
  status: "completed",
  ...more,
});
/**
 * Nothing was paid and all 100 went on the account, so this bill never counts in the drawer.
 */
const onCredit = { paymentMethod: "Credit", customerId: "7", khata: { paid: 0, onKhata: 100, balance: 100 } };
/**
 * 5 paid and 95 owed still make up the total of 100; only the 5 can be in doubt.
 */
const withAdvance = { ...onCredit, khata: { paid: 5, onKhata: 95, balance: 95 } };
/**
 * The same advance, but entered as card money: it counts as paid, yet can't be taken back as never
 * received.
 */
const paidByCard = { ...withAdvance, payments: { cash: 0, card: 5, bank: 0, easypaisa: 0 } };
const variant = { id: 1, productId: 1, sku: "S-1", barcode: "", price: 100, cost: 50, discount: 0, stock: 5 };

/**
 * Stores the bills in a test shop and renders the hook beside `useOrders` under the same
 * providers, so a test ticks the very order objects that the provider holds.
 */
async function openShop(bills: SaleOrder[]) {
  const shop = await openRealShop({
    pos_completed_orders: bills,
    pos_variants: [{ ...variant, lowStockLimit: 0 }],
    pos_customers: [{ id: 7, name: "Bilal" }],
  });
  const auth = signedIn({ posPermissions: { canProcessReturn: true, canCancelOrders: true } });
  const around = (screen: ReactNode) => (
    <MemoryRouter>
      <AuthContext value={auth}>
        <OrdersProvider>{screen}</OrdersProvider>
      </AuthContext>
    </MemoryRouter>
  );
  const screen = await renderHook(() => ({ bulk: useBulkCancellation(() => undefined), ...useOrders() }), around);
  // Read anew at each call, because every render replaces `screen.current`; a copy kept from
  // earlier would act on old state.
  const bulk = () => screen.current.bulk;
  // Ticking looks its bill up in the loaded list, so nothing may go on before all the bills have
  // arrived.
  await expect.poll(() => act(async () => screen.current.completedOrders.length)).toBe(bills.length);
  const tick = (id: string) => {
    const order = screen.current.completedOrders.find((each) => each.id === id) as TimedSale;
    return act(async () => bulk().tick(order, true));
  };
  return { shop, bulk, tick, confirm: () => act(() => bulk().confirm()) };
}

test("a run that stops goes on with the bill that it stopped at, and cancels none twice", async () => {
  const { shop, bulk, tick, confirm } = await openShop([
    bill("A"),
    bill("B", onCredit),
    bill("C"),
    bill("OLD", { businessDate: "2024-01-05" }),
  ]);
  for (const id of ["A", "B", "C", "OLD"]) await tick(id);
  // OLD was ticked too, but `tick` passes over a bill of another business day, which leaves A, B
  // and C.
  expect(bulk().count).toBe(3);
  await act(async () => bulk().review());
  await act(async () => bulk().setConfirmed(true));

  // Somebody else takes the last bill back meanwhile.
  shop.database.setMany({
    pos_completed_orders: JSON.stringify([bill("A"), bill("B", onCredit), bill("C", { status: "fully_returned" })]),
  });
  await confirm();
  expect(bulk().error).toContain("active business-day unreturned bills");
  // A and B were written and unticked one by one before C was refused, so C alone is still ticked
  // and the batch stays open.
  expect([bulk().doneCount, bulk().count, bulk().isAllDone]).toEqual([2, 1, false]);

  // A and B now stand as returned and C can be cancelled again; the second attempt gets through
  // only if it leaves the first two out.
  shop.changeOutside({
    pos_completed_orders: [
      bill("A", { status: "fully_returned" }),
      bill("B", { ...onCredit, status: "fully_returned" }),
      bill("C"),
    ],
  });
  await confirm();
  expect([bulk().error, bulk().isAllDone, bulk().count]).toEqual(["", true, 0]);

  const returns = shop.value("pos_returns") as SaleReturn[];
  // The newest return stands first. Each cash bill takes 100 off the day's cash instead of
  // refunding it, while B, on which nothing was paid, needs no correction.
  expect(returns.map((record) => [record.originalOrderId, record.cashRefund, record.cashCorrection])).toEqual([
    ["C", 0, 100],
    ["B", 0, undefined],
    ["A", 0, 100],
  ]);
  expect(returns[1]).toMatchObject({ khataRefund: 100, orderCancellation: true });
  // Both attempts belong to one batch, so they share its tag and therefore the whole reason.
  expect(new Set(returns.map(({ reason }) => reason)).size).toBe(1);
  expect(returns[0]?.reason).toMatch(/^Cancelled before payment — no cash refund: .* \[Batch-[0-9a-f-]{36}\]$/);
  // 5 in stock and one shirt from each of three bills make 8; a bill cancelled twice would show
  // here as 9.
  expect(shop.value("pos_variants")).toMatchObject([{ stock: 8 }]);
});

test("what a run can't settle stops it before anything is written", async () => {
  const { shop, bulk, tick, confirm } = await openShop([bill("A"), bill("B", { paymentMethod: "Card" })]);
  await act(async () => bulk().setMode("paid"));
  const refused = vi.spyOn(showToast, "error");
  await act(async () => bulk().review());
  // Nothing is ticked yet, so `plansFor` throws and no batch is opened.
  expect(refused).toHaveBeenCalledWith("Select between 1 and 50 current-day bills.");
  for (const id of ["A", "B"]) await tick(id);
  await act(async () => bulk().review());
  await confirm();
  // Without the confirmation tick `confirm` returns before the run begins, so there isn't even an
  // error.
  expect(bulk().error).toBe("");
  await act(async () => bulk().setConfirmed(true));
  await confirm();
  // B is a card bill. All plans are checked before the first write, so A, which could have been
  // settled, is left alone as well.
  expect(bulk().error).toContain("This batch supports cash and credit bills.");
  expect(shop.value("pos_returns") ?? []).toEqual([]);
});

// With the advance never received, 95 comes off the account and 5 off the day's cash; with it
// received, all 100 goes to the account.
test.each([
  ["uncollected", { khataRefund: 95, cashCorrection: 5, cashRefund: 0 }],
  ["paid", { khataRefund: 100, cashRefund: 0 }],
] as const)(
  "a bill with an advance is cancelled only once somebody has said what became of it: %s",
  async (mode, settled) => {
    const { shop, bulk, tick, confirm } = await openShop([bill("A", withAdvance), bill("B")]);
    await tick("A");
    await act(async () => bulk().review());
    await act(async () => bulk().setConfirmed(true));
    // The advance of 5 empties the mode at review, and an empty mode blocks the run although it
    // has been confirmed.
    expect([bulk().mode, bulk().doubtful, bulk().canConfirm]).toEqual(["", 5, false]);
    await confirm();
    expect(shop.value("pos_returns") ?? []).toEqual([]);
    await act(async () => bulk().setMode(mode));
    await confirm();
    expect(shop.value("pos_returns")).toMatchObject([settled]);

    // It says nothing of other bills.
    await tick("B");
    await act(async () => bulk().review());
    // B is a cash bill without an advance, so the review keeps the last answer instead of asking
    // again.
    expect(bulk().mode).toBe(mode);
  },
);

/**
 * A plan built by hand. Its single piece equals what the bill sold, so it counts as whole, and
 * `toAccount` follows the payment method.
 */
const plan = (amount: number, more: Partial<SaleOrder> = {}): CancelPlan => ({
  returnId: "RTN-1",
  order: { ...bill("A", more), time: new Date() } as TimedSale,
  quantities: { "1-": 1 },
  amount,
  toAccount: more.paymentMethod === "Credit" ? amount : 0,
  markup: 0,
});

test("the money of cancelled bills: handed back, put on the account, or taken off the day's cash", () => {
  const onAccount = [plan(40, onCredit), plan(100, withAdvance)];
  const plans = [plan(100), plan(250.1), plan(300.2), ...onAccount, plan(70, { paymentMethod: "Card" })];
  // Cash is 100 + 250.1 + 300.2 = 650.3 and the account 40 + 100 = 140. The card bill's 70 enters
  // none of the sums.
  expect(bulkReturnAmounts(plans, false)).toEqual({ cashRefund: 650.3, creditAdjustment: 140, cashCorrection: 0 });
  // The three cash bills and the advance of 5 make 655.3; the account gets 40 + 95 = 135.
  expect(bulkReturnAmounts(plans, true)).toEqual({ cashRefund: 0, creditAdjustment: 135, cashCorrection: 655.3 });
});

test.each([
  ["a cash bill", {}, ""],
  ["an unpaid credit bill", onCredit, ""],
  ["a cash bill of another day", { businessDate: "2024-01-05" }, "today's full, unreturned cash bill"],
  ["a bill that took an exchange", { exchange: { returnId: "R", orderId: "", amount: 5 } }, "today's full"],
  ["a credit bill with a payment", withAdvance, ""],
  [
    "a credit bill with a payment by card",
    paidByCard,
    `Rs. 5 of this bill was paid. Choose "Payment received / credit return": it then stands to the customer's credit`,
  ],
  ["credit without a customer", { paymentMethod: "Credit" }, "not sold on a customer's account"],
])("never paid: %s", (_what, more, refusal) => {
  const check = () => checkUncollectedPlans([plan(100, more)], TODAY);
  // An empty refusal means that the bill passes; otherwise the text need only be a part of the
  // message.
  if (refusal) expect(check).toThrow(refusal);
  else expect(check).not.toThrow();
});
