/*
 * Runs the functions that change a cart's lines, without a screen or a stored sale: goods made by
 * `item` become lines through addLine, and these go on into the functions that step, type, restore
 * or price them. A test passes one result into the next call, so no state is shared between tests.
 * The last table gives cannotSell a fixed day, so that its answers don't hang on the PC's clock.
 */
import { expect, test } from "vitest";
import type { CartLine } from "../../../shared/records/sale";
import { priceLine, repriceCart } from "../../../shared/sale/prices";
import { type Goods, item } from "../../catalogue/testing/goods";
import { cannotSell } from "./cannotSell";
import { addLine, restoreCartLine, setLineQty, stepLine } from "./lines";

const KILO = { about: { unit: "Kg" } };
const cartOf = (goods: Goods, quantity: number) => addLine([], item(goods), quantity) ?? [];
const only = (cart: readonly CartLine[] | null | undefined) => cart?.[0] as CartLine;

test.each([
  [{ stock: 5 }, 2.4, 2],
  [{ stock: 5 }, 0.3, 1],
  [{ stock: 5 }, 7, 5],
  [{ stock: 5.9 }, 7, 5],
  [{ stock: 2.5, ...KILO }, 1.23456, 1.235],
  [{ stock: 2.5, ...KILO }, 3, 2.5],
  [{ stock: 0.4 }, 1, undefined],
  [{ stock: 0 }, 1, undefined],
  [{ stock: -3 }, 1, undefined],
  [{ stock: Number.NaN }, 1, undefined],
  [{ stock: 5 }, 0, undefined],
  [{ stock: 5 }, Number.POSITIVE_INFINITY, undefined],
  [{ stock: 5, ...KILO }, 0.0004, undefined],
])("of %j, %d adds %s", (goods, asked, added) => {
  expect(addLine([], item(goods), asked)?.[0]?.quantity).toBe(added);
});

test("an item that comes in no sizes tells none on the bill", () => {
  const socks = item({ attributes: { size: "No Size" } });
  expect(only(addLine([], socks))).toMatchObject({ size: "", displayVariant: "" });
});

test("an item added again raises its line, which keeps its place, its price and its trade offer", () => {
  const shirt = item({ id: 42, stock: 5, attributes: { size: "XL" } });
  const belt = item({ id: 43 });
  const cart = addLine(addLine([], shirt, 2) ?? [], belt) ?? [];
  // The id is the product's id and its size with a hyphen between, which stays when there is no
  // size.
  expect(cart.map(({ cartId }) => cartId)).toEqual(["42-XL", "43-"]);

  const offered = repriceCart(
    cart.map((line) => ({ ...line, tradeDiscount: 10 })),
    false,
  );
  const more = addLine(offered, shirt, 1) ?? [];
  expect(more.map(({ quantity, price }) => [quantity, price])).toEqual([
    [3, 90],
    [1, 90],
  ]);
  expect(more[1]).toBe(offered[1]);
  expect(addLine(more, { ...shirt, stock: 2 })).toBeNull();
  expect(addLine(setLineQty(more, "42-XL", 5), shirt)).toBeNull();
});

// Steps by the kilo are of 0.5: 0.8 goes up to 1.3, and down to 0.5 instead of 0.3, while a line
// already at 0.3 stays. A step that stock doesn't cover in full isn't taken (2 of 2.3 stays 2),
// but a typed quantity is cut to the stock. Zero, a negative, no number or an unknown id leaves
// the line as it was.
test.each<[Goods, number, (cart: CartLine[], id: string) => CartLine[], number]>([
  [{ stock: 6 }, 1, (cart, id) => stepLine(cart, id, -1), 1],
  [{ stock: 6 }, 6, (cart, id) => stepLine(cart, id, 1), 6],
  [KILO, 0.3, (cart, id) => stepLine(cart, id, -1), 0.3],
  [KILO, 0.8, (cart, id) => stepLine(cart, id, -1), 0.5],
  [{ stock: 2.3, ...KILO }, 2, (cart, id) => stepLine(cart, id, 1), 2],
  [KILO, 0.8, (cart, id) => stepLine(cart, id, 1), 1.3],
  [{ stock: 6 }, 4, (cart, id) => setLineQty(cart, id, 2.5), 3],
  [{ stock: 6 }, 4, (cart, id) => setLineQty(cart, id, 9), 6],
  [{ stock: 6 }, 4, (cart, id) => setLineQty(cart, id, 0), 4],
  [{ stock: 6 }, 4, (cart, id) => setLineQty(cart, id, -2), 4],
  [{ stock: 6 }, 4, (cart, id) => setLineQty(cart, id, Number("four")), 4],
  [KILO, 4, (cart, id) => setLineQty(cart, id, 0.0001), 4],
  [{ stock: 6 }, 4, (cart) => setLineQty(cart, "another", 2), 4],
])("%j: %d becomes, case %#", (goods, quantity, change, expected) => {
  const cart = cartOf(goods, quantity);
  expect(only(change(cart, only(cart).cartId)).quantity).toBe(expected);
});

test("what lies packed stays on the bill when its stock has gone, and only less of it can be typed", () => {
  const cart = cartOf({ stock: 6 }, 5).map((line) => ({ ...line, stock: 0 }));
  const [{ cartId }] = cart as [CartLine];
  // The limit is the larger of the stock and what the line already holds: here 5, with a stock of
  // 0.
  expect([3, 5, 9].map((typed) => only(setLineQty(cart, cartId, typed)).quantity)).toEqual([3, 5, 5]);
  expect(only(stepLine(cart, cartId, 1)).quantity).toBe(5);
  expect(restoreCartLine(cart, only(setLineQty(cart, cartId, 1)), 0)).toEqual(cart);
});

test("a removed line comes back to its place, or joins the one that was added since", () => {
  const cart = [...cartOf({ id: 1 }, 1), ...cartOf({ id: 2, stock: 5 }, 4), ...cartOf({ id: 3 }, 1)];
  const [first, removed, last] = cart as [CartLine, CartLine, CartLine];
  expect(restoreCartLine([first, last], removed, 1)).toEqual(cart);
  expect(restoreCartLine([], removed, 1)).toEqual([removed]);
  // The 3 there and the 4 that come back make 7, cut to the stock of 5. The line keeps its place,
  // whatever place is asked for.
  expect(restoreCartLine([first, { ...removed, quantity: 3 }], removed, 0).map(({ quantity }) => quantity)).toEqual([
    1, 5,
  ]);
});

const PRICED = { price: 100, discount: 10 };
// A wholesale rate counts when it is below the retail price of 90, a credit rate when it is above:
// 95 takes over, 88 doesn't. At the credit rate no discount is shown, and cashPrice keeps the 100.
// With both modes on, the credit rate is left out.
test.each([
  ["retail", {}, false, false, { price: 90, originalPrice: 100, discount: 10 }],
  [
    "wholesale",
    { wholesale_price: "85" },
    true,
    false,
    { price: 85, originalPrice: 100, discount: 15, wholesale: true },
  ],
  ["wholesale above retail", { wholesale_price: "95" }, true, false, { price: 90, wholesale: false }],
  ["credit rate", { udhaar_price: "95" }, false, true, { price: 95, originalPrice: 95, discount: 0, cashPrice: 100 }],
  ["credit rate below retail", { udhaar_price: "88" }, false, true, { price: 90, originalPrice: 100 }],
  ["both modes", { udhaar_price: "95" }, true, true, { price: 90, originalPrice: 100 }],
])("%s", (_name, attributes, wholesale, udhaar, expected) => {
  const [line] = addLine([], item({ ...PRICED, attributes }), 1, wholesale, udhaar) ?? [];
  expect(line).toMatchObject(expected);
  expect(priceLine(line as CartLine, false)).toMatchObject({ price: 90, originalPrice: 100, discount: 10 });
});

test("a trade offer is taken from the rate in force and never exceeds it", () => {
  const line = only(cartOf({ ...PRICED, attributes: { wholesale_price: "85" } }, 1));
  expect(priceLine({ ...line, tradeDiscountPercent: 10 }, true)).toMatchObject({ tradeDiscount: 8.5, price: 76.5 });
  const capped = priceLine({ ...line, tradeDiscount: 500 }, true);
  expect(capped).toMatchObject({ tradeDiscount: 85, price: 0, discount: 100 });
  // The offer as it was cut, 85 and not 500, goes on to the retail rate: 90 less 85 is 5.
  expect(priceLine(capped, false)).toMatchObject({ tradeDiscount: 85, price: 5 });
  // A rest such as 3.5e-15 rupees would be refused by the store.
  const odd = only(cartOf({ price: 19.99, discount: 0.3 }, 1));
  expect(priceLine({ ...odd, tradeDiscountPercent: 100 }, false)).toMatchObject({ price: 0, discount: 19.99 });
});

// Goods can still be sold on the day of expiry itself, and those with a month alone during that
// month. A draft is named before an expiry. A price of 1 with a discount of 1 passes, since it is
// the price before the discount that must not be 0.
test.each([
  [{ attributes: { expiry_date: "2025-03-10" } }, null],
  [{ attributes: { expiry_date: "2025-03" } }, null],
  [{ attributes: { expiry_date: "2025-03-09" } }, "Milk expired — Exp 03/2025. It cannot be sold."],
  [
    { attributes: { expiry_date: "2025-02", batch_no: "B7" } },
    "Milk (batch B7) expired — Exp 02/2025. It cannot be sold.",
  ],
  [
    { status: "Draft" as const, attributes: { expiry_date: "2025-02" } },
    "Milk is inactive (draft). Make it Active in Products to sell it.",
  ],
  [{ price: 1, discount: 1 }, null],
  [
    { price: 0 },
    "Milk has no selling price. Enter it in Products. To give it away, enter Rs. 1 and a discount of Rs. 1.",
  ],
])("on 10 March %j: %s", (goods, reason) => {
  expect(cannotSell(item({ name: "Milk", ...goods }), "2025-03-10")).toBe(reason);
});
