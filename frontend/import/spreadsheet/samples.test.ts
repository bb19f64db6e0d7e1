// @vitest-environment jsdom
import { expect, test } from "vitest";
import { BUSINESS_TYPES, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { checkRows } from "../../../shared/catalogue/import/readRows";
import { matchColumns } from "../../../shared/import/matchColumns";
import { MODULES, moduleFields } from "../../../shared/import/modules";
import { atOnce } from "../../../shared/piecewise";
import { sampleRows } from "./sampleFiles";
import { sampleValuesForField } from "./sampleValues";

// Runs once for each business type and goes through all modules within, since the columns depend
// on both.
test.each(BUSINESS_TYPES)("every column of a $id shop's samples finds its field by itself", (business) => {
  for (const module of MODULES) {
    const [columns = [], ...rows] = sampleRows(module, business);
    const mapping = matchColumns(columns, moduleFields(module, business.id));
    // The headings are the field keys themselves, so each must map to its own name. Comparing the
    // list of strays with an empty one makes a failure name the columns.
    expect(columns.filter((column) => mapping[column] !== column)).toEqual([]);
    expect(rows.flat().filter((value) => !value)).toEqual([]);
  }
});

test.each(BUSINESS_TYPES)("a $id shop takes its own sample of products", (business) => {
  const [columns = [], ...cells] = sampleRows("Products", business);
  // Pairs each cell with the heading at the same place, as the check takes rows keyed by column.
  const rows = cells.map((row) => Object.fromEntries(columns.map((column, place) => [column, row[place]])));
  const mapping = matchColumns(columns, moduleFields("Products", business.id));
  const { read, problems } = atOnce(
    checkRows(rows, { mapping, businessTypeId: business.id, products: [], variants: [] }),
  );
  // Comparing the reasons rather than their count shows in a failure why a row was refused.
  expect([...problems.values()]).toEqual([]);
  expect(read).toHaveLength(2);
});

// The cases take different ways through the lookup: options of a select, a numbered label, fixed
// dates, plain numbers, and the general pair for "pattr:colour", which garments don't declare as a
// product attribute.
test.each([
  ["garments", "attr:size", ["XS", "S"]],
  ["pharmacy", "attr:batch_no", ["Batch No 1", "Batch No 2"]],
  ["pharmacy", "attr:expiry_date", ["2027-12-31", "2028-06-30"]],
  ["agri", "pattr:product_kind", ["Fertilizer", "Pesticide"]],
  ["agri", "attr:udhaar_price", ["1", "2"]],
  ["garments", "pattr:colour", ["Sample Value", "Sample Value 2"]],
])("a %s shop's sample of %s", (type, key, values) => {
  expect(sampleValuesForField(key, getBusinessType(type))).toEqual(values);
});
