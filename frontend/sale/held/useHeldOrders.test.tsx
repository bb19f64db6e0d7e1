// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { onHold } from "../../../shared/events/heldOrders";
import type { SessionUser } from "../../../shared/records/account";
import type { HeldOrder } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import { type Auth, AuthContext } from "../../core/auth";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useExchange } from "../../returns";
import { renewSale } from "../draft/renewSale";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { EMPTY_SALE, type SaleDraft, type SaleNow, saleIn, useSaleDraft, useSaleNow } from "../draft/saleDraft";
import { leaveSale } from "./leaveSale";
import { useHeldOrders } from "./useHeldOrders";

/**
 * The cart id serves as name and SKU too, so a test can tell lines apart by one letter. What is
 * given in `more` comes last and wins.
 */
const line = (cartId: string, more: Partial<CartLine> = {}): CartLine => ({
  cartId,
  productId: 1,
  name: cartId,
  sku: cartId,
  quantity: 2,
  stock: 10,
  originalPrice: 100,
  baseDiscount: 0,
  discount: 0,
  tradeDiscount: 0,
  price: 100,
  wholesale: false,
  ...more,
});
/**
 * `paid` is text here, as it is typed. The first test expects the number 500.5 on the held bill
 * and this same text again in the cart.
 */
const customer = { customerId: "7", name: "Ali", phone: "0300", credit: true, paid: "500.5", creditLimit: 0 };
const EVERYTHING = {
  canHoldOrder: true,
  canEditCart: true,
  canApplyOrderDiscount: true,
  canToggleTax: true,
  canWholesale: true,
  canSplitPayment: true,
  canCreditSale: true,
};

let shop: RealShop;
/**
 * The spy lives as long as the module, so its calls are cleared before each test. Without that,
 * the tests that count errors would also count those of earlier ones.
 */
const errors = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
beforeEach(async () => {
  shop = await openRealShop();
  errors.mockClear();
});

/**
 * Sets only the fields that are named and leaves the others of the draft alone. Filled with
 * `EMPTY_SALE`, it clears the sale.
 */
function fill(now: SaleNow, values: Partial<SaleDraft>): void {
  for (const [key, value] of Object.entries(values)) now.set(key as keyof SaleDraft, value);
}

/**
 * Each call makes a till of its own, with its own drafts, role and user, while `shop` is shared.
 * So a test can hold a bill on one till and look for it on the next.
 */
async function openSale(sale: Partial<SaleDraft>, may: Partial<typeof EVERYTHING> = {}, id = "u-1") {
  const permissions = { ...EVERYTHING, ...may } as typeof EVERYTHING & SalePermissions;
  const drafts = new DraftStore();
  const around = (screen: ReactNode) => (
    <AuthContext value={{ posPermissions: permissions, user: { id } } as unknown as Auth}>
      <TabDrafts value={drafts}>{screen}</TabDrafts>
    </AuthContext>
  );
  // A plain object, so changing it renders nothing. `isSaving` is asked at the moment of use and
  // can be switched in the middle of a hold, but `isPanelOpen` reaches the hook only with the next
  // render.
  const state = { isSaving: false, isPanelOpen: false };
  const screen = await renderHook(() => {
    const now = useSaleNow();
    const [account] = useSaleDraft("account");
    const exchanging = useExchange();
    const held = useHeldOrders({
      exchanging,
      permissions,
      isEditing: false,
      customer: account,
      isSaving: () => state.isSaving,
      whenNext: () => undefined,
      clearSale: () => fill(now, EMPTY_SALE),
      focusSearch: () => undefined,
      sayMissing: () => undefined,
      dismissUndo: () => undefined,
      isPanelOpen: state.isPanelOpen,
      setPanelOpen: (isOpen) => {
        state.isPanelOpen = isOpen;
      },
    });
    return { now, held, exchanging };
  }, around);
  // `now` is kept from the first render, but `bills` and `exchange` look at the latest one with
  // each call. A kept `held` would go on showing the list of an old render.
  const { now } = screen.current;
  await act(async () => fill(now, sale));
  return { now, state, bills: () => screen.current.held, exchange: () => screen.current.exchanging };
}

/** What is on hold or only borrowed from there. */
const stored = () => onHold((shop.value("pos_held_orders") ?? []) as HeldOrder[]);
/**
 * `handleHold` returns no promise to wait for, so the tests give the write and what follows it 30
 * ms.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve, 30));

test("a held sale comes back as it was, once", async () => {
  const sale = {
    cart: [line("A", { price: 90, discount: 10, tradeDiscount: 10 }), line("B", { quantity: 1 })],
    brought: [{ by: "A", from: "B", quantity: 1 }],
    account: customer,
    discountInput: "20",
    cartTaxEnabled: false,
    showSplit: true,
    splitAmounts: { card: "5", bank: "", easypaisa: "" },
    kissanCard: { name: "Ali", cnic: "1", reference: "" },
    chosenBefore: { customerId: "7", cnic: "1" },
  };
  const { now, state, bills } = await openSale(sale);
  // Both presses come before the first write is answered. The first has marked the hook as busy by
  // then, so the second does nothing and there is one bill, not two.
  await act(async () => {
    bills().handleHold();
    bills().handleHold();
    await settled();
  });
  expect(stored()).toMatchObject([{ label: "Order 1", account: { paid: 500.5, credit: true } }]);
  expect(now.get("cart")).toEqual([]);
  expect(now.get("account")).toBeNull();

  // The cart is empty now, so the same button opens the list instead of holding anything.
  await act(async () => {
    bills().handleHold();
    // Typed for a customer who has left without the medicine.
    now.set("prescription", { patient: "Bilal", doctor: "Imran", ref: "" });
  });
  expect(state.isPanelOpen).toBe(true);
  const [held] = bills().heldOrders;
  await act(async () => {
    // A string is walked letter by letter, so this presses five times. The first press gets
    // through, the others find the hook busy.
    if (held) for (const _ of "twice") bills().restoreHeld(held);
    await settled();
  });
  // The bill has left the list because its id is the sale's `heldId`, yet it is still stored: it
  // is only borrowed until the sale is completed.
  expect([bills().heldOrders, stored().length]).toEqual([[], 1]);
  // The second press of a double click can have waited for the first.
  expect([held && (await bills().restoreHeld(held)), errors.mock.calls]).toEqual([true, []]);
  expect(state.isPanelOpen).toBe(false);
  for (const [key, value] of Object.entries(sale)) expect(now.get(key as keyof SaleDraft)).toEqual(value);
  // The held sale had no prescription, and that counts as well: coming back, it replaces what was
  // typed in between.
  expect(now.get("prescription")).toBeNull();

  // Emptying the draft lets go of `heldId` too, so the bill is on the list again with its old
  // terms, without being held anew.
  await act(async () => fill(now, EMPTY_SALE));
  expect(bills().heldOrders).toMatchObject([{ label: "Order 1", discountInput: "20" }]);
});

test("once the shop came back from a copy, no sale takes another article's stock or another customer's account", async () => {
  // Both ids still exist in the restored shop, but variant 2 is Nail Polish there, not Kajal, and
  // customer 7 is Omar, not Ali. Going by ids alone would take the wrong stock and charge the
  // wrong account.
  const items = [line("A", { productId: 1, name: "Soap", barcode: "1" }), line("B", { productId: 2, name: "Kajal" })];
  shop = await openRealShop({
    pos_products: [
      { id: 1001, name: "Soap" },
      { id: 1002, name: "Nail Polish" },
    ],
    pos_variants: [
      { id: 1, productId: 1001, sku: "A", barcode: "1" },
      { id: 2, productId: 1002, sku: "C" },
    ],
    pos_customers: [{ id: 7, name: "Omar", phone: "" }],
    pos_held_orders: [
      { id: "1", label: "Order 1", time: "", items, account: { ...customer, paid: 0 }, goodsOf: "the lost server's" },
    ],
    mc_goods_of: "",
  });
  const { now, bills } = await openSale({ cart: items, goodsOf: "the lost server's" });
  const press = async (button: () => void) => {
    await act(async () => {
      button();
      await settled();
    });
  };
  // While the restored goods are on their way, what was held before waits. The sale of the moment may come and go.
  await press(() => bills().handleHold());
  const [held, ofNow] = bills().heldOrders as [HeldOrder, HeldOrder];
  // Refused, so both bills stay stored and the cart stays empty.
  await press(() => bills().restoreHeld(held));
  expect([stored().length, now.get("cart")]).toEqual([2, []]);
  expect(errors).toHaveBeenCalledWith(expect.stringContaining("copied to this PC anew"));
  await press(() => bills().restoreHeld(ofNow));
  expect(now.get("cart")).toMatchObject([{ productId: 1 }, { productId: 2 }]);

  // Now the goods of the copy have arrived while a sale lies in the cart, so that sale has to be
  // compared with them as well.
  await act(async () => shop.changeOutside({ mc_goods_of: "the copy's" }));
  expect(renewSale(now)).toContain("from no stock: Kajal.");
  // A bill is not taken up over a cart that has lines, so the cart is emptied before the older one
  // is tried again.
  await act(async () => now.set("cart", []));
  await press(() => bills().restoreHeld(held));
  // Soap agrees with variant 1 and keeps its id. Kajal loses its id but stays on the bill at its
  // price of 100, so the customer can still buy it.
  expect(now.get("cart")).toMatchObject([
    { name: "Soap", productId: 1 },
    { name: "Kajal", productId: null, price: 100 },
  ]);
  // Ali's bill must not go to Omar's account. His name and that he was buying on credit are kept
  // apart from the account.
  expect([now.get("account"), now.get("formerCustomer")]).toEqual([null, { name: "Ali", credit: true }]);
  // On another day a renamed product stays what it is.
  await act(async () => shop.changeOutside({ pos_products: [{ id: 1001, name: "Lux Soap" }] }));
  expect([renewSale(now), now.get("cart")[0]?.productId]).toEqual([undefined, 1]);
});

test("money that is typed under Receive, or a customer on the way, stops a bill on its way to the list and back", async () => {
  const { now, bills } = await openSale({ cart: [line("A")] });
  await act(async () => {
    bills().handleHold();
    await settled();
  });
  const [held] = bills().heldOrders as [HeldOrder];
  // The cart is empty, so nothing but the 500 under Receive stands in the way of the held bill.
  await act(async () => fill(now, { account: customer, receiving: { id: "RCV-1", amount: "500" } }));
  await act(async () => {
    bills().restoreHeld(held);
    await settled();
  });
  expect([now.get("cart"), now.get("account")]).toEqual([[], customer]);

  // The other direction: a new sale can't go on hold either while that money stands there. The
  // check comes before the write, so the list keeps its one bill.
  await act(async () => {
    now.set("cart", [line("B")]);
    bills().handleHold();
    await settled();
  });
  expect([stored().length, now.get("receiving")]).toEqual([1, { id: "RCV-1", amount: "500" }]);
  expect(errors.mock.calls).toEqual(Array(2).fill([expect.stringContaining('Rs. 500 stands under "Receive".')]));

  // A customer who is still being stored would take the place of the held order's own.
  await act(async () => fill(now, { cart: [], account: null, receiving: null, addingCustomer: "form" }));
  await act(async () => {
    bills().restoreHeld(held);
    await settled();
  });
  expect([stored().length, now.get("cart")]).toEqual([1, []]);
});

test("an exchange pays for the sale that it was begun for, on hold and back, but not for the next one", async () => {
  // The same 1050 is seen in two places below: as the credit that waits, and as the amount used
  // for this sale once `use` was called.
  const credit = { id: "RTN-1", originalOrderId: "INV-1", items: [], refundTotal: 1050, exchangeCredit: 1050 };
  shop.changeOutside({ pos_business_day: "2024-03-10", pos_returns: [{ ...credit, time: "2024-03-10T15:00:00Z" }] });
  const { now, bills, exchange } = await openSale({ cart: [line("A")] });
  const seen = () => [exchange().waiting?.amount, exchange().used?.amount];
  expect(seen()).toEqual([1050, undefined]);
  const holdAndTakeBack = async (meanwhile: () => void) => {
    await act(async () => {
      bills().handleHold();
      await settled();
    });
    // On hold, the bill takes its claim to the credit along. The credit still waits, but the next
    // sale does not use it by itself.
    expect(seen()).toEqual([1050, undefined]);
    await act(async () => meanwhile());
    await act(async () => {
      for (const held of bills().heldOrders) bills().restoreHeld(held);
      await settled();
    });
    expect(now.get("cart")).toHaveLength(1);
  };

  await act(async () => exchange().use("RTN-1"));
  expect(seen()).toEqual([1050, 1050]);
  // The day changes while the bill is on hold, and the exchange still comes back with it. Below,
  // the day changes with the sale in the cart, and the credit is no longer used.
  await holdAndTakeBack(() => shop.changeOutside({ pos_business_day: "2024-03-11" }));
  expect(seen()).toEqual([1050, 1050]);

  await act(async () => shop.changeOutside({ pos_business_day: "2024-03-12" }));
  expect(seen()).toEqual([1050, undefined]);

  // Nobody has closed the day, but new bills have another date.
  await act(async () => exchange().use("RTN-1"));
  // The business day stays at the 12th here. The close on the 13th is all that changes.
  const lastClose = { date: "2024-03-11", closedAt: "2024-03-13T09:00:00Z" };
  await act(async () => shop.changeOutside({ pos_day_closes: [lastClose] }));
  expect(seen()).toEqual([1050, undefined]);

  await act(async () => exchange().use("RTN-1"));
  // Another exchange has begun by the time the bill returns. The bill asks for RTN-1, but RTN-2 is
  // waiting, so its 70 must not pay for this sale.
  await holdAndTakeBack(() => exchange().begin({ returnId: "RTN-2", orderId: "INV-2", amount: 70 }));
  expect(seen()).toEqual([70, undefined]);
});

test("nothing is lost when the disk is full", async () => {
  const { now, bills } = await openSale({ cart: [line("A")] });
  shop.stopWrites();
  await act(async () => {
    bills().handleHold();
    await settled();
  });
  // The cart is cleared only after the write was answered, so a failed write leaves the sale where
  // it was.
  expect(now.get("cart")).toHaveLength(1);
  shop.stopWrites(false);
  await act(async () => {
    bills().handleHold();
    await settled();
  });
  const held = bills().heldOrders as HeldOrder[];
  // Taking up a bill passes a `lastIn` for this window. Without that mark on the stored bill there
  // is something to write, which the full disk then refuses.
  shop.changeOutside({ pos_held_orders: held.map(({ lastIn: _, ...ofAnotherDay }) => ofAnotherDay) });
  shop.stopWrites();
  await act(async () => {
    for (const order of held) bills().restoreHeld(order);
    await settled();
  });
  expect(now.get("cart")).toEqual([]);
  expect(stored()).toHaveLength(1);
  // One error for the failed hold, one for the failed return. The hold between them went through.
  expect(errors).toHaveBeenCalledTimes(2);
});

test("what is scanned or sold meanwhile is neither lost nor sold twice", async () => {
  const { now, state, bills } = await openSale({ cart: [line("A")] });
  await act(async () => {
    bills().handleHold();
    // The bill was put together during the press, with two of A. Of the three now in the cart one
    // is left over, and B is new, so both stay for the next sale.
    now.set("cart", [line("A", { quantity: 3 }), line("B")]);
    await settled();
  });
  expect(stored()[0]?.items).toMatchObject([{ cartId: "A", quantity: 2 }]);
  expect(now.get("cart")).toMatchObject([{ cartId: "A", quantity: 1 }, { cartId: "B" }]);

  await act(async () => {
    bills().handleHold();
    // Set after the press, so the hold has begun already. It asks again once the bill is written,
    // and then leaves the cart to the sale that is being saved.
    state.isSaving = true;
    await settled();
  });
  // The sale takes it off the list again.
  expect([stored()[1]?.id, now.get("cart").length]).toEqual([now.get("heldId"), 2]);
});

test("a role gets back what it may give itself", async () => {
  // Wholesale brings the price from 100 to 85. The cashier may not sell wholesale, so her cart
  // shows 100 again.
  const cart = [line("A", { price: 85, wholesalePrice: 85, wholesale: true, discount: 15 })];
  const manager = await openSale({ cart, wholesale: true, discountInput: "9", account: customer });
  await act(async () => {
    manager.bills().handleHold();
    await settled();
  });
  // This till has no `heldId`, so the manager's bill is on its list.
  const cashier = await openSale({}, { canWholesale: false, canApplyOrderDiscount: false, canCreditSale: false });
  await act(async () => {
    for (const held of cashier.bills().heldOrders) cashier.bills().restoreHeld(held);
    await settled();
  });
  expect(cashier.now.get("cart")).toMatchObject([{ price: 100, wholesale: false }]);
  expect(cashier.now.get("discountInput")).toBe("");
  // The customer stays on the bill, but without credit, and the 500.5 typed as paid is gone too.
  expect(cashier.now.get("account")).toMatchObject({ credit: false, paid: "" });
});

test("with the answer lost, a bill is neither held twice nor gone", async () => {
  const { now, bills } = await openSale({ cart: [line("A")] });
  const channel = window.posData as NonNullable<typeof window.posData>;
  const { requestAsync } = channel;
  /** The host stores what it is told, but is not heard until it is pressed again. */
  const press = async (button: () => void) => {
    // A patch really reaches the shop before the error is thrown, so the till believes that it
    // failed. Other requests are not passed on at all.
    channel.requestAsync = async (request) => {
      if (request.op === "patch") await requestAsync(request);
      throw new TypeError("Failed to fetch");
    };
    await act(async () => {
      button();
      await settled();
    });
    // The second press goes over the working channel and meets what the first has stored already.
    channel.requestAsync = requestAsync;
    await act(async () => {
      button();
      await settled();
    });
  };
  // The cart was still full after the lost answer, so Hold was pressed for the same goods. It must
  // end in the one bill that is there.
  await press(() => bills().handleHold());
  expect([stored().length, now.get("cart")]).toEqual([1, []]);
  const [held] = bills().heldOrders as [HeldOrder];
  await press(() => bills().restoreHeld(held));
  expect([bills().heldOrders, now.get("cart").length]).toEqual([[], 1]);
});

test("whoever is signed out over an open sale finds it in the cart again, anybody else among the held orders", async () => {
  const drafts = new DraftStore();
  // There is no screen here: `leaveSale` works on the drafts alone, since the user is being signed
  // out.
  fill(saleIn(drafts), { cart: [line("A")], account: customer });
  leaveSale(drafts, { id: "sara", name: "Sara" } as SessionUser);
  await settled();
  expect(stored()).toMatchObject([{ leftBy: { id: "sara", name: "Sara" }, account: { name: "Ali" } }]);

  // Omar's till is free as well, but the bill was left by another id, so it only appears on his
  // list.
  const other = await openSale({}, {}, "omar");
  await act(settled);
  expect([other.now.get("cart"), other.bills().heldOrders.length]).toEqual([[], 1]);
  // Nobody presses anything here. The screen finds a bill with this user's id and takes it up by
  // itself, customer included.
  const sara = await openSale({}, {}, "sara");
  await act(settled);
  expect([sara.now.get("cart").length, sara.now.get("account")?.name]).toEqual([1, "Ali"]);
  // Given back, it waits for somebody who takes it up.
  await act(async () => fill(sara.now, EMPTY_SALE));
  // Same user, but a new till with empty drafts. So it is not her old draft that keeps the bill
  // from coming back by itself a second time.
  const next = await openSale({}, {}, "sara");
  await act(settled);
  expect([next.now.get("cart"), next.bills().heldOrders.length]).toEqual([[], 1]);
});
