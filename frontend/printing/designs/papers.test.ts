/*
 * Checks how designs are looked up by id and how a paper is chosen, named in the printer's setting
 * and measured on the screen. The tables pair each input with its result, including fallbacks for
 * unknown designs and papers.
 */
import { expect, test } from "vitest";
import { RECEIPT_TEMPLATES, receiptTemplate, receiptTemplateInfo } from "./catalogue";
import {
  paperSetting,
  paperWidthFromSetting,
  receiptPapersFor,
  receiptPixelWidth,
  resolveReceiptPaper,
} from "./papers";

test("every design is known by its id, and an unknown one is the default", () => {
  // A set drops repeated ids, so a duplicate would make the count fall short.
  expect(new Set(RECEIPT_TEMPLATES.map(({ id }) => id)).size).toBe(32);
  for (const design of RECEIPT_TEMPLATES) expect(receiptTemplate(design.id)).toBe(design);
  expect(receiptTemplate("removed").id).toBe("stars");
  expect(receiptTemplateInfo(undefined)).toEqual({ businesses: ["general"], paperKind: "any" });
  expect(receiptTemplateInfo("agri-sheet").footer).toContain("batch and expiry");
});

// A paper that the design doesn't allow gives way to the first in its list: compact lists 58mm
// before 80mm, so A4 becomes 58mm.
test.each([
  ["tax-sheet", "80mm", "A5"],
  ["urdu-agri", "Letter", "Letter"],
  ["compact", "A4", "58mm"],
  ["grocery", "58mm", "80mm"],
  ["stars", undefined, "80mm"],
])("%s asked for %s prints on %s", (design, asked, paper) => {
  expect(resolveReceiptPaper(design, asked)).toBe(paper);
});

// At 96 pixels to 25.4 mm, 58 mm comes to 219.2, rounded to 219.
test.each([
  ["58mm", "58mm (Thermal)", 219],
  ["80mm", "80mm (Thermal)", 302],
  ["A5", "A5", 559],
  ["A4", "A4", 794],
  ["Letter", "Letter", 816],
] as const)("%s is stored as %s and %i pixels wide", (paper, setting, width) => {
  expect(paperSetting(paper)).toBe(setting);
  // The added space and capitals show that neither matters when a setting is read.
  expect(paperWidthFromSetting(` ${setting.toUpperCase()}`)).toBe(paper);
  expect(receiptPixelWidth(`<body data-paper="${paper}">`)).toBe(width);
});

test("what names no paper means the usual roll", () => {
  expect(["", null, "Legal"].map(paperWidthFromSetting)).toEqual(["80mm", "80mm", "80mm"]);
  expect(receiptPixelWidth("<body>")).toBe(302);
  expect(receiptPapersFor("grocery")).toEqual(["80mm"]);
});
