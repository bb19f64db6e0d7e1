/*
 * Checks how codes are built from size, colour and a base number, and how they are kept from
 * clashing. UsedCodes carries the state: each generated code is added to it, so a repeated call
 * gets a suffix or the next free base. Further tests cover filling in missing barcodes, comparing
 * codes and splitting pasted serial numbers.
 */
import { expect, test } from "vitest";
import { parseSerials } from "../../frontend/catalogue/records/serials";
import type { Variant } from "../records/product";
import { backfillBarcodes, codesOf, generateProductBarcode, productBarcodeGenerator, UsedCodes } from "./productCodes";

test.each([
  [{}, "1001"],
  [{ size: "Free Size", color: "No Color" }, "1001"],
  [{ size: "XXL", color: "Navy   Blue" }, "2XL-1001-NVY"],
  [{ size: " Extra Large " }, "XLG-1001"],
  [{ size: "40", color: "Tan" }, "040-1001-TAN"],
  [{ size: "7" }, "007-1001"],
  [{ size: "36.5", color: "نیلا" }, "365-1001-OTH"],
])("%j becomes %s", (attributes, code) => {
  expect(generateProductBarcode(attributes)).toBe(code);
});

// The base comes from the product's own codes if one has it. "ABC" has none, so the second product
// takes the next free number: 1001 and 1002 are in use, which leaves 1003.
test.each([
  [["MED-1001-BLK"], ["MED-1001-BLK"], "MED-1001-BLK-2", "MED-1001-BLK-3"],
  [["1001", "SML-1002-BLK"], ["ABC"], "MED-1003-BLK", "MED-1003-BLK-2"],
  [["1001"], ["", "8964000123456"], "MED-8964000123456-BLK", "MED-8964000123456-BLK-2"],
])("with %j in use, a product with %j goes on with %s and %s", (used, own, first, second) => {
  const code = productBarcodeGenerator(new UsedCodes(used), own);
  const black = { size: "M", color: "black" };
  expect([code(black), code(black)]).toEqual([first, second]);
});

// Counting starts at 1001 and skips 1002 and 1500, so the last of 10,000 codes is 1001 + 9,999 + 2
// = 11002.
test("ten thousand products get their codes at once", () => {
  const used = new UsedCodes(["1500", "SML-1002-RED"]);
  const codes = Array.from({ length: 10_000 }, () => generateProductBarcode({}, used));
  expect([codes[0], codes[1], codes.at(-1)]).toEqual(["1001", "1003", "11002"]);
  expect(new Set(codes).size).toBe(10_000);
});

const variant = (id: number, sku: string, barcode = "", deletedAt?: string) =>
  ({ id, sku, barcode, deletedAt }) as Variant;

test("a code becomes the barcode unless another variant is found by it", () => {
  const kept = [variant(1, ""), variant(2, "A1", "B2"), variant(3, "D4", "D4"), variant(4, "D4", "D4", "2025-01-01")];
  expect(backfillBarcodes(kept).variants).toBe(kept);
  // Only C3 is free: b2 is the barcode of variant 2 and d4 that of variant 3, whatever the letter
  // case.
  const { changed } = backfillBarcodes([...kept, variant(5, "C3"), variant(6, "b2"), variant(7, "d4")]);
  expect(changed).toEqual([variant(5, "C3", "C3")]);
});

test("codes in use are compared without spaces and letter case, and removed goods free theirs", () => {
  expect([...codesOf([variant(1, " ABC ", "abc"), variant(2, "gone", "", "2025-01-01"), null])]).toEqual(["abc"]);
});

test("serial numbers are taken from any pasted list", () => {
  expect(parseSerials("111, 222;333\n\n444 111\n")).toEqual(["111", "222", "333", "444", "111"]);
});
