/*
 * Checks the rules for saving a product: what is refused, how codes are given out, how rows are
 * opened, copied and pasted, how values for all rows are worked out, and when goods count as sold
 * loose. Many tests start from typed, which lays a few changes over a newly opened form, so that
 * the result can be put down to those changes. The helpers problem and final send such a product
 * through formProblem and finalRows; final compares it with the small shop in saved.
 */
import { expect, test } from "vitest";
import { type BusinessTypeId, getBusinessType } from "../../../shared/catalogue/businessTypes";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { formProblem, lossText, sharesBarcode } from "./formChecks";
import type { TypedHeader, TypedProduct, VariantRow } from "./formTypes";
import { extraForUnit, looseUnitFor } from "./looseSale";
import { copyVariantRow, typedProduct, withSerials } from "./typedProduct";
import { appliedValues, dueValues } from "./variants/ApplyToAll";
import { finalRows } from "./variants/finalRows";
import { barcodeChanges } from "./variants/rowCodes";

/**
 * What the form is opened with when a product is added: no product and no variants.
 */
const NOTHING = { variants: [], variantOnly: false };

/** A new product that can be saved, with these changes. */
function typed(
  id: BusinessTypeId,
  header: Partial<TypedHeader> = {},
  extra: Record<string, string> = {},
  ...rows: Partial<VariantRow>[]
): TypedProduct {
  // The starting values come from typedProduct itself, so the tests begin with what a new form
  // really holds and not with a copy of it written here.
  const start = typedProduct(NOTHING, getBusinessType(id), ["Piece"]);
  const [first] = start.rows as [VariantRow];
  // Without rows, one unchanged row is used. Attributes are merged singly, so a changed size
  // leaves the others alone, while other fields are simply replaced. The keys follow the order
  // given, "row-0" before "row-1", and the test for duplicates counts on that.
  return {
    header: { ...start.header, name: "Thing", category: "Things", ...header },
    extra: { ...start.extra, ...extra },
    rows: (rows.length > 0 ? rows : [{}]).map((row, place) => ({
      ...first,
      key: `row-${place}`,
      price: "100",
      ...row,
      attrs: { ...first.attrs, ...row.attrs },
    })),
  };
}

/**
 * Takes what typed takes. The type drops the first parameter from typed's list, so that the id can
 * be named here and used for the check as well.
 */
const problem = (
  id: BusinessTypeId,
  ...given: Parameters<typeof typed> extends [unknown, ...infer Rest] ? Rest : never
) => formProblem(typed(id, ...given), getBusinessType(id))?.message;

// The messages are worked out while the table is built, before the first of these tests runs, and
// each one is also its test's title. Rows with an id are saved ones and are judged more mildly: a
// stock of -1 passes with id 7 and is refused without it. Likewise, two saved rows of loose goods
// pass, but a saved one with a new one beside it doesn't.
test.each<[string | undefined, string | undefined]>([
  [problem("garments"), undefined],
  [problem("garments", { name: " " }), "Enter a product name."],
  [problem("garments", { category: "" }), "Choose a category."],
  [problem("garments", {}, {}, { attrs: { size: " " } }), "Choose size."],
  [problem("agri"), "Enter product kind."],
  [problem("agri", {}, { product_kind: "Beej" }), "Choose batch / lot no."],
  [problem("pharmacy", {}, {}, { attrs: { batch_no: "B1", expiry_date: "2027-02-30" } }), "Enter a valid expiry date."],
  // As older batches have it: the month's last day.
  [problem("pharmacy", {}, {}, { attrs: { batch_no: "B1", expiry_date: "2027-02" } }), undefined],
  [problem("pharmacy", {}, {}, { attrs: { batch_no: "B1", expiry_date: "2027-13" } }), "Enter a valid expiry date."],
  [problem("grocery", { unit: "" }, { loose: "Yes" }), "Choose the unit it is sold by, for example Kg or Litre."],
  [
    problem("grocery", {}, { loose: "Yes" }, {}, {}),
    "A product sold loose has one row: its price is per unit. Untick Sold loose, or add the other rows as products of their own.",
  ],
  [
    problem("grocery", {}, { loose: "Yes" }, { id: 7 }, { attrs: { expiry_date: "2028-01-31" } }),
    "A product sold loose has one row: its price is per unit. Untick Sold loose, or add the other rows as products of their own.",
  ],
  // As a purchase leaves them: their price must still change.
  [problem("grocery", {}, { loose: "Yes" }, { id: 7 }, { id: 8, attrs: { expiry_date: "2028-01-31" } }), undefined],
  // What is hidden for loose goods can't be wrong.
  [problem("grocery", {}, { loose: "Yes" }, { attrs: { carton_qty: "0" } }), undefined],
  [problem("garments", {}, {}, { price: "" }), "Enter a selling price greater than zero, or save as Draft."],
  [problem("garments", {}, {}, { stock: "-1" }), "Prices and quantities must be valid positive numbers or zero."],
  [
    problem("garments", {}, {}, { stock: "248961014000516" }),
    "Prices and quantities must be valid positive numbers or zero.",
  ],
  // Goods that were sold before they were received must not keep their product from being edited.
  [problem("garments", {}, {}, { id: 7, stock: "-1" }), undefined],
  [
    problem("electronics", {}, {}, { stock: "6", attrs: { serial_imei: "356938035643809" } }),
    "IMEI 356938035643809 can have a stock of 0 or 1. Enter one row for each unit, or leave the serial number out.",
  ],
  [problem("electronics", {}, {}, { stock: "1", attrs: { serial_imei: "S1" } }, { stock: "6" }), undefined],
  [
    // The barcode of its box, scanned together with the number.
    problem(
      "electronics",
      {},
      {},
      ...["8806095467801", "356938035643809"].map((serial_imei) => ({ attrs: { serial_imei } })),
    ),
    "8806095467801 is no IMEI, as the others are: correct it, or take it out.",
  ],
  [problem("electronics", {}, {}, { id: 7, stock: "6", attrs: { serial_imei: "S1" } }), undefined],
  [problem("garments", { tax: "101" }), "Tax must be between 0 and 100."],
  [problem("garments", {}, {}, { discount: "100.5" }), "Discount cannot exceed the selling price."],
])("%s", (message, expected) => expect(message).toBe(expected));

// The unit is a measure, which by itself would suggest loose goods. Two variants with names of
// their own speak against it, so the product opens without the mark and without a problem.
test("wire that is sold by the coil and by the metre can be edited, and both stay as they are sold", () => {
  const variants = ["Coil", "By the metre"].map((variant, place) => {
    const row = {
      id: place + 1,
      productId: 1,
      sku: `W-${place}`,
      barcode: "",
      price: 90,
      cost: 70,
      discount: 0,
      stock: 5,
    };
    return { ...row, lowStockLimit: 0, attributes: { variant } };
  });
  const product = { id: 1, name: "Wire", category: "Electric", status: "Active", attributes: { unit: "Mtr" } } as const;
  const type = getBusinessType("other");
  const opened = typedProduct({ product: product as unknown as ProductHeader, variants, variantOnly: false }, type, [
    "Piece",
  ]);
  expect([formProblem(opened, type), opened.extra.loose]).toEqual([undefined, undefined]);
  // The same two rows, now told apart only by expiry dates, 2028-01-28 and 2028-02-28. They are
  // batches of one thing, so this time the product does open as sold loose.
  const batches = variants.map((row, place) => ({ ...row, attributes: { expiry_date: `2028-0${place + 1}-28` } }));
  const ofOne = { product: product as unknown as ProductHeader, variants: batches, variantOnly: false };
  expect(typedProduct(ofOne, type, ["Piece"]).extra.loose).toBe("Yes");
});

test("a selling price under the cost is told while it is new", () => {
  // Builds one row that costs 300 and compares it with the saved variants given. Without any, the
  // loss counts as new.
  const loss = (row: Partial<VariantRow>, ...saved: Partial<Variant>[]) =>
    lossText(typed("garments", {}, {}, { cost: "300", ...row }).rows, saved as Variant[]);
  expect(loss({ price: "45" })).toBe("Saved, but it costs Rs. 300 and sells for Rs. 45.");
  // The discount comes off before comparing: 310 - 20 = 290 is under the cost, though the price
  // alone isn't.
  expect(loss({ price: "310", discount: "20" })).toContain("sells for Rs. 290");
  // Selling at exactly the cost is no loss.
  expect(loss({ price: "300" })).toBeUndefined();
  // A draft gives no warning, however low its price.
  expect(loss({ price: "45", status: "Inactive" })).toBeUndefined();
  const saved = { id: 7, price: 45, cost: 300, discount: 0 };
  // This loss was already there when the variant was saved, so it isn't told again. With the price
  // changed to 50 it is told, although the loss has become smaller.
  expect(loss({ id: 7, price: "45" }, saved)).toBeUndefined();
  expect(loss({ id: 7, price: "50" }, saved)).toContain("sells for Rs. 50");
});

test("a draft needs no price", () => {
  // The status makes the difference: the table above has the same empty price in a row that isn't
  // a draft, and there it is refused.
  const draft = typed("garments", {}, {}, { price: "", status: "Inactive" });
  expect(formProblem(draft, getBusinessType("garments"))).toBeUndefined();
});

/**
 * The shop that final compares with. The capitals and the double blank in the first name are there
 * to be matched by a name typed differently, and its variant at 900 is there to be typed a second
 * time.
 */
const saved = {
  products: [
    { id: 1001, name: "Polo  SHIRT", category: "Shirts", brand: "", attributes: {} },
    { id: 1002, name: "Kurta", category: "Kurtas", brand: "", attributes: {} },
  ] as ProductHeader[],
  variants: [
    { id: 1, productId: 1001, sku: "AB-1", barcode: "AB-1", price: 900, attributes: { size: "M", color: "Black" } },
  ] as unknown as Variant[],
};
const black = { attrs: { size: "M", color: "Black" } };
/**
 * Runs as for a new product, since NOTHING is what was opened.
 */
const final = (header: Partial<TypedHeader>, ...rows: Partial<VariantRow>[]) =>
  finalRows(typed("garments", header, {}, ...rows), NOTHING, [], saved, getBusinessType("garments"));

test("no variant and no code exists twice", () => {
  // " m " and "black" match "M" and "Black", and both rows cost 100. The later row is named first,
  // and the form leads to the first one named.
  expect(final({}, black, { attrs: { size: " m ", color: "black" } }).problem).toMatchObject({
    message: "Variant 2 matches Variant 1. A variant with the same attributes and selling price already exists.",
    rows: ["row-1", "row-0"],
  });
  // The saved barcode is "AB-1", so capitals don't make a code a different one.
  expect(final({}, { ...black, barcode: "ab-1" }).problem?.message).toBe(
    'Variant 1: Barcode "ab-1" already exists. Use a unique barcode. Product: Polo  SHIRT.',
  );
  // The name matches in spite of its blanks and capitals, and the price of 900 completes the
  // match. The id given is that of the variant, 1, and not of the product, 1001.
  expect(final({ name: " polo shirt", category: "Shirts" }, { ...black, price: "900" }).problem).toMatchObject({
    message: "This product already has a variant with the same attributes and selling price.",
    duplicateId: 1,
  });
  // The same attributes at 100 and at 120 are two variants and no duplicate. Both would get the
  // code "MED-1001-BLK", so the second one gets "-2" after it. A typed barcode is trimmed and
  // becomes the SKU too: " 890 " gives "890" for both.
  const { rows, problem } = final({}, black, { ...black, price: "120" }, { barcode: " 890 " });
  expect(problem).toBeUndefined();
  expect(rows.map(({ sku, barcode }) => [sku, barcode])).toEqual([
    ["MED-1001-BLK", "MED-1001-BLK"],
    ["MED-1001-BLK-2", "MED-1001-BLK-2"],
    ["890", "890"],
  ]);
});

test("a phone whose number is put right goes by the right one, and by its box where that has a barcode", () => {
  const type = getBusinessType("electronics");
  const phone = (id: number, serial: string, sku: string) =>
    ({ id, productId: 1, sku, barcode: sku, price: 100, attributes: { serial_imei: serial } }) as unknown as Variant;
  // The first two phones go by their serial number, the third by the barcode of its box.
  const variants = [phone(1, "106", "106"), phone(2, "107", "107"), phone(3, "108", "8806095467801")];
  const opened = { product: { id: 1, name: "Phone" } as ProductHeader, variants, variantOnly: false };
  const form = typedProduct(opened, type, ["Piece"]);
  // The first two numbers change places, and the third turns from 108 into 114.
  const rows = form.rows.map((row, place) => ({ ...row, attrs: { serial_imei: ["107", "106", "114"][place] ?? "" } }));
  // The codes of the first two follow their new numbers, while the third keeps the barcode of its
  // box. Each of the swapped codes is still saved with the other phone, and that mustn't be taken
  // for a duplicate.
  const saved = finalRows({ ...form, rows }, opened, [], { products: [], variants }, type);
  expect(saved.rows.map(({ sku, barcode }) => [sku, barcode])).toEqual(
    ["107", "106", "8806095467801"].map((code) => [code, code]),
  );
  // The first two rows now have other barcodes than the saved ones, yet none is reported as
  // changed, because the codes only went along with the serial numbers.
  expect([saved.problem, barcodeChanges(saved.rows, variants)]).toEqual([undefined, []]);
});

test("pasted serials become units like the last row, each once", () => {
  const { rows } = typed("electronics", {}, {}, { barcode: "X", attrs: { spec: "6/128", serial_imei: "111" } });
  const units = (all: readonly VariantRow[]) =>
    all.map(({ attrs, stock, barcode }) => [attrs.spec, attrs.serial_imei, stock, barcode]);
  // 222 was pasted twice and comes once; 111 is in the row already and isn't added. New units take
  // over the spec, but start with a stock of 1 and no barcode, while the first row keeps its 0 and
  // its "X".
  expect(units(withSerials(rows, ["222", "111", "333", "222"]))).toEqual([
    ["6/128", "111", "0", "X"],
    ["6/128", "222", "1", ""],
    ["6/128", "333", "1", ""],
  ]);
  // A copy that kept the id would stand for the same saved variant, 4, as the row it was made
  // from.
  expect(copyVariantRow({ ...(rows[0] as VariantRow), id: 4 })).not.toHaveProperty("id");
});

// The first serial fills the row that is there only if that row is still untouched. A stock of 5
// or an id keeps it in place, with its number left empty, and the pasted units come after it.
test.each<[string, Partial<VariantRow>, string[]]>([
  ["an empty row is the first phone", {}, ["111", "222"]],
  ["accessories without a number stay", { stock: "5" }, ["", "111", "222"]],
  ["a saved row stays", { id: 7 }, ["", "111", "222"]],
])("of pasted serials: %s", (_case, row, expected) => {
  const { rows } = typed("electronics", {}, {}, row);
  expect(withSerials(rows, ["111", "222"]).map(({ attrs }) => attrs.serial_imei)).toEqual(expected);
  // Pasting nothing leaves the rows as they were, the untouched one included.
  expect(withSerials(rows, [])).toEqual(rows);
});

test("a percentage for all rows is worked out from each one's price", () => {
  const all = { cost: "", price: "", discount: "10", discountType: "%", lowStock: "" } as const;
  const [row] = typed("garments", {}, {}, { price: "333" }).rows as [VariantRow];
  // 10% of 333 is 33.3. The empty cost, price and low stock don't appear in the result, so the row
  // keeps its own.
  expect(appliedValues(all, row)).toEqual({ discount: "33.3" });
  // A new price counts before the percentage: the discount is 10% of 1000, which is 100, and not
  // 10% of the row's old 333.
  expect(appliedValues({ ...all, price: "1000" }, row)).toEqual({ price: "1000", discount: "100" });
});

test("only what was typed for all rows since the last time is due, and a percentage with a new price", () => {
  const all = { cost: "900", price: "1890", discount: "10", discountType: "%", lowStock: "" } as const;
  const nothing = { cost: "", price: "", discount: "", lowStock: "" };
  // The list names the fields typed in since the last time. The others are emptied, which leaves
  // them alone when the values are applied.
  expect(dueValues(all, ["discount"])).toEqual({ ...all, ...nothing, discount: "10" });
  // A percentage hangs on the price, so the 10 falls due again with the new 1890 though it wasn't
  // typed again. A discount in rupees, as in the next line, doesn't.
  expect(dueValues(all, ["price"])).toEqual({ ...all, ...nothing, price: "1890", discount: "10" });
  expect(dueValues({ ...all, discountType: "Rs" }, ["price"])).toMatchObject({ ...nothing, price: "1890" });
});

test("goods sold loose are measured, unless the shop has chosen its own unit", () => {
  const units = ["Bag", "Kg", "Litre"];
  // Goods can't be measured by the bag, so "Kg" takes its place. "Litre" stays, and so does
  // "Foot", although it isn't among the shop's units.
  expect(["Bag", "Litre", "Foot"].map((unit) => looseUnitFor(unit, units))).toEqual(["Kg", "Litre", "Foot"]);
});

test.each([
  ["other", "Piece", "Meter", "Yes"],
  ["other", "Piece", "Kg", "Yes"],
  ["other", "Meter", "Piece", "No"],
  ["other", "Piece", "Box", "No"],
  // There it can be a bag of so many kilos.
  ["grocery", "Piece", "Kg", "No"],
  ["agri", "Bag", "ft", "Yes"],
] as const)(
  "in a shop for %s, goods whose unit turns from %s into %s are sold loose: %s",
  (id, unit, chosen, loose) => {
    const type = getBusinessType(id);
    const before = typed(id, { unit: "Piece" });
    // The extras are first fitted to the old unit. So the case from Meter to Piece begins as sold
    // loose and shows that the mark is taken back again.
    const start = { ...before, header: { ...before.header, unit }, extra: extraForUnit(unit, type, before) };
    // A missing mark counts as "No", since goods that aren't sold loose may have none.
    expect(extraForUnit(chosen, type, start).loose ?? "No").toBe(loose);
  },
);

test("a box barcode that another product has is found, and the product's own isn't", () => {
  const box = (id: number, headerId: number, gtin: string) =>
    ({ id, headerId, gtin, barcode: `${id}` }) as CatalogueItem;
  // The first two are variants of one product, 1001, and share the barcode of their box; the third
  // belongs to another product.
  const products = [box(1, 1001, "8961"), box(2, 1001, "8961"), box(3, 1002, "8962")];
  // A row without an id doesn't tie the form to a saved product, so the box counts as another's.
  expect(sharesBarcode("8961", [{}], products)?.headerId).toBe(1001);
  // Row 2 belongs to 1001, which makes the box the product's own, for the new row beside it as
  // well.
  expect(sharesBarcode("8961", [{ id: 2 }, {}], products)).toBeUndefined();
  expect(sharesBarcode("8962", [{ id: 2 }], products)?.headerId).toBe(1002);
  // Two empty barcodes are no match, or products without one would all seem to share a box.
  expect(sharesBarcode("", [{}], [box(4, 1003, "")])).toBeUndefined();
});
