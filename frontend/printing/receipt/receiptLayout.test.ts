/*
 * Checks how stored receipt settings become printable ones: item columns, a narrow roll's options,
 * a whole stored layout and the order of the header. Each test feeds in incomplete or ill-formed
 * settings and expects usable values, so a spoilt setting costs at most its own field. The
 * functions under test are called directly, with no shop opened.
 */
import { expect, test } from "vitest";
import type { ItemColumn } from "../../../shared/records/receipt";
import { mergeReceiptOptions, RECEIPT_OPTION_DEFAULTS } from "../../core/settings/receiptOptions";
import { sortByHeaderOrder } from "./headerElements";
import { defaultItemColumns, itemColumns } from "./itemColumns";
import { receiptPaperOptions } from "./receiptPaperOptions";

/**
 * Takes anything, since stored settings may hold entries that no type allows.
 */
const columns = (...stored: unknown[]) => itemColumns({ itemColumns: stored as ItemColumn[] });

test("stored fields come first, and the missing ones follow as usual", () => {
  expect(columns()).toEqual(defaultItemColumns());
  const total = { key: "total", label: "Amount", bold: true };
  // Of two entries with one key the first wins; an unknown key and a null are dropped.
  const fields = columns(total, { ...total, label: "Second" }, { key: "colour" }, null);
  expect(fields.map(({ key }) => key)).toEqual([
    "total",
    "serial",
    "product",
    "barcode",
    "price",
    "quantity",
    "discount",
  ]);
  // Width and alignment were not stored, so they come from the field's default.
  expect(fields[0]).toMatchObject({ label: "Amount", bold: true, width: 9, align: "right" });
});

// Widths are held between limits that depend on the field and its placement: a barcode of 10
// becomes 16 as a column but stays 10 below. A font size of 5 is dropped, not raised, and an empty
// label is kept as the shop's choice.
test.each([
  [{ key: "price", width: 1 }, { width: 2 }],
  [{ key: "price", width: 90 }, { width: 70 }],
  [{ key: "serial", width: 3 }, { width: 5 }],
  [
    { key: "barcode", width: 10 },
    { width: 16, fontSize: undefined },
  ],
  [{ key: "barcode", width: 10, placement: "below" }, { width: 10 }],
  [
    { key: "price", fontSize: 5, bold: "true" },
    { fontSize: undefined, bold: false },
  ],
  [
    { key: "price", fontSize: 24, label: "" },
    { fontSize: 24, label: "" },
  ],
  [{ key: "price", label: "x".repeat(45) }, { label: "x".repeat(40) }],
  [{ key: "product", placement: "hidden" }, { placement: "column" }],
])("the field %j is printed as %j", (stored, printed) => {
  expect(columns(stored)[0]).toMatchObject(printed);
});

test("the narrow roll leaves out what it has no room for", () => {
  const stored = mergeReceiptOptions({ itemColumns: [{ key: "price", placement: "below", fontSize: 20 }] });
  const narrow = receiptPaperOptions(stored, "58mm");
  const shown = narrow.itemColumns.filter(({ placement }) => placement === "column").map(({ key }) => key);
  // The price leads because the shop stored it first; its "below" gives way to a column.
  expect(shown).toEqual(["price", "product", "quantity", "total"]);
  expect(narrow).toMatchObject({ compactItems: true, hideItemDiscountDetails: true, rowPadding: 1 });
  // The stored options must stay untouched, as other papers are printed from them.
  expect(stored.itemColumns).toHaveLength(1);
  expect(receiptPaperOptions(stored, "80mm")).toBe(stored);
});

test("a layout of another form reads as the default", () => {
  // Every known key has a value of the wrong type, and the unknown one must vanish.
  const spoilt = { headerOrder: {}, shopNameStyle: null, rowPadding: "3", showLogo: "yes", former: 1 };
  expect(mergeReceiptOptions(spoilt)).toEqual(RECEIPT_OPTION_DEFAULTS);
});

test("the header keeps the shop's order", () => {
  const all = ["logo", "shopName", "address", "phone"] as const;
  // Parts that the shop's order does not name follow in their usual order.
  expect(sortByHeaderOrder(["phone", "logo"], all)).toEqual(["phone", "logo", "shopName", "address"]);
});
