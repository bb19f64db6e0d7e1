import { expect, test } from "vitest";
import { bestPaper } from "./bestPaper";

const size = (width: number, height: number) => ({ width, height });
/** What the driver of a receipt printer for 80 mm offers, named by what its head prints. */
const receipts = [size(210, 297), size(72, 297), size(72, 210), size(48, 210)];

test.each([
  ["a short receipt", receipts, size(80, 120), size(72, 210)],
  ["one that needs the longer paper", receipts, size(80, 250), size(72, 297)],
  ["one longer than any, which is divided", receipts, size(80, 900), size(72, 297)],
  ["a narrow receipt", receipts, size(58, 120), size(48, 210)],
  ["a page wider than any", [size(72, 297)], size(210, 297), undefined],
])("%s", (_page, papers, page, expected) => {
  expect(bestPaper(papers, page)).toEqual(expected);
});
