// @vitest-environment jsdom
import { expect, test } from "vitest";
import { BUSINESS_TYPES, getBusinessType } from "../../../shared/catalogue/businessTypes";
import { catalogueItem } from "../../../shared/catalogue/catalogueItem";
import { matchColumns } from "../../../shared/import/matchColumns";
import { matchSheet, moduleFields } from "../../../shared/import/modules";
import type { ProductHeader, Variant } from "../../../shared/records/product";
import { dice } from "../../../shared/testing/dice";
import { importProducts } from "../../catalogue";
import { findReplacedProducts } from "../../catalogue/import/findReplacedProducts";
import { productExportRows } from "../../catalogue/list/productExportRows";
import { openRealShop } from "../../core/testing/realShop";
import { type CsvRow, serializeCSV } from "../../printing";
import { inventoryTable } from "../../stock/inventory/inventoryExport";
import { savedBySpreadsheet } from "../testing/savedBySpreadsheet";
import { readSheets } from "./reading/readSheets";
import { validateRows } from "./validateRows";

/** Name, brand, status, barcode, attributes: packs, brands, codes with zeros, phones, batches, and goods off sale. */
const GOODS: [string, string, string, string, Record<string, string>][] = [
  ["Basmati Rice", "Guard", "Active", "8961014001111", { pack_size: "1 kg", expiry_date: "2027-05" }],
  ["Basmati Rice", "Guard", "Active", "8961014005555", { pack_size: "5 kg", wholesale_price: "1600.50" }],
  ["Shampoo", "Dove", "Active", "8961014007777", { shade: "05", size: "200" }],
  ["Shampoo", "Sunsilk", "Inactive", "8961014007784", { shade: "5", size: "1 1/2" }],
  ["Pepsi", "Pepsi", "Active", "012000161155", { pack_size: "1.50", size: "1/2" }],
  ["Frock", "Minnie", "Active", "F-23", { size: "2-3", color: "Red", batch_no: "12E4" }],
  ["Frock", "Minnie", "Inactive", "F-34", { size: "3-4", color: "Red", batch_no: "007" }],
  ["Galaxy A15", "Samsung", "Active", "1001", { spec: "6/128", serial_imei: "012345678901237" }],
  ["Galaxy A15", "Samsung", "Active", "1002", { spec: "6/128", serial_imei: "356938035643809" }],
  ["SIM card", "Zong", "Active", "1003", { spec: "4G", serial_imei: "8992041234567891234" }],
  ["Panadol", "GSK", "Active", "0001234567890123", { batch_no: "2-27", expiry_date: "2027-02" }],
  ["Panadol", "GSK", "Active", "P-2", { batch_no: "B2", expiry_date: "2028-11-30" }],
];

/**
 * The place in GOODS ties everything together: product 1001 + place, variant place + 1, and later
 * the row of the list. "07", "2.5%" and "3-2020" are texts that a spreadsheet likes to turn into a
 * number, a percentage or a date.
 */
const products = GOODS.map(([name, brand], place) => ({
  ...{ id: 1001 + place, name, brand, category: "07", status: "Active", supplierId: null, taxRate: null, image: "" },
  ...{ description: "", attributes: { unit: place === 4 ? "Litre" : "Piece", formula: "2.5%", model: "3-2020" } },
}));
const variants = GOODS.map(([, , status, code, attributes], place) => ({
  ...{ id: place + 1, productId: 1001 + place, sku: code, barcode: code, price: 100 + place, cost: 80, discount: 0 },
  ...{ stock: attributes.serial_imei ? 1 : 50, lowStockLimit: 5, status, attributes },
}));

/** The shop's own lists of its goods. */
const LISTS: Record<string, (type: string) => readonly CsvRow[]> = {
  products: (type) =>
    productExportRows(items(), variants as Variant[], getBusinessType(type), products as ProductHeader[]),
  stock: () => inventoryTable(items()),
};
const items = () =>
  variants.map((variant, place) =>
    catalogueItem(products[place] as ProductHeader, variant as Variant, { packName: "" }),
  );

/**
 * Excel shows numbers of twelve digits or more in short and saves them so: 8961014001111 becomes
 * 8.96101E+12. The 5 kg rice ends up with the very same text, so such a barcode no longer tells
 * the packs apart.
 */
const cutByExcel = (cell: CsvRow[number]) =>
  /^0*[1-9]\d{11,}$/.test(String(cell)) ? Number(cell).toExponential(5).replace("e", "E") : cell;

const FORMS: Record<string, (rows: readonly CsvRow[]) => File> = {
  "as it is": (rows) => new File([serializeCSV(rows)], "list.csv"),
  "as a CSV file that Excel has saved again": (rows) =>
    new File([serializeCSV(rows.map((row) => row.map(cutByExcel)))], "list.csv"),
  "as a spreadsheet program saves it": (rows) => new File([savedBySpreadsheet(rows)], "list.xlsx"),
};

/**
 * Two lists in three forms for four trades, with and without barcodes: 48 rounds.
 */
const ROUNDS = Object.keys(LISTS).flatMap((list) =>
  Object.keys(FORMS).flatMap((form) =>
    ["grocery", "cosmetics", "electronics", "pharmacy"].flatMap((type) =>
      [true, false].map((hasCodes) => ({ list, form, type, hasCodes })),
    ),
  ),
);

test.each(ROUNDS)(
  "the list of $list of a $type shop, $form (with barcodes: $hasCodes), changes prices alone",
  async ({ list, form, type, hasCodes }) => {
    // Since the list was saved, a day of selling has gone by.
    const sold = variants.map((variant) => ({ ...variant, stock: variant.stock > 1 ? 20 : 0 }));
    // The list still says 50 where the shop now has 20, and 1 where a phone is sold. An import
    // that wrote the old stock back would be caught at the end.
    const shop = await openRealShop({ biz_type: type, pos_products: products, pos_variants: sold });
    const [names = [], ...rows] = LISTS[list]?.(type) ?? [];
    const [price, code] = [names.findIndex((name) => /price/i.test(String(name))), names.indexOf("Barcode")];
    // 1000 more on each price gives every row that is taken something to change. The barcodes are
    // emptied in the rounds that go without them.
    const raised = rows.map((row) =>
      row.map((cell, column) => {
        if (column === price) return Number(cell) + 1000;
        return column === code && !hasCodes ? "" : cell;
      }),
    );
    const [sheet] = await readSheets((FORMS[form] as (typeof FORMS)[string])([names, ...raised]));
    if (!sheet) throw new Error("no sheet");
    const mapping = matchSheet(sheet, "Products", type);
    const { problems, leftOut } = await validateRows(sheet, { module: "Products", mapping, businessTypeId: type });
    // Without their barcodes, goods that only this shop's other trades tell apart are named.
    const isCut = form.includes("CSV file");
    const isNamed =
      hasCodes && !isCut ? "" : expect.stringMatching(/ that this can be\. Write (?:its|all of its) barcode/);
    // With whole barcodes, a problem that has any reason fails the test. Otherwise rows may be
    // left out, but only with the sentence that asks for a barcode.
    expect(problems.map(({ reason }) => reason)).toEqual(problems.map(() => isNamed));
    const checked = { mapping, leftOut, businessTypeId: type };
    const { count, columns } = await findReplacedProducts(sheet.rows, checked);
    expect(count).toBe(rows.length - leftOut.size);
    // Only the columns that are expected to change are replaced, as if the user had left the
    // choice as it was offered.
    const replaces = new Set(columns.flatMap(({ field, isExpected }) => (isExpected ? field : [])));
    const request = { ...checked, rows: sheet.rows, userName: "", now: new Date(), replaces };
    expect(await importProducts(request)).toEqual({ added: 0, updated: rows.length - leftOut.size });

    // The time of the change is blanked on both sides, as it differs with each run.
    const shown = (key: "pos_products" | "pos_variants") =>
      (shop.value(key) as object[]).map((row) => ({ ...row, updatedAt: undefined }));
    expect(shown("pos_products")).toEqual(products.map((row) => ({ ...row, updatedAt: undefined })));
    // leftOut holds places of rows, so this works only while the lists keep the goods in the order
    // of GOODS. Rows left out keep their price, and the others have 1000 more.
    const expected = sold.map((row, place) => ({
      ...row,
      price: row.price + (leftOut.has(place) ? 0 : 1000),
      updatedAt: undefined,
    }));
    expect(shown("pos_variants")).toEqual(expected);
  },
);

test.each(BUSINESS_TYPES)(
  "a $id shop's own list is read by its names, whatever the shop knows of its goods",
  (type) => {
    const { below, pick } = dice(79);
    const names = (productExportRows([], [], type, [])[0] ?? []).map(String);
    // The mapping by names alone, without a look at any row. It is what matchSheet must arrive at
    // below, whatever the cells hold.
    const own = matchColumns(names, moduleFields("Products", type.id));
    for (let round = 0; round < 300; round += 1) {
      // Drawn once a round, so a column that isn't known is empty in all rows of that round.
      const known = new Set(names.filter(() => below(3) > 0));
      const rows = Array.from({ length: 1 + below(6) }, () => {
        const price = pick([0, 20, 50, 99]);
        const others = {
          Name: pick(["Tea", "1042"]),
          Price: price,
          Cost: price * pick([0.8, 2]),
          Discount: pick([0, 5]),
        };
        // The other columns get figures that could pass for something else, such as nine tenths of
        // the price. A cost can be twice the price, and a name can be "1042". None of this may
        // outweigh the names.
        const cell = (name: string) => others[name as keyof typeof others] ?? pick(["", 0, 1, 2, 12, price * 0.9]);
        return Object.fromEntries(names.map((name) => [name, known.has(name) ? String(cell(name)) : ""]));
      });
      // The rows are the message of a failure, so that the round that broke can be seen.
      expect(matchSheet({ headers: names, rows }, "Products", type.id), JSON.stringify(rows)).toEqual(own);
    }
  },
);
