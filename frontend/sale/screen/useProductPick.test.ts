// @vitest-environment jsdom
import { act, createElement, type ReactElement, type ReactNode } from "react";
import { expect, test, vi } from "vitest";
import type { CatalogueItem } from "../../catalogue";
import { item } from "../../catalogue/testing/goods";
import { DraftStore, TabDrafts } from "../../core/posDrafts";
import { showToast } from "../../core/showToast";
import { renderHook } from "../../core/testing/renderHook";
import { addLine, cartIdOf } from "../cart/lines";
import { useSaleNow } from "../draft/saleDraft";
import { NUMBER_MISSING, nextChosen, noteRefused, refusedNames } from "../scan/refusedGoods";
import { groupByProduct } from "../search/productGroups";
import { useProductPick } from "./useProductPick";

/**
 * Renders the hook over a fresh DraftStore, so that no draft is carried from one test to the next.
 * whenFree runs its work at once, which puts a note of refused goods in the draft before act
 * returns. addToCart is a mock and leaves the cart as it was: a test that needs goods on the bill
 * has to call bill.
 */
async function openPick() {
  const drafts = new DraftStore();
  const inTab = (screen: ReactNode) => createElement(TabDrafts, { value: drafts }, screen);
  const addToCart = vi.fn();
  // The stock has to be above 0: take asks for a weight only then, and would otherwise hand loose
  // goods straight to addToCart.
  const priceOf = () => ({ unit: "Kg", rate: 100, costOf: (quantity: number) => 100 * quantity, stock: 5, onBill: 0 });
  const screen = await renderHook(() => {
    const sale = useSaleNow();
    const inputs = { sale, canEditCart: true, addToCart, priceOf, focusSearch: () => undefined };
    return { sale, pick: useProductPick({ ...inputs, whenFree: (work) => work() }) };
  }, inTab);
  const { sale } = screen.current;
  const bill = (goods: CatalogueItem) => sale.set("cart", (cart) => addLine(cart, goods) ?? cart);
  // Groups the goods first, as pickProduct takes a group. screen.current is read at the time of
  // the call, so the question and cart of the latest render count.
  const pick = (...goods: CatalogueItem[]) =>
    act(async () => groupByProduct(goods).forEach((group) => void screen.current.pick.pickProduct(group)));
  return { screen, sale, bill, pick, addToCart };
}

test("the weight is asked for of loose goods that can be sold, and of no others", async () => {
  const rice = (expiry_date: string) => item({ name: "Rice", about: { unit: "Kg" }, attributes: { expiry_date } });
  const pickOf = async (product: CatalogueItem) => {
    const { screen, pick, addToCart } = await openPick();
    await pick(product);
    return [screen.current.pick.isPicking, addToCart.mock.calls.length];
  };
  expect(await pickOf(rice("2099-01"))).toEqual([true, 0]);
  // Neither a prompt nor a call: pickProduct has stopped at a group stock of 0, because take would
  // have done one of the two.
  expect(await pickOf(rice("2020-01"))).toEqual([false, 0]);
});

/**
 * The phones made here have to fall into one group, since askWhich asks about the first group
 * alone.
 */
const phone = (serial_imei: string) => ({
  ...item({ name: "Phone", sku: serial_imei, stock: 1, attributes: { serial_imei } }),
  headerId: 7,
});

test("the question for a phone closes when one of them comes on the bill, also together with it, and stays for other goods", async () => {
  const { screen, sale, bill, pick, addToCart } = await openPick();
  const phones = [phone("350000000000015"), phone("350000000000023"), phone("350000000000031")] as const;
  const isAsking = () => screen.current.pick.isPicking;
  // Both scans had waited for the bill before.
  await act(async () => {
    // ask counts the cart itself and stores 0 on the bill. The phone that follows in the same act
    // makes it 1, and 1 > 0 closes the question at the next render.
    screen.current.pick.askWhich(phones);
    bill(phones[0]);
  });
  expect(isAsking()).toBe(false);
  await act(async () => screen.current.pick.askWhich(phones));
  await act(async () => bill(item()));
  // One phone was on the bill when the question was asked again, and other goods leave that count
  // at 1.
  expect(isAsking()).toBe(true);
  // The bill is sold, and the next one begins.
  await act(async () => sale.set("cart", []));
  // Emptying the cart has lowered the stored count from 1 to 0, so this phone raises it again and
  // closes the question. Had the count stayed at 1, 1 against 1 would leave it open.
  await act(async () => bill(phones[1]));
  // A question that the bill answers doesn't go through leave, so nothing is noted as missing.
  expect([isAsking(), refusedNames(sale)]).toEqual([false, []]);

  // By its name nobody knows which one it is, also where there is one alone.
  await pick(phones[2]);
  expect([isAsking(), addToCart.mock.calls]).toEqual([true, []]);
  await act(async () => bill(phones[2]));
  // The first text is a part of the serial number. The second isn't as a whole, but its last word
  // is the end of the number.
  for (const typed of ["0031", "phone 0031"]) {
    // Each round expects exactly one call, so those of the round before have to go.
    addToCart.mockClear();
    await act(async () => sale.set("cartSearch", typed));
    await pick(phones[2]);
    expect([isAsking(), addToCart.mock.calls]).toEqual([false, [[phones[2], 1]]]);
  }
});

test("of a typed 2*shirt the chosen size counts once, and the cashier is told", async () => {
  const warned = vi.spyOn(showToast, "warning");
  const { screen, addToCart } = await openPick();
  const shirts = ["S", "M"].map((size) => ({ ...item({ name: "Shirt", attributes: { size } }), headerId: 8 }));
  await act(async () => groupByProduct(shirts).forEach((group) => void screen.current.pick.pickProduct(group, 2)));
  const { question } = screen.current.pick;
  // The fragment holds two children, the size picker before the weight prompt. onPick is called on
  // the element itself, so the picker needn't be rendered.
  const [picker] = (question as ReactElement<{ children: ReactElement<{ onPick(size?: CatalogueItem): void }>[] }>)
    .props.children;
  await act(async () => picker?.props.onPick(shirts[1]));
  // The typed 2 stays in the question and isn't handed to take, which adds 1 by default; the 2
  // serves the warning alone.
  expect(addToCart.mock.calls).toEqual([[shirts[1], 1]]);
  expect(warned.mock.lastCall?.[0]).toContain("Shirt counts once, not 2 times.");
});

test("a question that gives way to another one is missing on the bill", async () => {
  const { screen, sale, pick } = await openPick();
  const shirts = ["S", "M"].map((size) => ({ ...item({ name: "Shirt", attributes: { size } }), headerId: 8 }));
  await pick(...shirts);
  // Another group's key makes ask call leave first. The shirts weren't noted yet, so leave notes
  // them, with the reason for variants that have a size but no serial.
  await act(async () => screen.current.pick.askWhich([phone("350000000000015")]));
  expect([screen.current.pick.isPicking, refusedNames(sale)]).toEqual([true, ["Shirt, no size was chosen"]]);
});

test("a box that had waited for the bill before takes no key from a name that is being typed, and isn't forgotten for it", async () => {
  const { screen, sale } = await openPick();
  const goods = [phone("350000000000015")];
  await act(async () => {
    // askWhich relies on the goods being noted beforehand, so the test does it here.
    noteRefused(sale, { name: "Phone", lines: goods.map(cartIdOf), quantity: 1, why: NUMBER_MISSING });
    sale.set("cartSearch", "gre");
    // With text in the search askWhich opens nothing: it keeps the note and shows an error.
    screen.current.pick.askWhich(goods);
  });
  expect(screen.current.pick.isPicking).toBe(false);
  // What was being typed is chosen.
  await act(async () => nextChosen(sale));
  expect(refusedNames(sale)).toEqual([`Phone, ${NUMBER_MISSING}`]);
});
