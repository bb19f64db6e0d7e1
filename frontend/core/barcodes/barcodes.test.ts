/*
 * Checks the barcode encoders against known symbols, then the drawing that chooses a type and a
 * bar width for the space on a label. Expected widths include the quiet zones on both sides.
 */
import { expect, test } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { code128Bars, code128Values } from "./code128";
import { barcodeSvg, drawBarcode } from "./drawBarcode";
import { ean13Modules } from "./ean13";

// The last value but one is the checksum: for "1234" it is (105 + 1 × 12 + 2 × 34) mod 103 = 82.
// In "A1234B" the digits stay single, since two pairs and two switches would also take four
// values.
test.each([
  ["1234", [105, 12, 34, 82, 106]],
  ["12345", [104, 17, 99, 23, 45, 53, 106]],
  ["123", [104, 17, 18, 19, 8, 106]],
  ["AB1234", [104, 33, 34, 99, 12, 34, 102, 106]],
  ["A1234B", [104, 33, 17, 18, 19, 20, 34, 90, 106]],
  ["ABC123456X", [104, 33, 34, 35, 99, 12, 34, 56, 100, 56, 91, 106]],
  ["INV-1234", [104, 41, 46, 54, 13, 99, 12, 34, 20, 106]],
])("%s packs its digits in pairs where that is shorter", (value, values) => {
  expect(code128Values(value)).toEqual(values);
});

test("every character of Code 128 has a pattern of its own, 11 modules wide", () => {
  const patterns = Array.from({ length: 95 }, (_, index) => {
    const widths = code128Bars(String.fromCharCode(32 + index)).map(({ w }) => w);
    // The first six widths belong to the start symbol, the next six to the character.
    return widths.slice(6, 12);
  });
  expect(new Set(patterns.map(String)).size).toBe(95);
  for (const widths of patterns) expect(widths.reduce((sum, width) => sum + width)).toBe(11);
});

test("EAN-13 carries its first digit in the parity of the left half", () => {
  expect(ean13CheckDigit("590123412345")).toBe(7);
  expect(ean13Modules("5901234123457")).toBe(
    "10100010110100111011001100100110111101001110101010110011011011001000010101110010011101000100101",
  );
});

// "INV-1234" takes 112 modules and 20 quiet ones. At 0.375 mm these need 49.5 mm, more than 47.8,
// so 0.25 mm gives 33. A wrong EAN check digit or small letters in Code 39 lead to Code 128.
test.each([
  ["5901234123457", "ean13", 30, { type: "ean13", moduleMm: 0.25, widthMm: 29.25 }],
  ["5901234123458", "ean13", 60, { type: "code128", text: "5901234123458" }],
  ["abc-1", "code39", 60, { type: "code128" }],
  ["ABC-1", "code39", 60, { type: "code39", widthMm: 131 * 0.375 }],
  ["INV-1234", "code128", 47.8, { moduleMm: 0.25, widthMm: 33 }],
  ["1234567890", "code128", 30, { moduleMm: 0.25, widthMm: 27.5 }],
  ["1234567890", "code128", 20, { moduleMm: 0, html: expect.stringContaining('data-barcode-error="too-narrow"') }],
  ["", "ean13", 60, { moduleMm: 0, html: expect.stringContaining('data-barcode-error="unsupported"') }],
  ["café", "code39", 60, { moduleMm: 0, text: "café" }],
])("%j wanted in %s within %d mm", (code, wanted, width, drawn) => {
  expect(drawBarcode(code, wanted, width, 10)).toMatchObject(drawn);
});

test("a barcode takes the size that it is given", () => {
  expect(barcodeSvg("INV-1234", "code128", { width: "180px", height: "48px" })).toContain("width:180px;height:48px");
});
