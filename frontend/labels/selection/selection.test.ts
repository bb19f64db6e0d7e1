/*
 * Checks the filter fields, the grouping, the search by code and the selection against expected
 * results written out by hand. The filter, code and selection tests share one small list of goods,
 * whose ids, prices and stocks are chosen so that each rule has something to keep and something to
 * drop. Changing an entry there shifts the expectations of several tests.
 */
import { expect, test } from "vitest";
import { getBusinessType } from "../../../shared/catalogue/businessTypes";
import type { CatalogueItem } from "../../catalogue";
import { emptyLabelFilters, type LabelFilters, labelFilterFields } from "./labelFilters";
import { exactLabelMatches, labelGroups } from "./labelGroups";
import { addLabelSelection, withStockCounts } from "./labelSelection";

test.each([
  ["garments", "Size, Color"],
  ["pharmacy", "Formula / Generic, Batch No, Expiry Date"],
  ["grocery", "Pack Size, Expiry Date, Unit"],
  ["electronics", "Model, Spec (RAM/Storage/Colour), Serial / IMEI, Warranty Months"],
  ["cosmetics", "Shade, Size (ml / g), Batch No, Expiry Date"],
  ["other", "Variant (optional), Expiry Date"],
])("goods of the trade %s are found by %s", (trade, labels) => {
  const fields = labelFilterFields(getBusinessType(trade));
  expect(fields.map(({ label }) => label).join(", ")).toBe(labels);
});

const item = (id: number, headerId: number, name: string, more: Partial<CatalogueItem> = {}) =>
  ({
    id,
    headerId,
    name,
    sku: `S${id}`,
    barcode: "",
    price: 250,
    stock: 1,
    color: { name: "" },
    ...more,
  }) as CatalogueItem;

/**
 * Items 1 and 3 share the header 10 and come out as one group. Item 4 is deleted but carries the
 * barcode of item 2, so a missing check for deletion would show.
 */
const GOODS = [
  item(1, 10, "Polo Shirt", { size: "M", price: 2500, category: "Shirts" }),
  item(2, 20, "Soap", { barcode: "8961", price: 250, stock: 12 }),
  item(3, 10, "Polo Shirt", { size: "L", price: 25.5, category: "Shirts", stock: 2.5 }),
  item(4, 30, "Old Soap", { barcode: "8961", deletedAt: "2026-01-01" }),
  item(5, 40, "Shampoo", { sku: "s2", price: 500, stock: 0 }),
];
const sizeOf = ({ size = "" }: CatalogueItem) => ({ size });

// The results read as group id, colon, variant ids. A bare "250" is asked as "=250" and so leaves
// out 2500, ">=2,500" loses its comma first, and the blank colour counts as no filter.
test.each<[Partial<LabelFilters>, string]>([
  [{}, "10:1,3 20:2 40:5"],
  [{ query: "shirt" }, "10:1,3"],
  [{ category: "Shirts", attributes: { size: "l", color: " " } }, "10:3"],
  [{ price: "250" }, "20:2"],
  [{ price: "250 - 500" }, "20:2 40:5"],
  [{ price: ">=2,500" }, "10:1"],
  [{ price: "abc" }, ""],
])("the filters %j leave %j", (filters, left) => {
  const groups = labelGroups(GOODS, { ...emptyLabelFilters, ...filters }, sizeOf);
  expect(groups.map(({ id, variants }) => `${id}:${variants.map((variant) => variant.id)}`).join(" ")).toBe(left);
});

test("a code finds all that have it, and nothing that was removed", () => {
  const found = (code: string) => exactLabelMatches(GOODS, code).map(({ id }) => id);
  expect([found("8961"), found(" S2 "), found("")]).toEqual([[2], [2, 5], []]);
  // The stored barcode has 11 digits and the query has a zero before them, yet both have to meet.
  const frock = item(6, 50, "Frock", { barcode: "12345678905" });
  expect(exactLabelMatches([frock], "012345678905")).toEqual([frock]);
});

test("what is chosen already keeps its number of labels, and stock gives only whole ones", () => {
  // Takes a position in GOODS, not an id: `entry(1, 7)` is the soap with id 2.
  const entry = (index: number, qty: number) => ({ product: GOODS[index] as CatalogueItem, qty });
  // Only `entry(2, 1)` gets in: the soap is chosen already, the second `entry(2, 4)` repeats an
  // addition, index 3 is deleted and 1.5 is no label count.
  const chosen = addLabelSelection([entry(1, 7)], [entry(1, 3), entry(2, 1), entry(2, 4), entry(3, 1), entry(4, 1.5)]);
  expect(chosen).toEqual([entry(1, 7), entry(2, 1)]);
  // The soap goes from 7 to its stock of 12. The stocks 2.5 and 0 are no label counts, so those
  // two entries keep 1 and 2 and are counted as skipped.
  expect(withStockCounts([...chosen, entry(4, 2)])).toEqual({
    selection: [entry(1, 12), entry(2, 1), entry(4, 2)],
    skipped: 2,
  });
});
