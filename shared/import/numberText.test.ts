/*
 * Checks how written amounts turn into numbers: first as bare texts through `readNumber`, then as
 * cells through `cellCheck`, which answers with an issue or with the empty text. The last table
 * also lets `matchColumns` find the field of the tested header by its name.
 */
import { expect, test } from "vitest";
import { productImportFields } from "../catalogue/import/productFields";
import { cellCheck } from "./cells";
import { matchColumns, SKIP } from "./matchColumns";
import { readNumber } from "./numberText";

test.each([
  ["1,250", 1250],
  ["1,25,000", 125_000],
  ["12,50,000.75", 1_250_000.75],
  ["-1,250.50", -1250.5],
  ["1.250", 1.25],
  ["850,50", 850.5],
  ["2,5", 2.5],
  ["0,250", 0.25],
  ["1.250,00", 1250],
  ["-1.250.000,5", -1_250_000.5],
  ["0%", 0],
  ["0.00 %", 0],
  ["Rs. 1,250.00", 1250],
  ["PKR 500", 500],
  ["1,250/-", 1250],
  ["", 0],
  [undefined, 0],
  ...[
    "1,2345",
    "1250,000",
    "12,34,5",
    "1,250,00",
    "1.250.000",
    "0x1F",
    "Infinity",
    "Rs. 5 kg",
    "Rs.",
    "5 kg",
    "30%",
    ",",
  ].map((text): [string, number] => [text, Number.NaN]),
])("%j reads as %d", (text, number) => {
  // `toBe` compares as `Object.is` does, so an expected NaN is met by NaN, which `===` would
  // refuse.
  expect(readNumber(text)).toBe(number);
});

test.each([
  ["1,250", '"Rate" holds "1,250": 1250 or 1.25?'],
  ["1.250", '"Rate" holds "1.250": 1250 or 1.25?'],
  ...["1250", "0,250", "850,50", "1,25,000", "12.50"].map((text) => [text, ""]),
])("among decimal commas %j is a doubt: %j", (text, issue) => {
  const check = cellCheck(productImportFields("grocery"), { Name: "name", Rate: "price" }, true);
  // An expected text is only searched for, and the empty one is in any text: without /^$/ a wrong
  // doubt would pass. "Name" holds "1,250" throughout, so the empty results also show that a name
  // raises no doubt.
  expect(check({ Name: "1,250", Rate: text })).toMatch(issue === "" ? /^$/ : issue);
});

const IN_RUPEES = "Discount must be in rupees, not in percent.";
test.each([
  ["grocery", "Discount", "30%", IN_RUPEES],
  ["grocery", "Discount", "30", ""],
  ["grocery", "Discount %", "30", IN_RUPEES],
  ["grocery", "Less (%)", "30", IN_RUPEES],
  ["grocery", "Discount %", "0%", ""],
  ["grocery", "Price", "30%", '"Price" must be a number of 0 or more, not "30%"'],
  ["grocery", "Stock", "0%", ""],
  ["agri", "Germination %", "85%", ""],
  ["agri", "Germination %", "85", ""],
  ["grocery", "Brand", "Err:502", '"Brand" holds Err:502, an error of the spreadsheet'],
  ["grocery", "Brand", "02-Mar", '"Brand" holds "02-Mar", a date'],
  ["pharmacy", "Batch No", "2027-03-02", ""],
  ["grocery", "Barcode", "8964001234567.00", '"Barcode" holds 8964001234567.00, shown as an amount'],
  ["grocery", "Barcode", "8,964,001,234,567", '"Barcode" holds 8,964,001,234,567, shown as an amount'],
  ["grocery", "Barcode", "8964001234500", ""],
  ["electronics", "Serial / IMEI", "Mar-20", '"Serial / IMEI" holds "Mar-20", a date'],
  ["agri", "Active Ingredient / Strength", "10/10/20", ""],
])("of new goods in a %s shop, %s %s: %s", (type, column, text, issue) => {
  const fields = productImportFields(type);
  const found = matchColumns([column], fields)[column] ?? SKIP;
  const others = fields.filter(({ required }) => required).map(({ key }) => [key, key]);
  const mapping = { ...Object.fromEntries(others), [column]: found === SKIP ? "discount" : found };
  // Required fields have columns named by their keys and are filled here, so that no gap of theirs
  // raises an issue. The tested column is spread last and wins where the headers are the same.
  const row = { ...Object.fromEntries(others.map(([key]) => [key, "2027-01"])), name: "Tea", [column]: text };
  // `stringContaining("")` would take any issue, so a cell without one is compared with the empty
  // text itself.
  expect(cellCheck(fields, mapping)(row)).toEqual(issue === "" ? "" : expect.stringContaining(issue));
});
