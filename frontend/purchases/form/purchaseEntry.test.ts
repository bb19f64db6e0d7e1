/*
 * Checks the purchase form's logic without drawing it: typed or scanned text becomes a line, lines
 * merge, and an entry becomes a stored purchase and opens again. A small catalogue built at the
 * top is shared by most tests, which only read it; those about batches, phones and scales build
 * their own. The later part covers what happens on receiving: which new variants are made, when
 * goods go to a known batch instead, and which numbers are refused with a message.
 */
import { expect, test } from "vitest";
import { type CatalogueItem, catalogueItem } from "../../../shared/catalogue/catalogueItem";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import { lineCost } from "../../../shared/events/purchaseCost";
import type { Supplier } from "../../../shared/records/party";
import type { Variant } from "../../../shared/records/product";
import type { Purchase } from "../../../shared/records/purchase";
import { item as itemLike } from "../../catalogue/testing/goods";
import { onlyArticle } from "./onlyArticle";
import {
  type EntryLine,
  emptyLine,
  entryOf,
  entryProblems,
  lineOf,
  linesOfVariants,
  newEntry,
  purchaseOf,
  receivedLine,
  selectPurchaseProduct,
  supplierChoices,
  supplierNamed,
  withGoods,
} from "./purchaseEntry";
import { type FoundGoods, type PurchaseGoods, productLabel, purchaseGoods } from "./purchaseGoods";
import { isTyped, receivedVariants } from "./receivedUnits";
import { sizedArticles, sizeLines, sizesOf } from "./sizedArticles";
import { neededWarning } from "./sprayWarning";

const header = (id: number, name: string) => ({ id, name, category: "Men", attributes: {} }) as never;
/**
 * The code serves as both sku and barcode, and the cost is 100 throughout, so an expected cost of
 * 100 below means the one from the catalogue.
 */
const variant = (id: number, sku: string, attributes: Record<string, string> = {}, deletedAt?: string) =>
  ({ id, productId: 1, sku, barcode: sku, price: 150, cost: 100, stock: 5, attributes, deletedAt }) as Variant;
/**
 * Ids below 10 all get the product header 1, which makes them variants of one product; from 10 on
 * each has a header of its own.
 */
const item = (id: number, name: string, sku: string, attributes?: Record<string, string>, deletedAt?: string) =>
  catalogueItem(header(id < 10 ? 1 : id, name), variant(id, sku, attributes, deletedAt), { packName: "carton" });

/**
 * The removed soap and the Lux Soap share the code 8901, so a lookup that forgot to skip removed
 * goods would be noticed. The three Polos differ in size or colour, and one has "No Color", which
 * must not show up in its label.
 */
const PRODUCTS = [
  item(1, "Old Soap", "8901", {}, "2025-01-01"),
  item(2, "Polo", "MED-1", { size: "M", color: "Navy" }),
  item(3, "Polo", "10-1", { size: "10", color: "No Color" }),
  item(4, "Polo", "9-1", { size: "9", color: "Navy" }),
  item(11, "Lux Soap", "8901"),
];
const goods = purchaseGoods(PRODUCTS);
const line = (id: number, qty: number, cost = 100) => ({
  ...emptyLine(),
  productId: id,
  name: "Polo",
  sku: "",
  qty,
  cost,
});

test.each([
  ["8901", 11],
  ["med-1", 2],
  ["lux soap ", 11],
  ["Polo — M / Navy (Barcode: MED-1)", 2],
  ["Polo — 10 (Barcode: 10-1)", 3],
  // Two items have this name, and nothing has that one.
  ["polo", null],
  ["Old Soap", null],
  ["", null],
])("typing %j means item %j", (text, id) => {
  // Text that means no single item stays on the line as its name, without a product and at no
  // cost, so that nothing typed is lost.
  expect(selectPurchaseProduct(emptyLine(), text, goods)).toMatchObject({
    productId: id,
    cost: id ? 100 : 0,
    ...(id === null && { name: text, sku: "" }),
  });
});

test.each([
  ["lux", 11],
  ["soap lux", 11],
  ["polo m", 2],
  ["navy 9", 4],
  // Two sizes fit, and nothing does.
  ["polo navy", undefined],
  ["old soap", undefined],
  [" ", undefined],
])("%j fits item %j alone", (text, id) => {
  expect(goods.find(onlyArticle(text, goods)?.value ?? "")?.item.id).toBe(id);
});

test("of an article in several batches or units, the one that goods come into is taken, and of two articles none", () => {
  // Ids 1 and 2 fall under the same product, so these rows count as one article as long as an
  // expiry or a serial number explains why there are two.
  const cream = (id: number, about: Record<string, string>) => item(id, "Cream", `C${id}`, about);
  const batches = [cream(1, { expiry_date: "2098-01" }), cream(2, { expiry_date: "2099-01" })];
  const found = (rows: CatalogueItem[], text: string) => {
    const each = purchaseGoods(rows);
    return each.find(onlyArticle(text, each)?.value ?? "")?.item.id;
  };
  // The batch that expires in 2099 wins over the one of 2098; of the phones below, which have no
  // expiry, the later row is taken.
  expect(found(batches, "cre")).toBe(2);
  expect(found([cream(1, { serial_imei: "S1" }), cream(2, { serial_imei: "S2" })], "cre")).toBe(2);
  // Nobody has said in what they differ.
  expect(found([cream(1, {}), cream(2, {})], "cre")).toBeUndefined();
});

test("goods of another program are named by the barcode on their packet, too", () => {
  // The barcode is replaced because `item` makes it equal to the sku, and then the label would
  // have no second number to show.
  const tea = { ...item(12, "Tea", "7"), barcode: "8961000137" };
  expect(productLabel(tea)).toBe("Tea (Barcode: 7) · 8961000137");
});

test("typing over an item takes its cost, and typing it again brings back the one that was entered", () => {
  // The entered 95.5 differs from the catalogue's 100, so the steps below can tell a remembered
  // cost from a looked-up one.
  const chosen = { ...selectPurchaseProduct(emptyLine(), "8901", goods), cost: 95.5 };
  const typedOver = selectPurchaseProduct(chosen, "89", goods);
  expect(typedOver).toMatchObject({ productId: null, cost: 0 });
  // A cost typed while no item is chosen stays through further typing of the name, as long as that
  // still finds nothing.
  expect(selectPurchaseProduct({ ...typedOver, cost: 12 }, "new", goods).cost).toBe(12);
  expect(selectPurchaseProduct(typedOver, "8901", goods).cost).toBe(95.5);
  // Typed beside a name that several articles fit, it is the price on the bill of whichever is chosen.
  expect(selectPurchaseProduct({ ...typedOver, cost: 12 }, "med-1", goods)).toMatchObject({ productId: 2, cost: 12 });
  // Choosing another item from here takes its catalogue cost of 100, but 95.5 stays in
  // `typedCost`, so it is still there when the first item is chosen again.
  const other = selectPurchaseProduct(typedOver, "med-1", goods);
  expect(other).toMatchObject({ cost: 100, typedCost: 95.5 });
  expect(selectPurchaseProduct(other, "8901", goods).typedCost).toBe(95.5);
  // Nobody has typed the price of the catalogue.
  expect(selectPurchaseProduct(line(2, 1), "8901", goods)).not.toHaveProperty("typedCost");
});

/**
 * `find` may give nothing, which the cast hides, so this is only for codes that the given goods
 * know.
 */
const scannedLine = (code: string, known: PurchaseGoods) => receivedLine(known.find(code) as FoundGoods);

test("a barcode means the batch that expires last, and where that has expired a new one, unless it is kept", () => {
  const code = "8961000000017";
  // Only the first row has the code from the packet, the later ones have codes of the shop's own.
  // A scan of the packet therefore has to get from row 1 to the other batches of the article.
  const batches = (...dates: string[]) =>
    dates.map((expiry_date, place) => item(place + 1, "Cream", place === 0 ? code : `MV-${place}`, { expiry_date }));
  // Of the expiries 2020-01, 2099-06 and 2098-06 the second is the last, so the scan gives item 2,
  // as a plain line with no new batch asked for.
  const fresh = purchaseGoods(batches("2020-01", "2099-06", "2098-06"));
  expect(scannedLine(code, fresh)).toEqual(lineOf(fresh.item(2) as CatalogueItem));

  const expired = purchaseGoods(batches("2020-01", "2020-06"));
  // With every batch expired, the line still takes the latest one, item 2, but asks for a new
  // batch. The quantity that stood there stays at 4.
  const typed = selectPurchaseProduct({ ...emptyLine(), qty: 4 }, code, expired);
  expect(typed).toMatchObject({ productId: 2, qty: 4, batch: { isNeeded: true } });
  // A batch that is needed counts as typed even before anyone has entered its number or expiry.
  expect(isTyped(typed)).toBe(true);
  // Picking the older expired batch by hand, or opening the form from it, changes the row but not
  // the need for a new batch.
  const picked = selectPurchaseProduct(typed, expired.choices[1]?.value ?? "", expired);
  expect(picked).toMatchObject({ productId: 1, batch: { isNeeded: true } });
  const [linked] = newEntry("2025-03-10", "7", expired.item(1)).items;
  expect(linked).toMatchObject({ productId: 1, batch: { isNeeded: true } });
  // Without `batch`, the line means the old batch itself, expired as it is.
  const kept: EntryLine = { ...typed, batch: undefined };
  // What is scanned after that is no more of the batch that was kept.
  const scan = scannedLine(code, expired);
  // The scans are added one after the other, as they come in. The first finds only the kept line,
  // which is another batch, and opens a line of its own; the second raises that to 2, and the kept
  // one stays at 4.
  expect([scan, scan].reduce<readonly EntryLine[]>((lines, each) => withGoods(lines, [each]), [kept])).toMatchObject([
    { productId: 2, qty: 4 },
    { productId: 2, qty: 2, batch: { isNeeded: true } },
  ]);
});

test("a phone's name and the barcode of its box mean new ones, and its number alone that very one", () => {
  // The IMEI is the sku as well as an attribute, and the barcode of the box is empty unless given.
  const phone = (id: number, color: string, imei: string, barcode = "") => ({
    ...item(id, "Galaxy A15", imei, { serial_imei: imei, color }),
    barcode,
  });
  const phones = purchaseGoods([
    phone(1, "Black", "111", "8806095"),
    phone(2, "Black", "222"),
    phone(3, "Blue", "333"),
    // An imported list had the barcode of its box.
    { ...phone(4, "Red", "444"), sku: "8801643740016" },
  ]);
  // Four phones make three choices, since the two black ones differ only in their numbers.
  expect(phones.choices.map(({ label }) => label)).toEqual(
    ["Black", "Blue", "Red"].map((color) => `Galaxy A15 (${color})`),
  );
  // Shows the difference that matters here: `serials` is an empty text where new phones are to be
  // numbered, and undefined where the line means a phone that is known already or no item at all.
  const typed = (text: string) => {
    const { productId, serials } = selectPurchaseProduct(emptyLine(), text, phones);
    return [productId, serials];
  };
  // The name alone fits three colours, so no product is chosen.
  expect(typed("Galaxy A15")).toEqual([null, undefined]);
  // The newest tells best what it costs.
  expect(typed("Galaxy A15 (Black)")).toEqual([2, ""]);
  expect(typed("8801643740016")).toEqual([4, ""]);
  // A phone's own number never asks for another: the line is that phone, even for the fourth one,
  // whose sku is the barcode of its box.
  expect(["111", "222", "444"].map(typed)).toEqual([1, 2, 4].map((id) => [id, undefined]));
  // A scan that goes into its row brings back what stood there.
  expect(typed(productLabel(phones.item(1) as CatalogueItem))).toEqual([1, undefined]);
  // Whoever orders more of it has pressed at one that is sold.
  expect(newEntry("2025-03-10", "7", phones.item(1)).items).toMatchObject([{ productId: 1, serials: "" }]);
});

test("a phone that came in under a wrong model keeps its number while its row gets a new one", () => {
  const imei = "351234510000001";
  const phones = purchaseGoods([
    item(1, "Galaxy A15", imei, { serial_imei: imei }),
    itemLike({ id: 2, name: "Galaxy A25", sku: "A25" }),
    item(3, "Cream", "C", { expiry_date: "2099-06" }),
  ]);
  const saved: EntryLine = { ...line(1, 1), isStored: true };
  // The name is typed in two steps because "Gal" fits nothing for a moment; the number must
  // survive that, too.
  const typed = ["Gal", "Galaxy A25"].reduce((each, text) => selectPurchaseProduct(each, text, phones), saved);
  // The space after the number parts it from the next one that is scanned.
  expect(typed).toMatchObject({ productId: 2, serials: `${imei} ` });
  // Cream is told apart by its expiry, so the phone's number has no place on its line.
  expect(selectPurchaseProduct(saved, "Cream", phones).serials).toBeUndefined();
});

test("a scale's label on goods by the pao chooses them, and leaves it to people how much has come", () => {
  const scale = { enabled: true, prefix: "21", value: "weight" } as const;
  // Twelve digits that begin with the scale's prefix and contain the sku 123; the check digit
  // added below makes it a full EAN-13 code.
  const label = "210012300500";
  const cumin = purchaseGoods([itemLike({ sku: "123", about: { loose: "Yes", unit: "Pao" } })], scale);
  const scan = scannedLine(`${label}${ean13CheckDigit(label)}`, cumin);
  const [first] = withGoods([], [scan]) as [EntryLine];
  // Neither the weight on the label nor a count of 1 is taken for the quantity. A second scan
  // leaves the typed 20 as it is.
  expect(first.qty).toBe(0);
  expect(withGoods([{ ...first, qty: 20 }], [scan])).toMatchObject([{ qty: 20 }]);
});

test("more goods raise the line of their item, and empty rows give way", () => {
  const lines = [line(2, 1.5), emptyLine(), line(3, 2)];
  // Item 3 goes from 2 to 3. Item 4 is new, and its two lines of 6 and 1 merge into one of 7, so
  // goods added together are merged among themselves, too. The empty row disappears.
  expect(withGoods(lines, [line(3, 1), line(4, 6), line(4, 1)]).map(({ productId, qty }) => [productId, qty])).toEqual([
    [2, 1.5],
    [3, 3],
    [4, 7],
  ]);
  const unknown = { ...emptyLine(), name: "999" };
  // Lines without a product are not merged, not even under the same name, because nothing shows
  // that they mean the same goods.
  expect(withGoods([unknown], [unknown])).toHaveLength(2);
  // The form is left with a row to type in, even if there was nothing to add.
  expect(withGoods([emptyLine()], [])).toMatchObject([{ name: "", qty: 1 }]);
});

test("what is scanned after a new batch was typed or made is a line of its own, to which more of it is added", () => {
  // The line still has the product id 2 of the batch it was chosen from, so the id alone would add
  // a scan of the old goods to the new batch AG2.
  const typed = { ...line(2, 10), batch: { batchNo: "AG2", expiry: "" } };
  // Once the batch is made, its line has the new variant's own id 3. The 10 typed for it were
  // counted already, so later scans start a second line, which then grows to 2.
  const [made] = linesOfVariants(typed, [variant(3, "MV-3", { batch_no: "AG2" })]) as [EntryLine];
  const scan = (lines: readonly EntryLine[], id: number) => withGoods(lines, [line(id, 1)]);
  const quantities = (lines: readonly EntryLine[]) => lines.map(({ productId, qty }) => [productId, qty]);
  expect(quantities(scan(scan([typed], 2), 2))).toEqual([
    [2, 10],
    [2, 2],
  ]);
  expect(quantities(scan(scan([made], 3), 3))).toEqual([
    [3, 10],
    [3, 2],
  ]);
});

test("an article is received in its sizes, in the shop's own order", () => {
  const [article] = sizedArticles(PRODUCTS);
  if (!article) throw new Error("There is an article with sizes.");
  // M is in the shop's list and comes first; the others follow by number, as sorting them as text
  // would put 10 before 9.
  expect(sizesOf(article, ["M"])).toEqual(["M", "9", "10"]);
  // Keyed by item id. Only "2" is a quantity that can be received; "abc" and "-1" give no line.
  const typed = { 2: "2", 3: "abc", 4: "-1" };
  expect(sizeLines(article.items, typed)).toEqual([lineOf(PRODUCTS[1] as never, 2)]);
});

test("an archived supplier gives way to another one of the same name, and a name alone means none of several", () => {
  const suppliers = [
    { id: 1, name: "Ali Traders", deletedAt: "2025-01-01" },
    { id: 2, name: "Ali Traders" },
    { id: 3, name: "Gone", deletedAt: "2025-01-01" },
    { id: 4, name: "Madina", company: "Lipton", phone: "03111111111" },
    { id: 5, name: "Madina", phone: "03001234567" },
    { id: 6, name: "Madina", phone: "03001234567" },
    { id: 7, name: "Madina" },
  ] as Supplier[];
  const choices = supplierChoices(suppliers);
  // A shared name is followed by whatever tells the supplier apart: the company, else the phone.
  // Supplier 6 has the same phone as 5 and so gets its id, as does 7, which has neither.
  const labels = ["Madina · Lipton", "Madina · 0300-1234567", "Madina · No. 6", "Madina · No. 7"];
  expect(choices.map(({ label }) => label)).toEqual(["Ali Traders", ...labels]);
  const ids = (...texts: string[]) => texts.map((text) => supplierNamed(choices, suppliers, text)?.id);
  // "Gone" is not offered as a choice, but its exact name still finds it, since no active supplier
  // has it. The lower-case spelling finds nobody, and "Madina" alone could be any of four.
  expect(ids("Ali Traders", "ali traders", "Gone", "Madina")).toEqual([2, undefined, 3, undefined]);
  expect(ids(...labels)).toEqual([4, 5, 6, 7]);
});

test("what is missing is said at its field", () => {
  const entry = newEntry("2025-03-10", "7", PRODUCTS[1]);
  // False stands for a field without a problem; otherwise its message stands there.
  expect(entryProblems({ ...entry, supplier: "Ali", supplierId: 1 })).toEqual({
    supplier: false,
    invoice: false,
    date: false,
    items: false,
  });
  const unknown = [...entry.items, { ...emptyLine(), name: "Lux 2" }];
  expect(entryProblems({ ...entry, items: unknown }).items).toContain("Lux 2: choose it from the list or");
  // A supplier's name without an id is not enough, and an invoice number of spaces counts as
  // missing.
  expect(entryProblems({ ...entry, supplier: "ali", invoice: " ", date: "", items: [emptyLine()] })).toEqual({
    supplier: "Select an existing supplier from the list, or add them in Suppliers first",
    invoice: "Purchase # is required",
    date: "Date is required",
    items: "Add at least one item with a name",
  });
});

test("a stored purchase goes through the form unchanged", () => {
  const entry = newEntry("2025-03-10", "7", PRODUCTS[1]);
  // The review list and the location are not set by the form; they have to come through it
  // untouched.
  const stored: Purchase = { ...purchaseOf(entry), needsReview: [], location: "godown" };
  expect(purchaseOf(entryOf(stored))).toEqual(stored);
  // The rounded 41.67 would make 12 pieces cost 500.04 where 41.6667 makes 500.00, so the form
  // must open with the exact cost.
  const items = [{ ...line(2, 12, 41.67), exactCost: 41.6667 }];
  const [opened] = entryOf({ ...stored, items }).items as [EntryLine];
  expect(opened).toMatchObject({ cost: 41.6667 });
  // Eleven pieces with one free at 90 open as they were typed, though the stored cost is a share
  // spread over all of them.
  const [ordered] = entryOf({ ...stored, ...purchaseOf({ ...entry, items: [{ ...line(2, 11, 90), free: 1 }] }) }).items;
  expect(ordered).toMatchObject({ qty: 11, free: 1, cost: 90 });
  // Another article brings its own price, and that of the bill is not lost.
  expect(selectPurchaseProduct(opened, "8901", goods)).toMatchObject({ cost: 100, typedCost: 41.6667 });
});

const soap = variant(1, "A", { pack_size: "250 ml", batch_no: "B1", expiry_date: "2027-01-31" });
const large = variant(2, "B", { pack_size: "1 litre", batch_no: "B2", expiry_date: "2027-02-28" });
const removed = variant(3, "C", { pack_size: "250 ml", batch_no: "B3", expiry_date: "2027-03-31" }, "2025-01-01");
/**
 * Soap and the removed row have the same pack size, the large one another. A new batch of soap
 * must agree with its own pack size only, and with rows that are still there.
 */
const variants = [soap, large, removed];

// B1 is refused because it exists with another expiry. B2 may be used, as it belongs to the 1
// litre pack, and so may B3, whose row was removed. Shops without batch numbers need the expiry
// alone.
test.each([
  [true, "B1", "2027-09-30", "Batch B1 is there already, with Exp 01/2027. Correct the number or the expiry."],
  [true, "", "2027-09-30", "Enter the batch no and expiry"],
  [true, "B2", "2027-01-31", null],
  [true, "B3", "2027-03-31", null],
  [false, "", "", "Enter the expiry date"],
  [false, "", "2027-02-28", null],
])("a new batch (numbered: %j) %j of %j: %j", (isNumbered, batchNo, expiry, refusal) => {
  const typed = { name: "Soap", batch: { batchNo, expiry }, qty: 1, cost: 0 };
  expect(isTyped(typed)).toBe(batchNo + expiry !== "");
  // Wrapped in a function because a refusal is thrown, and `expect` has to make the call itself to
  // catch it.
  const receive = () => receivedVariants(typed, soap, { variants, isNumbered }, 3).variants[0];
  if (refusal) return expect(receive).toThrow(refusal);
  // The typed cost of 0 does not replace the 100 of the batch before. Stock starts at 0, and the
  // barcode is not copied, although the source has one.
  expect(receive()).toMatchObject({ barcode: "", price: 150, cost: 100, stock: 0, status: "Active" });
  // The 3 at the end is the last argument of `receivedVariants`.
  expect(receive()?.sku).toMatch(/^MV-\d+3$/);
  // In this order they make the batch's label.
  const label = { pack_size: "250 ml", ...(isNumbered && { batch_no: batchNo }), expiry_date: expiry };
  // Compared as lists of entries because `toEqual` on objects does not look at the order of keys.
  expect(Object.entries(receive()?.attributes ?? {})).toEqual(Object.entries(label));
});

test("a new batch was made on a day of its own, and stays the same batch whenever another was made", () => {
  // Both batches share the pack size, but only one has a day of making; that must neither be
  // copied to a new batch nor make B2 look like other goods.
  const made = { pack_size: "250 ml", batch_no: "B1", mfg_date: "2026-01-01", expiry_date: "2027-01-31" };
  const source = variant(1, "A", made);
  const shop = { variants: [source, variant(2, "B", { ...made, batch_no: "B2", mfg_date: "" })], isNumbered: true };
  const receive = (batchNo: string) =>
    receivedVariants({ name: "Soap", batch: { batchNo, expiry: "2028-12-31" }, qty: 1, cost: 0 }, source, shop, 0)
      .variants[0]?.attributes;
  expect(receive("B3")).toEqual({ pack_size: "250 ml", batch_no: "B3", expiry_date: "2028-12-31" });
  // B2 exists with an expiry in 2027, so 2028-12-31 contradicts it and is refused.
  expect(() => receive("B2")).toThrow("is there already");
});

test.each([
  // A second delivery of it, or a row for its free packs.
  [true, "b1 ", ""],
  [true, "B1", "2027-01"],
  [false, "", "2027-01"],
])("a batch that there is (numbered: %j) gets the goods of %j with %j", (isNumbered, batchNo, expiry) => {
  const typed = { name: "Soap", batch: { batchNo, expiry }, qty: 1, cost: 0 };
  // No variant is made, and `known` names the row the goods go to. Case and spaces around the
  // number do not matter, a month matches the full date within it, and a known number needs no
  // expiry.
  expect(receivedVariants(typed, soap, { variants, isNumbered }, 0)).toMatchObject({ variants: [], known: soap });
});

test("a phone that a pharmacy receives by its IMEI as a batch is found by a scan of it", () => {
  // Gives the sku of the new batch for a batch number and the barcode on the row it is modelled
  // on; the two together decide.
  const skuOf = (batchNo: string, barcode: string) => {
    const line = { name: "Nokia", batch: { batchNo, expiry: "2099-12-31" }, qty: 1, cost: 0 };
    const first = { ...soap, barcode };
    return receivedVariants(line, first, { variants: [first], isNumbered: true }, 0).variants[0]?.sku;
  };
  // Both are IMEIs of 15 digits, so the batch number itself becomes the sku and a scan of the
  // phone finds it. A date with 8 digits does not.
  expect(skuOf("356789012345697", "356789012345689")).toBe("356789012345697");
  expect(skuOf("20260131", "356789012345689")).toMatch(/^MV-/);
  // A medicine's packs have the maker's barcode, however long its batch numbers are.
  expect(skuOf("202601310000017", "8964000100016")).toMatch(/^MV-/);
});

test("each serial number is received once", () => {
  // A phone with its IMEI in the attributes and the barcode of its box as sku: both numbers must
  // be refused, each with a reason of its own.
  const boxed = { ...soap, sku: "8801643740016", attributes: { serial_imei: "8801643740023" } };
  const shop = { variants: [...variants, boxed], isNumbered: false };
  const receive = (serials: string) =>
    receivedVariants({ name: "Soap", serials, qty: 1, cost: 90 }, soap, shop, 0).variants;
  // One variant is made for each number, although the quantity on the line is 1. The typed cost of
  // 90 wins over the 100 of the soap, and the other attributes are copied.
  expect(receive("111, 222")).toMatchObject([
    { sku: "111", cost: 90, stock: 0, lowStockLimit: 0, attributes: { pack_size: "250 ml", serial_imei: "111" } },
    { sku: "222" },
  ]);
  // Goods that were removed have none any more.
  expect(receive("111 C")).toHaveLength(2);
  expect(() => receive("111 A")).toThrow("A is already in stock records");
  // The quantity, typed where the last phone's number stands.
  expect(() => receive("356938035643809 10")).toThrow("10 is no IMEI");
  expect(() => receive("111 8801643740023")).toThrow("8801643740023 is in stock already");
  expect(() => receive("111 8801643740016")).toThrow("8801643740016 is the barcode of a box");
  // Appliances have short numbers, phones have none like that.
  expect(receive("8801643749999")).toHaveLength(1);
  // The same 13 digits that were accepted alone are refused beside an IMEI of 15, which shows that
  // phones are being received.
  expect(() => receive("351234510000001 8801643749999")).toThrow("8801643749999 is the barcode of a box");
  expect(() => receive("111 222 111")).toThrow(
    'Barcode "111" already belongs to "Soap". Use a different barcode. It stands here twice',
  );
});

test("pesticides are received at the second press within 15 seconds", () => {
  // The warning that was shown is handed in again at the next press. From 1,000 to 16,000 are
  // exactly 15 seconds, which still counts; one millisecond later it is shown anew.
  const first = neededWarning("new", ["Confidor"], undefined, 1_000);
  expect(first).toEqual({ key: "new:Confidor", at: 1_000 });
  expect(neededWarning("new", ["Confidor"], first, 16_000)).toBeUndefined();
  expect(neededWarning("new", ["Confidor"], first, 16_001)).toBeDefined();
  // The key contains the names, so adding another pesticide asks again even within the time.
  expect(neededWarning("new", ["Confidor", "Karate"], first, 2_000)).toBeDefined();
  expect(neededWarning("new", [], first, 2_000)).toBeUndefined();
});

test("weighed goods cost whole paisa on the form too, the sum of what stands on the lines", () => {
  const lines = [line(1, 50.25, 288.35), line(2, 1.005, 100.5)];
  // 50.25 × 288.35 is 14,489.5875 and becomes 14,489.59; 1.005 × 100.5 is 101.0025 and becomes
  // 101. The total adds the rounded amounts, so it agrees with what can be read on the lines.
  expect(lines.map(lineCost)).toEqual([14_489.59, 101]);
  expect(purchaseOf({ ...newEntry("2025-03-10", "7"), items: lines }).totalCost).toBe(14_590.59);
});
