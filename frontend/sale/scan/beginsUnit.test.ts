// @vitest-environment jsdom
import { expect, test } from "vitest";
import { openRealShop } from "../../core/testing/realShop";
import { beginsUnit } from "./beginsUnit";

test("letters behind a number are a unit that people write, or one of the shop's own, as far as they are typed", async () => {
  // The shop's own units must be stored before beginsUnit reads them.
  await openRealShop({ pos_units: ["Bori", "Half Plate"] });
  const units =
    "k kg kgs kilo gram grams gm ltr litres ml pc pcs piece pieces dz dozen patta peti pkt boxes metres gaz گرام";
  // "boxer" starts like a unit but runs past "boxes", so it is no beginning of one.
  const names = "kit grape pepsi milk boxer item tea لال";
  const ofShop = "bori half plate";
  // The filter keeps the words that fail, so a broken case names them.
  expect(units.split(" ").filter((letters) => !beginsUnit(letters))).toEqual([]);
  expect(names.split(" ").filter(beginsUnit)).toEqual([]);
  expect(ofShop.split(" ").filter((letters) => !beginsUnit(letters))).toEqual([]);
});
