/*
 * Pins the rules for quantities: which can be sold, how they round to thousandths, when a unit is
 * shown and when a product counts as loose.
 */
import { expect, test } from "vitest";
import { formatQty, isLooseProduct, isValidQuantity, itemCount, roundQty, saleUnit } from "./quantities";

// 0.1 + 0.2 passes because it lies within 1e-9 of 0.3, while 1.0005 and 0.0004 are too far from
// their rounded values.
test.each([
  [3, false, true],
  [2.5, false, false],
  [2.5, true, true],
  [0.1 + 0.2, true, true],
  [1.0005, true, false],
  [0.0004, true, false],
  [0, true, false],
  [-1, true, false],
  [Number.NaN, true, false],
])("quantity %d, loose %s: %s", (quantity, loose, expected) => {
  expect(isValidQuantity(quantity, loose)).toBe(expected);
});

test("quantities keep three decimals", () => {
  // Halves go upwards, so -0.0005 becomes floor(-0.5 + 0.5) = 0.
  expect([0.1 + 0.2, 1.0005, -0.0005].map(roundQty)).toEqual([0.3, 1.001, 0]);
});

test("only goods sold loose show a unit of weight", () => {
  expect(saleUnit({ unit: "Kg", loose: false })).toBe("");
  expect(saleUnit({ unit: " KG " })).toBe("KG");
  expect(saleUnit({ unit: " Box " })).toBe("Box");
  expect(saleUnit({ unit: "Metre", loose: false })).toBe("Metre");
  expect(formatQty(1500, "Gram")).toBe("1,500 gram");
  expect(formatQty(3, "Box")).toBe("3");
  expect(formatQty(2.5, "Kg")).toBe("2.5 kg");
  // The 2.5 kg line counts as one item, plus 3 pieces.
  expect(itemCount([{ unit: "Kg", quantity: 2.5 }, { quantity: 3 }])).toBe(4);
});

test("a product in packs is not loose unless it says so", () => {
  expect(isLooseProduct({ unit: "Kg" })).toBe(true);
  for (const unit of ["Metre", " mtr", "Meters", "YARDS", "گز"]) expect(isLooseProduct({ unit })).toBe(true);
  // A pack size outweighs the unit, but not an explicit "Yes".
  expect(isLooseProduct({ unit: "Kg" }, "5")).toBe(false);
  expect(isLooseProduct({ unit: "Kg", loose: "Yes" }, "5")).toBe(true);
  expect(isLooseProduct({ unit: "Kg", loose: "No" })).toBe(false);
});
