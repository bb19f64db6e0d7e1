/*
 * Checks how amountOf turns typed text into a quantity in the unit that goods are sold by. The
 * same text is tried on different goods, since a word counts only where it fits their unit or a
 * pack of known size. NaN is the answer to all that can't be read so, and toEqual takes one NaN as
 * equal to another.
 */
import { expect, test } from "vitest";
import { amountOf } from "./typedQuantity";

/**
 * Only the tablet says how many its pack holds, so "2 strip" is 2 x 10 = 20 tablets, while a
 * carton of eggs has no known count.
 */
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
  // The same 12 to a carton makes "3 ctn" 36 pieces, but 3 where the carton itself is the unit
  // sold.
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
  // Without a count a carton of pieces can't be converted. A bottle sold as such stays 2, though
  // 12 go into its carton.
  expect([of("3 carton", "Piece"), of("2 bottle", "Bottle", 12)]).toEqual([Number.NaN, 2]);
});

test.each([
  ["Metre", "3 m", "3m", "3 mtr", "3 mtrs.", "3 meters", "۳ میٹر"],
  ["Yard", "3 yd", "3 yds", "3 gaz", "3 گز"],
  ["Gaz", "3 yards"],
  ["Ft", "3 feet", "3 foot", "3 فٹ"],
  ["Tablet", "3 goli", "3 tabs"],
  ["Capsule", "3 caps", "3 tab"],
  ["Ampoule", "3 inj", "3 amp"],
  ["Bag", "3 katta"],
  ["Pair", "3 jora", "3 pr"],
  ["Piece", "3 tubes", "3 suit", "3 jars", "3 nag"],
])("what is sold by the %s is counted in all its spellings", (unit, ...typed) => {
  expect(typed.map((text) => amountOf(text, { unit }))).toEqual(typed.map(() => 3));
  // Money, weight, another length and a dozen fit none of the units in the table, so a looser
  // match of spellings would show up here.
  expect(["3 rs", "3 kg", "3 inch", "3 dozen"].map((text) => amountOf(text, { unit }))).toEqual(
    Array(4).fill(Number.NaN),
  );
});
