// @vitest-environment jsdom
import { act, createElement } from "react";
import { expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { addLine } from "../cart/lines";
import { type SaleDraft, saleIn } from "../draft/saleDraft";
import { salePermissions } from "../draft/salePermissions";
import { cashSale } from "../testing/cashSale";
import { useCheckout } from "./useCheckout";

type Inputs = Parameters<typeof useCheckout>[0];

const MAY_SELL = salePermissions({ canCompleteSale: true }, { isEditing: false, taxEnabled: false });

const INPUTS = {
  permissions: MAY_SELL,
  seller: { cashier: "Ali", canCreditSale: true },
  exchanging: { refresh: () => undefined },
  clearSale: () => undefined,
  showReceipt: () => undefined,
};

/** The checkout of a sale screen; `more` is what the test is about. */
const openCheckout = (more: Pick<Inputs, "saleNow"> & Partial<Inputs>) =>
  renderHook(() => useCheckout({ ...INPUTS, ...more }));

test("however often Complete Sale is pressed, one bill is saved, and what is scanned meanwhile is the next customer's", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  let cart: SaleDraft["cart"] = addLine([], products[0] as (typeof products)[number]) ?? [];
  const shown: string[] = [];
  const checkout = await openCheckout({
    saleNow: () => cashSale(cart, products),
    clearSale: () => {
      cart = [];
    },
    showReceipt: ({ id }) => shown.push(id),
  });
  const next = cart;
  await act(async () => {
    checkout.current.handleCheckout();
    checkout.current.handleCheckout();
    checkout.current.whenFree(() => {
      cart = next;
    });
    expect([cart, checkout.current.isSaving()]).toEqual([next, true]);
    await vi.waitUntil(() => !checkout.current.isSaving());
  });
  const bills = () => (shop.value("pos_completed_orders") as SaleOrder[]).map(({ id }) => id);
  expect([bills(), shown, cart]).toEqual([["INV-1"], ["INV-1"], next]);

  // However soon after it, this press is the next customer's.
  await act(async () => {
    checkout.current.handleCheckout();
    await vi.waitUntil(() => !checkout.current.isSaving());
    checkout.current.handleCheckout();
    expect(checkout.current.isSaving()).toBe(false);
  });
  expect([bills(), cart]).toEqual([["INV-2", "INV-1"], []]);
});

test("a press that waits for a bill which isn't saved after all is dropped, and what was scanned is said to be on it", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  const warned = vi.spyOn(showToast, "warning").mockImplementation(() => undefined);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const checkout = await openCheckout({ saleNow: () => cashSale(cart, products) });
  const done: string[] = [];
  const serve = async () => {
    await new Promise((rested) => setTimeout(rested, 600));
    await act(async () => {
      checkout.current.handleCheckout();
      checkout.current.whenFree(() => done.push("scan"));
      checkout.current.whenSaved(() => done.push("press"));
      checkout.current.whenFree(() => done.push("next scan"));
      await vi.waitUntil(() => !checkout.current.isSaving());
    });
    return done.splice(0);
  };
  shop.stopWrites();
  expect(await serve()).toEqual(["scan", "next scan"]);
  expect(warned).toHaveBeenCalledWith(expect.stringContaining("isn't saved"), expect.any(Number));
  shop.stopWrites(false);
  expect(await serve()).toEqual(["scan", "press", "next scan"]);
});

const DANISH = { customerId: "1", name: "Danish", phone: "", credit: true, paid: "", creditLimit: 0 };

test.each([
  ["is the next customer's after three seconds", 3_000, {}, 1, false],
  // As a sale on credit does on its way to the shop server.
  ["is so too when the sale has got a place on hold", 3_000, { fromHold: { id: "1", lastIn: "2" } }, 1, false],
  ["comes on the bill that somebody has changed since", 3_000, { discountInput: "5" }, 0, false],
  ["comes on the bill in view after five seconds, and says so", 5_000, {}, 0, true],
  [
    "comes on the bill in view at once, and says so, where somebody was chosen since",
    500,
    { account: DANISH },
    0,
    true,
  ],
])("what is scanned behind a stop for missing goods %s", async (_what, pause, change, sold, isSaid) => {
  const warned = vi.spyOn(showToast, "warning").mockReset();
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  let since = {};
  const drafts = new DraftStore();
  const checkout = await renderHook(
    () => useCheckout({ ...INPUTS, saleNow: () => cashSale(cart, products, since) }),
    (screen) => createElement(TabDrafts, { value: drafts }, screen),
  );
  const press = (work: () => void) =>
    act(async () => {
      work();
      await vi.waitUntil(() => !checkout.current.isSaving());
    });
  await new Promise((rested) => setTimeout(rested, 600));
  saleIn(drafts).set("refused", [{ name: "Tea", why: "out of stock", lines: ["tea"], kept: 0, wanted: 1 }]);
  await press(() => checkout.current.handleCheckout());
  const clock = vi.spyOn(performance, "now").mockReturnValue(performance.now() + pause);
  since = change;
  await press(() => checkout.current.serveNext(true));
  clock.mockRestore();
  expect(shop.value("pos_completed_orders") ?? []).toHaveLength(sold);
  expect(warned.mock.calls.some(([text]) => text.startsWith("The last bill isn't saved."))).toBe(isSaid);
});

test("money beyond a credit bill is asked about once, whatever else stops the sale, until it is changed", async () => {
  const { stored, products } = stockOf({ stock: 5, price: 290 });
  const shop = await openRealShop({ ...stored, pos_customers: [{ id: 1, name: "Ali", phone: "", status: "Active" }] });
  const said: string[] = [];
  for (const kind of ["question", "error"] as const) {
    vi.spyOn(showToast, kind).mockImplementation((message: string) => void said.push(message));
  }
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const account = { customerId: "1", name: "Ali", phone: "", credit: true, paid: "2000", creditLimit: 0 };
  const sale = cashSale(cart, products, { account });
  const checkout = await openCheckout({ saleNow: () => ({ ...sale }) });
  const press = async () => {
    await new Promise((rested) => setTimeout(rested, 600));
    await act(async () => {
      checkout.current.handleCheckout();
      await vi.waitUntil(() => !checkout.current.isSaving());
    });
    return said.splice(0);
  };
  const asked = "Paid now is Rs. 1,710 more than the bill. Give it back, or receive it as a payment.";
  expect(await press()).toEqual([asked]);
  sale.discountInput = "90";
  expect(await press()).toEqual([expect.stringContaining("Paid now is Rs. 1,800 more")]);
  sale.discountInput = "";
  expect(await press()).toEqual([asked]);
  shop.stopWrites();
  expect(await press()).toHaveLength(1);
  shop.stopWrites(false);
  expect(await press()).toEqual([]);
  expect(shop.value("pos_completed_orders")).toMatchObject([{ khata: { paid: 290, onKhata: 0 } }]);
});

test("who says after a holiday that this PC's date is wrong sells with the old one, reads what to do, and is asked once", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop({ ...stored, pos_business_day: "2025-02-01" });
  const warned = vi.spyOn(showToast, "warning").mockImplementation(() => undefined);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const checkout = await openCheckout({ saleNow: () => cashSale(cart, products) });
  const dates = () => ((shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map((bill) => bill.businessDate);
  const press = async (button: () => void) => {
    await act(async () => {
      button();
      await vi.waitUntil(() => !checkout.current.isSaving());
    });
  };
  await new Promise((rested) => setTimeout(rested, 600));
  await press(() => checkout.current.handleCheckout());
  expect([checkout.current.dateQuestion?.message, dates()]).toEqual([expect.stringContaining("Is today "), []]);
  // At once: a quick answer is no second press of Complete Sale.
  await press(() => checkout.current.answerDate(false));
  expect(warned).toHaveBeenCalledWith(expect.stringMatching(/^Correct this PC's date\./), expect.any(Number));
  await new Promise((rested) => setTimeout(rested, 600));
  await press(() => checkout.current.handleCheckout());
  expect([checkout.current.dateQuestion, dates()]).toEqual([null, ["2025-02-01", "2025-02-01"]]);
});
