import { expect, test } from "vitest";
import { matchSheet } from "../../import/modules";
import { atOnce } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { checkRows } from "./readRows";
import { separateSizes } from "./separateSizes";

const products = [{ id: 1, name: "Polo" }] as ProductHeader[];
const polo: Partial<Variant> = { id: 7, productId: 1, sku: "P-7", barcode: "P-7", stock: 3, attributes: { size: "M" } };
const variants = [polo as Variant];

function checkFor(businessTypeId: string, [names = "", ...lines]: readonly string[]) {
  const headers = names.split("|");
  const rows = lines.map((line) => {
    const cells = line.split("|");
    return Object.fromEntries(headers.map((name, place) => [name, cells[place]]));
  });
  const mapping = matchSheet({ headers, rows }, "Products", businessTypeId);
  const { read, problems } = atOnce(checkRows(rows, { mapping, businessTypeId, products, variants }));
  return { read, problems: [...problems.values()], notes: separateSizes(read) };
}

const check = (...lines: string[]) => checkFor("garments", lines);

test("what a product can't have may say anything", () => {
  const names = "Name|Product Kind|Germination %|Batch No|Expiry Date";
  const lines = [names, "Urea|Fertilizer|n/a||", "Wheat|Seed|n/a|B1|"];
  expect(checkFor("agri", lines).problems).toEqual(['"Germination %" must be a number of 0 or more, not "n/a"']);
});

test("a row that only adds up the list is no product, unless it has a barcode", () => {
  const sums = ["Total|2000|", "Grand Total:|2000|", "SUB-TOTAL|2000|", "ٹوٹل|2000|"];
  const { read, problems } = check("Name|Sale Price|Barcode", ...sums, "Total|90|8961", "Total Care|90|");
  expect(problems).toEqual(sums.map(() => expect.stringContaining("a sum of the list")));
  expect(read).toHaveLength(2);
});

test("the stock that goods began with counts for new ones alone", () => {
  const { read } = check("Name|Size|Opening Stock|Rate", "Polo|M|50|900", "Belt||50|900");
  expect(read.map(({ saved, fields }) => [saved?.id, fields.stock, fields.price])).toEqual([
    [7, undefined, "900"],
    [undefined, "50", "900"],
  ]);
});

test("sizes that would become products of their own are counted, with the way to keep them together", () => {
  const sizes = ["Kurta|S|Red", "kurta|M|Red", "Kurta|M|Blue"];
  const others = ["Polo|M|", "Polo|L|", "Cap||", "Cap||", "Frock|S|", "Frock|M|"];
  expect(check("Name|Size|Colour", ...sizes, ...others).notes).toEqual([
    expect.stringMatching(/^"Kurta" and 2 more would become 6 new products, .* call the copy "Product Group ID"\.$/),
  ]);
  const joined = sizes.map((line) => `${line}|K`);
  expect(check("Name|Size|Colour|Product Group ID", ...joined)).toMatchObject({
    notes: [],
    problems: [expect.stringContaining('Product Group ID "K" has conflicting product details')],
  });
});
