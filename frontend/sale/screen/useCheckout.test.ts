// @vitest-environment jsdom
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { stockOf } from "../../catalogue/testing/goods";
import { showToast } from "../../core/showToast";
import { openRealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { addLine } from "../cart/lines";
import type { SaleDraft } from "../draft/saleDraft";
import { salePermissions } from "../draft/salePermissions";
import { cashSale } from "../testing/cashSale";
import { answerStop, stopNow, subscribeStop } from "./stop";
import { useCheckout } from "./useCheckout";

type Inputs = Parameters<typeof useCheckout>[0];

const MAY_SELL = salePermissions({ canCompleteSale: true }, { isEditing: false, taxEnabled: false });

/**
 * Whatever a test doesn't watch does nothing here. The sale itself is left out: `openCheckout`
 * asks for `saleNow`, so no test can forget to say what it sells.
 */
const INPUTS = {
  permissions: MAY_SELL,
  seller: { cashier: "Ali", canCreditSale: true },
  exchanging: { refresh: () => undefined },
  dismissUndo: () => undefined,
  leadTo: () => undefined,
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
    // It reads `cart` at the moment of the call, so a press finds what the clearing or the waiting
    // scan has made of it.
    saleNow: () => cashSale(cart, products),
    clearSale: () => {
      cart = [];
    },
    showReceipt: ({ id }) => shown.push(id),
  });
  // The same goods stand for the next customer's: the sale leaves an empty cart, and the scan puts
  // these into it.
  const next = cart;
  await act(async () => {
    checkout.current.handleCheckout();
    // Nothing is awaited between the two presses, so the sale must count as being saved as soon as
    // the first returns; else this one would write a second bill.
    checkout.current.handleCheckout();
    checkout.current.whenFree(() => {
      cart = next;
    });
    // Nothing is cleared yet, so this alone doesn't show that the scan waits. The check after the
    // saving does: a scan that had worked at once would be wiped out by `clearSale`, and the cart
    // would end empty instead of as `next`.
    expect([cart, checkout.current.isSaving()]).toEqual([next, true]);
    await vi.waitUntil(() => !checkout.current.isSaving());
  });
  const bills = () => (shop.value("pos_completed_orders") as SaleOrder[]).map(({ id }) => id);
  expect([bills(), shown, cart]).toEqual([["INV-1"], ["INV-1"], next]);

  // However soon after it, this press is the next customer's.
  await act(async () => {
    checkout.current.handleCheckout();
    await vi.waitUntil(() => !checkout.current.isSaving());
    // The second bill has emptied the cart by now. A press that finds no goods returns before
    // anything is saved, so it isn't busy even for a moment.
    checkout.current.handleCheckout();
    expect(checkout.current.isSaving()).toBe(false);
  });
  expect([bills(), cart]).toEqual([["INV-2", "INV-1"], []]);
});

/** Waits for the card, answers it as `label` says once it can have been read, and answers what it has asked. */
async function answerCard(label: string): Promise<string> {
  await vi.waitUntil(stopNow);
  const stop = stopNow();
  await act(async () => {
    await new Promise((rested) => setTimeout(rested, 750));
    // A label that no way on the card carries counts as going back, so a misspelt one shows only
    // in what the test expects next.
    answerStop(stop?.ways.find((way) => way.label === label) ?? "back");
  });
  return stop?.reason ?? "";
}

let leaveScreen: () => void;

/** Somebody sees the cards. */
beforeEach(() => {
  leaveScreen = subscribeStop(() => undefined);
  return () => act(async () => leaveScreen());
});

test("what waits for a bill that isn't saved after all comes on it, but no press of Complete Sale does", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const checkout = await openCheckout({ saleNow: () => cashSale(cart, products) });
  const done: string[] = [];
  // One round of a bill with a press and a scan behind it. Without an `answer` no card is
  // expected, and `asked` stays undefined.
  const serve = async (answer?: string) => {
    await act(async () => {
      checkout.current.handleCheckout();
      checkout.current.whenSaved(() => done.push("press"));
      checkout.current.whenFree(() => done.push("scan"));
    });
    const asked = answer && (await answerCard(answer));
    await act(() => vi.waitUntil(() => !checkout.current.isSaving()));
    return [asked, ...done.splice(0)];
  };
  shop.stopWrites();
  expect(await serve("Back to the bill")).toEqual([expect.stringContaining("can't be written"), "scan"]);
  shop.stopWrites(false);
  // This bill is written, so the press counts too, and both come in the order in which they were
  // asked for.
  expect(await serve()).toEqual([undefined, "press", "scan"]);
});

test("who works on another page by the time that a bill stops is told that it isn't saved", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  const shop = await openRealShop(stored);
  const warned = vi.spyOn(showToast, "warning").mockImplementation(() => undefined);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const checkout = await openCheckout({ saleNow: () => cashSale(cart, products) });
  shop.stopWrites();
  await act(async () => {
    checkout.current.handleCheckout();
    // The sale has begun but its failure is still to come, so nobody is left to see a card when it
    // stops. The one warning takes its place.
    leaveScreen();
    await vi.waitUntil(() => !checkout.current.isSaving());
  });
  expect(warned.mock.calls).toEqual([[expect.stringMatching(/^The bill was not saved.*can't be written/), 15_000]]);
});

test("money beyond a credit bill is asked about, and that most of a bill was let off, but no gift", async () => {
  const { stored, products } = stockOf({ stock: 9, price: 1_500 });
  const shop = await openRealShop({ ...stored, pos_customers: [{ id: 1, name: "Ali", phone: "", status: "Active" }] });
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const account = { customerId: "1", name: "Ali", phone: "", credit: true, paid: "2000", creditLimit: 0 };
  let sale = cashSale(cart, products, { account });
  const checkout = await openCheckout({ saleNow: () => ({ ...sale }), clearSale: () => undefined });
  const bills = () => ((shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map(({ total }) => total);
  // The answers are given in turn. With none, a question would leave the sale unfinished, and the
  // wait for its end would time out: so a press without answers also shows that nothing was asked.
  const press = async (...answers: string[]) => {
    await act(async () => checkout.current.handleCheckout());
    const asked: string[] = [];
    for (const answer of answers) asked.push(await answerCard(answer));
    await act(() => vi.waitUntil(() => !checkout.current.isSaving()));
    return asked;
  };
  const beyond = "Paid now is Rs. 500 more than the bill. Give it back, or receive it as a payment.";
  // 2000 paid on a bill of 1500 is 500 too much. Going back saves nothing, and the next press asks
  // the same again, as answers are kept for one press only.
  expect([await press("Back to the bill"), bills()]).toEqual([[beyond], []]);
  expect([await press("Given back"), bills()]).toEqual([[beyond], [1500]]);
  sale = cashSale(cart, products, { discountInput: "1400" });
  expect([await press("Sell anyway"), bills()]).toEqual([["Rs. 1,400 off: Rs. 100 is left to pay."], [100, 1500]]);
  // Half off leaves 750 of 1500, and all off leaves 0: neither asks, while 1400 off did.
  for (const discountInput of ["750", "1500"]) {
    sale = cashSale(cart, products, { discountInput });
    await press();
  }
  expect(bills()).toEqual([0, 750, 100, 1500]);
});

test("who says after a holiday that this PC's date is wrong sells with the old one, reads what to do, and is asked once", async () => {
  const { stored, products } = stockOf({ stock: 5 });
  // A last business day far behind the clock brings up the question about the date.
  const shop = await openRealShop({ ...stored, pos_business_day: "2025-02-01" });
  const warned = vi.spyOn(showToast, "warning").mockImplementation(() => undefined);
  const cart = addLine([], products[0] as (typeof products)[number]) ?? [];
  const checkout = await openCheckout({ saleNow: () => cashSale(cart, products) });
  const dates = () => ((shop.value("pos_completed_orders") ?? []) as SaleOrder[]).map((bill) => bill.businessDate);
  const press = () => act(async () => checkout.current.handleCheckout());
  await press();
  // The key of Complete Sale is no answer to it.
  await act(async () => checkout.current.whenSaved(() => undefined));
  expect(dates()).toEqual([]);
  expect(await answerCard("No")).toContain("Is today ");
  await act(() => vi.waitUntil(() => !checkout.current.isSaving()));
  expect(warned).toHaveBeenCalledWith(expect.stringMatching(/^Correct this PC's date\./), expect.any(Number));
  // No answer is given this time, so a second question would keep the bill from being saved.
  await press();
  await act(() => vi.waitUntil(() => !checkout.current.isSaving()));
  expect(dates()).toEqual(["2025-02-01", "2025-02-01"]);
});
