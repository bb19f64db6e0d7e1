/*
 * Checks how columns get their fields by name alone, with no rows passed, and how a later choice
 * moves a column.
 */
import { expect, test } from "vitest";
import { assignColumn, columnFor, matchColumns, SKIP } from "./matchColumns";
import { moduleFields } from "./modules";

const match = (columns: string[], module: Parameters<typeof moduleFields>[0] = "Products") =>
  Object.entries(matchColumns(columns, moduleFields(module, "garments")));

// Exact names are matched in a pass of their own, so Price takes the field although Rate stands
// further left; between Rate and MRP, both only likely, the left one wins.
test.each([
  ["exact names before likely ones", ["Item Name", "Barcode", "Sale Price", "Qty"], "name sku price stock"],
  ["a taken field is taken", ["Rate", "Price"], `${SKIP} price`],
  ["of two likely ones the left", ["Rate", "MRP", "Product", "Name"], `price ${SKIP} ${SKIP} name`],
  ["names that objects have", ["constructor", "__proto__", "toString", "نام"], `${SKIP} ${SKIP} ${SKIP} ${SKIP}`],
])("%s", (_, columns, fields) => {
  // Object.fromEntries makes even __proto__ an own key, and reading own descriptors keeps an
  // inherited toString from passing for a column.
  const found = Object.fromEntries(match(columns));
  expect(columns.map((column) => Object.getOwnPropertyDescriptor(found, column)?.value).join(" ")).toBe(fields);
});

test("a list of customers or suppliers says whose name it holds", () => {
  expect(match(["Customer Name", "Mobile", "Opening Balance"], "Customers").map(([, key]) => key)).toEqual([
    "name",
    "phone",
    "balance",
  ]);
  expect(match(["Supplier Name"], "Suppliers")).toEqual([["Supplier Name", "name"]]);
});

test("a column fills one field, and a field has one column", () => {
  const mapping = matchColumns(["Name", "Phone", "Address"], moduleFields("Customers", null));
  const moved = assignColumn(mapping, "phone", "Address");
  expect([columnFor(moved, "phone"), columnFor(moved, "address"), columnFor(moved, "name")]).toEqual([
    "Address",
    undefined,
    "Name",
  ]);
  // No column here is called SKIP, so this only frees the one phone had.
  expect(columnFor(assignColumn(mapping, "phone", SKIP), "phone")).toBeUndefined();
  // assignColumn builds a new object, so the first mapping keeps its Phone column.
  expect(columnFor(mapping, "phone")).toBe("Phone");
});
