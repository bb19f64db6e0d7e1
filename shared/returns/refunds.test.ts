/*
 * Checks the money of a return in two stages: what a bill gives back for its goods, then how much
 * of that refund may be handed out in cash. The breakdown cases pass plain objects straight to
 * `refundBreakdown`. The cash cases run each input through both `cashBackEntry`, which answers
 * with a verdict, and `cashBackAmount`, which throws, so the two have to agree on what is valid.
 */
import { expect, test } from "vitest";
import { asksCashBack, cashBackAmount, cashBackEntry } from "./cashBack";
import { refundBreakdown } from "./refundBreakdown";

/**
 * The subtotal is already net of item discounts: two shirts at 900 and a plain item at 500. Tax is
 * 207 on 2,300 - 230 = 2,070.
 */
const BILL = { subtotal: 2_300, discount: 230, tax: 207, total: 2_277 };
const shirt = (qty: number) => ({ price: 900, originalPrice: 1_000, discount: 100, qty });
const plain = (price: number, qty = 1) => ({ price, originalPrice: price, qty });

test("a partial return gives back its share of the bill, the closing one what is left", () => {
  // The shirt's 900 bears 230 * 900 / 2,300 = 90 of the bill's discount, so 810 plus 81 tax comes
  // back, and the discount is 100 + 90.
  expect(refundBreakdown(BILL, [shirt(1)], false)).toEqual({
    subtotal: 1_000,
    discount: 190,
    tax: 81,
    refundTotal: 891,
  });
  // Closing takes differences, 207 - 81 and 2,277 - 891, and not shares of the lines.
  const rest = refundBreakdown(BILL, [shirt(1), plain(500)], true, { refunded: 891, tax: 81 });
  expect(rest).toMatchObject({ tax: 126, refundTotal: 1_386 });
});

// The free bill has a subtotal and a net of 0, so the shares that divide by them must fall to 0
// instead of NaN.
test.each([
  ["half a rupee goes up", { subtotal: 2_000, discount: 0, tax: 0, total: 2_000 }, plain(890.5), false, 0, 891],
  ["less than half goes down", { subtotal: 2_000, discount: 0, tax: 0, total: 2_000 }, plain(890.49), false, 0, 890],
  ["the rest to the paisa", { subtotal: 1_234, discount: 0, tax: 0, total: 1_234.56 }, plain(10), true, 600, 634.56],
  ["never more than is left", BILL, shirt(1), false, 2_000, 277],
  ["nothing left", BILL, shirt(1), true, 2_277.4, 0],
  ["a free bill", { subtotal: 0, discount: 0, tax: 5, total: 1_000 }, plain(300), false, 0, 300],
  ["all of it discounted", { subtotal: 500, discount: 500, tax: 0, total: 0 }, plain(500), false, 0, 0],
  // The former program had taken 100 off a bill of 1,000.
  [
    "an imported bill",
    { subtotal: 1_000, discount: 0, tax: 0, total: 900, externalId: "candela:tblSales:1" },
    plain(500),
    false,
    0,
    450,
  ],
])("%s", (_name, bill, line, closes, refunded, expected) => {
  expect(refundBreakdown(bill, [line], closes, { refunded, tax: 0 }).refundTotal).toBe(expected);
});

test("cash back is asked where the bill wasn't paid in cash alone, or another program knows how", () => {
  expect(["Card", "SPLIT", "EasyPaisa", "bank", "Imported"].filter(asksCashBack)).toHaveLength(5);
  expect(["Cash", "Credit", "Kissan Card", "JazzCash", undefined].filter(asksCashBack)).toEqual([]);
});

test.each([
  [undefined, 500],
  ["200.25", 200.25],
  ["0", 0],
  ["500", 500],
  ["200.255", null],
  ["-1", null],
  ["500.01", null],
  ["", null],
  ["x", null],
])("%j of a refund of 500 in cash", (typed, amount) => {
  // With nothing typed the entry is valid but has no amount; `cashBackAmount` then takes the whole
  // 500.
  expect(cashBackEntry(typed, 500)).toEqual(
    amount === null ? { valid: false } : { valid: true, ...(typed !== undefined && { amount }) },
  );
  // `Number("")` is 0, which would pass as a valid amount, so empty text is turned into NaN first.
  const enter = () => cashBackAmount(typed === undefined ? undefined : Number(typed || Number.NaN), 500);
  if (amount === null) expect(enter).toThrow("Cash given back must be between 0 and the refund.");
  else expect(enter()).toBe(amount);
});
