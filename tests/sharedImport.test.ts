/*
 * Brings lists of products into a shop that two PCs share, and compares what both have stored. A
 * list goes through upload and check to the import button, and shelf then reads either PC in the
 * same form. Between the imports the test wraps addProducts on the server PC's page, once to lose
 * answers and once to hold a request back. The second wrapper calls the first, which by then has
 * used up its failures.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { ProductHeader, Variant } from "../shared/records/product";
import { open, press, stored } from "./helper/screens";
import { isCaughtUp, openCounter, openServer } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

/** Takes a list from the Products page to its columns. The one with its prices has to be chosen by hand. */
async function upload(page: Page, lines: readonly string[]): Promise<void> {
  await open(page, "Products");
  await press(page, "Import / Export products");
  await page.getByRole("menuitem", { name: "Import" }).click();
  await press(page, "Next: Upload File →");
  const csv = ["Item,Code,for costumer,Purchase Cost,Qty", ...lines].join("\n");
  const file = { name: "list.csv", mimeType: "text/csv", buffer: Buffer.from(csv) };
  await page.locator("input[type=file]").last().setInputFiles(file);
  await page.getByLabel("Sale Price", { exact: true }).selectOption("for costumer");
}

async function check(page: Page, lines: readonly string[]): Promise<void> {
  await upload(page, lines);
  await press(page, /^Validate/);
  await page.getByRole("heading", { name: "Validation Summary" }).waitFor();
}

/** What a PC has on the shelf: each with price, cost and stock. */
async function shelf(page: Page): Promise<string[]> {
  await isCaughtUp(page);
  const [products, variants] = await Promise.all([
    stored<ProductHeader[]>(page, "pos_products"),
    stored<Variant[]>(page, "pos_variants"),
  ]);
  // A variant knows its product by id alone. Without a match the name is undefined, which join
  // turns into an empty text.
  const nameOf = ({ productId }: Variant) => products.find(({ id }) => id === productId)?.name;
  return variants.map((variant) => [nameOf(variant), variant.price, variant.cost, variant.stock].join(" ")).sort();
}

test("a list comes into a shop of several PCs, and a month later its new prices alone", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page: till }] = await Promise.all([openShop({ as: "admin" }), openShop({ isNew: true })]);
  const { page } = serverPc;
  await openServer(serverPc, url);
  await openCounter(till, "Counter 1", url, page);
  const said = (text: string | RegExp) => page.locator(".toasts li", { hasText: text }).waitFor();

  // The header is row 1, so the second soap is row 3. It repeats the barcode of row 2 and is left
  // out: three of the four rows come in, and the soap keeps cost 180.5 and stock 12. A row without
  // a code is accepted, and 206.0417 is stored as 206.04.
  await check(page, [
    "Lux Soap,8961014001230,206.0417,180.5,12",
    "Lux Soap,8961014001230,206.0417,181,7",
    "Chakki Atta,,140,120,40",
    "Surf Excel,8961014001247,350,310,5",
  ]);
  await page.getByRole("row", { name: /^3 Barcode 8961014001230 appears more than once/ }).waitFor();
  await page
    .getByRole("table", { name: "Examples" })
    .getByRole("row", { name: /Lux Soap.*206\.04.*180\.5.*12/ })
    .waitFor();
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/first.png` });
  await press(page, "Import 3 records");
  await said("3 new products added.");
  const first = ["Chakki Atta 140 120 40", "Lux Soap 206.04 180.5 12", "Surf Excel 350 310 5"];
  expect(await shelf(page)).toEqual(first);
  expect(await shelf(till)).toEqual(first);

  // A month later, and the answers to what is new get lost.
  await page.evaluate(() => {
    const channel = window.posCounter;
    const send = channel?.addProducts;
    let lost = 2;
    if (channel && send) {
      channel.addProducts = async (commands) => {
        // The command has been sent and answered before the answer is thrown away. With lost at 2,
        // the first two calls fail and the third passes.
        const answer = await send(commands);
        if (lost-- > 0) throw new Error("The connection was lost.");
        return answer;
      };
    }
  });
  // Three rows are known and one is new, hence “1 record” on the button. The prices of soap and
  // flour differ, while the third is still 350, which makes two products under Sale Price.
  await check(page, [
    "Lux Soap,8961014001230,215,190,60",
    "Chakki Atta,,150,120,60",
    "Surf Excel,8961014001247,350,310,60",
    "Basmati Rice,,400,350,10",
  ]);
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/second.png` });
  await press(page, "Import 1 record");
  const question = page.getByRole("dialog", { name: "3 products already exist" });
  await question.getByText("Sale Price: 2 products").waitFor();
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/question.png` });
  // The quantities differ in all three, yet stock isn't among the things to replace.
  expect(await question.getByText("Stock Qty").count()).toBe(0);
  await question.getByRole("button", { name: "Replace existing" }).click();
  await said(/^Import stopped after 0 products. .* Press Import again to go on/);
  await press(page, "Import the rest");
  await said("1 new product added, 2 existing replaced.");
  // Stock stays at 40, 12 and 5 instead of 60, and sending again has added nothing twice.
  const second = ["Basmati Rice 400 350 10", "Chakki Atta 150 120 40", "Lux Soap 215 190 12", "Surf Excel 350 310 5"];
  expect(await shelf(page)).toEqual(second);
  expect(await shelf(till)).toEqual(second);

  // Somebody goes elsewhere while a list comes in, and takes it once more.
  await page.evaluate(() => {
    const channel = window.posCounter;
    const send = channel?.addProducts;
    if (channel && send) {
      channel.addProducts = async (commands) => {
        // Holds the import back until the test sends this event, so that it is surely still
        // running during the second upload.
        await new Promise((resolve) => window.addEventListener("arrive", resolve, { once: true }));
        return send(commands);
      };
    }
  });
  const matches = ["Match Box,,10,8,100"];
  await check(page, matches);
  await press(page, "Import 1 record");
  await upload(page, matches);
  await press(page, /^Validate/);
  await said("A list is still coming in.");
  await page.evaluate(() => window.dispatchEvent(new Event("arrive")));
  await said("1 new product added.");
  // The list that was turned away a moment ago now finds its product in the shop.
  await press(page, /^Validate/);
  await page.getByText("Nothing in this file is new.").waitFor();
});
