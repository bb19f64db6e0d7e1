import { expect, test } from "vitest";
import { amountOf } from "./typedQuantity";

const TABLET = { unit: "Tablet", packName: "strip", cartonQty: 10 };
const EGG = { unit: "Piece", packName: "carton" };
const KILO = { unit: "Kg", packName: "carton" };

test.each([
  // typed, of a tablet, of an egg, of a kilo
  ["2", 2, 2, 2],
  ["", 0, 0, 0],
  [".5", 0.5, 0.5, 0.5],
  ["2 strip", 20, Number.NaN, Number.NaN],
  ["2strips", 20, Number.NaN, Number.NaN],
  ["2 str", 20, Number.NaN, Number.NaN],
  ["2 patta", 20, Number.NaN, Number.NaN],
  ["2 tab", 2, Number.NaN, Number.NaN],
  ["2 pkt", 2, 2, Number.NaN],
  ["2 pcs.", 2, 2, Number.NaN],
  ["2 box", Number.NaN, Number.NaN, Number.NaN],
  ["2 dozen", Number.NaN, Number.NaN, Number.NaN],
  ["250 gram", Number.NaN, Number.NaN, 0.25],
  ["۲۵۰ گرام", Number.NaN, Number.NaN, 0.25],
  ["50 kg", Number.NaN, Number.NaN, 50],
  ["1 pao", Number.NaN, Number.NaN, 0.25],
  ["50 rs", Number.NaN, Number.NaN, Number.NaN],
  ["2 bori", Number.NaN, Number.NaN, Number.NaN],
  ["10+1", Number.NaN, Number.NaN, Number.NaN],
  ["1/2", Number.NaN, Number.NaN, Number.NaN],
  ["10 5", Number.NaN, Number.NaN, Number.NaN],
  ["2,5", Number.NaN, Number.NaN, Number.NaN],
  ["1e5", Number.NaN, Number.NaN, Number.NaN],
  ["0x10", Number.NaN, Number.NaN, Number.NaN],
])("%j typed as a quantity: %d tablets, %d eggs, %d kilos", (text, tablets, eggs, kilos) => {
  expect([TABLET, EGG, KILO].map((goods) => amountOf(text, goods))).toEqual([tablets, eggs, kilos]);
});

test("a word for several is the unit itself, or the pack as far as it is known how many it holds", () => {
  const of = (text: string, unit: string, cartonQty?: number) =>
    amountOf(text, { unit, packName: "carton", cartonQty });
  expect([
    of("2 dozen", "Dozen"),
    of("2 boxes", "Box", 12),
    of("3 ctn", "Piece", 12),
    of("3 ctn", "Carton", 12),
    of("6 pcs", "Dozen"),
    of("2 bori", "Bag"),
    // A sack of rice is sold whole.
    of("2 bori", ""),
  ]).toEqual([2, 2, 36, 3, Number.NaN, 2, 2]);
  expect([of("3 carton", "Piece"), of("2 bottle", "Bottle", 12)]).toEqual([Number.NaN, 2]);
});
