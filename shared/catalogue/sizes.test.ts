/*
 * Checks which spellings of a size plainSize turns into one text, and which sizes isSameSize must
 * keep apart.
 */
import { expect, test } from "vitest";
import { isSameSize, plainSize } from "./sizes";

test.each([
  ["1 KG", "1kg", "1 Kg.", "1000 gm", "1,000 Grams", "۱ کلو"],
  ["190 gm", "190g", "190 G."],
  ["1.5 L", "1.50 ltr", "1 1/2 Litre", "1500ml"],
  ["½ kg", "1/2 KG", "0.5kg", "0,5 kg", "500 gr"],
  ["12 x 250 ML", "12x250ml", "12 X 250 ml."],
  ["8 GB", "8gb"],
])("%s and %s are one size", (...sizes) => {
  expect([...new Set(sizes.map((size) => plainSize(size)))]).toHaveLength(1);
});

test.each([
  ["1 kg", "10 kg"],
  ["1 kg", "1 L"],
  ["S", "XS"],
  ["1.5 L", "15 L"],
  ["1 1/2", "11/2"],
  ["500", "500 g"],
  ["05", "5"],
  ["6/128", "6/12 8"],
  ["4/64G", "8/128G"],
])("%s and %s are two", (one, other) => {
  expect(isSameSize(one, other)).toBe(false);
});

// Kg is a measure, so "50" is read as "50 kg" and becomes grams. A bag has no fixed weight, so its
// "50" stays a bare number.
test("a number alone has the unit of its product, if one measures by it", () => {
  expect([plainSize("50", "Kg"), plainSize("50", "Bag")]).toEqual([plainSize("50 kg"), "50"]);
});
