/*
 * Runs tables of typed and scanned texts against small made-up catalogues, with no screen drawn.
 * The first tables take a text apart into quantity and code; the next feed such texts to the
 * lookup, which has to choose a product, a weight or a list of phones; the last ones cover which
 * batch chooses itself and how a search finds and sorts. Fixtures and expectations hang together:
 * labels are built from the SKU and price of goods in the list, so changing one side means
 * changing the other. Where stock runs out, a copy of the item is passed and the shared one stays
 * as it is.
 */
import { expect, test } from "vitest";
import { ean13CheckDigit } from "../../../shared/catalogue/ean13CheckDigit";
import type { ScaleBarcodeConfig } from "../../../shared/records/settings";
import { type CatalogueItem, codeMeaning } from "../../catalogue";
import { item } from "../../catalogue/testing/goods";
import { matchesRecordSearch, sortByScore } from "../../core/text/searchMatching";
import { suggestionsFor } from "../search/suggestions";
import { autoBatch } from "./autoBatch";
import { barcodesIn, readRequest, resolveScan, splitMultiplier, waitingQuantity } from "./resolveScan";
import { searchText, tillSearch } from "./searchItems";

/** A scale's label: prefix, item code and value, with their check digit. */
const label = (digits: string) => `${digits}${ean13CheckDigit(digits)}`;
/**
 * Reads as prefix 21, item 00123 and value 00250. With a scale that prints weights, that is 0.25
 * of the item whose SKU is 00123.
 */
const RICE = label("210012300250");

/**
 * Leaves out the scale's settings and takes the first batch, which is the one a scan would sell.
 * An unknown code gives undefined.
 */
const findByCode = (products: readonly CatalogueItem[], code: string) =>
  codeMeaning(products, code, "sell")?.batches[0];

const SCALE: ScaleBarcodeConfig = { enabled: true, prefix: "21", value: "weight" };
const GTIN = { about: { gtin: "08961000000017" } };

// The whole text stays the term, asked for once, if nothing follows the sign, if the number isn't
// above zero, or if it can't be read, as "2,5". In "3**ice" the second star stays with the term,
// since a doubled star is dropped only before a digit.
test.each([
  ["3x8961000000017", 3, "8961000000017"],
  [" 3 * 8961000000017 ", 3, "8961000000017"],
  ["3**8961000000017", 3, "8961000000017"],
  ["3**ice", 3, "*ice"],
  ["1.5X rice", 1.5, "rice"],
  ["2xl", 2, "l"],
  ["0x abc", 1, "0x abc"],
  ["3x", 1, "3x"],
  ["3x ", 1, "3x"],
  [".5x rice", 1, ".5x rice"],
  ["۶*8961000000017", 6, "8961000000017"],
  ["۱٫۵ x ۱۰۳۱", 1.5, "۱۰۳۱"],
  ["2,5*8961000000017", 1, "2,5*8961000000017"],
])("%j asks for %d of %j", (raw, qty, term) => {
  expect(splitMultiplier(raw)).toEqual({ qty, term });
});

// A quantity waits only if the text has a digit, ends with a sign and holds nothing but digits and
// signs. So "3*18" is over with its last digit and "-" has no number, while "0*" and "2,5*" wait
// although neither could be used as a quantity.
test.each([
  ["6*", "6*"],
  ["۶ x", "۶ x"],
  ["6*8969999999994", ""],
  ["2xl", ""],
  ["0*", "0*"],
  ["2,5*", "2,5*"],
  ["2,5 x 4 pipe", ""],
  ["3**", "3**"],
  ["3*3*", "3*3*"],
  ["3/", "3/"],
  ["1/2*", "1/2*"],
  ["3*18", ""],
  ["12-34", ""],
  ["-", ""],
  ["8961000000017", ""],
])("of %j %j waits for the next code", (text, quantity) => {
  expect(waitingQuantity(text)).toBe(quantity);
});

// The split is all or nothing: in 8961003799999999 the first half is known, but the rest isn't, so
// no barcode comes back. 1031 is known too, yet too short to be a barcode, either alone or as the
// rest of 896100371031.
test.each([
  ["896100378961003896100377", ["89610037", "89610038", "96100377"]],
  ["8961003789610037", ["89610037", "89610037"]],
  ["896100371031", []],
  ["8961003799999999", []],
  ["1031", []],
])("%s as the barcodes %j", (text, codes) => {
  const known = new Set(["89610037", "89610038", "96100377", "1031"]);
  expect(barcodesIn(text, (code) => known.has(code))).toEqual(codes);
});

/**
 * The codes are chosen to collide. Polo's code read as "2 x L-1001-NVY" would be two belts, the
 * belt's 123 differs from Rice's 00123 only by zeros, and the gift box has a barcode that also
 * reads as a label for 1.25 of Rice.
 */
const shop = [
  item({ id: 1, name: "Polo", sku: "2XL-1001-NVY", barcode: "2XL-1001-NVY" }),
  item({ id: 2, name: "Belt", sku: "l-1001-nvy", barcode: "۱۲۳" }),
  item({ id: 3, name: "Removed", sku: "OLD-1", deletedAt: "2025-01-01", ...GTIN }),
  item({ id: 4, name: "Rice", sku: "00123", price: 170, discount: 10, about: { unit: "Kg" } }),
  item({ id: 5, name: "Gift box", sku: "G-1", barcode: label("210012301250") }),
  item({ id: 6, name: "No code", sku: "", barcode: "" }),
];

// The fourth value is the weight, undefined unless given. The last four rows are labels that must
// find nothing: a wrong check digit, another prefix, a weight of zero and an item number that no
// goods have. Three times a rice label still resolves here, with the weight of one packet.
test.each([
  ["2XL-1001-NVY", "Polo", 1],
  ["3x2xl-1001-nvy", "Polo", 3],
  ["2 x L-1001-NVY", "Belt", 2],
  ["123", "Belt", 1],
  ["OLD-1", undefined, undefined],
  ["", undefined, undefined],
  [label("210012301250"), "Gift box", 1],
  [RICE, "Rice", 1, 0.25],
  [`3x${RICE}`, "Rice", 3, 0.25],
  [`${RICE.slice(0, 12)}${(Number(RICE[12]) + 1) % 10}`, undefined, undefined],
  [label("220012300250"), undefined, undefined],
  [label("210012300000"), undefined, undefined],
  [label("210099900250"), undefined, undefined],
])("scanning %j", (code, name, qty, weighed = undefined) => {
  const found = resolveScan(code, shop, SCALE);
  expect([found?.product.name, found?.qty, found?.label?.weighed]).toEqual([name, qty, weighed]);
});

/**
 * Nail has the code 10, so that "3x10" can mean three nails although "Bolt 3x100" begins the same
 * way. The removed beam must not keep "5x5" from being read as five of a 5.
 */
const HARDWARE = [
  ...["Board 4x4", "Wire 3x1.5mm", "Tile 12 x 12", "Bolt 3x100", "Pipe 14x30", "Tea"].map((name) => item({ name })),
  item({ name: "Nail", sku: "10" }),
  item({ name: "Beam 5x5", deletedAt: "2025-01-01" }),
];

// A number in second place is the quantity and the term follows it; a text there is the whole
// term, asked for once. "4x30" is split because in "14x30" a digit stands before the 4, and "4 x
// 4" because a typed size has no spaces. "3x1" stays whole, as its last number may still grow to
// 1.5 or 100.
test.each([
  ["4x4", "4x4", ["Board 4x4"]],
  ["4X4 boa", "4X4 boa", ["Board 4x4"]],
  ["۴x۴", "۴x۴", ["Board 4x4"]],
  ["3x1.5", "3x1.5", ["Wire 3x1.5mm"]],
  ["3x1", "3x1", ["Wire 3x1.5mm", "Bolt 3x100"]],
  ["12x12", "12x12", ["Tile 12 x 12"]],
  ["2x4x4", 2, "4x4", ["Board 4x4"]],
  ["4 x 4", 4, "4"],
  ["4*4", 4, "4"],
  ["5x5", 5, "5"],
  ["4x30", 4, "30"],
  ["2x tea", 2, "tea", ["Tea"]],
  ["3x10", 3, "10"],
  ["3x100", "3x100", ["Bolt 3x100"]],
  ["5 pcs tea", "5 pcs tea", []],
] as [string, ...(string | number | string[])[]][])("%s typed in a shop that sells boards", (typed, ...expected) => {
  // Rows without a list of names check only how the text is read, not what is suggested for it.
  const [names] = expected.filter(Array.isArray);
  const [first, second] = expected;
  const request = typeof first === "number" ? { qty: first, term: second } : { qty: 1, term: first };
  expect(readRequest(HARDWARE, typed)).toEqual(request);
  if (names) expect(suggestionsFor(HARDWARE, typed).map(({ first: { name } }) => name)).toEqual(names);
});

// Rice costs 170 less a discount of 10, so 200 rupees on the label are 200 / 160 = 1.25 of it.
// With the scale switched off, the same digits are an ordinary number that no goods have.
test("a scale's label can carry the price", () => {
  const twoHundredRupees = label("210012300200");
  expect(resolveScan(twoHundredRupees, shop, { ...SCALE, value: "price" })?.label).toEqual({
    weighed: 1.25,
    rupees: 200,
  });
  expect(resolveScan(twoHundredRupees, shop, { ...SCALE, enabled: false })).toBeUndefined();
});

test("a maker's code finds the batch to sell first, and after a sale the next one", () => {
  const batch = (id: number, stock: number, expiry: string, status: "Active" | "Inactive" = "Active") =>
    item({ id, stock, status, attributes: { expiry_date: expiry }, ...GTIN });
  const late = batch(1, 5, "2099-01");
  const early = batch(2, 5, "2098-06");
  const inactive = batch(3, 5, "2097-01", "Inactive");
  const code = "08961000000017";
  expect(findByCode([late, early, inactive], code)).toBe(early);
  expect(findByCode([late, { ...early, stock: 0 }, inactive], code)).toBe(late);
  // With both sold out the code must still find its goods, here the batch that expires first, and
  // not turn into an unknown one.
  expect(
    findByCode(
      [
        { ...late, stock: 0 },
        { ...early, stock: 0 },
      ],
      code,
    )?.id,
  ).toBe(2);
  // The list has the same length, but other codes.
  expect(findByCode([late, { ...early, gtin: undefined, sku: "NEW" }, inactive], code)).toBe(late);
  expect(findByCode([late, { ...early, gtin: undefined, sku: "NEW" }, inactive], "new")?.id).toBe(2);
});

test("the barcode on the boxes of all phones never means one of them, also where no other is in stock", () => {
  const box = "8806095467801";
  // Without a third argument a phone's SKU and barcode are its own number. The shared headerId
  // makes all of them pieces of one model, so the box code on one leads to the others.
  const phone = (serial_imei: string, stock: number, sku = serial_imei) => ({
    ...item({ sku, barcode: sku, stock, attributes: { serial_imei } }),
    headerId: 7,
  });
  const found = (code: string, ...phones: CatalogueItem[]) =>
    resolveScan(code, phones, SCALE)?.choices?.map(({ serial }) => serial);
  const [first, second, third] = ["350000000000015", "350000000000023", "350000000000031"] as const;
  // This phone is gone, but it is the one that carries the box code: the code has to go on finding
  // the pieces that are left.
  const sold = phone(first, 0, box);
  expect(found(box, phone(first, 1, box), phone(second, 1), phone(third, 0))).toEqual([first, second]);
  expect(found(box, sold, phone(second, 1), phone(third, 0))).toEqual([second]);
  expect(found(box, sold, phone(second, 0))).toBeUndefined();
  expect(found(first, phone(first, 1, box), phone(second, 1))).toBeUndefined();
  // Pieces that came by quantity are one choice more; if there are no others, they are sold.
  const piece = { ...item({ sku: "MV-1", barcode: "" }), headerId: 7 };
  // The undefined in the list is the piece without a number, offered behind the numbered phones.
  expect(found(box, phone(first, 1, box), piece)).toEqual([first, undefined]);
  expect(resolveScan(box, [sold, piece], SCALE)).toMatchObject({ product: piece });
  expect(found(box, sold, piece)).toBeUndefined();
});

// In January March goes first, as it expires sooner; by April it has expired and June is taken. A
// single batch, one without a date or one of another size leaves the choice open.
test("batches of one item choose themselves, everything else is for the customer to choose", () => {
  const batch = (expiry_date: string, size = "M") => item({ attributes: { size, expiry_date } });
  const [june, march] = [batch("2030-06"), batch("2030-03")] as const;
  expect(autoBatch([june, march], "2030-01-01")).toBe(march);
  expect(autoBatch([june, march], "2030-04-01")).toBe(june);
  for (const group of [[june], [june, march, batch("")], [june, batch("2030-03", "L")]]) {
    expect(autoBatch(group, "2030-01-01")).toBeUndefined();
  }
});

/**
 * The last name has two spaces and an Arabic kaf, and its SKU has Arabic digits, so it is found
 * only if both sides are normalised alike.
 */
const goods = [
  item({ name: "Blue Shirt", sku: "B-1", price: 250 }),
  item({ name: "Shirt Blue", sku: "S-2", price: 251 }),
  item({ name: "Shirt", sku: "S-3", price: 300 }),
  item({ name: "Red Cap", sku: "SHI-01", price: 99.5, attributes: { serial_imei: "SN 77 shirt" } }),
  item({ name: "پینٹ  كالا", sku: "٤٥", about: { formula: "Cotton 60 Wool" }, attributes: { batch_no: "B7" } }),
];

// The names stand in the order of the result, best first. "shirt 25" finds the prices 250 and 251
// by how they begin, but not 300. The "shirt" inside Red Cap's number counts only with a star.
test.each([
  ["shi", ["Red Cap", "Shirt", "Shirt Blue", "Blue Shirt"]],
  ["SHIRT", ["Shirt", "Shirt Blue", "Blue Shirt"]],
  ["=shirt", ["Shirt"]],
  ["*hirt", ["Shirt", "Blue Shirt", "Shirt Blue", "Red Cap"]],
  ["blue shi", ["Blue Shirt", "Shirt Blue"]],
  ["shirt 25", ["Blue Shirt", "Shirt Blue"]],
  ["کالا", ["پینٹ  كالا"]],
  ["45", ["پینٹ  كالا"]],
  ["zzz", []],
])("a search for %s", (term, names) => {
  const { finds, priority } = tillSearch(term);
  const found = goods.filter((each) => finds(searchText(each)));
  const sorted = sortByScore(found, (each) => priority(searchText(each)));
  expect(sorted.map(({ name }) => name)).toEqual(names);
});

// Pairs are formed from all words, also with themselves: 14 words, 196 pairs and 3 bare terms make
// 213 searches for each item.
test("an item is found by the rule by which every record is", () => {
  const words = ["s", "shirt", "=shirt", "*irt", "b", "blue", "=blue", "sn", "77", "=77", "2", "25", "=250", "cotton"];
  const terms = [...words, ...words.flatMap((first) => words.map((second) => `${first} ${second}`)), "", "=", "*"];
  for (const each of goods) {
    const { name, sku, barcode, formula, gtin, serial, variantLabel, price } = each;
    for (const term of terms) {
      const isRecord = matchesRecordSearch(term, name, sku, barcode, formula, gtin, serial, variantLabel, price);
      // Words anywhere in the name are what the till finds beyond the common rule. A term that
      // begins with = or * gets no such addition.
      const inName = !/^[=*]/.test(term) && term.split(" ").every((word) => name.toLowerCase().includes(word));
      // Term and name are compared along with the result so that a failure shows which pair it
      // was.
      expect([term, name, tillSearch(term).finds(searchText(each))]).toEqual([term, name, isRecord || inName]);
    }
  }
});
