// @vitest-environment jsdom
import { expect, test } from "vitest";
import { getBusinessType } from "../../../shared/catalogue/businessTypes";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import type { ReplacedProducts } from "../../../shared/catalogue/import/replacedProducts";
import { matchSheet } from "../../../shared/import/modules";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import type { ReportData } from "../../../shared/reports/reportData";
import { stockSummary } from "../../../shared/reports/tables/stockTables";
import { importProducts } from "../../catalogue";
import { findReplacedProducts } from "../../catalogue/import/findReplacedProducts";
import { productExportRows } from "../../catalogue/list/productExportRows";
import { openRealShop } from "../../core/testing/realShop";
import { type CsvRow, serializeCSV } from "../../printing";
import { inventoryTable } from "../../stock/inventory/inventoryExport";
import type { ExistingChoice } from "./importChecked";
import { readSheets } from "./reading/readSheets";
import { validateRows } from "./validateRows";

/**
 * The code becomes both sku and barcode. The last part overrides whatever shopOf would set on the
 * variant.
 */
type Goods = [name: string, code: string, attributes: Record<string, string>, more?: Partial<Variant>];

/** What a shop with these goods stores: those with one name are one product. */
function shopOf(goods: readonly Goods[]) {
  // The Set keeps the order in which names first appear, and that order gives the product ids from
  // 1001 on. Polo, Polo, Belt become products 1001 and 1002, with variants 1 and 2 under the first
  // and 3 under the second.
  const names = [...new Set(goods.map(([name]) => name))];
  return {
    products: names.map((name, place) => ({
      ...{ id: 1001 + place, name, category: "Shelf", brand: "", status: "Active", supplierId: null, taxRate: null },
      ...{ image: "", description: "", attributes: { unit: "Piece" } },
    })) as ProductHeader[],
    variants: goods.map(([name, code, attributes, more], place) => ({
      ...{ id: place + 1, productId: 1001 + names.indexOf(name), sku: code, barcode: code, price: 100, cost: 80 },
      ...{ discount: 0, stock: 20, lowStockLimit: 5, status: "Active", attributes, ...more },
    })) as Variant[],
  };
}
type Shop = ReturnType<typeof shopOf>;

/**
 * Joins each variant with its product for the exports. Deleted variants, and those without a
 * product, add nothing to the list.
 */
const itemsOf = ({ products, variants }: Shop) =>
  variants.flatMap((variant) => {
    const header = products.find(({ id }) => id === variant.productId);
    return header && !variant.deletedAt ? [catalogueItem(header, variant, { packName: "" })] : [];
  });
/**
 * The items leave deleted variants out, while the full variants and products are passed beside
 * them.
 */
const productList = (shop: Shop, type: string): CsvRow[] =>
  productExportRows(itemsOf(shop), shop.variants, getBusinessType(type), shop.products);

/** Brings a list into a shop: what is asked, and what the shop has once somebody has answered. */
async function bring(list: readonly CsvRow[], type: string, { products, variants }: Shop) {
  // The shop has to be open before the list is checked, and answer reads the outcome from this
  // same shop later.
  const shop = await openRealShop({ biz_type: type, pos_products: products, pos_variants: variants });
  // The list goes through CSV text and back, so it is read in the way of a file that somebody
  // chose.
  const [sheet] = await readSheets(new File([serializeCSV([...list])], "list.csv"));
  if (!sheet) throw new Error("no sheet");
  const mapping = matchSheet(sheet, "Products", type);
  const { leftOut, problems } = await validateRows(sheet, { module: "Products", mapping, businessTypeId: type });
  // The question and the import share one mapping and one leftOut, so that both speak of the same
  // rows.
  const checked = { mapping, leftOut, businessTypeId: type };
  const asked = await findReplacedProducts(sheet.rows, checked);
  return {
    asked,
    problems: problems.map(({ reason }) => reason),
    // Nothing is imported until this is called, so a test can look at the question alone.
    async answer(choice: ExistingChoice) {
      await importProducts({ ...checked, ...choice, rows: sheet.rows, userName: "", now: new Date() });
      return {
        products: shop.value("pos_products") as ProductHeader[],
        variants: shop.value("pos_variants") as Variant[],
      };
    },
  };
}

/**
 * Gathers the fields that begin ticked, as if somebody had accepted the question unchanged. An
 * empty array makes flatMap drop the rest.
 */
const expectedOf = ({ columns }: ReplacedProducts) =>
  new Set(columns.flatMap(({ field, isExpected }) => (isExpected ? field : [])));

/**
 * LATER differs from this shop in the stock of all three variants, in the discount of the second
 * and in the status of the third. These differences are the counts in the table of cases below.
 */
const SHELF = shopOf([
  ["Polo", "8961014000011", { size: "M" }],
  ["Polo", "8961014000028", { size: "L" }, { discount: 10 }],
  ["Belt", "1001", {}, { status: "Inactive" }],
]);
/** A day of selling, a sale that has ended, and goods that were withdrawn. */
const LATER: Shop = {
  ...SHELF,
  variants: SHELF.variants.map((variant) => ({ ...variant, stock: 7, discount: 0, status: "Active" })),
};
/**
 * Adds 50 to the cells below a heading that contains “price”, so 100 becomes 150. The headings and
 * the other columns stay as they are.
 */
const raised = ([names = [], ...rows]: readonly CsvRow[]): CsvRow[] => [
  names,
  ...rows.map((row) => row.map((cell, at) => (/price/i.test(String(names[at])) ? Number(cell) + 50 : cell))),
];
/**
 * Puts the headings of the report on top of its rows, as they would stand in a file.
 */
const summary = ({ columns, rows }: ReturnType<typeof stockSummary>): CsvRow[] => [columns, ...rows] as CsvRow[];
const CODES = SHELF.variants.map(({ barcode }) => barcode);

// Each case gives a name, a list and the ticks expected when LATER receives it. New prices or
// costs are ticked while the old stock of 20 against 7 is not; stock is ticked where the list
// brings it without any price. The Rate of 0 in the supplier's list makes no line for the sale
// price. In the last case the prices are the same and the cap is new, so just the stock of the
// three old goods is asked about.
test.each<[string, CsvRow[], string]>([
  [
    "its products with new prices",
    raised(productList(SHELF, "garments")),
    "[x] Sale Price 3, [ ] Discount 1, [ ] Stock Qty 3, [ ] Status 1",
  ],
  ["its stock with new prices", raised(inventoryTable(itemsOf(SHELF))), "[x] Sale Price 3, [ ] Stock Qty 3"],
  [
    "its report “Stock Summary” with new prices",
    raised(summary(stockSummary({ products: itemsOf(SHELF) } as unknown as ReportData, {}))),
    "[x] Sale Price 3, [ ] Stock Qty 3",
  ],
  [
    "a supplier's new costs",
    [["Barcode", "Item", "Cost", "Rate"], ...CODES.map((code) => [code, code === "1001" ? "Belt" : "Polo", 90, 0])],
    "[x] Cost Price 3",
  ],
  [
    "a godown's stock",
    [["Barcode", "Item", "Qty"], ...CODES.map((code) => [code, code === "1001" ? "Belt" : "Polo", 60])],
    "[x] Stock Qty 3",
  ],
  [
    "an old list with new goods below",
    [...inventoryTable(itemsOf(SHELF)), ["Cap", "", "Shelf", "", "", 30, 250, "In Stock"]],
    "[ ] Stock Qty 3",
  ],
])("what begins ticked when a shop gets %s", async (_, list, ticks) => {
  const { asked, problems } = await bring(list, "garments", LATER);
  // One string holds the tick, label and count of each column, so the order of the columns is
  // tested too.
  const lines = asked.columns.map(({ isExpected, label, count }) => `[${isExpected ? "x" : " "}] ${label} ${count}`);
  expect(lines.join(", ")).toBe(ticks);
  expect(problems).toEqual([]);
});

test("a distributor's list comes in whole, with the days of its packs as his program writes them", async () => {
  // Both date columns hold one date with 25 in front, which can only be a day. It settles how
  // 05/02/2028 in the same column is to be read: as 5 February.
  const list = [
    "Name,Batch No,Expiry,Mfg,Rate,Product Kind",
    "Karate,B1,05/02/2028,25/02/2026,90,Pesticide",
    "Polo,B1,25/02/2028,05/02/2026,90,Pesticide",
    "Topik,B1,06/2029,10/11/2026,90,Pesticide",
  ];
  const [sheet] = await readSheets(new File([list.join("\n")], "list.csv"));
  if (!sheet) throw new Error("no sheet");
  await openRealShop({ biz_type: "agri" });
  const mapping = matchSheet(sheet, "Products", "agri");
  const checked = await validateRows(sheet, { module: "Products", mapping, businessTypeId: "agri" });
  expect(checked.problems).toEqual([]);
  // The dates are looked up in the sheet that validateRows answers with. 10/11/2026 becomes 10
  // November, and 06/2029 stays a month without a day.
  expect(checked.sheet.rows.map(({ Expiry, Mfg }) => [Expiry, Mfg])).toEqual([
    ["2028-02-05", "2026-02-25"],
    ["2028-02-25", "2026-02-05"],
    ["2029-06", "2026-11-10"],
  ]);
});

// Each case gives the headings, the goods and the start of each expected note. Packs of 250mg and
// 500 mg under one name are different goods and bring a note; “10s” and “10 S” are one pack
// written in two ways, and different racks don't matter either.
test.each<[string, string[], string[]]>([
  [
    "Name,Pack,Batch No,Expiry,MRP",
    [
      "Amoxil,250mg Cap,A1,2028-08,150",
      "Amoxil,500 mg Cap,A2,2028-06,500",
      "Arinac,10s,R1,2028-08,90",
      "Arinac,10 S,R2,2028-09,95",
    ],
    ['"Amoxil" would be one product, though “Pack” says 250mg Cap and 500 mg Cap.'],
  ],
  ["Name,Rack,Batch No,Expiry,MRP", ["Amoxil,3,A1,2028-08,150", "Amoxil,4,A2,2028-06,500"], []],
])("of medicines in a list with %s it is said which ones would be mixed up", async (names, goods, expected) => {
  const [sheet] = await readSheets(new File([[names, ...goods].join("\n")], "list.csv"));
  if (!sheet) throw new Error("no sheet");
  await openRealShop({ biz_type: "pharmacy" });
  const mapping = matchSheet(sheet, "Products", "pharmacy");
  // Only the start of a note is fixed here; the words after it are free.
  const said = expected.map((start) => expect.stringContaining(start));
  // The notes have to be the same whether isShared is set or not.
  for (const isShared of [false, true]) {
    const checks = { module: "Products", mapping, businessTypeId: "pharmacy", isShared } as const;
    const { notes } = await validateRows(sheet, checks);
    // Other notes may be there as well, so they are filtered out first. Where none is expected,
    // the empty list proves that no such note came.
    expect(notes.filter((note) => note.includes("would be one product"))).toEqual(said);
  }
});

// Plays the whole exchange: one shop exports its list, the other is asked what to replace, accepts
// the expected ticks, and is then compared field by field.
test("of two shops that began as one, each gets the other's new prices and goods, and nothing else", async () => {
  const dose = { expiry_date: "2027-06-30" };
  const MAKERS = "8964000100016";
  // These three are what both shops began with; the first keeps its barcode but has a newer batch
  // in the other shop.
  const common: Goods[] = [
    ["Panadol", MAKERS, { ...dose, batch_no: "B1" }],
    ["Brufen", "1001", { ...dose, batch_no: "C1" }],
    ["Disprin", "8964000100023", { ...dose, batch_no: "D1" }],
  ];
  // Against the own shop this one has new prices, another batch, a discount, other stock, and two
  // goods that were added since.
  const other = shopOf([
    ["Panadol", MAKERS, { batch_no: "A77", expiry_date: "2028-01-31" }, { price: 130, stock: 60 }],
    ["Brufen", "1001", { ...dose, batch_no: "C1" }, { price: 140, discount: 30, stock: 5 }],
    ["Disprin", "8964000100023", { ...dose, batch_no: "D1" }, { price: 150, stock: 40 }],
    ["Flagyl", "1002", { ...dose, batch_no: "F1" }, { price: 900 }],
    ["Arinac", "8964000100030", { ...dose, batch_no: "G1" }, { stock: 60 }],
  ]);
  // Code 1002 was given out in both shops after they parted, here for other goods than there. A
  // match by code alone would put the wrong price on it.
  const own = shopOf([...common, ["Ponstan", "1002", { ...dose, batch_no: "P1" }]]);
  // Variant 3 is the third of the common goods. It is deleted here while the other shop still
  // sells it.
  const deleted = own.variants.map((variant) => (variant.id === 3 ? { ...variant, deletedAt: "2026-12-01" } : variant));

  const { asked, problems, answer } = await bring(productList(other, "pharmacy"), "pharmacy", {
    ...own,
    variants: deleted,
  });
  expect(problems).toEqual([]);
  // The clash over code 1002 is reported with both names, and the deleted goods are counted apart.
  expect(asked).toMatchObject({
    count: 3,
    otherNames: [{ code: "1002", inFile: "Flagyl", inShop: "Ponstan" }],
    otherBatches: 1,
    newStock: 1,
    deleted: 1,
    deletedStock: 1,
  });
  // The stock of the other shop says nothing about these shelves, so it is kept out, and what was
  // deleted stays so.
  const { products, variants } = await answer({
    replaces: expectedOf(asked),
    withoutStock: true,
    withoutDeleted: true,
  });
  // The text reads price, discount, stock, batch and expiry, in this order.
  const shelf = ({ price, discount, stock, attributes }: Variant) =>
    [price, discount, stock, attributes?.batch_no, attributes?.expiry_date].join(" ");
  // The first two take the prices 130 and 140 but keep their discount, stock, batch and expiry.
  // The deleted third and the fourth, whose code clashed, stay at 100. The last is new and comes
  // with stock 0, though the file says 60.
  expect(variants.map(shelf)).toEqual([
    "130 0 20 B1 2027-06-30",
    "140 0 20 C1 2027-06-30",
    "100 0 20 D1 2027-06-30",
    "100 0 20 P1 2027-06-30",
    "100 0 0 G1 2027-06-30",
  ]);
  // The goods with the clashing code are missing, and the one new product stands after the old
  // ones.
  expect(products.map(({ name }) => name)).toEqual(["Panadol", "Brufen", "Disprin", "Ponstan", "Arinac"]);
});
