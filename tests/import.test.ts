import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { test } from "vitest";
import { dbfFile } from "../host/import/sources/testing/dbfFile";
import { temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const BARCODE = "8961014009991";

const goTo = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true }).click();

async function openImport() {
  const { page, origin } = await openShop({ as: "admin" });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(`${origin}/data-import`);
  return page;
}

/** The old goods are found by their old barcode and sold, and a customer owes what she owed. */
async function sellsAndRemembers(page: Page) {
  await goTo(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await scan(page, BARCODE);
  await page.getByText("Lawrencepur Suiting").first().waitFor();
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  await invoice.frameLocator("iframe").getByText("2,400").first().waitFor();
  await page.keyboard.press("Escape");
  await goTo(page, "Customers");
  await page.getByRole("row", { name: /Fatima Bibi.*Rs\. 1,500/ }).waitFor();
}

/** Takes a spreadsheet through the wizard, up to what is said at the end. */
async function importSheet(page: Page, module: string, csv: string, end: string): Promise<void> {
  // Its card names the fields, too.
  await page.getByRole("button", { name: new RegExp(`^${module} .*•`) }).click();
  await page.getByRole("button", { name: "Next: Upload File →" }).click();
  const file = { name: `${module}.csv`, mimeType: "text/csv", buffer: Buffer.from(csv) };
  await page.locator("input[type=file]").last().setInputFiles(file);
  await page.getByRole("button", { name: /^Validate/ }).click();
  await page.getByRole("button", { name: /^Import \d+ record/ }).click();
  await page.getByText("What are you importing?").waitFor();
  await page.locator(".toasts li", { hasText: end }).waitFor();
}

test("a shop comes with its spreadsheets and sells on the same day; the same file again adds nothing", async () => {
  const page = await openImport();
  await page.getByRole("button", { name: "CSV / Excel / JSON" }).click();
  const goods = `Barcode,Item Name,Rate,Qty\n${BARCODE},Lawrencepur Suiting,"2,400",12`;
  await importSheet(page, "Products", goods, "1 new product added.");
  const people = "Name,Phone,Balance\nFatima Bibi,0300-1234567,1500";
  await importSheet(page, "Customers", people, "Imported 1 Customers record.");
  await importSheet(page, "Customers", people, "1 already saved or repeated, skipped");
  await sellsAndRemembers(page);
});

/** What a FoxPro program keeps of one product and one customer who buys on account. */
async function foxproFolder(): Promise<string> {
  const folder = await temporaryFolder();
  const tables = {
    PRODUCT: [{ FCODE: BARCODE, FNAME: "Lawrencepur Suiting", RATE: "2400.00", STOCK: "12" }],
    ACCO: [{ ACODE: "D1", DESC: "Fatima Bibi", MASTER: "D", OBAL: "1500.00" }],
    MAST: [{ MASTER: "D", DESC: "SUNDRY DEBTORS" }],
  };
  for (const [name, records] of Object.entries(tables)) {
    const fields = Object.keys(records[0] ?? {}).map((field) => ({ name: field, type: "C", length: 30 }));
    await writeFile(
      join(folder, `${name}.DBF`),
      dbfFile({ fields, records: records.map((row) => Object.values(row)) }),
    );
  }
  return folder;
}

test("a shop comes with the folder of its FoxPro program, chosen and imported on the screen", async () => {
  const page = await openImport();
  // In the place of the system's dialog, for which there is no screen here.
  await page.evaluate(
    (filePath) => {
      const importer = window.posImporter;
      const request = importer?.request;
      if (importer && request) {
        importer.request = (command) => request(command.op === "openFolder" ? { ...command, filePath } : command);
      }
    },
    await foxproFolder(),
  );
  await page.getByText("Have an extracted backup folder?").click();
  await page.getByRole("button", { name: "Choose extracted folder" }).click();
  await page.getByRole("button", { name: "Import selected data" }).click();
  await page.getByRole("heading", { name: /^Imported \d+; skipped 0/ }).waitFor();
  await page.getByRole("button", { name: "Show imported data" }).click();
  await page.getByRole("row", { name: /Lawrencepur Suiting/ }).waitFor();
  await sellsAndRemembers(page);
});
