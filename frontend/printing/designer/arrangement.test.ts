/*
 * Pins down how header elements and item fields are reordered, how a field is reset and what the
 * 58mm roll hides. The two kinds of move differ: a header element lands before its target, while
 * an item field takes the target's old index.
 */
import { expect, test } from "vitest";
import type { HeaderElement, ItemField } from "../../../shared/records/receipt";
import { RECEIPT_OPTION_DEFAULTS } from "../../core/settings/receiptOptions";
import { defaultItemColumns } from "../receipt/itemColumns";
import { dropField, moveHeaderElement, resetField, shownItemFields } from "./arrangement";

// First row: without logo, address is at index 1 of the others, and logo goes in there.
test.each<[HeaderElement, HeaderElement, string]>([
  ["logo", "address", "shopName logo address phone"],
  ["phone", "shopName", "logo phone shopName address"],
  ["logo", "logo", "logo shopName address phone"],
])("%s dropped on %s stands before it", (dragged, target, order) => {
  expect(moveHeaderElement(["logo", "shopName", "address", "phone"], dragged, target).join(" ")).toBe(order);
});

// First row: barcode is at index 2 before serial is taken out, so serial goes in at 2 and ends up
// after barcode.
test.each<[ItemField, ItemField, string]>([
  ["serial", "barcode", "product barcode serial price"],
  ["price", "product", "serial price product barcode"],
  ["price", "price", "serial product barcode price"],
])("%s dropped on %s takes its place", (dragged, target, order) => {
  const keys = dropField(defaultItemColumns().slice(0, 4), dragged, target).map(({ key }) => key);
  expect(keys.join(" ")).toBe(order);
});

test("a field that is reset keeps its size and weight; the narrow roll hides what it has no room for", () => {
  const price = defaultItemColumns()[3];
  if (!price) throw new Error("There is no price.");
  // Label, placement and width differ from the usual ones and must return to them; size and weight
  // must survive.
  const changed = { ...price, label: "Rate", placement: "below" as const, width: 30, fontSize: 10, bold: true };
  expect(resetField(changed)).toEqual({ ...price, fontSize: 10, bold: true });

  const hidden = shownItemFields(RECEIPT_OPTION_DEFAULTS, "58mm").filter(({ placement }) => placement === "hidden");
  expect(hidden.map(({ key }) => key)).toEqual(["serial", "barcode", "discount"]);
});
