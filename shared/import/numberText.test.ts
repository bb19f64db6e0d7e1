import { expect, test } from "vitest";
import { productImportFields } from "../catalogue/import/productFields";
import { cellCheck } from "./cells";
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
  ["", 0],
  [undefined, 0],
  ...["1,2345", "1250,000", "12,34,5", "1,250,00", "1.250.000", "0x1F", "Infinity", "Rs. 500", "5 kg", ","].map(
    (text): [string, number] => [text, Number.NaN],
  ),
])("%j reads as %d", (text, number) => {
  expect(readNumber(text)).toBe(number);
});

test.each([
  ["1,250", '"Rate" holds "1,250": 1250 or 1.25?'],
  ["1.250", '"Rate" holds "1.250": 1250 or 1.25?'],
  ...["1250", "0,250", "850,50", "1,25,000", "12.50"].map((text) => [text, ""]),
])("among decimal commas %j is a doubt: %j", (text, issue) => {
  const check = cellCheck(productImportFields("grocery"), { Name: "name", Rate: "price" }, true);
  expect(check({ Name: "1,250", Rate: text })).toMatch(issue === "" ? /^$/ : issue);
});
