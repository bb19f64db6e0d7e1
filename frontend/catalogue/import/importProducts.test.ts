// @vitest-environment jsdom
import { expect, test } from "vitest";
import {
  attributesFromFields,
  productImportFields,
  type SheetRow,
} from "../../../shared/catalogue/import/productFields";
import type { ProductImport } from "../../../shared/events/productImport";
import { matchColumns } from "../../../shared/import/matchColumns";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { StockMove } from "../../../shared/records/stock";
import { patchItemsAsync } from "../../core/store/rowPatches";
import { sharedRows } from "../../core/store/storeClient";
import { openRealShop } from "../../core/testing/realShop";
import { findReplacedProducts } from "./findReplacedProducts";
import { importProducts } from "./importProducts";

/**
 * Late enough in UTC to be the next day in the shop: the opening move below is dated 2026-03-15,
 * which the first ten characters of the ISO text would get wrong.
 */
const NOW = new Date("2026-03-14T21:30:00.000Z");
/**
 * One set of headings serves all business types here; a row names just the cells that it fills.
 */
const COLUMNS = [
  ...[
    "Name",
    "Barcode",
    "Sale Price",
    "Discount",
    "Stock Qty",
    "Cost Price",
    "Status",
    "Size",
    "Color",
    "Serial / IMEI",
  ],
  ...[
    "Batch No",
    "Expiry Date",
    "Prescription Required",
    "Units per Strip / Pack",
    "Product Group ID",
    "Business Type",
    "Category",
    "Brand",
    "ID",
  ],
];

/**
 * No column gives the unit, so a re-import that still has it afterwards has kept what the file
 * doesn't mention.
 */
const polo = {
  id: 1001,
  name: "Polo",
  category: "Shirts",
  brand: "Indus",
  status: "Active",
  attributes: { unit: "Piece" },
};
/**
 * `more` is spread last and wins over the defaults, as with the codes of variant 9.
 */
const variant = (id: number, more: object) => ({
  ...{ id, productId: 1001, sku: `P-${id}`, barcode: `P-${id}`, price: 900, cost: 500, discount: 50, stock: 10 },
  ...{ lowStockLimit: 0, status: "Active", ...more },
});
/**
 * Variant 9 is deleted but still holds the code 1002 and its id. That is why new codes go from
 * 1001 to 1003, and new variants start at id 10.
 */
const STORED = {
  biz_type: "garments",
  pos_products: [polo],
  pos_variants: [
    variant(7, { attributes: { size: "S" } }),
    variant(8, { attributes: { size: "M" }, godownStock: 8 }),
    variant(9, { sku: "1002", barcode: "1002", deletedAt: "2026-01-01T00:00:00.000Z" }),
  ],
};

/** Every column of a file. */
const ALL = new Set(productImportFields("garments").map(({ key }) => key));

/**
 * Opens a shop of the given type and binds the import to it. The lists are functions, because they
 * have to be read again after each run.
 */
async function shopFor(type = "garments", values: object = STORED) {
  const shop = await openRealShop({ ...values, biz_type: type });
  const mapping = matchColumns(COLUMNS, productImportFields(type));
  return {
    // `more` comes last, so a test can set `replaces` or another `now`.
    run: (rows: readonly SheetRow[], more: Partial<ProductImport> = {}) =>
      importProducts({ rows, mapping, businessTypeId: type, userName: "Nadia", now: NOW, ...more }),
    replaced: (rows: readonly SheetRow[]) => findReplacedProducts(rows, { mapping, businessTypeId: type }),
    products: () => shop.value("pos_products") as ProductHeader[],
    variants: () => shop.value("pos_variants") as Variant[],
    moves: () => shop.value("pos_stock_moves") as StockMove[],
    categories: () => shop.value("pos_categories") as string[],
    shop,
  };
}

test("receipts name a batch before its expiry, whatever order the file has", () => {
  const fields = { "attr:expiry_date": "2027-11-30", "attr:batch_no": "WS-26" };
  // The keys are compared as a list, since `toEqual` on the objects would ignore their order.
  expect(Object.keys(attributesFromFields(fields, "agri").variant)).toEqual(["batch_no", "expiry_date"]);
});

test.each([
  ["Rs. 850", "850"],
  ["Rs. 1,250", "1250"],
  ["850/-", "850"],
  // As the shop's own list has it.
  ["1600.50", "1600.50"],
])("a wholesale price of %s is stored as %s", (text, stored) => {
  const { variant } = attributesFromFields({ "attr:wholesale_price": text }, "grocery");
  expect(variant).toEqual({ wholesale_price: stored });
});

// The two kurtas share the group "k" and become one product, so four rows make three products.
test("new rows become products with codes, stock and option lists of their own", async () => {
  const { run, products, variants, moves, categories } = await shopFor();
  const kurta = { Name: "Kurta", Brand: "Indus", Category: "Ethnic", "Product Group ID": "k" };
  const outcome = await run([
    { ...kurta, Size: "M", "Sale Price": "1,250.555", "Stock Qty": "2.0004", Status: "draft" },
    { ...kurta, Size: "L", Barcode: "K-L" },
    { Name: "Socks", Category: "shirts", Brand: "INDUS", Status: "INACTIVE", ID: "old-7" },
    // Its size is none of the saved ones.
    { Name: "Polo", Size: "XL" },
  ]);
  // Variants are counted, not products.
  expect(outcome).toEqual({ added: 4, updated: 0 });

  const at = NOW.toISOString();
  expect(products().slice(1)).toMatchObject([
    { id: 1002, name: "Kurta", status: "Active", importBatch: at },
    // Its category and brand are the ones that are there, whatever letters the file has them in.
    { id: 1003, name: "Socks", category: "Shirts", brand: "Indus", status: "Inactive", externalId: "old-7" },
    { id: 1004, name: "Polo" },
  ]);
  // The price is rounded to two places, 1,250.555 to 1250.56, and the stock of 2.0004 becomes 2. A
  // draft is stored as inactive, though its product stays active for the other size.
  expect(variants().slice(3)).toMatchObject([
    { id: 10, productId: 1002, sku: "1001", barcode: "1001", price: 1250.56, stock: 2, status: "Inactive" },
    { id: 11, productId: 1002, sku: "K-L", attributes: { size: "L" }, status: "Active" },
    { id: 12, productId: 1003, sku: "1003" },
    { id: 13, productId: 1004, sku: "1004" },
  ]);
  // The list has to have exactly one move, as the other three rows bring no stock. Its `productId`
  // holds the id of the variant, 10, not that of the product, 1002.
  expect(moves()).toMatchObject([{ productId: 10, qty: 2, type: "opening", date: "2026-03-15", user: "Nadia" }]);
  // "shirts" adds nothing beside "Shirts"; the one new category goes to the end.
  expect(categories()).toEqual(["Shirts", "Pants", "Shoes", "Accessories", "Jackets", "Ethnic"]);
});

test("rows that mean saved variants stay out or change them, and a changed stock is explained", async () => {
  const { run, replaced, products, variants, moves } = await shopFor();
  // The first row finds variant 7 by its code in other letters, the second finds variant 8 by name
  // and size, and the third finds none.
  const rows = [
    { Name: "Polo Shirt", Barcode: "p-7", "Sale Price": "950", "Stock Qty": "10", Category: "" },
    { Name: "polo", Size: "M", "Stock Qty": "4", Discount: "60", Category: "Tops" },
    { Name: "Polo", Size: "XL", "Product Group ID": "" },
  ];
  // "polo" for "Polo" isn't reported as another name, because it differs in capitals alone.
  expect(await replaced(rows)).toMatchObject({
    count: 2,
    otherNames: [{ code: "p-7", inFile: "Polo Shirt", inShop: "Polo" }],
  });
  // Without `replaces`, rows that mean saved variants are skipped.
  expect(await run(rows.slice(0, 2))).toEqual({ added: 0, updated: 0 });
  expect(variants()).toHaveLength(3);

  expect(await run(rows, { replaces: ALL })).toEqual({ added: 1, updated: 2 });
  // Two rows name this product differently, and the later one wins. The empty category of the
  // first clears nothing.
  expect(products()[0]).toMatchObject({
    name: "polo",
    category: "Tops",
    brand: "Indus",
    attributes: polo.attributes,
  });
  // The godown can't hold more than the whole stock: when that falls from 10 to 4, its 8 become 4.
  // Cells that a row lacks, such as the price of variant 8, leave the saved value.
  expect(variants()).toMatchObject([
    { id: 7, price: 950, stock: 10, discount: 50 },
    { id: 8, price: 900, stock: 4, godownStock: 4, discount: 60, attributes: { size: "M" } },
    { id: 9 },
    { id: 10, productId: 1002 },
  ]);
  // One move, 4 - 10 = -6. Variant 7 was given the 10 that it had, which needs no explanation.
  expect(moves()).toMatchObject([{ productId: 8, qty: -6, reason: "Stock replaced by re-import" }]);
});

test("what a file says of a medicine counts in whatever way it is written", async () => {
  const { run, products } = await shopFor("pharmacy");
  const medicine = { Name: "Tramadol", "Batch No": "B1", "Expiry Date": "2027-05-31" };
  await run([{ ...medicine, "Prescription Required": "YES", "Units per Strip / Pack": "1,000" }]);
  // `toEqual` also shows that batch and expiry aren't stored on the product.
  expect(products().at(-1)?.attributes).toEqual({ rx_required: "Yes", carton_qty: "1000" });
  await run([{ ...medicine, Name: "Codeine", "Prescription Required": "y" }]);
  expect(products().at(-1)?.attributes).toEqual({ rx_required: "Yes" });
});

test("new rows join the saved product of their group", async () => {
  const { run, variants } = await shopFor();
  const row = { Name: "Polo", "Product Group ID": "1001" };
  await run([
    { ...row, Size: "XL" },
    { ...row, Size: "S" },
  ]);
  // Had size S been added as well, it would be last, with id 11. It is variant 7 already and stays
  // out.
  expect(variants().at(-1)).toMatchObject({ id: 10, productId: 1001, attributes: { size: "XL" } });
});

test("an import that was started twice is done once, and two at a time never give the same code", async () => {
  const { run, variants } = await shopFor();
  const belt = [{ Name: "Belt" }];
  // The repeated import has a different time from the first, so an equal `now` can't be what gives
  // it away.
  const later = { now: new Date(NOW.getTime() + 1) };
  const outcomes = await Promise.all([run(belt), run(belt, later), run([{ Name: "Cap" }], later)]);
  // Which of them comes first is the PC's affair.
  expect(outcomes.map(({ added }) => added).sort()).toEqual([0, 1, 1]);
  // No names are expected here, since either the belt or the cap may get 1001.
  expect(variants().slice(3)).toMatchObject([
    { id: 10, productId: 1002, sku: "1001" },
    { id: 11, productId: 1003, sku: "1003" },
  ]);
});

/**
 * Valid by itself in the default shop; other types ask for more, as the pharmacy does with its
 * batch.
 */
const GOOD = { Name: "Belt" };
// Row numbers count the heading line, so the first product is row 2. A discount of 50 is refused
// there because no price was given to take it from.
test.each<[string, SheetRow[], string?]>([
  ['Row 3: "Name" is empty', [GOOD, { Name: " " }]],
  ["Row 2: Business Type does not match this shop.", [{ ...GOOD, "Business Type": "Garments" }]],
  ['Row 2: "Sale Price" must be a number of 0 or more', [{ ...GOOD, "Sale Price": "500 net" }]],
  ['Row 2: "Stock Qty" must be a number of 0 or more', [{ ...GOOD, "Stock Qty": "-1" }]],
  ["Row 2: Discount cannot exceed the sale price", [{ ...GOOD, Discount: "50" }]],
  [
    "Row 4: Barcode a1 appears more than once in this file",
    [{ ...GOOD, Barcode: "A1" }, GOOD, { ...GOOD, Barcode: "a1" }],
  ],
  ['Row 2: "Barcode" holds 8.964E+12, cut short by Excel', [{ ...GOOD, Barcode: "8.964E+12" }]],
  ['Row 2: "Batch No" is empty', [GOOD], "pharmacy"],
  [
    'Row 2: "Expiry Date" must be a date, written year first',
    [{ ...GOOD, "Batch No": "B1", "Expiry Date": "05/06/2027" }],
    "pharmacy",
  ],
  [
    'Row 2: "Prescription Required" must be Yes or No',
    [{ ...GOOD, "Batch No": "B1", "Expiry Date": "2027-05-31", "Prescription Required": "Dr. only" }],
    "pharmacy",
  ],
  ["Row 2: S/N S1 can have a stock of 0 or 1.", [{ ...GOOD, "Serial / IMEI": "S1", "Stock Qty": "6" }], "electronics"],
  [
    'Row 3: Product Group ID "1" has conflicting product details',
    ["A", "B"].map((Brand) => ({ ...GOOD, Brand, "Product Group ID": "1" })),
  ],
])("%s: nothing is imported", async (sentence, rows, type) => {
  const { run, products, shop } = await shopFor(type);
  // A valid row goes last, so that one bad row is shown to keep the good ones out too.
  await expect(run([...rows, GOOD])).rejects.toThrow(sentence);
  expect(products()).toHaveLength(1);
  // Not even the list of categories has been written.
  expect(shop.value("pos_categories")).toBeNull();
});

test("a large file comes in while goods are sold, and counts what was sold meanwhile", async () => {
  const { run, shop, variants, moves } = await shopFor();
  const rows = Array.from({ length: 600 }, (_, place) => ({ Name: `Kurta ${place}`, Size: "M", "Stock Qty": "3" }));
  const ask = window.posData?.requestAsync;
  let sold = 0;
  // Two are sold while the file is on its way, and one of them is counted in it.
  if (window.posData && ask) {
    window.posData.requestAsync = async (request) => {
      // The counter is raised before anything is awaited, and just for "stage" requests, so the
      // sale happens once, before the first of them is passed on.
      if (request.op === "stage" && sold++ === 0) {
        const [first, second] = sharedRows("pos_variants") as [Variant, Variant];
        const upsert = [first, second].map((each) => ({ ...each, stock: 9 }));
        await patchItemsAsync({ pos_variants: { upsert } });
      }
      return ask(request);
    };
  }
  const outcome = await run([{ Name: "Polo", Size: "S", "Stock Qty": "30" }, ...rows], {
    replaces: ALL,
  });
  expect(outcome).toEqual({ added: 600, updated: 1 });
  // The file counts 30 and one was sold meanwhile, which leaves 29. Variant 8 isn't in the file
  // and keeps its 9, the deleted one its 10, and the first kurta has 3.
  expect(
    sharedRows("pos_variants")
      .map(({ stock }) => stock)
      .slice(0, 4),
  ).toEqual([29, 9, 10, 3]);

  // The last one is sold before the shop has written it.
  const last = sharedRows("pos_variants").at(-1) as Variant;
  await patchItemsAsync({ pos_variants: { upsert: [{ ...last, stock: 1 }] } });
  // Three stored variants and 600 new ones: the sale has neither lost nor doubled a row.
  expect(sharedRows("pos_variants")).toHaveLength(603);

  // Whoever reads the list again finds all of it.
  const answer = await window.posData?.requestAsync({ op: "get", key: "pos_variants" });
  expect(answer).toMatchObject({ ok: true });
  // Sorted by id, because the stored order may differ from that of the shared rows. The sale of
  // the last kurta has to be in both.
  expect(variants().sort((a, b) => a.id - b.id)).toEqual(sharedRows("pos_variants"));
  // 600 opening moves and one for the replaced stock of the polo; the sales above were patched in
  // without moves.
  expect(moves()).toHaveLength(601);
  expect(shop.failures).toEqual([]);
});
