/*
 * Checks the search for designs, the example of a scale label and the choice of the sample
 * product, each as a plain function without a screen. The first two run from tables in which a row
 * is one case.
 */
import { expect, test } from "vitest";
import type { LabelTemplate } from "../../../shared/records/label";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import type { CatalogueItem } from "../../catalogue";
import { READY_MADE_LABELS } from "../../labels";
import { foundLabels, type LabelGroup } from "./foundLabels";
import { sampleLabelProduct } from "./sampleLabelProduct";
import { scaleExample } from "./scaleExample";

/**
 * A copy with an id of its own, so it counts as the shop's template although its canvas is that of
 * a ready-made label.
 */
const own = { ...READY_MADE_LABELS[0], id: "custom-1", name: "Sale tags" } as LabelTemplate;

// A search of one blank narrows nothing. The shop's own design is missing under "general" even
// when its name fits, and "my template" finds it by the text shown for its group.
test.each<[LabelGroup, string, string]>([
  ["pharmacy", "", "d-strip d-ean13"],
  ["mine", " ", "custom-1"],
  ["general", "sale", ""],
  ["all", "50 × 38", "t-50x38 d-banner"],
  ["all", "50x38", "t-50x38 d-banner"],
  ["footwear", "60x40", "d-hang-tag d-size-box"],
  ["all", "my template", "custom-1"],
  ["all", "tags", "custom-1"],
])("of the group %s, a search for %j finds %j", (group, search, ids) => {
  const found = foundLabels([...READY_MADE_LABELS, own], group, search);
  expect(found.map(({ id }) => id).join(" ")).toBe(ids);
});

// The digits are the prefix, five for the item, five for the value and a check digit. For
// 210012301250 the sum is 12 + 3 × 5 = 27, and 3 more make 30.
test.each<[string, ScaleBarcodeConfig["value"], string]>([
  ["21", "weight", "Example: 2100123012503 = item 00123, 1.250 kg."],
  ["23", "weight", "Example: 2300123012507 = item 00123, 1.250 kg."],
  ["20", "price", "Example: 2000123002002 = item 00123, Rs. 200."],
])("a scale's label that starts with %s and carries the %s", (prefix, value, example) => {
  expect(scaleExample({ prefix, value })).toBe(example);
});

test("designs are shown with a product that has something to show", () => {
  const item = (name: string, size: string, color: string, deletedAt: string | null = null) =>
    ({ name, size, color: { name: color }, deletedAt }) as CatalogueItem;
  const plain = item("Rice", "Default", "No Color");
  const removed = item("Old shirt", "S", "Blue", "2026-01-01");
  const nameOf = (...products: CatalogueItem[]) => sampleLabelProduct(products, "Shop").name;
  // The removed shirt, the rice without size and colour and the cap without a size are all passed
  // over, though they stand first.
  expect(nameOf(removed, plain, item("Cap", "", "Red"), item("Polo", "M", "Red"))).toBe("Polo");
  expect([nameOf(removed, plain), nameOf(removed)]).toEqual(["Rice", "Men's Polo T-Shirt"]);
});
