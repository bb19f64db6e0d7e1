/*
 * Checks what the rows of a list come to mean against a shop's goods: a saved article, something
 * new, or a problem said in words. Most sheets are written as lines with cells parted by "|";
 * matchSheet finds the fields from the headings, and checkRows is run to its end through atOnce.
 * One helper reads against three fixed goods and gathers the notes on new ones as well, another
 * cuts each row down to a single answer, from a common shelf or from goods of the case's own.
 * Tests that need another context put sheet and shop together themselves.
 */
import { expect, test } from "vitest";
import { matchSheet } from "../../import/modules";
import { atOnce } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { alikeGoods, leapingBatches, unpricedGoods } from "./newGoodsNotes";
import { checkRows } from "./readRows";
import { separateSizes } from "./separateSizes";

const products = [
  { id: 1, name: "Polo" },
  { id: 2, name: "Panadol" },
  { id: 3, name: "Redmi 12" },
] as ProductHeader[];
const polo: Partial<Variant> = { id: 7, productId: 1, sku: "P-7", barcode: "P-7", stock: 3, attributes: { size: "M" } };
const tablets = {
  id: 8,
  productId: 2,
  sku: "P-8",
  price: 6,
  attributes: { batch_no: "A1", expiry_date: "2028-12-31" },
};
/**
 * The stock of 1 makes its IMEI count as "in stock already" when a row brings it under another
 * name.
 */
const phone = { id: 9, productId: 3, sku: "P-9", stock: 1, attributes: { serial_imei: "356938035643817" } };
const variants = [polo, tablets, phone] as Variant[];

/**
 * The first string names the columns, and the others are rows with their cells in the same order;
 * a cell missing at the end of a line is undefined. The notes are drawn only from rows that were
 * not refused.
 */
function checkFor(businessTypeId: string, [names = "", ...lines]: readonly string[]) {
  const headers = names.split("|");
  const rows = lines.map((line) => {
    const cells = line.split("|");
    return Object.fromEntries(headers.map((name, place) => [name, cells[place]]));
  });
  const mapping = matchSheet({ headers, rows }, "Products", businessTypeId);
  const { read, problems } = atOnce(checkRows(rows, { mapping, businessTypeId, products, variants }));
  const notes = separateSizes(read);
  return {
    read,
    problems: [...problems.values()],
    notes,
    ofNew: [...unpricedGoods(read, mapping), ...alikeGoods(read)],
  };
}

const check = (...lines: string[]) => checkFor("garments", lines);

test("what a product can't have may say anything", () => {
  const names = "Name|Product Kind|Germination %|Batch No|Expiry Date";
  const lines = [names, "Urea|Fertilizer|n/a||", "Wheat|Seed|n/a|B1|"];
  // Both rows say "n/a", but one problem comes out: fields that don't apply to a product are
  // passed to the cell check as unread, so only the seed has to give a number.
  expect(checkFor("agri", lines).problems).toEqual(['"Germination %" must be a number of 0 or more, not "n/a"']);
});

test("a phone that stands in a list twice is one phone", () => {
  const line = "Galaxy A15|356938035643809|44999|1";
  const { read, problems } = checkFor("electronics", [
    "Model|IMEI|Sale Price|Qty",
    line,
    line,
    "Cable|N/A|300|1",
    "Cover|N/A|300|1",
  ]);
  // Four rows give one problem and three reads: the second Galaxy is refused for its IMEI, while
  // "N/A" counts as no number, so Cable and Cover don't clash.
  expect(problems).toEqual([expect.stringContaining("IMEI 356938035643809 appears more than once in this file")]);
  expect(read).toHaveLength(3);
});

test("a phone that is in stock comes into no other product, unless it brings no stock there", () => {
  const rows = ["Redmi 12||1", "Redmi Note 12||1", "Redmi 12|6934177712345|1", "Redmi Note 12||0"];
  const lines = rows.map((row) => `356938035643817|${row}`);
  const { read, problems } = checkFor("electronics", ["IMEI|Model|Barcode|Qty", ...lines]);
  const issue = expect.stringContaining('IMEI 356938035643817 is in stock already, as "Redmi 12".');
  // Refused are the row with another model and the one with another barcode, as both bring a stock
  // of 1. The first row is the saved phone 9, and the last brings 0 and is read as new.
  expect(problems).toEqual([issue, issue]);
  expect(read.map(({ saved }) => saved?.id)).toEqual([9, undefined]);
});

test("no new frock gets a date for its size", () => {
  const { read, problems } = check("Name|Size|Rate", "Frock|2027-03-02|900", "Frock|02/03/27|900", "Frock|4-5|900");
  // No saved frock has a size that such a day could stand for, so both dates are refused, while
  // "4-5" stays as written. Nappies, further down, have saved sizes that a date can lead back to.
  expect(problems).toEqual(["2027-03-02", "02/03/27"].map((day) => expect.stringContaining(`holds "${day}", a date`)));
  expect(read.map(({ attributes }) => attributes.variant)).toEqual([{ size: "4-5" }]);
});

test("a row that only adds up the list is no product, unless it has a barcode", () => {
  const sums = [
    "Total|2000|",
    "Grand Total:|2000|",
    "SUB-TOTAL|2000|",
    "G. Total|2000|",
    "Total Amount|2000|",
    "Total per size|2000|",
    "ٹوٹل|2000|",
  ];
  const { read, problems } = check("Name|Sale Price|Barcode", ...sums, "Total|90|8961", "Total Care|90|");
  expect(problems).toEqual(sums.map(() => expect.stringContaining("a sum of the list")));
  expect(read).toHaveLength(2);
});

test("headings and footnotes of a price list are no goods, unless the shop has them", () => {
  const list = ["Polo||", "PVC FITTINGS||", "Elbow|L|90", "Tee||120", "Bend|L|", "Prices can change without notice.||"];
  const { read, problems } = check("Name|Size|Rate", ...list, "Tap||900", "Pipe||300", "Sink||5000");
  // The numbers 1 and 2 only make two expectations, for the heading and the footnote. Polo is a
  // name alone as well, but it is saved; Elbow, Tee and Bend have a size or a price beside the
  // name.
  expect(problems).toEqual([1, 2].map(() => expect.stringContaining("a name alone")));
  expect(read.map(({ fields }) => fields.name)).toEqual(["Polo", "Elbow", "Tee", "Bend", "Tap", "Pipe", "Sink"]);
  // A list of names alone is one of goods.
  expect(check("Name|Size|Rate", "Tap||900", "Pipe||", "Sink||").problems).toEqual([]);
});

test("new goods that nobody can tell apart or sell are named", () => {
  // Three rows are Frock in S, whatever the case of the name, and two are Cap: hence "3 new
  // products" and "1 other name". Frock in M differs by its size, the ties by their barcodes, and
  // Polo is the shop's already. Of the new ones only the frock at 0 lacks a price.
  const frocks = ["Frock|S|900|", "Frock|S|950|", "frock|S|0|", "Cap||300|", "Cap||300|"];
  const others = ["Frock|M|900|", "Tie||90|T-1", "Tie||90|T-2", "Polo|M||", "Polo|M||"];
  expect(check("Name|Size|Rate|Barcode", ...frocks, ...others).ofNew).toEqual([
    expect.stringMatching(/^1 new product would come in without a sale price, such as "frock", .* until it has one\.$/),
    expect.stringMatching(/^3 new products are called "Frock", .* 1 other name\. .* choose the column that does/),
  ]);
  expect(check("Name|Size|Rate", "Frock|S|900", "Frock|M|900", "Polo|M|").ofNew).toEqual([]);
});

test("a new batch with the price of a whole pack is named", () => {
  const { read } = checkFor("pharmacy", [
    "Name|Batch No|Expiry Date|TP|MRP",
    "Panadol|A2|2029-05-31|38|65",
    "Panadol|A3|2029-06-30|4|7",
    "Brufen|B1|2029-06-30|40|75",
  ]);
  // Against the saved price of 6, an MRP of 65 is named and 7 isn't. Brufen has no saved batch to
  // be compared with.
  expect(leapingBatches(read)).toEqual([
    expect.stringMatching(/^1 new batch would sell .* "Panadol" for Rs\. 65 instead of Rs\. 6\. /),
  ]);
});

test("the stock that goods began with counts for new ones alone", () => {
  const { read } = check("Name|Size|Opening Stock|Rate", "Polo|M|50|900", "Belt||50|900");
  // Rows of saved goods are read through a mapping in which a column of opening stock is skipped,
  // so the 50 of Polo is gone while its price stays. Belt is new and keeps both.
  expect(read.map(({ saved, fields }) => [saved?.id, fields.stock, fields.price])).toEqual([
    [7, undefined, "900"],
    [undefined, "50", "900"],
  ]);
});

test("a PC with decimal commas makes no 44,687 kg of 44.687, nor a thousandfold cost", () => {
  // It takes the id and product of Polo, so the row below finds it. The three decimals matter:
  // 44,687 without its comma is 44687, a thousand times the stock.
  const rice = { ...polo, stock: 44.687, cost: 125.125, price: 160 } as Variant;
  const headers = ["Name", "Size", "Stock", "Cost", "Price"];
  const rows = [Object.fromEntries(["Polo", "M", "44687", "125125", "170"].map((cell, at) => [headers[at], cell]))];
  // Beside prices of 170, the list's cost is that of something else.
  const mapping = { ...matchSheet({ headers, rows }, "Products", "garments"), Cost: "cost" };
  const context = { mapping, businessTypeId: "garments", products, variants: [rice] };
  // Stock and cost have the digits of the saved values and are put back to them; 170 is no such
  // copy of 160 and stays as the new price.
  expect(atOnce(checkRows(rows, context)).read).toMatchObject([
    { saved: { id: 7 }, fields: { stock: "44.687", cost: "125.125", price: "170" } },
  ]);
});

test("sizes that would become products of their own are counted, with the way to keep them together", () => {
  const sizes = ["Kurta|S|Red", "kurta|M|Red", "Kurta|M|Blue"];
  const others = ["Polo|M|", "Polo|L|", "Cap||", "Cap||", "Frock|S|", "Frock|M|"];
  // The 6 are three Kurtas, two Frocks and the L of Polo, whose M is saved. The Caps have no sizes
  // that could be kept together.
  expect(check("Name|Size|Colour", ...sizes, ...others).notes).toEqual([
    expect.stringMatching(/^"Kurta" and 2 more would become 6 new products, .* call the copy "Product Group ID"\.$/),
  ]);
  // Rows of one group must agree in name, category, brand and product attributes, and the names
  // are compared letter for letter: "kurta" in the second row is refused, while the other two
  // share the group K.
  const joined = sizes.map((line) => `${line}|K`);
  expect(check("Name|Size|Colour|Product Group ID", ...joined)).toMatchObject({
    notes: [],
    problems: [expect.stringContaining('Product Group ID "K" has conflicting product details')],
  });
});

/** Name, brand, code and options of each. */
const GOODS: [string, string, string, Record<string, string>][] = [
  ["Basmati Rice", "Guard", "R-5", { pack_size: "5 kg" }],
  ["Basmati Rice", "Guard", "R-1", { pack_size: "1 kg" }],
  ["Shampoo", "Dove", "S-1", {}],
  ["Surf Excel", "Unilever", "X-1", { pack_size: "100 g", expiry_date: "2028-11-30" }],
  ["Juice", "", "J-1", { pack_size: "" }],
  ["Juice", "", "J-2", { pack_size: "1 L" }],
  ["Pepsi", "", "012000161155", {}],
  ["Soda", "", "12E4", {}],
  ["Cola", "", "0055", {}],
  ["Cola", "", "55", {}],
  ["Frock", "", "12345678905", {}],
  ["Nappies", "", "N-1", { pack_size: "2-3" }],
  ["Nappies", "", "N-2", { pack_size: "3-4" }],
  ["Bolts", "", "B-1", { pack_size: "1 1/2" }],
  ["Bolts", "", "B-2", { pack_size: "007" }],
  ["Syrup", "", "S-9", { expiry_date: "2027-05-31" }],
  ["Syrup", "", "S-9", { expiry_date: "2028-05-31" }],
  ["SIM", "Jazz", "8992301234567890111", { pack_size: "4G" }],
  ["SIM", "Jazz", "8992301234567890222", { pack_size: "5G" }],
];
/**
 * Ids are the places in GOODS and start at 0, so 0 is an id like any other. Each line has a
 * product of its own: the two rices are two products of one name, not two sizes of one.
 */
const shelf = {
  products: GOODS.map(([name, brand], id) => ({ id, name, brand }) as ProductHeader),
  variants: GOODS.map(
    ([, , sku, attributes], id) =>
      ({ id, productId: id, sku, barcode: sku, price: 50, stock: 3, attributes }) as Variant,
  ),
};

/** What rows with these columns mean in a shop with these goods: a code, "new", or what is wrong. */
function meant(columns: string, lines: readonly string[], at?: string, stored = shelf) {
  const headers = columns.split("|");
  const rows = lines.map((line) => Object.fromEntries(line.split("|").map((cell, place) => [headers[place], cell])));
  const mapping = matchSheet({ headers, rows }, "Products", "grocery");
  const { read, problems } = atOnce(checkRows(rows, { mapping, businessTypeId: "grocery", at, ...stored }));
  // A problem comes before a match, and a row that is neither refused nor saved is "new". The
  // answer is the sku, so both Syrups would answer S-9.
  return rows.map((_, place) => problems.get(place) ?? read.find((row) => row.place === place)?.saved?.sku ?? "new");
}

// Sizes are recognised by what they amount to, also after a spreadsheet has changed them:
// 2027-04-03 is day 3 of month 4 and finds "3-4", 02-Mar finds "2-3", and 1.5 finds "1 1/2".
// 2027-05-04 fits no saved size and is refused. Without a size, Basmati Rice is refused because
// two products fit, while Juice finds the one whose size is empty.
test.each<[string, string, string]>([
  ["Name|Pack Size", "Basmati Rice|1 KG", "R-1"],
  ["Name|Pack Size|Wholesale Price", "Basmati Rice|5 kg|1600", "R-5"],
  ["Name|Pack Size", "Basmati Rice|10 kg", "new"],
  ["Name|Pack Size", "Basmati Rice|", "The shop has 2 products"],
  ["Name|Rate", "Basmati Rice|341", "The shop has 2 products"],
  ["Name|Rate", "Surf Excel|900", "X-1"],
  ["Name|Pack Size", "Juice|", "J-1"],
  ["Name|Pack Size|Brand", "Surf Excel||unilever", "X-1"],
  ["Name|Brand", "Shampoo|Sunsilk", 'of the brand "Dove"'],
  ["Name|Brand|Pack Size", "Juice|Shezan|1L", "J-2"],
  ["Name|Brand", "Frock|Minnie", "12345678905"],
  ["Name|Pack Size", "Nappies|2027-04-03", "N-2"],
  ["Name|Pack Size", "Nappies|02-Mar", "N-1"],
  ["Name|Pack Size", "Nappies|2027-05-04", "a date that the spreadsheet has made"],
  ["Name|Pack Size", "Bolts|1.5", "B-1"],
  ["Name|Pack Size", "Bolts|7", "B-2"],
  ["Name|Barcode", "Pepsi|12000161155", "012000161155"],
  ["Name|Barcode", "Fanta|12000161155", 'can be 012000161155 of "Pepsi"'],
  ["Name|Barcode", "Fanta|2000161155", "new"],
  ["Name|Barcode", "Frock|012345678905", "12345678905"],
  ["Name|Barcode", "Fanta|012345678905", "new"],
  ["Name|Barcode", "Cola|55", "55"],
  ["Name|Barcode", "Fanta|55", "55"],
  ["Name|Barcode", "SIM|8992301234567890222", "8992301234567890222"],
  ["Name|Barcode|Pack Size", "SIM|8992301234567890000|5g", "8992301234567890222"],
  ["Name|Barcode", "SIM|8.99230123456789e+18", 'The shop has 2 products "SIM" that this can be. Write all of its'],
  ["Name|Barcode|Pack Size", "SIM|8.99230123456789e+18|6G", "The shop has 2 products"],
  ["Name|Barcode|Expiry Date", "Surf Excel|X-1|30-Nov-28", "X-1"],
  ["Name|Barcode|Expiry Date", "Surf Excel|X-1|31-Dec-28", "must be a date, written year first"],
  ["Name|Barcode", "Soda|120000", "12E4"],
  ["Name|Barcode", "Fanta|120000", "new"],
])("a row with %s: %s means %s", (columns, line, meaning) => {
  // Problems are whole sentences, so the expected text need only be part of the answer. Codes are
  // also found after a spreadsheet has changed them: 12000161155 has lost its leading zero, and
  // 12E4 has become 120000. The name must then agree, so Fanta doesn't get Pepsi's article. From
  // 8.99230123456789e+18 the last digits are missing and both SIMs fit, which is refused.
  expect(meant(columns, [line])).toEqual([expect.stringContaining(meaning)]);
});

test("of two brands, goods without one can be either", () => {
  const either = expect.stringContaining("Give it its brand in Products first");
  // Frock is saved without a brand. A row of Minnie alone takes it, as above, but two brands in
  // one list can't both be it, so neither does.
  expect(meant("Name|Brand", ["Frock|Minnie", "Frock|Elsa"])).toEqual([either, either]);
});

/** Name, unit and size of what a shop has, one with the attributes that an old backup has left. */
const SIZED: [string, string, string | null][] = [
  ["Ketchup", "Piece", "190 gm"],
  ["Rice", "Kg", "50"],
  ["Rice", "Kg", "5"],
  ["Dal", "Bag", "50 Kg"],
  ["Milk", "ML", "250"],
  ["Milk", "Gram", "250"],
  ["Surf 1 KG", "Piece", null],
  ["7 Up", "Piece", null],
  ["7up", "Piece", null],
  ["Oil", "Piece", "5 L"],
  ["Oil 10L", "Piece", null],
];

// The unit completes a bare number: Rice "50" sold in Kg is 50 KG, but not 50 Gram. Sizes in names
// count as well, so "Surf" of 1000 g is "Surf 1 KG", while 10kg is not taken for 1 KG. 1.9 kg is
// 1900 g and so isn't the Ketchup of 190 gm.
test.each<[string, string, string]>([
  ["Name|Pack Size", "Ketchup|190g", "Ketchup 190 gm"],
  ["Name|Pack Size", "Ketchup|1.9 kg", "new"],
  ["Name|Pack Size", "Rice|50 KG", "Rice 50"],
  ["Name|Pack Size", "Rice|50", "Rice 50"],
  ["Name|Pack Size|Unit", "Rice|5|kg", "Rice 5"],
  ["Name|Pack Size|Unit", "Rice|50|Gram", "new"],
  ["Name|Pack Size|Unit", "Dal|50|Kg", "Dal 50 Kg"],
  ["Name|Pack Size|Unit", "Milk|250|ML", "Milk 250"],
  ["Name|Pack Size", "Milk|250 gm", "Milk 250"],
  ["Name|Rate", "surf 1kg|700", "Surf 1 KG null"],
  ["Name|Rate", "7up|60", "7up null"],
  ["Name|Pack Size", "Surf|1000 g", "Surf 1 KG null"],
  ["Name|Pack Size", "Surf|2 kg", "new"],
  ["Name|Pack Size", "Oil|10 Ltr", "Oil 10L null"],
  ["Name|Pack Size", "Oil|5 Ltr", "Oil 5 L"],
  ["Name|Rate", "KETCHUP 190g|700", "Ketchup 190 gm"],
  ["Name|Rate", "Rice 5kg|700", "Rice 5"],
  ["Name|Rate", "Rice 25kg|700", "new"],
  ["Name|Rate", "surf 10kg|700", "new"],
])("however a size is written, a row with %s: %s means %s", (columns, line, meaning) => {
  // The sku is made of name and size, so the answer shows which goods were found; "null" stands
  // where there is no size. The unit belongs to the product, the size to the variant.
  const stored = {
    products: SIZED.map(([name, unit], id) => ({ id, name, attributes: { unit } })),
    variants: SIZED.map(([name, , pack_size], id) => ({
      ...{ id, productId: id, sku: `${name} ${pack_size}`, price: 50, stock: 3 },
      attributes: pack_size === null ? null : { pack_size },
    })),
  } as unknown as typeof shelf;
  expect(meant(columns, [line], undefined, stored)).toEqual([meaning]);
});

// A size or shade may stand in the name on one side and in its own column on the other, but it
// must be the same: 5GR is not 5G, though "5 g" is. Goods saved without a size don't take a row
// that gives one here. An unknown barcode makes the row new even where name and size agree, and
// isNamesake then points to the goods it is called like.
test.each<[string, goods: [string, Record<string, string>?][], columns: string, line: string, meaning: string]>([
  ["cosmetics", [["Dove 200 ml"]], "Name|Size", "Dove|200ml", "Dove 200 ml"],
  ["cosmetics", [["Dove 200 ml"]], "Name|Size", "Dove 200ml|200 ml", "Dove 200 ml"],
  ["cosmetics", [["Dove 200 ml"]], "Name|Size", "Dove|400ml", "new"],
  ["cosmetics", [["Dove"]], "Name|Size", "Dove|200ml", "new"],
  ["cosmetics", [["Dove", { size: "200 ml" }]], "Name|Rate", "Dove 200ml|900", "Dove"],
  ["garments", [["Polo M"]], "Name|Size", "Polo|M", "Polo M"],
  ["garments", [["Denim"]], "Name|Size", "Denim|M", "new"],
  ["cosmetics", [["Dove 200 ml"]], "Name|Size|Barcode", "Dove|200ml|8964000100023", "new, or Dove 200 ml"],
  ["cosmetics", [["Dove", { size: "200 ml" }]], "Name|Barcode", "Dove 200ml|8964000100023", "new, or Dove"],
  ["cosmetics", [["Dove 400 ml"]], "Name|Size|Barcode", "Dove|200ml|8964000100023", "new"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Shade", "Koleston|5GR", "new"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Shade", "Koleston|5 g", "Koleston"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Rate", "Koleston 5GR|900", "new"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Rate", "KOLESTON 5G|900", "Koleston"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Rate", "Koleston (5GR)|900", "new"],
  ["cosmetics", [["Koleston", { shade: "5G" }]], "Name|Rate", "Koleston (5G)|900", "Koleston"],
  ["cosmetics", [["Lipstick", { shade: "Ruby" }]], "Name|Rate", "Lipstick Ruby|900", "Lipstick"],
])("in a %s shop with %j, a row with %s: %s means %s", (businessTypeId, goods, columns, line, meaning) => {
  const stored = {
    products: goods.map(([name], id) => ({ id, name })) as ProductHeader[],
    variants: goods.map(([name, attributes], id) => ({ id, productId: id, sku: name, attributes })) as Variant[],
  };
  const row = Object.fromEntries(columns.split("|").map((name, place) => [name, line.split("|")[place]]));
  const mapping = matchSheet({ headers: Object.keys(row), rows: [row] }, "Products", businessTypeId);
  const { read } = atOnce(checkRows([row], { mapping, businessTypeId, ...stored }));
  const said = read.map(({ saved, isNamesake }) => saved?.sku ?? (isNamesake ? `new, or ${goods[0]?.[0]}` : "new"));
  expect(said).toEqual([meaning]);
});

test("a bag isn't sold by the kilo for what it costs, unless the list says so", () => {
  const lines = [
    "Atta 5KG|KG||",
    "Sugar 1 kg|KG||",
    "Rice|KG||",
    "Rice|KG|25 kg|",
    "Ghee 16 Kg|KG||Yes",
    "Tea 190g|Piece||",
  ];
  const { read } = checkFor("grocery", ["Name|Unit|Pack Size|Sold Loose", ...lines]);
  // An empty place means that nothing was set. Atta gets "No" because its name holds 5KG; a size
  // of 1 kg is just the unit, so Sugar gets nothing. The name Rice holds no size, even where the
  // column says 25 kg. Ghee keeps the "Yes" of the list, and Tea is counted by the piece.
  expect(read.map(({ attributes }) => attributes.product.loose ?? "").join("|")).toBe("No||||Yes|");
});

test("goods that came in without their sizes are known without them, but for what is sold loose", () => {
  const goods = ["Tap", "Rice", "Elbow", "Elbow"];
  const stored = {
    products: goods.map((name, id) => ({ id, name, attributes: { unit: name === "Rice" ? "Kg" : "Piece" } })),
    variants: goods.map((name, id) => ({ id, productId: id, sku: `${name} ${id}`, price: 50, stock: 3 })),
  } as unknown as typeof shelf;
  const found = (...lines: string[]) => meant("Name|Size|Rate", lines, undefined, stored);
  // Tap has no size that speaks against 20 mm and is taken. Rice has Kg for its unit, so a pack of
  // 2 kg is something else. Elbow fits two saved products and is refused.
  expect(found("Tap|20 mm|90", "Rice|2 kg|700", "Elbow|1|40")).toEqual([
    "Tap 0",
    "new",
    expect.stringMatching(/2 products "Elbow" .* or give them their sizes in Products first$/),
  ]);
  // Both sizes would claim the one saved Tap, and nothing tells whose it is.
  const [first] = found("Tap|20 mm|90", "Tap|25 mm|120");
  expect(first).toBe('Another row means the same "Tap" of the shop. Give it its size in Products first');
});

test("a row with the number of a batch means it, also where the shop has no shade for it yet", () => {
  const found = (lines: string[], businessTypeId = "cosmetics") => {
    const names = ["Lipstick", "Lipstick", "Powder"];
    const stored = {
      products: names.map((name, id) => ({ id, name })) as ProductHeader[],
      variants: [{ batch_no: "B1" }, { batch_no: "B2", shade: "Ruby" }, { batch_no: "B1" }].map(
        (attributes, id) => ({ id, productId: id, sku: `L-${id}`, price: 900, attributes }) as unknown as Variant,
      ),
    };
    const rows = lines.map((line) => {
      const [Name, Shade, Batch, Rate] = line.split("|");
      return { Name, Shade, Batch, Rate };
    });
    const mapping = matchSheet({ headers: ["Name", "Shade", "Batch", "Rate"], rows }, "Products", businessTypeId);
    const { read, problems } = atOnce(checkRows(rows, { mapping, businessTypeId, ...stored }));
    return lines.map((_, place) => problems.get(place) ?? read.find((row) => row.place === place)?.saved?.sku ?? "new");
  };
  // B1 finds the lipstick without a shade, and not the Powder that has the same number. B2 is
  // saved as Ruby, which Pink contradicts, so the row is new; B3 is unknown to the shop.
  expect(found(["Lipstick|Pink|B1|950", "Lipstick|Pink|B2|950", "Lipstick|Pink|B3|950"])).toEqual([
    "L-0",
    "new",
    "new",
  ]);
  const twice = 'Another row means the same "Lipstick" of the shop. Give it its shade in Products first';
  // One batch can't be both Pink and Red, so both rows are refused, not just the second.
  expect(found(["Lipstick|Pink|B1|950", "Lipstick|Red|B1|950"])).toEqual([twice, twice]);
});

test("two rows without a barcode never share an article, and one with its zeros is the same as one without", () => {
  const [first, second] = meant("Name|Rate", ["Surf Excel|900", "Surf Excel|450"]);
  expect(first).toContain('Another row means the same "Surf Excel"');
  expect(second).toBe(first);
  // The row with the barcode takes the article. The other has only the name to go by, finds it
  // taken and gets the same sentence as two rows without codes.
  expect(meant("Name|Barcode|Rate", ["Surf Excel|X-1|90", "Surf Excel||900"])).toEqual(["X-1", first]);
  const twice = ["Pepsi|012000161155", "Pepsi|12000161155"];
  expect(meant("Name|Barcode", twice)[1]).toContain("appears more than once");
  // Once such lists have brought goods a second time, without their zeros.
  expect(meant("Name|Barcode", ["Cola|0055", "Cola|55"])).toEqual(["0055", "55"]);
  // Both 0055 and 55 are saved, so the rows above are two articles. Here the same 55 comes twice,
  // and both rows are refused.
  const twins = meant("Name|Barcode", ["Cola|55", "Cola|55"]);
  expect(twins).toEqual(twins.map(() => expect.stringContaining('Another row means the same "Cola"')));
});

test("batches that share their barcode, as older data has them, are told apart by their dates", () => {
  // The rows name the two days in the opposite order to the shelf, so a match by position would
  // fail. The third repeats the second and is the only problem, at place 2.
  const rows = ["Syrup|S-9|2028-05-31", "Syrup|S-9|2027-05-31", "Syrup|S-9|2027-05-31"];
  const headers = ["Name", "Barcode", "Expiry Date"];
  const sheet = rows.map((line) => Object.fromEntries(line.split("|").map((cell, place) => [headers[place], cell])));
  const mapping = matchSheet({ headers, rows: sheet }, "Products", "grocery");
  const { read, problems } = atOnce(checkRows(sheet, { mapping, businessTypeId: "grocery", ...shelf }));
  expect(read.map(({ saved, fields }) => saved?.attributes?.expiry_date === fields["attr:expiry_date"])).toEqual([
    true,
    true,
  ]);
  expect([...problems.keys()]).toEqual([2]);
});

test.each([
  ["pharmacy", "batch no"],
  ["grocery", "expiry date"],
  ["garments", "whole barcode"],
])("what tells two rows of one item apart is said as a shop of the type %s knows it", (businessTypeId, missing) => {
  // The saved batches differ only in their day, and the rows only in their rate, so nothing says
  // which row means which batch. The goods are the same in each case; only the type of shop
  // changes what the sentence asks for.
  const stored = {
    products: [{ id: 1, name: "Milk" }] as ProductHeader[],
    variants: ["2027-05-31", "2028-05-31"].map(
      (expiry_date, id) => ({ id, productId: 1, sku: `M-${id}`, attributes: { expiry_date } }) as unknown as Variant,
    ),
  };
  const rows = ["90", "95"].map((Rate) => ({ Name: "Milk", Rate }));
  const mapping = matchSheet({ headers: ["Name", "Rate"], rows }, "Products", businessTypeId);
  const { problems } = atOnce(checkRows(rows, { mapping, businessTypeId, ...stored }));
  expect(problems.get(0)).toBe(`Another row means the same "Milk" of the shop. Write the ${missing} of each`);
});

test("an import whose answer was lost knows what it has brought", () => {
  const at = "2027-01-01T10:00:00.000Z";
  const caps = [1, 2].map((id) => ({ id, productId: id, sku: `C-${id}`, importBatch: at }) as Variant);
  const stored = { products: caps.map(({ id }) => ({ id, name: "Cap" }) as ProductHeader), variants: caps };
  // With the same moment as importBatch, both rows are taken for what this import has brought
  // already: neither the two products called Cap nor the repeated row is a problem, and both
  // answer with the first. An hour later it is another import, and the name alone is refused
  // again.
  expect(meant("Name", ["Cap", "Cap"], at, stored)).toEqual(["C-1", "C-1"]);
  expect(meant("Name", ["Cap"], "2027-01-01T11:00:00.000Z", stored)).toEqual([expect.stringContaining("2 products")]);
});
