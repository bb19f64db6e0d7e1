/*
 * Checks how items become list lines, and whether an exported table can be read back. Two variants
 * of one product are the shared goods: the first test groups, filters and counts them, the second
 * sends them through export, CSV text and column matching for each business type. The last one
 * goes further and runs the whole import on goods of its own, then compares the records it makes.
 */
import { expect, test } from "vitest";
import { BUSINESS_TYPES, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { type CatalogueItem, catalogueItem } from "../../../shared/catalogue/catalogueItem";
import { fieldsOf, productImportFields } from "../../../shared/catalogue/import/productFields";
import { importedRecords } from "../../../shared/events/productImport";
import { csvSheet } from "../../../shared/import/csvSheet";
import { matchColumns, SKIP } from "../../../shared/import/matchColumns";
import { atOnce } from "../../../shared/piecewise";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { serializeCSV } from "../../printing";
import { productExportRows } from "./productExportRows";
import {
  countByStatus,
  fitsStatus,
  productRows,
  rowDiscount,
  rowPrice,
  rowStockStatus,
  rowVariant,
} from "./productRows";

const product = {
  id: 1001,
  name: 'Polo, "slim"',
  category: "Shirts",
  brand: "Indus",
  status: "Active",
  attributes: {},
};
/**
 * The overrides are spread last and so win over the defaults. The cast allows fields such as the
 * status to be left out.
 */
const variant = (id: number, more: Partial<Variant>) =>
  ({
    id,
    productId: 1001,
    sku: `P-${id}`,
    barcode: `P-${id}`,
    price: 1000,
    cost: 0,
    discount: 0,
    stock: 9,
    ...more,
  }) as Variant;
/**
 * Variant 1 has 9 in stock under a limit of 10, so it is low. Variant 2 has none left, and as a
 * draft it counts as inactive.
 */
const variants = [
  variant(1, { lowStockLimit: 10, price: 1500, attributes: { size: "S", color: "Navy" } }),
  variant(2, { stock: 0, discount: 12.5, status: "Draft", attributes: { size: "M" } }),
];
const items = variants.map((each) => catalogueItem(product as ProductHeader, each, { packName: "carton" }));

test("a product's line sums up its variants, and a filtered one only those that are left", () => {
  const lines = (listed: readonly CatalogueItem[], view: "product" | "variant" = "product") =>
    productRows(listed, view).map((row) => [rowVariant(row), rowPrice(row), rowDiscount(row), rowStockStatus(row)]);
  const medium = ["M", "Rs. 1,000", "Rs. 12.5", "Out of Stock"];
  // The product is not out of stock while 9 of variant 1 are left. The discount of 12.5 stays
  // hidden, because a line shows one only when it holds a single item.
  expect(lines(items)).toEqual([["2 variants", "Rs. 1,500 – 1,000", "—", "Low Stock"]]);
  expect(lines(items, "variant")).toEqual([["S / Navy", "Rs. 1,500", "—", "Low Stock"], medium]);
  expect(lines(items.filter((item) => fitsStatus(item, "Inactive")))).toEqual([medium]);
  // An item is counted once by its status and once by its stock, so these four counts add up to 4
  // for 2 items.
  expect(countByStatus(items)).toMatchObject({ all: 2, Active: 1, Inactive: 1, "Low Stock": 1, "Out of Stock": 1 });
});

test.each(BUSINESS_TYPES.map(({ id }) => id))("the import reads every column of an exported %s list", (type) => {
  const table = productExportRows(items, variants, getBusinessType(type), [product as ProductHeader]);
  const { headers, rows } = csvSheet("", serializeCSV(table));
  const mapping = matchColumns(headers, productImportFields(type));
  // A heading that the import does not recognise would be mapped to SKIP and its column lost
  // without an error.
  expect(Object.values(mapping)).not.toContain(SKIP);
  // Row 0 is variant 1, with its values as text after the CSV. The export has no column for the
  // sku, so P-1 comes back from the barcode.
  expect(fieldsOf(rows[0] ?? {}, mapping)).toMatchObject({
    ...{ id: "1", sku: "P-1", name: 'Polo, "slim"', price: "1500", stock: "9", lowStockLimit: "10" },
    ...{ productGroup: "1001", businessType: type, status: "Active", "pattr:loose": "No" },
  });
});

test("rice that is sold from the sack and in bags comes back from its export as it was", () => {
  const rice: ProductHeader = { ...(product as ProductHeader), attributes: { unit: "Kg" } };
  // Only the second variant has a pack size. With one loose and one packed item the export leaves
  // "Sold Loose" empty, and the import has to work it out from the unit and the packs.
  const both = [variant(1, {}), variant(2, { attributes: { pack_size: "5" } })];
  const listOf = (header: ProductHeader, own: readonly Variant[]) =>
    own.map((each) => catalogueItem(header, each, { packName: "carton" }));
  const table = productExportRows(listOf(rice, both), both, getBusinessType("grocery"), [rice]);
  const { headers, rows } = csvSheet("", serializeCSV(table));
  const request = { rows, mapping: matchColumns(headers, productImportFields("grocery")), businessTypeId: "grocery" };
  const nothing = { products: [], variants: [] };
  const { fresh } = atOnce(importedRecords({ ...request, userName: "Nadia", now: new Date() }, nothing));
  const [header, ...others] = fresh.products;
  // Both rows carry the product group 1001, so they must come back as one product and not as two.
  expect(others).toEqual([]);
  expect(listOf(header as ProductHeader, fresh.variants).map(({ loose }) => loose)).toEqual([true, false]);
});
