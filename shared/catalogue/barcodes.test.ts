/*
 * Pins down when a write of variants is refused over a code and when it passes.
 * assertBarcodeChanges gets the rows as they were and the incoming ones: the first table must
 * throw and name the owner, the second must not. correctedBarcode is checked apart, on bare pairs
 * of codes.
 */
import { expect, test } from "vitest";
import { assertBarcodeChanges, correctedBarcode } from "./barcodes";

const shirt = { id: 1, sku: "AB 12", barcode: "", name: "Shirt" };
const sock = { id: 2, sku: "S-2", barcode: "222", name: "Sock" };
/**
 * Shares the sku of shirt under another id. With both stored, the later row becomes the known
 * owner, so the refusal names "Old shirt".
 */
const oldTwin = { ...shirt, id: 3, name: "Old shirt" };

test.each([
  ["another's sku in another letter case", [shirt, sock], [{ ...sock, barcode: "ab  12" }], "Shirt"],
  ["two new variants with one code", [], [shirt, { ...sock, sku: "ab 12" }], "Shirt"],
  ["a code that an older pair already shares", [shirt, oldTwin], [{ ...sock, sku: "AB 12" }], "Old shirt"],
])("refuses %s", (_what, before, incoming, owner) => {
  expect(() => assertBarcodeChanges(before, incoming)).toThrow(
    `already belongs to "${owner}". Use a different barcode.`,
  );
});

test.each([
  ["a deleted variant's code", [{ ...shirt, deletedAt: "2024-01-01" }], [{ ...sock, sku: "AB 12" }]],
  ["unchanged codes beside an older twin", [shirt, oldTwin], [{ ...shirt, name: "Renamed" }]],
  ["the same text as sku and barcode", [], [{ ...shirt, barcode: "AB 12" }]],
  [
    "codes that change hands in one write",
    [shirt, sock],
    [
      { ...shirt, sku: "S-2" },
      { ...sock, sku: "AB 12" },
    ],
  ],
])("accepts %s", (_what, before, incoming) => {
  // Needs no expect, since a thrown Refusal fails the test by itself.
  assertBarcodeChanges(before, incoming);
});

test("a code left as it was keeps the sku", () => {
  expect(correctedBarcode({ sku: "123", barcode: "" }, " 123 ")).toEqual({ sku: "123", barcode: "123" });
  // The saved barcode goes before the sku: "123" equals it, so the sku stays "S", while "124"
  // below replaces both.
  expect(correctedBarcode({ sku: "S", barcode: "123" }, "123")).toEqual({ sku: "S", barcode: "123" });
  expect(correctedBarcode({ sku: "S", barcode: "123" }, "124")).toEqual({ sku: "124", barcode: "124" });
  expect(correctedBarcode(null, " 9 ")).toEqual({ sku: "9", barcode: "9" });
});
