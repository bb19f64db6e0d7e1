/*
 * Takes a shop's old data in through the import page in a real browser, then checks that the shop
 * can work with them. The data come as spreadsheets made in memory, as folders of DBF tables, or
 * as files on a drive that has gone silent. Each test opens a shop of its own, but the steps
 * within a test build on what earlier steps stored, so their order matters. The helpers lead from
 * the import page through the choice of data to the message at the end. Waiting for a text or row
 * is itself a check: if it does not appear, the test fails by timeout.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { dbfFile } from "../host/import/sources/testing/dbfFile";
import type { SaleOrder } from "../shared/records/sale";
import { stopHost, temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { open, stored } from "./helper/screens";
import { openShop } from "./helper/shop";
import { silence } from "./helper/silentDrive";

/**
 * Goods from the spreadsheet, from the DBF tables and from the stored entries all carry this
 * barcode, so a scan finds them whichever way they came.
 */
const BARCODE = "8961014009991";

/**
 * The entries are stored before the screens first load, so the import meets them as data the shop
 * already had. The reminder has to be dismissed before the way to the import page is free.
 */
async function openImport(entries = {}, now?: string) {
  const { page, origin } = await openShop({ as: "admin", entries, now });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(`${origin}/data-import`);
  return page;
}

/** The old goods are found by their old barcode and sold, and a customer owes what she owed. */
async function sellsAndRemembers(page: Page) {
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await scan(page, BARCODE);
  // F12 may only follow once the scanned article is on the screen; pressed sooner, it would meet
  // an empty cart.
  await page.getByText("Lawrencepur Suiting").first().waitFor();
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  // The invoice is drawn in a frame of its own, which a plain text search of the page does not
  // enter. One piece was sold, so the amount equals the imported rate.
  await invoice.frameLocator("iframe").getByText("2,400").first().waitFor();
  await page.keyboard.press("Escape");
  await open(page, "Customers");
  // The sale named no customer, so her balance must still be exactly what was imported.
  await page.getByRole("row", { name: /Fatima Bibi.*Rs\. 1,500/ }).waitFor();
}

/** Takes a spreadsheet through the wizard, up to what is wrong with its rows. */
async function checkSheet(page: Page, module: string, csv: string): Promise<void> {
  // Its card names the fields, too.
  await page.getByRole("button", { name: new RegExp(`^${module} .*•`) }).click();
  await page.getByRole("button", { name: "Next: Upload File →" }).click();
  // The sheet exists only in memory, and it goes straight into the file input, so no system dialog
  // opens.
  const file = { name: `${module}.csv`, mimeType: "text/csv", buffer: Buffer.from(csv) };
  await page.locator("input[type=file]").last().setInputFiles(file);
  await page.getByRole("button", { name: /^Validate/ }).click();
}

/** Imports the good rows, up to what is said at the end. */
async function importChecked(page: Page, end: string): Promise<void> {
  await page.getByRole("button", { name: /^Import \d+ record/ }).click();
  // The wizard is back at its first step here, which lets the next sheet follow at once.
  await page.getByText("What are you importing?").waitFor();
  // The text may be just a part of the message. If two messages on the screen held it, Playwright
  // would refuse the choice, so imports in quick succession need different texts.
  await page.locator(".toasts li", { hasText: end }).waitFor();
}

/**
 * For sheets whose row problems need no look. The khata test calls the two steps apart, to read
 * the table of problems between them.
 */
async function importSheet(page: Page, module: string, csv: string, end: string): Promise<void> {
  await checkSheet(page, module, csv);
  await importChecked(page, end);
}

test("a shop comes with its spreadsheets and sells on the same day; the same file again adds nothing", async () => {
  const page = await openImport();
  await page.getByRole("button", { name: "CSV / Excel / JSON" }).click();
  // The quotes keep the rate in one field; without them "2,400" would fall apart into 2 and 400
  // and push the quantity out of its column.
  const goods = `Barcode,Item Name,Rate,Qty\n${BARCODE},Lawrencepur Suiting,"2,400",12`;
  await importSheet(page, "Products", goods, "1 new product added.");
  const people = "Name,Phone,Balance\nFatima Bibi,0300-1234567,1500";
  await importSheet(page, "Customers", people, "Imported 1 Customers record.");
  // The same sheet again must not double the debt: the last step still expects 1,500, not 3,000.
  await importSheet(page, "Customers", people, "1 already saved or repeated, skipped");
  await sellsAndRemembers(page);
});

/** A khata as Excel saves it: without the first 0 of the phones, with a title above and a sum below. */
const khata = (phoneOfImran: string) => `Madina General Store,Khata 2026,,
Customer,Cell No,Address,Baqaya
Fatima Bibi,3001234567,Gulberg,"1,500"
AKRAM BUTT,3217654321,,"2,250"
Nadia Shah,3331112223,Model Town,"1,20,000"
Imran Shah,${phoneOfImran},Model Town,975
Total,,,"1,24,725"
`;

test("a khata that went through Excel joins the half of it that the shop has, and the accounts add up to its total", async () => {
  // The same phones as in the khata, written differently: 0300-1234567 here is 3001234567 there,
  // and +92 321 7654321 is 3217654321. Akram Butt stands there in capitals, too.
  const known = [
    { id: 1, name: "Fatima Bibi", phone: "0300-1234567", status: "Active" },
    { id: 2, name: "Akram Butt", phone: "+92 321 7654321", status: "Active" },
  ];
  // One opening entry for each known customer: place 0 gives L0 with 1,500 for customer 1, place 1
  // gives L1 with 2,250 for customer 2.
  const owed = [1500, 2250].map((debit, place) => {
    const account = { party: "customer", partyId: String(place + 1), type: "opening", date: "2026-01-02" };
    return { ...account, id: `L${place}`, debit, credit: 0 };
  });
  const page = await openImport({ pos_customers: known, pos_ledger_txns: owed });
  await page.getByRole("button", { name: "CSV / Excel / JSON" }).click();

  // Imran Shah first gets the phone of Nadia Shah, so his row clashes with hers.
  await checkSheet(page, "Customers", khata("3331112223"));
  const problems = page.getByRole("table", { name: "Rows with problems" });
  // Rows are numbered as in the sheet, title and header included: Fatima Bibi is row 3, Imran Shah
  // row 6 and the sum row 7.
  await problems.getByRole("row", { name: /^6 3331112223 is the number of Nadia Shah\./ }).waitFor();
  await problems.getByRole("row", { name: /^7 .*a sum/ }).waitFor();
  // Five rows: Nadia Shah is new, two customers are known, and Imran Shah and the sum are refused.
  await importChecked(page, "Imported 1 Customers record. 2 already saved or repeated, skipped; 2 with errors");
  // Without a phone Imran Shah no longer clashes. He is the new one now, three are known, and only
  // the sum is refused.
  await checkSheet(page, "Customers", khata(""));
  await importChecked(page, "Imported 1 Customers record. 3 already saved or repeated, skipped; 1 with errors");

  await open(page, "Customers");
  await page.getByText("4 total customers").waitFor();
  await page.getByRole("tab", { name: "Collection" }).click();
  const outstanding = page.getByRole("region", { name: "Current outstanding customer balances" });
  // 1,500 + 2,250 + 120,000 + 975 = 124,725, the khata's own total. A debt counted twice, or the
  // sum taken for a customer, would show here.
  await outstanding.getByText("Rs. 124,725").waitFor();
});

test("last year's bills leave today's drawer as it was, and those that came without their dates come once", async () => {
  const sold = { items: [], discount: 0, tax: 0, status: "completed", paymentMethod: "Cash" };
  // A bill that came earlier without a date: its time is merely the moment of that import, and the
  // signature keeps the total it came with.
  const undated = { importSignature: '[["total","700"]]', importedAt: "2026-01-05T07:00:00.000Z" };
  const sales = [
    { ...sold, id: "INV-1", total: 500, subtotal: 500, time: "2026-01-15T05:00:00.000Z" },
    { ...sold, ...undated, id: "old", total: 700, subtotal: 700, time: undated.importedAt },
  ];
  const page = await openImport({ pos_completed_orders: sales }, "2026-01-15T10:30:00+05:00");
  await page.getByRole("button", { name: "CSV / Excel / JSON" }).click();
  // Semicolons part the fields, a point groups thousands and a comma marks decimals: 1.250,50 must
  // become 1250.5. Bill 1 has the total of the undated bill, and it is the one refused, so those
  // 700 are not counted twice.
  const bills = "Rahat Store;;\n\nBill No;Bill Date;Total\n1;2025-12-01;700\n2;2025-12-02;1.250,50\n3;2025-12-02;850,5";
  await importSheet(page, "Sales", bills, "Imported 2 Sales records. 1 with errors, not imported.");
  await importSheet(page, "Sales", `${bills}\n4;2025-12-03;300`, "Imported 1 Sales record. 2 already saved");

  const all = await stored<SaleOrder[]>(page, "pos_completed_orders");
  const told = all.map(({ time, total }) => `${String(time).slice(0, 7)}: ${total}`);
  // Sorted as text, not by amount, so 1250.5 stands before 300. The 700 appear once, still under
  // January.
  expect(told.sort()).toEqual(["2025-12: 1250.5", "2025-12: 300", "2025-12: 850.5", "2026-01: 500", "2026-01: 700"]);
  await open(page, "Day Close");
  // The clock stands at 10:30 in Karachi on 15 January. INV-1 was sold there at 10:00 that day, so
  // only its 500 belong in the drawer. The step to the parent keeps the search beside the label.
  await page.getByText("Expected cash", { exact: true }).first().locator("..").getByText("Rs. 500").waitFor();
});

type Rows = Record<string, string>[];

/** The folder of a FoxPro program with these products and customers. */
async function foxproFolder(PRODUCT: Rows, ACCO: Rows): Promise<string> {
  const folder = await temporaryFolder();
  // The keys become the file names. The one row of MAST is the group "D", which the customers name
  // in their MASTER column.
  const tables = { PRODUCT, ACCO, MAST: [{ MASTER: "D", DESC: "SUNDRY DEBTORS" }] };
  for (const [name, records] of Object.entries(tables)) {
    // The columns come from the first record, and values are placed by position, so all rows of a
    // table need the same keys in the same order.
    const fields = Object.keys(records[0] ?? {}).map((field) => ({ name: field, type: "C", length: 30 }));
    await writeFile(
      join(folder, `${name}.DBF`),
      dbfFile({ fields, records: records.map((row) => Object.values(row)) }),
    );
  }
  return folder;
}

/** Chooses a folder and imports what is ticked. */
async function importFolder(page: Page, folder: string): Promise<void> {
  // In the place of the system's dialog, for which there is no screen here.
  await page.evaluate((filePath) => {
    const importer = window.posImporter;
    const request = importer?.request;
    if (importer && request) {
      // The order in the object matters when a second folder is chosen on the same page. The new
      // wrapper then calls the earlier one, which puts its old path first and lets the path in the
      // command override it. Reversed, the first folder would come in again.
      importer.request = (command) => request(command.op === "openFolder" ? { filePath, ...command } : command);
    }
  }, folder);
  await page.getByText("Have an extracted backup folder?").click();
  await page.getByRole("button", { name: "Choose extracted folder" }).click();
  await page.getByRole("button", { name: "Import selected data" }).click();
}

test("a shop comes with the folder of its FoxPro program, chosen and imported on the screen", async () => {
  const page = await openImport();
  const goods = [{ FCODE: BARCODE, FNAME: "Lawrencepur Suiting", RATE: "2400.00", STOCK: "12" }];
  const people = [{ ACODE: "D1", DESC: "Fatima Bibi", MASTER: "D", OBAL: "1500.00" }];
  await importFolder(page, await foxproFolder(goods, people));
  await page.getByRole("heading", { name: /^Imported \d+; skipped 0/ }).waitFor();
  await page.getByRole("button", { name: "Show imported data" }).click();
  await page.getByRole("row", { name: /Lawrencepur Suiting/ }).waitFor();
  await sellsAndRemembers(page);
});

/** Old programs number their goods and customers alike: the first one of each has the same number in both. */
const programFolder = (goods: string[], people: [name: string, owes: number][]) =>
  foxproFolder(
    goods.map((name, index) => ({ FCODE: `${index + 1}`, FNAME: name, RATE: "100.00", STOCK: "5" })),
    people.map(([name, owes], index) => ({ ACODE: `D${index + 1}`, DESC: name, MASTER: "D", OBAL: `${owes}.00` })),
  );

test("two old programs with equal tables come in one after the other, then a newer file of each", async () => {
  const page = await openImport();
  const rahat: [string, number][] = [
    ["Ali Raza", 1_500],
    ["Bano Begum", 300],
  ];
  const madina: [string, number][] = [
    ["Chand Khan", 9_000],
    ["Dawood Shah", 70],
  ];
  // Each new article or customer counts as two: two of each give 8, Ghee with Ehsan Ali 4, and
  // Farah Naz alone 2.
  const imported = (count: number) => page.getByRole("heading", { name: new RegExp(`^Imported ${count}; `) }).waitFor();
  const question = page.getByRole("dialog", { name: "Is this a newer copy of the earlier data?" });
  const isToldOf = async (owed: Record<string, number>) => {
    const customers = await stored<{ name: string; balance: number }[]>(page, "pos_customers");
    // A debt is stored as a negative balance, hence the minus. The comparison is exact, so a
    // customer too many fails as well.
    expect(Object.fromEntries(customers.map(({ name, balance }) => [name, -balance]))).toEqual(owed);
  };

  await importFolder(page, await programFolder(["Rice", "Sugar"], rahat));
  await imported(8);
  await importFolder(page, await programFolder(["Soap", "Shampoo"], madina));
  for (const line of ["Earlier data: Rice, Sugar, Ali Raza", "This data: Soap, Shampoo, Chand Khan"]) {
    await question.getByText(line, { exact: true }).waitFor();
  }
  // Without an answer nothing comes in.
  await page.keyboard.press("Escape");
  await isToldOf(Object.fromEntries(rahat));
  await page.getByRole("button", { name: "Import selected data" }).click();
  // Both programs use the codes 1, 2, D1 and D2, so only this answer tells the second shop's goods
  // and customers from newer versions of the first's.
  await question.getByRole("button", { name: "No, other data" }).click();
  await imported(8);
  await isToldOf(Object.fromEntries([...rahat, ...madina]));

  // What is new in each file comes to its own, and nobody is asked again.
  await importFolder(page, await programFolder(["Rice", "Sugar", "Ghee"], [...rahat, ["Ehsan Ali", 40]]));
  await imported(4);
  // Farah Naz has the code D3 here, as Ehsan Ali had in the other program. Both must remain, each
  // with the right debt.
  await importFolder(page, await programFolder(["Soap", "Shampoo"], [...madina, ["Farah Naz", 25]]));
  await imported(2);
  await isToldOf(Object.fromEntries([...rahat, ...madina, ["Ehsan Ali", 40], ["Farah Naz", 25]]));
  const goods = await stored<{ name: string }[]>(page, "pos_products");
  expect(goods.map(({ name }) => name)).toEqual(["Rice", "Sugar", "Soap", "Shampoo", "Ghee"]);
});

/** Takes a file into the hand; what this answers drops it on the import. */
async function fileToDrop(page: Page, path: string): Promise<() => Promise<void>> {
  // The input is not part of the page; it only holds the file until the drop. Taking the file and
  // dropping it are separate steps because the drive falls silent between them.
  const held = await page.evaluateHandle(() => Object.assign(document.createElement("input"), { type: "file" }));
  await held.setInputFiles(path);
  return () =>
    page.getByRole("region", { name: "Import another POS backup" }).evaluate((target, input) => {
      const dataTransfer = new DataTransfer();
      for (const file of input.files ?? []) dataTransfer.items.add(file);
      target.dispatchEvent(new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }));
    }, held);
}

test("a drive that never answers keeps nobody from selling, from another file, or from closing the shop", async () => {
  // Only the first folder falls silent. The file that answers the dialogs lies in the second, so
  // it stays readable.
  const [drive, folder] = [await temporaryFolder(), await temporaryFolder()];
  const entries = {
    pos_products: [{ id: 1, name: "Lipton Tea", category: "Tea", brand: "", status: "Active" }],
    pos_variants: [{ id: 11, productId: 1, sku: "T", barcode: BARCODE, price: 450, cost: 400, stock: 12 }],
  };
  const answer = join(folder, "answer");
  const { page, origin, host } = await openShop({ as: "admin", entries, dialogs: answer });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(`${origin}/data-import`);
  const choose = async (path: string, button = "Choose backup") => {
    // The path has to be written before the click, since the click opens the dialog that this file
    // answers.
    await writeFile(answer, path);
    await page.getByRole("button", { name: button }).click();
  };
  const old = join(drive, "old-shop.bak");
  await writeFile(old, "a backup");
  const dropOld = await fileToDrop(page, old);
  let answerAgain = silence(drive, host);
  const cancel = page.getByRole("button", { name: "Cancel" });
  if (!answerAgain.holdsAll) {
    await dropOld();
    await cancel.click();
    await page.getByRole("button", { name: "Choose backup" }).waitFor();
  }
  await choose(old);
  await cancel.click();
  await page.getByText("Import cancelled").waitFor();
  await choose(join(drive, "goods.csv"));
  await cancel.click();
  await page.getByRole("button", { name: "Choose backup" }).waitFor();

  await choose(old);
  // This choice is left waiting on purpose: the sale that follows has to go through while the
  // import still hangs.
  await cancel.waitFor();
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await scan(page, BARCODE);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.keyboard.press("Escape");

  await page.goto(`${origin}/data-import`);
  await page.getByText("Have an extracted backup folder?").click();
  // Where all looks are held, the good folder could not be read either, so they are let go first.
  // A mounted drive can stay silent, as it holds up nobody else.
  if (answerAgain.holdsAll) answerAgain();
  await choose(await programFolder(["Rice"], [["Ali Raza", 1_500]]), "Choose extracted folder");
  await page.getByRole("button", { name: "Import selected data" }).click();
  await page.getByRole("heading", { name: /^Imported \d+; skipped 0/ }).waitFor();

  if (answerAgain.holdsAll) answerAgain = silence(drive, host);
  await page.goto(`${origin}/data-import`);
  await choose(old);
  // The message comes only after the host has waited for the drive, so this allows more than
  // Playwright's usual 30 seconds.
  await page.getByText("The drive of this file does not answer.").waitFor({ timeout: 60_000 });
  await choose(old);
  // The button shows that a look at the drive is under way again, so the host is stopped in the
  // midst of it.
  await cancel.waitFor();
  const start = performance.now();
  await stopHost(host);
  expect(performance.now() - start).toBeLessThan(20_000);
  answerAgain();
});
