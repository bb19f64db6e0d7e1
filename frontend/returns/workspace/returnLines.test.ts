/*
 * Pins down how goods are matched and counted when they come back, with a bill and without one.
 * The tests build bill lines and catalogue items in memory, then pass codes through two paths:
 * `goodsSearch` gives the text that finds the bills, and `batchesInBox` with `scannedItem` picks
 * the line on the opened bill. Both paths have to agree on a code, or a bill could be found on
 * which the scan then fails. The quantity tests cover clamping, rounding and arrow steps for
 * pieces and for loose goods.
 */
import { expect, test } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import type { CartLine } from "../../../shared/records/sale";
import { batchesInBox, type CatalogueItem, codeMeaning } from "../../catalogue";
import { goodsSearch } from "../../catalogue/records/boxCodes";
import { item } from "../../catalogue/testing/goods";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import {
  asReceiptless,
  type ScannedLine,
  steppedLine,
  suggestedItems,
  typedQuantity,
  withItem,
} from "./receiptless/receiptlessLines";
import { type ReturnableLine, returnableLines, scannedItem, steppedQuantity, takenQuantity } from "./returnLines";

/**
 * Sold by the piece unless `more` sets a unit. Lines built here share barcode 8961 and SKU S-1 by
 * default, so tests that match by `productId` use other codes.
 */
const line = (quantity: number, more: Partial<CartLine> = {}): CartLine => ({
  cartId: "1",
  productId: 1,
  name: "Shirt",
  sku: "S-1",
  barcode: "8961",
  price: 100,
  quantity,
  ...more,
});
/**
 * `remaining` also becomes the sold quantity, which fits `returned: 0`. The extra fields go to the
 * bill line inside.
 */
const returnable = (remaining: number, chosen = 0, more: Partial<CartLine> = {}): ReturnableLine => ({
  line: line(remaining, more),
  returned: 0,
  remaining,
  chosen,
});
const RICE = { unit: "Kg" };

test("what is left of a line is exact, and no more of it can be chosen", () => {
  // In floating point 0.8 - 0.1 is 0.7000000000000001, so the remainder has to be rounded to 0.7.
  // The entered 2 is then cut to that same 0.7.
  const [first] = returnableLines([line(0.8, RICE)], () => 0.1, { "1": 2 });
  expect(first).toMatchObject({ remaining: 0.7, chosen: 0.7 });
});

test.each([
  [5, {}, 2.7, 2],
  [5, {}, 9, 5],
  [5, {}, -1, 0],
  [5, RICE, 1.2555, 1.256],
])("of %d left %j, a typed %d is taken as %d", (remaining, more, typed, taken) => {
  // The limits come first, then the rounding: 9 becomes 5 and -1 becomes 0, while 2.7 pieces are
  // cut down to 2. Loose goods keep three decimals, so 1.2555 becomes 1.256.
  expect(takenQuantity(returnable(remaining, 0, more), typed)).toBe(taken);
});

test.each([
  [3, 3, {}, 1, 3],
  [3, 0, {}, -1, 0],
  [2, 1.2, RICE, 1, 1.7],
  [2, 1.7, RICE, 1, 2],
  [2, 0.3, RICE, -1, 0],
] as const)("of %d left, an arrow key takes %d %j by %d to %d", (remaining, chosen, more, direction, next) => {
  // Loose goods move by 0.5 and pieces by 1, and the ends win over the step: 1.7 + 0.5 would be
  // 2.2 but stops at the 2 that are left, and 0.3 - 0.5 stops at 0.
  expect(steppedQuantity(returnable(remaining, chosen, more), direction)).toBe(next);
});

test("a scanned item is found by its barcode or SKU, as long as something of it is left", () => {
  const shirt = returnable(2);
  // The used-up line has the same codes and is passed over. The code is given in lower case
  // because `scannedItem` normalizes only the values on the line, not the code it receives.
  expect(scannedItem([returnable(0), shirt], "s-1")).toEqual({ found: shirt });
  expect(scannedItem([returnable(0)], "8961")).toEqual({ error: "This item is already fully returned." });
  expect(scannedItem([shirt], "8962")).toEqual({ error: "This item is not on the selected order." });
  // Two open lines fit, so neither is chosen and the user is asked to enter the quantity.
  expect(scannedItem([shirt, returnable(1)], "8961")).toHaveProperty("info");
});

test("the maker's code on a box finds the bills with its batches, and the batch on the bill", () => {
  const batch = { name: "Brufen Syrup", about: { gtin: "8964000778899" } };
  const products = [item(batch), item(batch), item()];
  const [first, second, other] = products as [CatalogueItem, CatalogueItem, CatalogueItem];
  const inBox = batchesInBox(products, "8964000778899");
  const sold = returnable(2, 0, { productId: second.id });
  // Neither line carries the scanned code itself. Only the `productId` of the second batch, which
  // is among `inBox`, leads to the right one.
  expect(scannedItem([returnable(1, 0, { productId: other.id }), sold], "8964000778899", inBox)).toEqual({
    found: sold,
  });
  // The search goes by the name, which the batches share, so a bill with either of them is found.
  // A SKU or an invoice number passes through unchanged.
  expect(goodsSearch(products, " 8964000778899 ")).toBe("=Brufen Syrup");
  expect(goodsSearch(products, first.sku)).toBe(first.sku);
  expect(goodsSearch(products, "INV-2")).toBe("INV-2");
});

test("the barcode on the boxes of all phones finds the bills with any of them, and asks on the bill which one came back", () => {
  // The first phone has the model's barcode as its code, the second its own IMEI. The shared
  // `headerId` makes them one article.
  const phones = ["8806095467801", "350000000000023"].map((sku, place) => ({
    ...item({ name: "Galaxy A15", sku, barcode: sku, attributes: { serial_imei: `35000000000002${place + 2}` } }),
    headerId: 7,
  }));
  const sold = returnable(1, 0, { productId: phones[1]?.id, sku: "350000000000023", barcode: "350000000000023" });
  const serial = "350000000000023";
  const unit = { ...sold, line: { ...sold.line, serial } };
  const scan = (line: typeof sold, code: string) => scannedItem([line], code, batchesInBox(phones, code));
  // The line names a serial number and the scanned code is a different one, found on every box of
  // the model. It cannot prove that this very phone came back, so no line is chosen.
  expect(scan(unit, "8806095467801")).toEqual({ info: expect.stringContaining("scan the IMEI or serial number") });
  expect(scan(unit, serial)).toEqual({ found: unit });
  // Sold by quantity: none of them has a number on the bill.
  expect(scan(sold, "8806095467801")).toEqual({ found: sold });
  expect(["8806095467801", "350000000000023"].map((code) => goodsSearch(phones, code))).toEqual([
    "=Galaxy A15",
    "=350000000000023",
  ]);
  const withoutNumber = { ...item({ name: "Galaxy A15", sku: "MV-1", barcode: "" }), headerId: 7 };
  expect(batchesInBox([...phones, withoutNumber], "8806095467801")).toEqual([...phones, withoutNumber]);
});

test("goods whose code came without its zeros are found on their bill by the scanner, which reads them", () => {
  const frock = item({ name: "Frock", sku: "12345678905", barcode: "12345678905" });
  const sold = returnable(2, 0, { productId: frock.id, sku: frock.sku, barcode: frock.barcode });
  const code = "012345678905";
  // The line holds 11 digits and the scan 12, so the match comes through `inBox`. The search below
  // uses the stored form, as that is what the bill carries.
  expect(scannedItem([sold], code, batchesInBox([frock], code))).toEqual({ found: sold });
  expect(goodsSearch([frock], code)).toBe("=12345678905");
});

test("the label of a scale finds the bills with what it has weighed, and its line there", () => {
  const scale = { enabled: true, prefix: "21", value: "weight" } as const;
  // The label begins with the prefix 21 and contains the SKU 123; the check digit is calculated to
  // complete the 13 digits.
  const label = `210012300500${ean13CheckDigit("210012300500")}`;
  const cheese = item({ name: "Cheese", sku: "123", about: { unit: "Kg" } });
  const sold = returnable(0.5, 0, { productId: cheese.id });
  expect(scannedItem([sold], label, batchesInBox([cheese], label, scale))).toEqual({ found: sold });
  expect(goodsSearch([cheese], label, scale)).toBe("=Cheese");
  // With the scale switched off the label is an ordinary text and is searched as it stands.
  expect(goodsSearch([cheese], label, { ...scale, enabled: false })).toBe(label);
});

test("the maker's barcode finds the bills of an article, and its line, whichever batch was sold", () => {
  const code = "8964000778899";
  const batch = (batch_no: string, more = {}) =>
    item({ name: "Cream", sku: batch_no, attributes: { batch_no }, ...more });
  const products = [
    batch("B1", { sku: code }),
    batch("B2", { deletedAt: "2026-01-01" }),
    batch("B3"),
    batch("B4", { sku: "8964000778800" }),
  ].map((each) => ({ ...each, headerId: 7 }));
  // The deleted batch stays in, since it may have been sold before. The last one is left out
  // because it has a maker's barcode of its own.
  expect(batchesInBox(products, code)).toEqual(products.slice(0, 3));
  const sold = returnable(1, 0, { productId: products[2]?.id, sku: "B3", barcode: "B3" });
  expect(scannedItem([sold], code, batchesInBox(products, code))).toEqual({ found: sold });

  const search = goodsSearch(products, code);
  const finds = (...codes: string[]) => matchesRecordSearch(search, "POS-1", ...codes);
  // Codes are compared whole: B3 is found, but B30 is not, although it begins the same.
  expect([code, "B2", "B3", "B4", "B30"].map((each) => finds(each))).toEqual([true, true, true, false, false]);
  expect(goodsSearch(products, "B3")).toBe("B3");
});

test("a phone that comes back is found by its IMEI, whatever code the shop has given it", () => {
  const imei = "356938035643809";
  const phone = item({ name: "Galaxy A15", sku: "1001-2", barcode: "1001-2", attributes: { serial_imei: imei } });
  const other = item({ name: "Galaxy A15", attributes: { serial_imei: "490154203237518" } });
  // No stock is left, as is usual for a sold phone, and "takeBack" has to find it all the same.
  const products = [other, { ...phone, stock: 0 }];
  expect(codeMeaning(products, ` ${imei}`, "takeBack")?.batches[0].id).toBe(phone.id);
  expect(goodsSearch(products, imei)).toBe("=1001-2");
  const sold = returnable(1, 0, { productId: phone.id });
  const lines = [returnable(1, 0, { productId: other.id }), sold];
  expect(scannedItem(lines, imei, batchesInBox(products, imei))).toEqual({ found: sold });

  // Sold, deleted and entered again: its newest bill may be any of the two.
  const again = item({ name: "Galaxy A15", sku: "1001-9", barcode: "1001-9", attributes: { serial_imei: imei } });
  // Both entries have the same IMEI, so the search must accept either shop code, 1001-2 or 1001-9,
  // but not 1001-90.
  const search = goodsSearch([{ ...phone, deletedAt: "2026-01-01" }, other, again], imei);
  expect(["1001-2", "1001-9", "1001-90", other.sku].map((code) => matchesRecordSearch(search, code))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test("the first phone of a model, whose number is its barcode, is not found on the bills of the others", () => {
  const [first = "", second = ""] = ["356938035643809", "490154203237518"];
  const phone = (code: string, serial_imei: string) =>
    item({ name: "Galaxy A15", sku: code, barcode: code, attributes: { serial_imei } });
  // The second phone's code starts with the first one's whole number. A search by part of a code
  // would show both phones' bills for the first number.
  const products = [phone(first, first), phone(`${first}-2`, second)];
  const found = (text: string) =>
    products.filter(({ sku }) => matchesRecordSearch(goodsSearch(products, text), "INV-1", sku));
  expect([found(first), found(second)]).toEqual([[products[0]], [products[1]]]);
});

test("without a bill, every scan is one more, and less is never more", () => {
  const [shirt, rice] = [item({ name: "Polo Shirt", price: 450 }), item({ name: "Rice", about: { unit: "Kg" } })];
  // Two scans of the shirt make 2, and three of the rice also make 2: this fits 1 Kg at first and
  // 0.5 more for each later scan.
  const lines = [shirt, rice, shirt, rice, rice].reduce<ScannedLine[]>((all, each) => withItem(all, each), []);
  expect(lines.map(({ quantity }) => quantity)).toEqual([2, 2]);
  // By the pao, a scale's label chooses the goods alone.
  expect(withItem(withItem([], rice, 0), rice, 0)).toMatchObject([{ quantity: 0 }]);
  expect(steppedLine({ item: shirt, quantity: 1, price: 0 }, -1)).toBe(1);
  expect(steppedLine({ item: rice, quantity: 1, price: 0 }, -1)).toBe(0.5);
  // Stepping down must not lift 0.3 to the usual 0.5, nor drop the line to 0 as `steppedQuantity`
  // does on a bill.
  expect(steppedLine({ item: rice, quantity: 0.3, price: 0 }, -1)).toBe(0.3);
  // Without a bill 1.6 pieces round to 2, unlike `takenQuantity`, which cuts 2.7 down to 2.
  expect([typedQuantity(shirt, 1.6), typedQuantity(rice, 1.2555)]).toEqual([2, 1.256]);
  // There is only one phone with this number, also when the scanner reads it twice.
  const phone = { ...item({ attributes: { serial_imei: "356938035643809" } }), stock: 0 };
  const [twice] = withItem(withItem([], phone), phone) as [ScannedLine];
  expect([twice.quantity, steppedLine(twice, 1), typedQuantity(phone, 5)]).toEqual([1, 1, 1]);
  // With 3 in stock the number does not stand for a single unit, so 2 are accepted.
  expect(typedQuantity({ ...phone, stock: 3 }, 2)).toBe(2);
  expect(asReceiptless({ item: rice, quantity: 1.5, price: 100 })).toMatchObject({ variantId: rice.id, unit: "Kg" });

  expect(suggestedItems([shirt, rice], "SHI")).toEqual([shirt]);
  // The name and the search spell the word with different Unicode letters for the same sounds, and
  // still have to match.
  expect(suggestedItems([shirt, { ...rice, name: "چینی" }], "چيني")).toHaveLength(1);
  expect(suggestedItems([shirt, rice], "s")).toEqual([]);
  const sizes = ["30", "32"].map((size) => item({ name: "Men Chino", attributes: { size, color: "Black" } }));
  expect(suggestedItems(sizes, "chino 32")).toEqual([sizes[1]]);
  expect(suggestedItems(sizes, "black chino")).toEqual(sizes);
  // A complete barcode suggests nothing, even with spaces around it.
  expect(suggestedItems([shirt, rice], ` ${shirt.barcode} `)).toEqual([]);
});
