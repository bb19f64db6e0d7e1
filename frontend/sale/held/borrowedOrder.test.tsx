// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { borrowHeldOrder, onHold } from "../../../shared/events/heldOrders";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { SaleOrder } from "../../../shared/records/sale";
import { NO_SPLIT } from "../../../shared/sale/splitPayments";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { performEvent } from "../../core/store/performEvent";
import { openScreen } from "../../core/testing/openScreen";
import type { StoredForTest } from "../../core/testing/realShop";
import { addLine } from "../cart/lines";
import { saleIn } from "../draft/saleDraft";
import { POSSales } from "../screen/POSSales";

// jsdom can't lay a receipt out.
vi.mock("../receipt/ReceiptDialogBody", () => ({ ReceiptDialogBody: () => null }));

const SELLS = { canEditCart: true, canDeleteCartItem: true, canClearCart: true, canCompleteSale: true };
/**
 * Lacks the rights to discounts, tax exemption and credit, so allowedTerms takes all three off
 * ORDER when she takes it up.
 */
const CASHIER = { ...SELLS, canHoldOrder: true };
const OWNER = { ...CASHIER, canApplyOrderDiscount: true, canToggleTax: true, canCreditSale: true };

const { stored: goods, products } = stockOf({ id: 1, name: "Solar panel", price: 71_000 }, { id: 2, name: "Soap" });
const bilal = { customerId: "1", name: "Bilal", phone: "0300", credit: true, paid: 0, creditLimit: 0 };
/**
 * One panel at 71,000 less the discount of 3,000 comes to 68,000, the sum that the first test
 * expects on Bilal's account.
 */
const ORDER: HeldOrder = {
  ...{ id: "H-1", label: "Order 1", time: new Date().toISOString(), kissanCard: null, paymentMethod: "Cash" },
  ...{ items: addLine([], products[0] as (typeof products)[number]) ?? [], account: bilal },
  ...{ discountInput: "3000", taxEnabled: false, wholesale: false, showSplit: false, splitAmounts: NO_SPLIT },
};

/**
 * `order` overrides fields of the one held order, `stored` whole tables. `sale` reads the same
 * DraftStore as the screen, so a test can set a field directly and see the screen follow.
 */
async function openTill(order: Partial<HeldOrder>, posPermissions: Partial<typeof OWNER>, stored: StoredForTest = {}) {
  const drafts = new DraftStore();
  const till = await openScreen(
    <TabDrafts value={drafts}>
      <POSSales />
    </TabDrafts>,
    {
      stored: {
        ...goods,
        pos_customers: [{ id: 1, name: "Bilal", phone: "0300" }],
        pos_held_orders: [{ ...ORDER, ...order }],
        ...stored,
      },
      posPermissions,
    },
  );
  const { shop, press, texts, until } = till;
  const sale = saleIn(drafts);
  const held = () => shop.value("pos_held_orders") as HeldOrder[];
  return {
    ...till,
    sale,
    held,
    /** What the list shows. */
    waiting: () => texts(".held-count"),
    bills: () => (shop.value("pos_completed_orders") ?? []) as SaleOrder[],
    note: () => texts("[aria-label='Not on this bill']").join(),
    // Needs an empty cart, for with goods in it the same button puts them on hold. It waits for
    // exactly one line, so an order with more lines would fail here.
    async takeUp() {
      await press("Hold");
      await press("Order 1", "[data-held-order]");
      await until(() => expect(sale.get("cart")).toHaveLength(1));
    },
    complete: () => press("Complete Sale"),
    /** Once the card can have been read. */
    async answer(name: string) {
      await new Promise((rested) => setTimeout(rested, 750));
      await press(name);
    },
  };
}

const notices = vi.fn();
beforeEach(() => notices.mockClear());

test("an order that was only looked at is on hold as before, until it is sold", async () => {
  const { shop, takeUp, press, waiting, held, bills, sale, until, complete, notices: said } = await openTill({}, OWNER);
  for (const goBack of ["Clear", "Remove Solar panel"]) {
    await takeUp();
    expect(waiting()).toEqual([]);
    // What is typed into the cart must not reach the held record: after either way back the row
    // still has its discount of "3000", not "1".
    await act(async () => sale.set("discountInput", "1"));
    await press(goBack);
    expect([waiting(), onHold(held())]).toEqual([["1"], [expect.objectContaining(ORDER)]]);
  }
  await takeUp();
  await press("Clear");
  await press("Undo remove");
  expect([waiting(), sale.get("discountInput")]).toEqual([[], "3000"]);

  await press("Clear");
  const elsewhere = { id: "H-1", label: "Order 1", lastIn: "another window" };
  // Another window borrows the order while this one still offers the undo. mayComeBack then finds
  // it no longer lent to this window, shows the error and leaves the cart empty.
  await act(() => performEvent(borrowHeldOrder, elsewhere));
  await press("Undo remove");
  expect([said.at(-1), sale.get("cart")]).toEqual(["Order 1 is no longer held.", []]);

  await takeUp();
  await complete();
  await until(() => expect(bills()).toMatchObject([{ discount: 3000, khata: { onKhata: 68_000 } }]));
  // A sold order stays in the table, marked with the id of its bill in takenBy; onHold is what
  // leaves it out.
  expect([onHold(held()), held()]).toEqual([[], [expect.objectContaining({ takenBy: bills()[0]?.id })]]);
  expect(shop.failures).toEqual([]);
});

test("goods whose name was typed and not entered are missing on the order as it comes back", async () => {
  const { press, takeUp, sale, until, note } = await openTill({}, OWNER);
  await takeUp();
  // The text is left without Enter. restoredSale brings no search text back, so it can return only
  // through the order's list of refused goods.
  await act(async () => sale.set("cartSearch", "soap"));
  await press("Hold");
  await until(() => expect(sale.get("cart")).toEqual([]));
  await takeUp();
  expect(note()).toContain("“soap”, which wasn't entered");
});

test("an order that the next customer's goods came on is on hold again without its own", async () => {
  const {
    takeUp,
    press,
    complete,
    answer,
    waiting,
    held,
    bills,
    until,
    sale,
    texts,
    notices: said,
  } = await openTill({}, OWNER);
  await takeUp();
  await act(async () => sale.set("cart", (cart) => addLine(cart, products[1] as (typeof products)[number]) ?? cart));
  // The panel was the order's last own line. With it the order goes back on hold and its discount
  // leaves the sale, though the soap stays in the cart.
  await press("Remove Solar panel");
  expect([waiting(), sale.get("discountInput"), said]).toEqual([["1"], "", ["Order 1 is on hold again, as it was."]]);
  // Undo has to take the order up again as well as put the line back: the list is empty, the
  // discount is "3000" again and the cart has both lines.
  await press("Undo remove");
  expect([waiting(), sale.get("discountInput"), sale.get("cart").length]).toEqual([[], "3000", 2]);
  await press("Remove Solar panel");
  await complete();
  // Bilal is still on the sale although his goods are gone, so the till asks before it sells the
  // soap on his account.
  expect(texts("[role=dialog] li")).toEqual(["Customer Bilal, on account"]);
  await answer("Next customer");
  // The answer also withdraws the undo, so the panel can't come back into a sale that is now
  // somebody else's. The next press sells the soap for cash, and the order stays on hold
  // untouched.
  expect(texts("[aria-label='Undo remove']")).toEqual([]);
  await answer("Complete Sale");
  await until(() => expect(bills()).toMatchObject([{ paymentMethod: "Cash", items: [{ name: "Soap" }] }]));
  expect(onHold(held())).toEqual([expect.objectContaining(ORDER)]);
});

test("what another window has sold meanwhile isn't sold again", async () => {
  const { takeUp, complete, bills, sale, until, texts } = await openTill({ account: null }, OWNER);
  await takeUp();
  // The cart here still shows the line, but the order is now lent to another window. Completing
  // must open a dialog, make no bill and keep the line in the cart.
  await act(() => performEvent(borrowHeldOrder, { id: "H-1", label: "Order 1", lastIn: "another window" }));
  await complete();
  await until(() => expect(texts("[role=dialog] h2")).toHaveLength(1));
  expect([bills(), sale.get("cart").length]).toEqual([[], 1]);
});

test("a cashier reads what of the owner's terms she can't sell with, is asked once, and holds them for him", async () => {
  const { takeUp, note, held, press, complete, answer, bills, until, sale } = await openTill({}, CASHIER);
  const names = "discount of Rs. 3,000 · tax exemption · credit for Bilal";
  await takeUp();
  expect(note()).toContain(names);
  // Bilal himself stays on the sale; it is his credit flag that goes off.
  expect(sale.get("account")?.credit).toBe(false);

  await press("Hold");
  await until(() => expect(sale.get("cart")).toEqual([]));
  // heldOrderOf puts the terms from stillDropped back over those in the cart, so the owner's terms
  // are stored again although the cashier couldn't use them.
  expect(held()).toMatchObject([
    { discountInput: "3000", taxEnabled: false, account: { name: "Bilal", credit: true } },
  ]);

  await takeUp();
  // A dropped account counts as lacking while the same customer is on the sale without credit.
  // With Asim, customer 2, Bilal's credit is settled, but the discount is still missing and is
  // held again.
  await act(async () => sale.set("account", { ...bilal, customerId: "2", name: "Asim", credit: false, paid: "" }));
  expect(note()).not.toContain("Bilal");
  await press("Hold");
  await until(() => expect(sale.get("cart")).toEqual([]));
  expect(held()).toMatchObject([{ discountInput: "3000", account: { name: "Asim", credit: false } }]);

  await takeUp();
  await act(async () => sale.set("account", null));
  // Without a customer the discount and the tax exemption are still lacking, so the first press
  // makes no bill and asks. Once she agrees, the bill has a discount of 0.
  await complete();
  expect(bills()).toEqual([]);
  await answer("Sell without it");
  await until(() => expect(bills()).toMatchObject([{ discount: 0 }]));
});

test("the terms of an order that went back on hold are none of the next customer's", async () => {
  const { takeUp, note, held, press, until, sale } = await openTill({ account: null, wholesale: true }, CASHIER);
  await takeUp();
  expect(note()).toContain("wholesale rates");
  await press("Remove Solar panel");
  // The same goods come into the cart again, but no longer as the borrowed order, so stillDropped
  // ignores its wholesale rates. Holding them adds a second order with `wholesale` false beside
  // the first.
  await act(async () => sale.set("cart", ORDER.items));
  expect(note()).toBe("");
  await press("Hold");
  await until(() => expect(sale.get("cart")).toEqual([]));
  expect(held()).toMatchObject([{ wholesale: true }, { wholesale: false }]);
});

test("credit that the shop has switched off meanwhile isn't sold as cash without a word", async () => {
  const { takeUp, shop, note, complete, bills, sale } = await openTill({}, OWNER);
  await takeUp();
  // Credit goes off and on again. Once taken off the account it doesn't return with the setting,
  // so the note has to go on naming it.
  for (const creditSales of [false, true]) {
    await act(async () => shop.changeOutside({ pos_customer_sales_settings: { creditSales } }));
  }
  expect([note(), sale.get("account")?.credit]).toEqual([expect.stringContaining("credit for Bilal"), false]);
  await complete();
  expect(bills()).toEqual([]);
  // Giving the same customer credit again settles the dropped term, and the note goes away.
  await act(async () => sale.set("account", (account) => account && { ...account, credit: true }));
  expect(note()).toBe("");
});

test("money that was typed for an order comes back with it only while it can't have been received", async () => {
  const typed = { account: { ...bilal, paid: 20_000 }, showSplit: true, splitAmounts: { ...NO_SPLIT, card: "500" } };
  const receipt = {
    id: "R",
    party: "customer",
    partyId: "1",
    date: "2026-01-02",
    type: "receipt",
    debit: 0,
    credit: 9,
  };
  const may = { ...OWNER, canSplitPayment: true };
  const time = new Date(Date.now() - 60_000).toISOString();
  // Answers the amount paid, the card amount, whether the note lists the payment as lost, and
  // whether holding again warns that it isn't taken yet. Money that is kept gives "20000", "500",
  // false, true; money that is dropped gives two empty strings, true, false.
  const payments = async (order: Partial<HeldOrder>, stored: StoredForTest = {}) => {
    const till = await openTill({ ...typed, time, ...order }, may, stored);
    await till.takeUp();
    const { sale, note, press, until } = till;
    const seen = [sale.get("account")?.paid, sale.get("splitAmounts").card, note().includes("Paid now Rs. 20,000")];
    await press("Hold");
    await until(() => expect(sale.get("cart")).toEqual([]));
    return [...seen, till.notices.some((each) => each.startsWith("Paid now Rs. 20,000, Card Rs. 500: typed"))];
  };
  const today = { businessDate: currentBusinessDay() };
  expect(await payments(today)).toEqual(["20000", "500", false, true]);
  // Either day is enough to drop the money: here the business day differs though the order is a
  // minute old, and in the next case the calendar day does.
  expect(await payments({ businessDate: "2025-01-01" })).toEqual(["", "", true, false]);
  expect(await payments({ ...today, time: "2025-01-01T09:00:00Z" })).toEqual(["", "", true, false]);
  // Received on a PC whose clock is behind.
  const paid = { pos_ledger_txns: [{ ...receipt, createdAt: new Date(Date.now() - 600_000).toISOString() }] };
  // The receipt is dated ten minutes back and the order one, so comparing times would miss it. The
  // count finds it: 0 payments at the time of holding, 1 now.
  expect(await payments({ ...today, paidApart: 0 }, paid)).toEqual(["", "", true, false]);
  // The same receipt was already counted when the order was held, 1 against 1, so the typed money
  // is still open.
  expect(await payments({ ...today, paidApart: 1 }, paid)).toEqual(["20000", "500", false, true]);
  // With a bill on credit, which was withdrawn once its answer was lost.
  const withBill = { pos_ledger_txns: [{ ...receipt, id: "INV-1:khata:paid", createdAt: new Date().toISOString() }] };
  // isPaidWithBill leaves this receipt out, so the count stays 0 and the money is kept, even
  // though the receipt is newer than the order.
  expect(await payments({ ...today, paidApart: 0 }, withBill)).toEqual(["20000", "500", false, true]);
  // Held by a version before, which counted none, or what was paid with a bill, too.
  expect(await payments(today, paid)).toEqual(["20000", "500", false, true]);
  const countedBefore = { paymentsBefore: 2 };
  // isPaymentOld doesn't read paymentsBefore. Without paidApart it counts receipts newer than the
  // order, and one that is nine minutes older gives 0.
  expect(await payments({ ...today, ...countedBefore }, paid)).toEqual(["20000", "500", false, true]);
  const since = { pos_ledger_txns: [{ ...receipt, createdAt: new Date().toISOString() }] };
  // Again there is no count, but this receipt is newer than the order: 1 instead of 0, so the
  // money is dropped.
  expect(await payments(today, since)).toEqual(["", "", true, false]);
});

test("a bill that was to go on credit comes back with its customer still to be chosen", async () => {
  const { takeUp, press, sale, until, texts, shop } = await openTill({ account: null }, OWNER);
  await takeUp();
  await press("Credit");
  await press("Hold");
  await until(() => expect(sale.get("cart")).toEqual([]));
  expect(texts("[aria-label='Choose a customer']")).toEqual([]);
  await takeUp();
  // With no customer on the sale, the order stores `searchedFor` as "credit", and taking it up
  // opens the choice of a customer again. Holding had closed it for the next sale.
  expect([sale.get("searchedFor"), texts("[aria-label='Choose a customer']").length]).toEqual(["credit", 1]);
  await press("Clear");
  await act(async () => shop.changeOutside({ pos_customer_sales_settings: { customerSelection: false } }));
  await takeUp();
  // With the choice of customers switched off, allowedTerms answers null for `searchedFor`,
  // whatever the order stored.
  expect(sale.get("searchedFor")).toBeNull();
});
