/*
 * Runs short lists through the product import and checks what each row means for the goods that a
 * small shop has. Text with bars between the cells becomes rows and a column mapping in sheet,
 * then checkRows sorts the rows into those that were read and those with a problem, by their place
 * in the list. Some tests stop there and look at the batch that was found, others hand the read
 * rows on to replacedProducts for its counts, or plan a whole import through after and look at the
 * batches to be written. The stored goods at the top are shared by many tests, so a test that
 * needs others makes copies or batches of its own.
 */
import { expect, test } from "vitest";
import { importProductRows } from "../../events/productImport";
import { matchSheet } from "../../import/modules";
import { atOnce } from "../../piecewise";
import type { ProductHeader, Variant } from "../../records/product";
import { checkRows } from "./readRows";
import { replacedProducts } from "./replacedProducts";

const MAKERS = "8964000100016";
/**
 * What is in more comes last and replaces whole fields, so attributes given there drop the batch
 * number and the expiry from here instead of joining them. The code goes into both sku and
 * barcode, and a test that needs them to differ has to override one of them.
 */
const batch = (id: number, code: string, batch_no: string, more: Partial<Variant> = {}) =>
  ({
    ...{ id, productId: 1, sku: code, barcode: code, price: 100, cost: 80, discount: 20, stock: 50, status: "Active" },
    ...{ attributes: { batch_no, expiry_date: "2027-06" }, ...more },
  }) as Variant;
const products = [{ id: 1, name: "Panadol", status: "Active" } as ProductHeader];
/** The last one has got the barcode of the first one, which was deleted. */
const variants = [
  batch(1, MAKERS, "B1", { deletedAt: "2026-12-01" }),
  batch(2, "1002", "B2"),
  batch(3, "1003", "B3", { barcode: MAKERS }),
];

/** Rows with these columns, in a shop with these batches. */
function sheet(columns: string, lines: readonly string[], businessTypeId = "pharmacy") {
  const headers = columns.split("|");
  // Cells find their column by place alone, so an empty cell has to keep its bar: "|B2" is an
  // empty first cell and B2 in the second column. A line that is too short leaves its last columns
  // out of the row, which is not the same as an empty cell.
  const rows = lines.map((line) => Object.fromEntries(line.split("|").map((cell, place) => [headers[place], cell])));
  return { rows, mapping: matchSheet({ headers, rows }, "Products", businessTypeId), businessTypeId };
}

// The batch number goes before the barcode: the maker's code is on batches 1 and 3, yet with b2
// the row means batch 2, in small letters too. A77 is unknown, so with the barcode it brings its
// prices to batch 3, and without one it is a new batch.
test.each<[string, string]>([
  [`${MAKERS}|B3`, "3"],
  [`${MAKERS}|b2`, "2"],
  [`${MAKERS}|B1`, "deleted"],
  [`${MAKERS}|A77`, "3, of its prices"],
  [`${MAKERS}|`, "3"],
  ["1002|B1", "deleted"],
  ["|B2", "2"],
  ["|B1", "deleted"],
  ["|A77", "new"],
])("of the batches of one medicine, a row with %s means %s", (line, meaning) => {
  const { rows, ...context } = sheet("Barcode|Batch No|Name|Expiry", [`${line}|Panadol|2027-06`]);
  const { read, problems } = atOnce(checkRows(rows, { ...context, products, variants }));
  const [row] = read;
  const saved = row?.saved && `${row.saved.id}${row.isOtherBatch ? ", of its prices" : ""}`;
  // A row with a problem is missing from what was read and would pass for "new" below, so problems
  // have to be ruled out first.
  expect([...problems.values()]).toEqual([]);
  expect(saved ?? (row?.isDeleted ? "deleted" : "new")).toBe(meaning);
});

// The name in the list is not the shop's, so here only the barcode of the box can lead to the
// medicine. Then the number picks the batch, even B1 with another expiry than the stored 2026-06.
// With A77 or no number, the prices go to batch 2, which expires later. Where no third value is
// given, isOtherBatch has to be undefined, as false would not be equal.
test.each<[string, number | undefined, boolean?]>([
  [`${MAKERS}|B2|2027-06`, 2],
  [`${MAKERS}|B1|2027-06`, 1],
  [`${MAKERS}|A77|2027-06`, 2, true],
  [`${MAKERS}||`, 2, true],
  ["8964000100023|A77|2027-06", undefined],
])("a row with %s means the medicine that has its barcode as that of the box", (line, id, isOtherBatch) => {
  const boxed = [{ ...products[0], attributes: { gtin: MAKERS } } as ProductHeader];
  const expiring = { attributes: { batch_no: "B1", expiry_date: "2026-06" } };
  const batches = [batch(1, "1001", "B1", expiring), batch(2, "1002", "B2")];
  const { rows, ...context } = sheet("Barcode|Batch No|Expiry|Name", [`${line}|Panadol 500mg`]);
  const [row] = atOnce(checkRows(rows, { ...context, products: boxed, variants: batches })).read;
  expect([row?.saved?.id, row?.isOtherBatch]).toEqual([id, isOtherBatch]);
});

test("the barcode of a box means no pack that another one names, nor one of several articles", () => {
  const meant = (
    columns: string,
    lines: string[],
    businessTypeId: string,
    stored: typeof products,
    packs = variants,
  ) => {
    const { rows, mapping } = sheet(columns, lines);
    // None of these lists has its Pack column matched by name: it is set by hand, and does nothing
    // in the lists without such a column. The mapping is made as for a pharmacy, while the rows
    // are checked for the trade that was passed in.
    const context = { mapping: { ...mapping, Pack: "attr:pack_size" }, businessTypeId };
    const { read, problems } = atOnce(checkRows(rows, { ...context, products: stored, variants: packs }));
    return lines.map((_, place) => problems.get(place) ?? read.find((row) => row.place === place)?.saved?.id);
  };
  const boxed = (id: number, name: string) =>
    ({ ...products[0], id, name, attributes: { gtin: MAKERS } }) as ProductHeader;
  // Batch 2 expires later, in 2029-01, and would draw a price that comes by the barcode of the
  // box. As the second row names it by 1002, the first row means batch 1, which has that barcode
  // itself.
  const batches = [batch(1, MAKERS, "B1"), batch(2, "1002", "B2", { attributes: { expiry_date: "2029-01" } })];
  const ownList = [`${MAKERS}|Panadol|110`, "1002|Panadol|120"];
  expect(meant("Barcode|Name|Rate", ownList, "pharmacy", [boxed(1, "Panadol")], batches)).toEqual([1, 2]);

  const sizes = ["1 L", "500 ml"].map((pack_size, at) => batch(at + 1, `100${at}`, "", { attributes: { pack_size } }));
  const lines = ["1 L", "500 ml", "250 ml", ""].map((size) => `${MAKERS}|Roundup|${size}`);
  const several = expect.stringContaining("on the boxes of several articles");
  // Each line is checked as a list of its own, so that no row can take a pack from another. Only
  // the size tells the two packs apart: 250 ml fits neither and an empty size says nothing, so
  // both are refused instead of going to the first pack.
  const sized = lines.map((line) => meant("Barcode|Name|Pack", [line], "agri", [boxed(1, "Roundup")], sizes)[0]);
  expect(sized).toEqual([1, 2, several, several]);

  // Two articles share the barcode of the box, so the name has to decide: "Brufen" is exactly the
  // second one, while "Brufen 400" is neither of them and gets the problem.
  const twins = [boxed(1, "Panadol"), boxed(2, "Brufen")];
  const packs = [batch(1, "1001", "B1"), batch(2, "1002", "C1", { productId: 2 })];
  const named = ["Brufen", "Brufen 400"].map(
    (name) => meant("Barcode|Name", [`${MAKERS}|${name}`], "pharmacy", twins, packs)[0],
  );
  expect(named).toEqual([2, several]);
});

/** What each row means in a shop of this trade: the id of a saved batch, with a star if of its prices alone, or the problem. */
function meant(columns: string, lines: readonly string[], businessTypeId: string, stored: readonly Variant[]) {
  const { rows, mapping } = sheet(columns, lines, businessTypeId);
  const { read, problems } = atOnce(checkRows(rows, { mapping, businessTypeId, products, variants: stored }));
  return lines.map((_, place) => {
    const { saved, isOtherBatch, isDeleted } = read.find((row) => row.place === place) ?? {};
    return problems.get(place) ?? (saved ? `${saved.id}${isOtherBatch ? "*" : ""}` : isDeleted ? "deleted" : "new");
  });
}
/**
 * Without a batch number the attribute is left out altogether, not stored as an empty text.
 * Attributes passed in more replace the expiry as well.
 */
const expiring = (id: number, expiry_date: string, batch_no = "", more: Partial<Variant> = {}) =>
  batch(id, `100${id}`, batch_no, { attributes: { ...(batch_no && { batch_no }), expiry_date }, ...more });

test.each<[string, string, string]>([
  ["Barcode|Name|Expiry", "1001|Panadol|2028-05", "2"],
  ["Barcode|Name|Expiry", "1001|Panadol|2028-05-31", "2"],
  ["Barcode|Name|Expiry", "1001|Panadol|2028-05-15", "3"],
  ["Name|Expiry", "Panadol|2028-05", "2"],
  ["Name|Expiry", "Panadol|2027-02-28", "1"],
  ["Name|Expiry", "Panadol|2027-02-01", "1"],
  ["Name|Expiry", "Panadol|2028-05-16", "new"],
  ["Name|Rate", "Panadol|120", "2*"],
])("of packs with an expiry alone, a row with %s: %s means %s", (columns, line, meaning) => {
  // A month alone stands for its last day, so 2028-05 is pack 2 and not pack 3 of the 15th, even
  // beside the code 1001 of pack 1. Pack 1 has only its month stored and is found by the first as
  // well as the last day of it. A row without an expiry brings its price to pack 2, which expires
  // last.
  const packs = [expiring(1, "2027-02"), expiring(2, "2028-05-31"), expiring(3, "2028-05-15")];
  expect(meant(columns, [line], "grocery", packs)).toEqual([meaning]);
});

// Pack 1 has no expiry. With 3 in stock it goes before the dated pack and gets the price, with
// none left the price goes to pack 2.
test("a price is for no pack without an expiry that is sold out", () => {
  const found = (stock: number) =>
    meant("Name|Rate", ["Panadol|120"], "grocery", [expiring(1, "", "", { stock }), expiring(2, "2027-02")]);
  expect([found(0), found(3)]).toEqual([["2*"], ["1*"]]);
});

test.each<[string, string, string]>([
  ["Name|Batch No|Expiry", "Panadol|2027-01-A|2028-05", "1"],
  ["Name|Batch No|Expiry", "Panadol|2027-01-B|2028-05-01", "2"],
  ["Name|Batch No|Expiry", "Panadol|2027-01-B|01/06/2028", "2"],
  ["Name|Batch No|Expiry", "Panadol|2027-01-C|2028-05-31", "new"],
  ["Name|Brand|Batch No|Expiry", "Panadol|GSK|2027-01-B|2028-05-01", "2"],
  ["Barcode|Name|Batch No|Expiry", "1001|Panadol|2027-01-B|2028-05", "2"],
  ["Name|Batch No|Expiry|Rate", "Panadol|||120", "1*"],
  ["Name|Rate", "Panadol|120", "1*"],
  ["Name|Expiry", "Panadol|2028-05", "1*"],
])("of batches with a number, a row with %s: %s means %s", (columns, line, meaning) => {
  // Both expire on the same day, so the expiry cannot tell them apart, and a row without a number
  // brings only its prices, to the first. With a number, another expiry in the row does not
  // matter: 2027-01-B is batch 2 even with a day in June. The unknown 2027-01-C is new although
  // its expiry is theirs.
  const batches = [expiring(1, "2028-05-31", "2027-01-A"), expiring(2, "2028-05-31", "2027-01-B")];
  expect(meant(columns, [line], "pharmacy", batches)).toEqual([expect.stringContaining(meaning)]);
});

test("the price of a model goes to all phones that the shop has of it, and to none where it can mean some of them", () => {
  const phones = [0, 1, 0, 1, 1].map((stock, id) =>
    batch(id, `100${id}`, "", { stock, attributes: { serial_imei: `35693803564380${id}` } }),
  );
  const found = (line: string, last: Partial<Variant> = {}) => {
    const { rows, ...context } = sheet("Name|Rate|Cost|Qty", [line], "electronics");
    const stored = phones.map((phone) => (phone.id === 4 ? { ...phone, ...last } : phone));
    const { read, problems } = atOnce(checkRows(rows, { ...context, products, variants: stored }));
    return problems.get(0) ?? read.map(({ saved, fields }) => [saved?.id, fields.price, fields.cost]);
  };
  // One row becomes three, for the phones 1, 3 and 4 that have a stock, and the cost of 90 is
  // dropped from each. Because they come from one row, replacedProducts counts by place and field,
  // or it would report three changes for a single line.
  expect(found("Panadol|120|90|")).toEqual([1, 3, 4].map((id) => [id, "120", undefined]));
  const several =
    'The shop has 5 of "Panadol", each with a number of its own. Write that number, or set the price of all of them in Products';
  // One is a used phone, and here some have come.
  expect(found("Panadol|120|90|", { price: 60 })).toEqual(several);
  // A quantity means that some phones have arrived, and the row does not say which ones, so it is
  // refused like the price of a model whose phones in stock cost 100 and 60.
  expect(found("Panadol|120|90|2")).toEqual(several);
});

// Batch 3 answers to 1003 by its sku and to the maker's code by its barcode, so both rows lead to
// it. The row with 1003 wins in either order of the lines; alone, the other row does get batch 3.
test("the barcode of a deleted batch brings nothing to the one that has it now, if that has a row of its own", () => {
  const lines = [`${MAKERS}|Panadol|100`, "1003|Panadol|130"];
  const taken = expect.stringContaining('"Panadol", which another row means');
  expect(meant("Barcode|Name|Rate", lines, "pharmacy", variants)).toEqual([taken, "3"]);
  expect(meant("Barcode|Name|Rate", lines.toReversed(), "pharmacy", variants)).toEqual(["3", taken]);
  expect(meant("Barcode|Name|Rate", lines.slice(0, 1), "pharmacy", variants)).toEqual(["3"]);
});

// Pack 4 expires last of all but has a long code of its own, so the price goes to pack 3. Once
// another row names pack 2, the list is taken to go pack by pack, and the barcode means pack 1
// alone. An expiry picks its pack too, even when it stands within the name or the details.
test("by the barcode on the packs of all batches, a price is for the one that expires last, and the others are named", () => {
  const packs = [
    expiring(1, "2027-02", "", { sku: MAKERS, barcode: MAKERS, stock: 0 }),
    expiring(2, "2027-08"),
    expiring(3, "2028-05", "", { barcode: "" }),
    expiring(4, "2029-05", "", { sku: "8964000100047", barcode: "" }),
  ];
  const found = (columns: string, ...lines: string[]) => meant(columns, lines, "grocery", packs);
  expect(found("Barcode|Name|Rate", `${MAKERS}|Panadol|120`)).toEqual(["3*"]);
  expect(found("Barcode|Name|Rate", `${MAKERS}|Panadol|120`, "1002|Panadol|120")).toEqual(["1", "2"]);
  expect(found("Barcode|Name|Expiry|Rate", `${MAKERS}|Panadol|2027-02|120`)).toEqual(["1"]);
  expect(found("Barcode|Name|Rate", `${MAKERS}|Panadol (Exp 02/2027)|120`)).toEqual(["1"]);
  expect(found("Barcode|Name|Details|Rate", `${MAKERS}|Panadol|250 ml · Exp 02/2027|120`)).toEqual(["1"]);

  const restocked = [`${MAKERS}|Panadol|C3|120`, "1002|Panadol|D4|130"];
  const numbered = [expiring(1, "2027-02", "A1", { sku: MAKERS }), expiring(2, "2027-08", "B2")];
  expect(meant("Barcode|Name|Batch No|Rate", restocked, "pharmacy", numbered)).toEqual(["1*", "2*"]);

  const { rows, ...context } = sheet("Barcode|Name|Rate", [`${MAKERS}|Panadol|120`], "grocery");
  const { read } = atOnce(checkRows(rows, { ...context, products, variants: packs }));
  const { otherBatches, keptBatches } = atOnce(replacedProducts(read, { ...context, products, variants: packs }));
  // The row means pack 3 and brings 120. Pack 1 is sold out and does not count, while packs 2 and
  // 4 have 50 each at the old price of 100, which makes two that are kept.
  expect({ otherBatches, keptBatches }).toEqual({ otherBatches: 1, keptBatches: 2 });
});

// The stored 2028-05-31 and the 2028-05 of the list are one day, as are 2028-06 and 2028-06-30.
// Only 2028-06-15 differs from the end of June and counts, once.
test("an expiry that is only written otherwise is no change", () => {
  const stored = [expiring(1, "2028-05-31"), expiring(2, "2028-06")];
  const context = { products, variants: stored, businessTypeId: "grocery" };
  const changed = (...days: string[]) => {
    const { rows, mapping } = sheet(
      "Barcode|Name|Expiry",
      days.map((day, at) => `100${at + 1}|Panadol|${day}`),
    );
    const { read } = atOnce(checkRows(rows, { ...context, mapping }));
    return atOnce(replacedProducts(read, context)).columns.map(({ field, count }) => `${field} ${count}`);
  };
  expect(changed("2028-05", "2028-06-30")).toEqual([]);
  expect(changed("2028-05", "2028-06-15")).toEqual(["attr:expiry_date 1"]);
});

// Packs 1 and 3 share the barcode and differ by expiry: 2026-05 is the deleted one, and 2027-05
// finds pack 2 against the barcode. No pack has 2030-05, so there the barcode decides again, for
// pack 3. Each line is a list of its own, or the rows would compete for pack 3.
test("where packs have an expiry and no number, it tells a deleted one from the one that has its barcode now", () => {
  const packs = variants.map((variant, place) => ({ ...variant, attributes: { expiry_date: `202${place + 6}-05` } }));
  const lines = ["2026-05", "2027-05", "2028-05", "2030-05"].map((expiry) => `${MAKERS}|Panadol|${expiry}`);
  const meant = lines.map((line) => {
    const { rows, mapping } = sheet("Barcode|Name|Expiry", [line]);
    const context = { mapping, businessTypeId: "grocery", products, variants: packs };
    const [row] = atOnce(checkRows(rows, context)).read;
    return row?.isDeleted ? "deleted" : row?.saved?.id;
  });
  expect(meant).toEqual(["deleted", 2, 3, 3]);
});

// The first row would reach batch 3 by its barcode and the third one batch 2 by 1002, but the
// second and the last row name these batches by number. The weaker claims are refused, although
// they come earlier in the list.
test("what has the code of another article or batch gives way to its own row", () => {
  const lines = [`${MAKERS}|A77|Panadol`, `${MAKERS}|B3|Panadol`, "1002||Sugar", "|B2|Panadol"];
  const { rows, ...context } = sheet("Barcode|Batch No|Name", lines);
  const { read, problems } = atOnce(checkRows(rows, { ...context, products, variants }));
  expect(read.map(({ place, saved }) => [place, saved?.id])).toEqual([
    [1, 3],
    [3, 2],
  ]);
  const issue = 'The shop has this barcode on "Panadol", which another row means';
  expect([...problems]).toEqual([0, 2].map((place) => [place, issue]));
});

/** The shop after a list: what it has of the articles that the list changed or brought. */
function after(columns: string, lines: readonly string[], replaces: readonly string[]) {
  const now = new Date("2026-12-20T10:00:00Z");
  const request = { ...sheet(columns, lines), userName: "", now, replaces: new Set(replaces) };
  // The fields in replaces are those whose values from the list may overwrite the shop's. The cast
  // is needed because the plan gets only products and variants here. A plan that changes no batch
  // gives an empty list, so a test can tell "nothing written" by comparing with [].
  const { changes } = importProductRows.plan(request, { products, variants } as never, now);
  return changes?.pos_variants?.upsert ?? [];
}

// The old record with id 1 is not written again: the batch comes in as number 4. Batch 3 has the
// maker's barcode by now, so the new one gets 1001, which no other batch uses.
test("a deleted batch that comes back joins the others, with a code of its own", () => {
  expect(after("Barcode|Batch No|Name|Expiry|Stock", [`${MAKERS}|B1|Panadol|2027-06|200`], [])).toMatchObject([
    { id: 4, productId: 1, barcode: "1001", stock: 200, attributes: { batch_no: "B1" } },
  ]);
});

test("new batches come to the others of their medicine, and those of a new one together", () => {
  const columns = "Name|Brand|Batch No|Expiry|Stock|Rate";
  const lines = [
    "Panadol||B7|2028-05|7|",
    "panadol|GSK|B8|2028-06|3|130",
    "Brufen||C1|2028-05|5|90",
    "Brufen||C2|2029-05|5|95",
  ];
  // The first row has no rate and takes price, cost and discount from the batches that are there.
  // Neither small letters nor a brand keep the second one from its medicine. Both rows of Brufen
  // have to get the same new product id, or each batch would become an article of its own.
  expect(after(columns, lines, [])).toMatchObject([
    { productId: 1, price: 100, cost: 80, discount: 20, stock: 7, attributes: { batch_no: "B7" } },
    { productId: 1, price: 130, stock: 3 },
    { productId: 1001, price: 90, attributes: { batch_no: "C1" } },
    { productId: 1001, price: 95, attributes: { batch_no: "C2" } },
  ]);
});

// 1000 gm and 1 KG are the same size, and the shop's spelling is kept, so that one size does not
// stand there in two ways.
test("a new batch has the size of the others in the shop's own words", () => {
  const stored = {
    products,
    variants: [expiring(1, "2027-02", "", { attributes: { pack_size: "1 KG", expiry_date: "2027-02" } })],
  };
  const now = new Date("2026-12-20T10:00:00Z");
  const request = {
    ...sheet("Name|Pack Size|Expiry|Stock", ["Panadol|1000 gm|2028-05|7"], "grocery"),
    userName: "",
    now,
  };
  const { changes } = importProductRows.plan(request, stored as never, now);
  expect(changes?.pos_variants?.upsert).toMatchObject([
    { productId: 1, stock: 7, attributes: { pack_size: "1 KG", expiry_date: "2028-05" } },
  ]);
});

test("new batches with one barcode come in together, and the first one keeps it", () => {
  const code = "8964000100023";
  const columns = "Barcode|Name|Batch No|Expiry|Stock";
  const lines = ["Brufen|C1|2028-05|5", "Brufen|C2|2029-05|7"].map((line) => `${code}|${line}`);
  expect(after(columns, lines, [])).toMatchObject([
    { productId: 1001, barcode: code, stock: 5 },
    { productId: 1001, barcode: "1001", stock: 7 },
  ]);
  // A shared barcode is accepted for different batches of one new article only. The third row
  // repeats the batch C2 and the fourth one is another article, so both are refused.
  const twice = `Barcode ${code} appears more than once in this file: only its first row counts`;
  expect(
    meant(columns, [...lines, `${code}|Brufen|C2|2029-05|7`, `${code}|Flagyl|F1|2029-05|7`], "pharmacy", []),
  ).toEqual(["new", "new", twice, twice]);
});

test("a new phone comes to those of its model, unless several products are called so", () => {
  const phone = (id: number, spec: string, productId = 1) =>
    batch(id, `100${id}`, "", { productId, attributes: { spec, serial_imei: `35693803564380${id}` } });
  const joined = (line: string, ...phones: Variant[]) => {
    const { rows, ...context } = sheet("Name|Spec|IMEI", [`${line}|867530912345671`], "electronics");
    // Both products have the same name, so only the specification can choose. It must fit the
    // phones of exactly one product: with none, with an empty one or with the same on both sides,
    // the phone joins neither.
    const named = [1, 2].map((id) => ({ ...products[0], id }) as ProductHeader);
    return atOnce(checkRows(rows, { ...context, products: named, variants: phones })).read[0]?.group.productId;
  };
  expect(joined("Panadol|6/128", phone(1, "6/128"), phone(2, "8/256", 2))).toBe(1);
  expect(joined("Panadol|4/64", phone(1, "6/128"))).toBeUndefined();
  expect(joined("Panadol|", phone(1, "6/128"))).toBeUndefined();
  expect(joined("Panadol|6/128", phone(1, "6/128"), phone(2, "6/128", 2))).toBeUndefined();
});

test("a new phone sells for as much as the newest one, by the first of the two numbers that dealers list", () => {
  const phone = (id: number, price: number) =>
    batch(id, `100${id}`, "", { price, attributes: { serial_imei: `35693803564380${id}` } });
  const { rows, ...context } = sheet("Name|IMEI 1|IMEI 2", ["Panadol|867530912345671|867530912345689"], "electronics");
  const [row] = atOnce(checkRows(rows, { ...context, products, variants: [phone(1, 40_000), phone(2, 52_000)] })).read;
  expect([row?.attributes.variant, row?.like?.price]).toEqual([{ serial_imei: "867530912345671" }, 52_000]);
});

test("new phones come in beside the one whose box has the same barcode, but for what was changed in the shop's own list", () => {
  const phones = [40_000, 52_000].map((price, id) =>
    batch(id, id ? "1001" : MAKERS, "", { price, attributes: { serial_imei: `35693803564380${id}` } }),
  );
  const brought = (columns: string, ...lines: string[]) => {
    const { rows, ...context } = sheet(columns, lines, "electronics");
    const { read } = atOnce(checkRows(rows, { ...context, products, variants: phones }));
    // The ids start at 0 here, so the fallback has to be ?? and not ||, or the first phone would
    // look like a new one.
    return read.map(({ saved, like, fields }) => saved?.id ?? [like?.price, fields.sku]);
  };
  const delivered = ["867530912345671", "867530912345689", "356938035643801"].map(
    (imei) => `${MAKERS}|Panadol|${imei}`,
  );
  // The first two numbers are unknown, so they are new phones: their code is emptied, as the phone
  // 0 has it already, and they follow the price of the newest. The third number belongs to phone 1
  // and goes before the barcode. With the column for the product group, the barcode means phone 0
  // even though the number differs.
  expect(brought("Barcode|Name|IMEI", ...delivered)).toEqual([[52_000, ""], [52_000, ""], 1]);
  expect(brought("Barcode|Name|IMEI|Product Group ID", `${delivered[0]}|1`)).toEqual([0]);
});

test("among many phones of a kind, a row means the one with its IMEI", () => {
  const phones = Array.from({ length: 150 }, (_, id) =>
    batch(id, `${1000 + id}`, "", { attributes: { serial_imei: String(356938035643000 + id) } }),
  );
  const lines = ["356938035643077", "867530912345671"].map((imei) => `Panadol|${imei}`);
  expect(meant("Name|IMEI", lines, "electronics", phones)).toEqual(["77", "new"]);
});

// The mark needs the same name and no maker's barcode at the shop's goods. A known batch number
// does not take it away: with B2 the row is still only a namesake.
test("new goods with a maker's barcode are told from those that the shop has without one", () => {
  const isNamesake = (line: string, stored = variants) => {
    const { rows, ...context } = sheet("Barcode|Name|Batch No|Expiry", [line]);
    return atOnce(checkRows(rows, { ...context, products, variants: stored })).read[0]?.isNamesake;
  };
  const uncoded = [batch(2, "1002", "B2")];
  expect(isNamesake("8964000100023|Panadol|A77|2028-05", uncoded)).toBe(true);
  expect(isNamesake("8964000100023|Panadol|B2|2027-06", uncoded)).toBe(true);
  expect(isNamesake("8964000100023|Panadol Extra|A77|2028-05", uncoded)).toBe(false);
  expect(isNamesake("8964000100023|Panadol|A77|2028-05", [batch(3, MAKERS, "B3")])).toBe(false);
});

// The pack has a price of 100 and a discount of 20. At a price of 15 that discount would be more
// than the price, so the list's 5 comes along unasked. A discount of 150 alone is more than 100
// and changes nothing, but counts together with the price of 300. A price of 0 is no price, so 100
// stays.
test.each<[string, string[], object[]]>([
  ["90|5", ["price"], [{ price: 90, discount: 20 }]],
  ["15|5", ["price"], [{ price: 15, discount: 5 }]],
  ["300|150", ["discount"], []],
  ["300|150", ["discount", "price"], [{ price: 300, discount: 150 }]],
  ["0|5", ["price", "discount"], [{ price: 100, discount: 5 }]],
])("a list with price and discount %s, of which %j count", (line, replaces, expected) => {
  expect(after("Barcode|Name|Rate|Discount", [`1002|Panadol|${line}`], replaces)).toMatchObject(expected);
});

// The known batch takes the price of 130 and keeps 2027-06, even with the expiry among the fields
// to replace. New goods have no stored expiry to fall back on, so their row is refused.
test("an expiry without its year refuses new goods, and changes nothing of those that the shop has", () => {
  const lines = ["1002|Panadol|B2|28-May|130", "|Brufen|C1|28-May|90"];
  const { rows, ...context } = sheet("Barcode|Name|Batch No|Expiry|Rate", lines);
  const { problems } = atOnce(checkRows(rows, { ...context, products, variants }));
  expect([...problems]).toEqual([[1, '"Expiry" holds 28-May, which shows no year: write 2028-05-31']]);
  expect(after("Barcode|Name|Batch No|Expiry|Rate", lines.slice(0, 1), ["price", "attr:expiry_date"])).toMatchObject([
    { price: 130, attributes: { expiry_date: "2027-06" } },
  ]);
});

// 2028-05-02 can be the second of May or the fifth of February. Batch 2 is still read, with its
// stored expiry in place of the doubtful one.
test("nor does one that can have day and month the wrong way round", () => {
  const lines = ["1002|Panadol|B2|2028-05-02|130", "|Brufen|C1|2028-05-02|90", "|Flagyl|F1|25/02/2028|90"];
  const { rows, ...context } = sheet("Barcode|Name|Batch No|Expiry|Rate", lines);
  const { read, problems } = atOnce(checkRows(rows, { ...context, products, variants }));
  expect(read).toMatchObject([{ saved: { id: 2 }, attributes: { variant: { expiry_date: "2027-06" } } }]);
  expect([...problems.keys()]).toEqual([1, 2]);
});

// The code 1002 leads to batch 2, which gets the price but stays B2 against the A77 of the list.
// With the name Sugar, its price counts only once the name is among the fields to replace, which
// says that both are the same article.
test("no list gives a batch another number, and one with another name changes nothing by its code", () => {
  const all = ["name", "price", "attr:batch_no", "attr:expiry_date"];
  const columns = "Barcode|Name|Batch No|Rate";
  expect(after(columns, ["1002|Panadol|A77|130"], all)).toMatchObject([{ price: 130, attributes: { batch_no: "B2" } }]);
  expect(after(columns, ["1002|Sugar||130"], all.slice(1))).toEqual([]);
  expect(after(columns, ["1002|Sugar||130"], all)).toMatchObject([{ id: 2, price: 130 }]);
});

test("prices of whole packs are told from new ones", () => {
  const leapsOf = (...lines: string[]) => {
    const { rows, ...context } = sheet("Barcode|Name|Rate", lines);
    const { read } = atOnce(checkRows(rows, { ...context, products, variants }));
    return atOnce(replacedProducts(read, { ...context, products, variants })).leaps;
  };
  // From 100, a price of 499 is 4.99 times as much and 21 is a little less than a fifth, both
  // short of the limit of 5. Exactly 500 reaches it, and the first of the odd prices is the one
  // that is named.
  expect(leapsOf("1002|Panadol|499", "1003|Panadol|21")).toBeUndefined();
  expect(leapsOf("1002|Panadol|1000", "1003|Panadol|500")).toEqual({
    count: 2,
    name: "Panadol",
    from: 100,
    to: 1000,
  });
});

test("prices that the shop pays are told from those that it takes", () => {
  const falls = (columns: string, ...lines: string[]) => {
    const { rows, ...context } = sheet(columns, lines);
    const { read } = atOnce(checkRows(rows, { ...context, products, variants }));
    return atOnce(replacedProducts(read, { ...context, products, variants })).falls;
  };
  // The stored cost is 80, so 81 is still above it and above two thirds of 100, while 80 is a
  // fall. With a cost of 50 in the list, the two thirds decide: 67 is above 66.67, and 66 is
  // below.
  expect(falls("Barcode|Name|Rate", "1002|Panadol|81", "1003|Panadol|130")).toBeUndefined();
  expect(falls("Barcode|Name|Rate", "1002|Panadol|80")).toEqual({ count: 1, name: "Panadol", from: 100, to: 80 });
  expect(falls("Barcode|Name|Rate|Cost", "1002|Panadol|67|50")).toBeUndefined();
  expect(falls("Barcode|Name|Rate|Cost", "1002|Panadol|66|50")).toMatchObject({ from: 100, to: 66 });
});
