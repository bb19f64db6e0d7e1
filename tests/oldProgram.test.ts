/*
 * Writes a small SQLite file with the tables of another shop program, lets a running shop import
 * it, and then sells the imported goods by their old barcode. The path of the file goes into the
 * page, where `window.posImporter` opens it and answers with events: a preview first, then the end
 * of the commit. Only after that end does the test scan, because the sale screen must have read
 * the goods by then.
 */
import { join } from "node:path";
import Database from "better-sqlite3";
import { expect, test } from "vitest";
import { temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const BARCODE = "8961014009991";

/** What Candela's database holds of one product and one bill. */
async function candelaFile(): Promise<string> {
  const file = join(await temporaryFolder(), "candela.db");
  const database = new Database(file);
  database.exec(`
    CREATE TABLE tblDefProducts (product_id INTEGER, item_name TEXT, Product_code TEXT);
    CREATE TABLE tblProductItem (Product_Item_ID INTEGER, Product_ID INTEGER, CustomerSKUCode TEXT);
    CREATE TABLE tblDefProductPrice (product_price_id INTEGER, product_item_id INTEGER, product_price DECIMAL);
    CREATE TABLE tblShopProductInventory
      (shop_inventory_id INTEGER, Product_Item_ID INTEGER, quantity DECIMAL, shop_id INTEGER);
    CREATE TABLE tblSales (sale_id INTEGER, NT_amount DECIMAL, GT_amount DECIMAL, sale_date TEXT, invoice_no TEXT);
    CREATE TABLE tblSalesLineItems
      (sale_line_item_id INTEGER, sale_id INTEGER, Product_Item_ID INTEGER, Unit_price DECIMAL, qty DECIMAL);
    INSERT INTO tblDefProducts VALUES (1, 'Lawrencepur Suiting', 'P-1');
    INSERT INTO tblProductItem VALUES (1, 1, '${BARCODE}');
    INSERT INTO tblDefProductPrice VALUES (1, 1, 2400);
    INSERT INTO tblShopProductInventory VALUES (1, 1, 12, 7);
    INSERT INTO tblSales VALUES (1, 4800, 4800, '2023-05-01T10:00:00', 'S-1');
    INSERT INTO tblSalesLineItems VALUES (1, 1, 1, 2400, 2)`);
  // The connection is closed before the path is handed on, so the importer gets a file that nobody
  // here still holds open.
  database.close();
  return file;
}

test("a shop from another program sells its old goods by their old barcodes on the same day", async () => {
  const { page } = await openShop({ as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByText("Cart is empty").waitFor();

  // This function runs in the browser and sees none of the test's own variables, so the path comes
  // in as its argument. An error resolves the promise too: the comparison below then fails with
  // the event shown, instead of the test waiting until it times out.
  const end = await page.evaluate(
    async (filePath) => {
      const importer = window.posImporter;
      return new Promise((resolve) => {
        importer?.subscribe?.((event) => {
          if (event.type === "error") resolve(event);
          // The sale screen knows the new goods as soon as it has read its lists anew.
          if (event.type === "done") window.addEventListener("pos-data-updated", () => resolve(event), { once: true });
          if (event.type !== "preview") return;
          const { jobId, preview } = event;
          const selected = preview.tables.flatMap(({ mappings = [] }) => mappings.map(({ id }) => id));
          importer.request?.({ op: "commit", jobId, selected, mode: "merge", shopId: "default" });
        });
        // Opening comes after subscribing, so the preview can't arrive before anybody listens.
        importer?.request?.({ op: "open", filePath });
      });
    },
    await candelaFile(),
  );
  expect(end).toMatchObject({ type: "done", summary: { byEntity: { product: 1, variant: 1, stock: 1, sale: 1 } } });

  await scan(page, BARCODE);
  await page.getByText("Lawrencepur Suiting").first().waitFor();
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  // 2,400 is the price of the one piece scanned here; the old bill had two, for 4,800.
  await invoice.frameLocator("iframe").getByText("2,400").first().waitFor();
});
