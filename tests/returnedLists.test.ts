/*
 * Checks that lists exported from the shop can be saved by a spreadsheet program, brought back,
 * and change nothing but the prices. The goods have values that such programs like to reshape:
 * leading zeros, 1.50, 2-3 which reads as a date, 12E4 which reads as a number. Three lists are
 * exported first, then one Pepsi is sold, and only then are they imported, so their stock is out
 * of date. Each import is compared with the variants stored after that sale, and the screens must
 * look the same at the end.
 */
import { readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { savedBySpreadsheet } from "../frontend/import/testing/savedBySpreadsheet";
import { csvRows, withoutMark } from "../shared/import/csvRows";
import type { Variant } from "../shared/records/product";
import { scan } from "./helper/scanner";
import { open, press, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/** Name, brand, barcode, options, and what else is known of them. */
const GOODS: [string, string, string, Record<string, string>, Partial<Variant>?][] = [
  ["Shampoo", "Dove", "8961014007777", { size: "200 ml" }],
  ["Shampoo", "Sunsilk", "8961014007784", { size: "200 ml" }, { discount: 15 }],
  ["Shampoo", "Sunsilk", "8961014007791", { size: "400 ml" }, { status: "Inactive" }],
  ["Pepsi", "PepsiCo", "012000161155", { size: "1.50" }],
  ["Nappies", "Molfix", "N-23", { size: "2-3" }],
  ["Nappies", "Molfix", "N-34", { size: "3-4" }],
  ["Face Cream", "Pond's", "F-1", { batch_no: "007", expiry_date: "2027-05" }],
  ["Face Cream", "Pond's", "F-2", { batch_no: "12E4", expiry_date: "2028-11-30" }],
  ["Trimmer", "Kemei", "T-1", { serial_imei: "012345678901237" }, { stock: 1 }],
];
/**
 * The two people named Bilal have no phone number, and only the address tells them apart. An
 * import that went by name alone would confuse them.
 */
const PEOPLE = [
  { id: 1, name: "Ali Raza", phone: "0300-1234567" },
  { id: 2, name: "Bilal", phone: "" },
  { id: 3, name: "Bilal", phone: "", address: "Model Town" },
];
/**
 * Products are numbered from 0 and variants from 1, so variant 4 belongs to product 3. The price
 * is 100 plus the place in the list, which gives every article its own: Pepsi, at place 3, costs
 * 103. What GOODS adds at the end of a row is spread last and so replaces the defaults, such as
 * the trimmer's stock of 1 instead of 50.
 */
const entries = {
  biz_type: "cosmetics",
  pos_products: GOODS.map(([name, brand], id) => ({
    id,
    name,
    brand,
    category: "Hair Care",
    status: "Active",
    attributes: {},
  })),
  pos_variants: GOODS.map(([, , sku, attributes, more], place) => ({
    ...{ id: place + 1, productId: place, sku, barcode: sku, price: 100 + place, cost: 80, discount: 0, stock: 50 },
    ...{ lowStockLimit: 5, status: "Active", attributes, ...more },
  })),
  pos_customers: PEOPLE.map((person) => ({ ...person, status: "Active" })),
  pos_ledger_txns: PEOPLE.map(({ id }) => ({
    ...{ id: `L${id}`, party: "customer", partyId: String(id), type: "opening", date: "2026-12-02" },
    ...{ debit: 2000, credit: 0 },
  })),
};

/**
 * The first row holds the names of the columns, and every cell is text.
 */
type List = (readonly string[])[];

async function exported(page: Page, button = "Export"): Promise<List> {
  await page.getByRole("button", { name: button, exact: true }).click();
  // The wait for the download begins before the click, or a quick download could be missed.
  const [file] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("menuitem", { name: "CSV" }).click(),
  ]);
  const csv = withoutMark(await readFile(await file.path(), "utf8"));
  return csvRows(csv, ",").map(({ cells }) => cells);
}

/** A supplier raises all prices by this. */
function raised([names = [], ...rows]: List, by: number): List {
  // Finds the column under either of its two names, Price or Sale Price. The cells are text, so
  // they are made numbers before adding: “103” raised by 1000 becomes “1103”. A list without such
  // a column comes back unchanged.
  const price = names.findIndex((name) => /^(?:Sale )?Price$/.test(name));
  return [names, ...rows.map((row) => row.map((cell, column) => (column === price ? `${Number(cell) + by}` : cell)))];
}

const without = (column: string, [names = [], ...rows]: List): List => {
  // An unknown column gives -1, which matches no place, so the list then stays whole.
  const place = names.indexOf(column);
  return [names, ...rows].map((row) => row.filter((_, each) => each !== place));
};

/** Brings a list back as a spreadsheet program has saved it, up to what is found in it. */
async function bringBack(page: Page, module: string, list: List): Promise<void> {
  // Stops after pressing Import and leaves the outcome to the caller, because people who are all
  // known end in a message, while known goods first bring up a question.
  await open(page, "Products");
  await press(page, "Import / Export products");
  await page.getByRole("menuitem", { name: "Import" }).click();
  await page.getByRole("heading", { name: "Data Import" }).first().waitFor();
  // What was said of the last list goes.
  await page.reload();
  await press(page, "CSV / Excel / JSON");
  await press(page, new RegExp(`^${module} .*•`));
  await press(page, "Next: Upload File →");
  const file = { name: `${module}.xlsx`, mimeType: "", buffer: Buffer.from(savedBySpreadsheet(list)) };
  await page.locator("input[type=file]").last().setInputFiles(file);
  await press(page, /^Validate/);
  await press(page, /^Import \d+ record/);
}

/**
 * Waits for the stated difference before it agrees, and for the closing message afterwards, so
 * that the stored goods are read only when the import is done.
 */
async function replace(page: Page, said: RegExp, end: string): Promise<void> {
  const question = page.getByRole("dialog", { name: /already exist/ });
  await question.getByText(said).waitFor();
  await question.getByRole("button", { name: "Replace existing" }).click();
  await page.locator(".toasts li", { hasText: end }).waitFor();
}

/** What the screens show of goods and people, but for amounts. */
async function screens(page: Page): Promise<string[]> {
  const shown: string[] = [];
  for (const name of ["Products", "Inventory", "Customers"]) {
    await open(page, name);
    // Each screen is read only after a row that must be in it has appeared; otherwise the text of
    // a half-filled table could be compared.
    await page
      .getByRole("row", { name: name === "Customers" ? /Bilal.*Rs\. 0/ : /Trimmer/ })
      .first()
      .waitFor();
    const text = await page.getByRole("main").innerText();
    // Rs. 1,103 and Rs. 103 both become “Rs.”, so raised prices make no difference here. A changed
    // size, batch, date or stock still does.
    shown.push(text.replaceAll(/Rs\. [\d,.]+/g, "Rs."));
  }
  return shown;
}

test("lists that leave the shop come back from a spreadsheet after a day of selling and change prices alone", async () => {
  // The clock is fixed, so that expiry dates and days look the same whenever the test runs.
  const { page } = await openShop({ as: "admin", entries, now: "2027-01-02T10:30:00+05:00" });
  await press(page, "Remind me at next sign-in");
  await open(page, "Products");
  const products = await exported(page, "Import / Export products");
  await open(page, "Inventory");
  const stock = await exported(page);
  await open(page, "Reports");
  await page.getByRole("tab", { name: "Build a report" }).click();
  await page.getByRole("tab", { name: /^Customers/ }).click();
  await page.getByLabel("Report", { exact: true }).fill("Customer List");
  await page.keyboard.press("Enter");
  const people = await exported(page);

  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  // Selling one Pepsi leaves 49 on the shelf, while both lists of goods still say 50. Importing
  // them must not bring the sold bottle back.
  await scan(page, "012000161155");
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.keyboard.press("Escape");
  const before = await screens(page);
  const sold = await stored<Variant[]>(page, "pos_variants");
  // The time of the last change is blanked on both sides of the comparison, since an import may
  // alter it.
  const shelf = async () =>
    (await stored<Variant[]>(page, "pos_variants")).map((variant) => ({ ...variant, updatedAt: "" }));
  // Raises count from the prices at the time of the sale and don't add up: each list is made from
  // the first export, so after 1000 and then 2000 the Pepsi costs 2103, not 3103. An article
  // without an entry keeps its price.
  const costing = (more: number[]) =>
    sold.map((variant, place) => ({ ...variant, price: variant.price + (more[place] ?? 0), updatedAt: "" }));

  await bringBack(page, "Customers", people);
  await page.locator(".toasts li", { hasText: "Imported 0 Customers records. 3 already saved" }).waitFor();

  await bringBack(page, "Products", raised(products, 1000));
  // The question speaks of one difference in stock, which fits the Pepsi: 50 in the list, 49 on
  // the shelf. The comparison below includes the stock, so it also proves that 49 stays.
  await replace(page, /^Stock Qty: 1/, "0 new products added, 9 existing replaced.");
  expect(await shelf()).toEqual(costing(GOODS.map(() => 1000)));

  await bringBack(page, "Products", raised(stock, 2000));
  await replace(page, /^Stock Qty: 1/, "0 new products added, 9 existing replaced.");
  expect(await shelf()).toEqual(costing(GOODS.map(() => 2000)));

  // The stock list has no column that tells sizes and batches apart, so that these rows are named.
  await bringBack(page, "Products", without("Barcode", raised(stock, 3000)));
  await replace(page, /^Stock Qty: 1/, "0 new products added, 3 existing replaced.");
  // Name and brand together mean a single article only for the Dove shampoo, the Pepsi and the
  // trimmer, at places 0, 3 and 8. These go up by 3000; the pairs from Sunsilk, Molfix and Pond's
  // keep the 2000 of the import before.
  expect(await shelf()).toEqual(costing([3000, 2000, 2000, 3000, 2000, 2000, 2000, 2000, 3000]));

  expect(await screens(page)).toEqual(before);
  await open(page, "POS Sales");
  await scan(page, "012000161155");
  // The Pepsi's 103 and the last raise of 3000: the sale screen charges the imported price.
  await page.getByText("3,103").first().waitFor();
});
