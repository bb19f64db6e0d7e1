import { expect, test } from "vitest";
import { getDefaultTemplate } from "../designs/storedLabels";
import type { LabelProduct } from "../drawing/labelFields";
import { labelBatch } from "./labelBatch";
import { rollPages, sheetGrid, sheetPages } from "./labelSheets";

const A4 = { width: 210, height: 297 };
const LETTER = { width: 216, height: 279 };

test.each([
  [50, 30, A4, [3, 8]],
  [40, 20, A4, [4, 12]],
  [30, 20, A4, [6, 12]],
  [100, 70, A4, [1, 3]],
  [194, 20, A4, [1, 12]],
  [38, 25, LETTER, [5, 9]],
])("labels of %i × %i mm on %j", (width, height, sheet, [cols, rows]) => {
  expect(sheetGrid({ width, height }, sheet)).toEqual({ cols, rows });
});

test("25 labels need a second sheet, and a page each on a roll; one that is too wide is refused", () => {
  const label = { width: 50, height: 30 };
  const labels = Array<string>(25).fill("x");
  expect(sheetPages(labels, label, A4).map((page) => page.split(">x<").length - 1)).toEqual([24, 1]);
  expect(rollPages(labels, label)).toHaveLength(25);
  expect(() => sheetGrid({ width: 195, height: 20 }, A4)).toThrow("This label does not fit the selected sheet.");
});

test("a job is refused whole when one label can't be printed", () => {
  const polo = { name: "Polo", sku: "1001", price: 1999, size: "L" } as LabelProduct;
  const cafe = { ...polo, name: "Coffee", sku: "Café" };
  const batch = (...items: [LabelProduct, number][]) =>
    labelBatch(
      getDefaultTemplate(),
      items.map(([product, qty]) => ({ product, qty })),
      "Karachi Store",
    );
  expect(batch([polo, 2], [polo, 1])).toHaveLength(3);
  const quantities = "Choose whole label quantities from 1 to 10,000 per print job.";
  expect(() => batch([polo, 6_000], [polo, 6_000])).toThrow(quantities);
  expect(() => batch([polo, 4], [polo, 0])).toThrow(quantities);
  expect(() => batch([polo, 1], [cafe, 1])).toThrow("Barcode for Coffee must use printable ASCII characters.");
  expect(() => batch([{ ...polo, sku: "a".repeat(60) }, 1])).toThrow("does not fit safely");
});
