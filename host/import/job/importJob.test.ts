/*
 * Runs whole imports from a made-up Candela backup into test shops in temporary folders, then
 * looks at what the job said last and what the shop holds. `candela` builds the source, and single
 * tests change its rows, add tables or make reading fail. The folder ties a test together: the
 * shop that is read and the import that writes must be given the same one. Importing twice into
 * one folder shows what is recognised as already there.
 */
import { copyFileSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { Refusal } from "../../../shared/refusal";
import { FBR_DEFAULTS } from "../../../shared/sale/fbrSettings";
import { activityMethods } from "../../access/activityMethods";
import { asAdmin, openTestShop as openShopWithPeople } from "../../access/testShop";
import { openTestShop, readList, temporaryFolder } from "../../database/testShop";
import { sessionMethods } from "../../signIn/session";
import { madeUpSource, madeUpTable, runImport } from "./testSource";
import { takeOver } from "./writing/takeOver";

/** What Candela keeps of two products, two bills and a supplier; `changed` gives tables other rows. */
function candela(changed: Record<string, (string | number | null)[][]> = {}) {
  // Each key is a table's name followed by its columns. Some rows are there to fail or to be
  // passed over: product 9 has no name, bill 2 differs from its line by 0.01, and the price of
  // item 80 has an end date.
  const tables = {
    "tblDefLineItems line_item_id field_name": [[1, "Clothes"]],
    "tblDefCategory category_id field_name line_item_id": [[5, "Shirts", 1]],
    "tblDefSuppliers supplier_id field_name phone1": [[3, "Karim Traders", "0300"]],
    "tblDefSizes size_id field_name": [[2, "Large"]],
    "tblDefProducts product_id item_name category_id supplier_id Product_code Weight": [
      [7, "Blue shirt", 5, 3, "P-100", "0.4"],
      [8, "Red shirt", 5, 3, null, null],
      [9, "", 5, 3, "P-102", null],
    ],
    "tblProductItem product_item_id PRODUCT_ID Avg_Cost_Price CustomerSKUCode Size_ID": [
      [70, 7, "400.0000", "", 2],
      [80, 8, "450.0000", "896100", null],
    ],
    "tblDefProductPrice product_price_id product_item_id product_price start_date end_date": [
      [1, 70, "700.0000", "2023-01-01", null],
      [2, 70, "650.0000", "2022-06-01", null],
      [3, 80, "1.0000", "2024-01-01", "2024-02-01"],
    ],
    "tblShopProductInventory shop_inventory_id Product_Item_ID quantity shop_id": [[1, 70, "12.0000", 1]],
    "tblSales sale_id NT_amount GT_amount Mark_Discount vat sale_date invoice_no shop_id": [
      [1, "1350.0000", "1400.0000", "50.0000", 0, "2023-05-01T14:05:00.000", "S-1", 1],
      [2, "700.0000", "700.0100", "0.0000", 0, "2023-05-02T10:00:00.000", "S-2", 1],
    ],
    "tblSalesLineItems sale_line_item_id sale_id Product_Item_ID Unit_price qty avg_Cost product_discount_amount": [
      [1, 1, 70, "700.0000", "2.0000", "400.0000", "0.0000"],
      [2, 2, 70, "700.0000", "1.0000", "400.0000", "0.0000"],
    ],
  };
  return madeUpSource(
    Object.entries(tables).map(([head, rows]) => {
      // The first word is the table's name, and `changed` goes by that name alone, as in
      // `tblSales`. Rows given there replace all of the table's own rows; the columns stay.
      const [name = "", ...columns] = head.split(" ");
      return madeUpTable(name, columns.join(" "), changed[name] ?? rows);
    }),
    { format: "mssql-bak" },
  );
}

/**
 * An import notes itself in the activity log, even one that brings no records, so the log is no
 * measure of whether a second import added anything.
 */
const NEVER = new Set(["pos_activity_log"]);

test("a Candela shop sells its old goods by their old codes, and the same backup adds nothing twice", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  const { summary, preview } = await runImport(candela(), folder);

  expect(preview).toMatchObject({ profile: "Candela Retail POS", branches: [{ id: "1", name: "Branch 1" }] });
  // Bill 1 adds up: 2 × 700 is its subtotal of 1400, less 50 makes 1350. Bill 2 claims 700.01 for
  // a line of 700, so it is withheld together with that line, which is why its issue counts 2.
  expect(summary).toMatchObject({
    byEntity: { category: 2, supplier: 1, product: 2, variant: 2, price: 2, stock: 1, sale: 1, saleLine: 1 },
    skippedByEntity: { product: 1, sale: 1, saleLine: 1 },
    issues: [
      { table: "tblDefProducts", row: 3, reason: "Required field name is empty", count: 1 },
      { table: "tblSales", reason: "Invoice candela:tblSales:2 withheld: line totals do not match subtotal", count: 2 },
    ],
  });
  const [blue, red] = readList(shop, "pos_variants");
  // The item has no code of its own, so the product's "P-100" serves as barcode too. Of its two
  // open prices the one that starts later holds, 700 from 2023 rather than 650 from 2022.
  expect(blue).toMatchObject({ sku: "P-100", barcode: "P-100", price: 700, cost: 400, stock: 12 });
  expect(blue.attributes).toMatchObject({ size: "Large" });
  // Here the product has no code but the item has one. Its only price has ended, which leaves 0
  // rather than the outdated 1.
  expect(red).toMatchObject({ sku: "", barcode: "896100", price: 0 });
  // Weight becomes no field of the product, but its value is kept under `legacy`.
  expect(readList(shop, "pos_products")[0]).toMatchObject({
    name: "Blue shirt",
    category: "Shirts",
    legacy: { columns: { Weight: "0.4" } },
  });
  const [bill, ...others] = readList(shop, "pos_completed_orders");
  expect(others).toEqual([]);
  expect(bill).toMatchObject({
    invoiceNo: "S-1",
    total: 1350,
    subtotal: 1400,
    discount: 50,
    paymentMethod: "Imported",
  });
  // `blue` was read from the variants, so the line's `productId` holds the id of a variant, not of
  // a product.
  expect(bill.items).toMatchObject([{ name: "Blue shirt", productId: blue.id, price: 700, quantity: 2 }]);
  expect(shop.salesPage("pos_completed_orders", { page: 1, pageSize: 10, search: "blue" }).count).toBe(1);

  const before = shop.entries(NEVER);
  const again = await runImport(candela(), folder);
  // Opens the same source in the same folder again: the records are known by now, so neither the
  // counts nor the stored entries may change.
  expect(again.summary).toMatchObject({ imported: 0, byEntity: {} });
  expect(shop.entries(NEVER)).toEqual(before);
});

test("an old bill is found by the barcode on its goods", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  // The line now sells item 80, whose barcode is the text searched for. 2 × 700 still makes 1400,
  // so bill 1 is not withheld.
  await runImport(candela({ tblSalesLineItems: [[1, 1, 80, "700.0000", "2.0000", "400.0000", "0.0000"]] }), folder);
  expect(shop.salesPage("pos_completed_orders", { page: 1, pageSize: 10, search: "896100" }).count).toBe(1);
});

/** What lies in the data folder beside the shop itself and the copies from before each import. */
const leftIn = (folder: string) =>
  readdirSync(folder).filter((name) => !/^pos\.db|^media$|^import-backups$/.test(name));

// Each case cancels when the named progress message comes. The first two come before the shop
// takes records over; at the third it is too late, and the import runs to its end.
test.each([
  ["Saving automatic database backup", "cancelled"],
  ["Mapping source records", "cancelled"],
  ["Committing imported data", "done"],
])("a cancellation at %s: %s", async (cancelAt, outcome) => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  // A product that was there before shows that a cancelled import leaves existing records alone. A
  // finished one adds two to it, which makes 3.
  shop.set("pos_products", JSON.stringify([{ id: 1, name: "Tea" }]));
  const before = shop.entries();
  const { said, last } = await runImport(candela(), folder, { cancelAt });
  expect(last?.type).toBe(outcome);
  // Whoever follows a job waits for one ending, so a cancellation must not bring a second one
  // after `done` or `error`.
  expect(said.filter(({ type }) => type === "done" || type === "error" || type === "cancelled")).toHaveLength(1);
  expect(readList(shop, "pos_products")).toHaveLength(outcome === "done" ? 3 : 1);
  if (outcome === "cancelled") expect(shop.entries()).toEqual(before);
  expect(leftIn(folder)).toEqual([]);
});

test("what breaks off while rows are read leaves the shop as it was, and says so", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  const before = shop.entries();
  const source = candela();
  const sales = source.tables.find(({ name }) => name === "tblSales");
  if (sales) {
    const { rows } = sales;
    let passes = 0;
    // Wraps the table's own rows: the first pass ends normally, so the preview succeeds, and the
    // second fails after its last row, in the midst of the import.
    sales.rows = async function* () {
      passes += 1;
      yield* rows();
      // The preview has looked for branches.
      if (passes > 1) throw new Refusal("The file ends in the middle.");
    };
  }
  const { last } = await runImport(source, folder);
  // A `Refusal` keeps its own words. Other errors would get a sentence from the job instead.
  expect(last).toEqual({ type: "error", error: "The file ends in the middle." });
  expect(shop.entries()).toEqual(before);
  expect(leftIn(folder)).toEqual([]);
});

// The path decides between the two ENOENT cases: only a missing file under the chosen path is
// reported as gone. A name that is too long is explained wherever it occurs, since that code is
// looked at before the path.
test.each([
  ["ENOENT", "/backups/old-shop.bak", "Nothing was imported, because the file is no longer there."],
  ["EBUSY", "/backups/old-shop.bak", "Nothing was imported, because this PC doesn't let the file be read."],
  ["ENAMETOOLONG", "/tmp/unpacked", "Nothing was imported, because a name in it is too long for this PC."],
  ["ENOENT", "/tmp/unpacked", "The import could not be finished."],
])("a source that can't be read says why: %s of %s", async (code, path, sentence) => {
  const source = candela();
  const [table] = source.tables;
  if (table) {
    // Throws at the call itself, with the `code` and `path` that Node's file errors carry and that
    // the job reads its reason from.
    table.rows = () => {
      throw Object.assign(new Error(`${code}: no words for a till`), { code, path });
    };
  }
  const { last } = await runImport(source, temporaryFolder());
  expect(last).toMatchObject({ type: "error", error: expect.stringContaining(sentence) });
});

test("an accepted import that was cut off is finished by the next start", async () => {
  const folder = temporaryFolder();
  const bills = Array.from({ length: 1_200 }, (_, index) => index + 1);
  // Each bill has one line of 1 × 700, equal to its total and subtotal, so none is withheld and
  // all 1,200 must arrive.
  const source = candela({
    tblSales: bills.map((id) => [id, 700, 700, 0, 0, "2023-05-01", `S-${id}`, 1]),
    tblSalesLineItems: bills.map((id) => [id, id, 70, 700, 1]),
  });
  const { last } = await runImport(source, folder, { breakAt: 40 });
  expect(last).toMatchObject({ type: "error", error: expect.stringContaining("The shop adds the rest") });

  const shop = openTestShop({}, folder);
  expect(readList(shop, "pos_completed_orders").length).toBeLessThan(1_200);
  // `takeOver` works step by step while it is iterated, so the empty loop is what carries it
  // through to the end.
  for (const _ of takeOver(shop, Date.now));
  const sold = readList(shop, "pos_completed_orders");
  expect(sold).toHaveLength(1_200);
  // Exactly one line for each bill: the part done before the break is neither lost nor added a
  // second time.
  expect(sold.every(({ items }: { items: unknown[] }) => items.length === 1)).toBe(true);
  expect(leftIn(folder)).toEqual([]);
  expect((await runImport(source, folder)).summary).toMatchObject({ byEntity: {} });
});

test("whoever undoes an import gives no number again that was printed since", async () => {
  const [folder, undone] = [temporaryFolder(), temporaryFolder()];
  const now = Date.parse("2026-03-14T10:00:00+05:00");
  openTestShop({}, folder).setMany({ pos_invoice_counter: "50", pos_purchase_invoice_counter: "7" });
  const { summary } = await runImport(candela(), folder, { now });
  // Undoing an import means going back to the copy made before it, here as the database of an
  // otherwise empty folder.
  copyFileSync(summary?.backupPath ?? "", join(undone, "pos.db"));
  // Opens the restored shop twice, an hour apart. The counters have moved on from 50 and 7, and
  // the second opening must find the same values instead of moving them once more.
  for (const hours of [1, 2]) {
    const shop = openTestShop({ clock: () => now + hours * 60 * 60_000 }, undone);
    expect(shop.get("pos_invoice_counter")).toBe("1110");
    expect(shop.get("pos_purchase_invoice_counter")).toBe("1068");
    expect(shop.get("pos_label_codes_from")).toBe("1060");
    shop.close();
  }
});

test("what an older backup has taken away comes back with its prices, its stock and its lines", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  await runImport(candela(), folder);
  // Empties only these two lists; products and the other records remain. Prices and stock complete
  // a variant, and lines complete a bill, so they have to be applied again when their owner is
  // made anew.
  shop.restore({ pos_variants: "[]", pos_completed_orders: "[]" });
  await runImport(candela(), folder);
  // The empty object accepts any second variant; only the number of variants and the first one's
  // values matter here.
  expect(readList(shop, "pos_variants")).toMatchObject([{ price: 700, stock: 12 }, {}]);
  expect(readList(shop, "pos_completed_orders")).toMatchObject([{ items: [{ quantity: 2 }] }]);
});

test("old sales and old notes are history: nothing is sent to FBR, and the activity log can be read", async () => {
  const { context } = await openShopWithPeople();
  const { database, dataFolder } = context;
  await sessionMethods.login(context, asAdmin);
  // With FBR switched on, an imported bill treated as a new sale would show up in the queue that
  // is checked below.
  database.fbr.save({ ...FBR_DEFAULTS, enabled: true });
  const source = candela();
  // The deleted sale and the closing inventory become the two activities, and only K-7 becomes a
  // purchase. Shop "-99" must not appear among the branches.
  source.tables.push(
    madeUpTable("tblSalesHistory", "id sale_id NT_amount Action shop_id", [[1, 1, "5.00", "Deleted", 1]]),
    madeUpTable("tblSupplierInvoice", "invoice_id shop_id invoice_no bill_no invoice_amount invoice_date", [
      [1, "-99", " ClosingInv ", "DUMMBILL", 0, "2023-01-01"],
      [2, 1, "K-7", "", "500.00", "2023-02-03T00:00:00.000"],
    ]),
  );
  const { summary, preview } = await runImport(source, dataFolder, { now: context.clock() });
  expect(preview?.branches).toEqual([{ id: "1", name: "Branch 1" }]);
  expect(summary).toMatchObject({ byEntity: { activity: 2, purchase: 1, sale: 1 } });
  expect(database.fbr.status().queue).toEqual([]);
  expect(readList(database, "pos_stock_entries")).toMatchObject([{ invoice: "K-7", date: "2023-02-03", total: 500 }]);
  const { rows } = await activityMethods.activityQuery(context, { limit: 50, offset: 0 });
  const actions = rows.map(({ action }) => action);
  expect(actions).toEqual(
    expect.arrayContaining(["source-Deleted", "source-closing-inventory-invoice", "universal-import"]),
  );
});

test("the raw archive alone changes nothing, and only tables of DBF files have one", async () => {
  const folder = temporaryFolder();
  const shop = openTestShop({}, folder);
  // The same tables under another format, since the job looks at `format` alone to decide whether
  // an archive is allowed.
  const source = { ...candela(), format: "dbf" as const };
  const { summary } = await runImport(source, folder, { op: "archive" });
  expect(summary).toMatchObject({ imported: 0, skipped: 0, archivePath: expect.stringContaining("import-archives") });
  // The key itself must be missing: an archive selects no mappings, so not even an empty product
  // list is written.
  expect(shop.keys()).not.toContain("pos_products");
  expect(readList(shop, "pos_activity_log").at(-1)).toMatchObject({ action: "universal-import", userId: "system" });
  expect((await runImport(candela(), folder, { op: "archive" })).last).toEqual({
    type: "error",
    error: "Raw source archiving is available for DBF tables",
  });
});
