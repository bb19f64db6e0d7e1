/*
 * Takes one new shop through a whole day in a single browser page, with each step building on the
 * one before. The import brings the rice without stock, the adjustment gives it 20, and the
 * product form then lets it be sold in fractions. Only after that can the two sales go through,
 * the first on account and the second for cash. The stored bills, the customer list and the day
 * close must all agree with those two sales.
 */
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { setUpShop } from "./helper/newShop";
import { finishSale, open, press, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const RATES = "Item,Rate,Category\nBasmati Rice,320,Rice\nLux Soap,140,Soap\n";

test("a grocer with a price list and a paper khata sells half a kilo on account in the first hour, and closes the day", async () => {
  const { page } = await openShop({ isNew: true, now: "2026-03-14T18:30:00+05:00" });
  // The keys go to whatever has the focus, so these steps also prove that the cursor stands in the
  // right field without a click.
  const type = (text: string) => page.keyboard.type(text, { delay: 60 });
  // Ends with the rice chosen but no quantity given, so that each caller can go on from there.
  // Waiting for the empty cart shows that nothing is left over from the step before.
  const findRice = async () => {
    await open(page, "POS Sales");
    await page.getByText("Cart is empty").waitFor();
    await type("rice");
    await page.getByRole("option", { name: /Basmati Rice/ }).waitFor();
    await page.keyboard.press("Enter");
  };
  await setUpShop(page, "Rahat General Store");

  await page.getByRole("link", { name: /Import it here/ }).click();
  await press(page, "CSV / Excel / JSON");
  await press(page, /^Products .*•/);
  await press(page, "Next: Upload File →");
  const list = { name: "rates.csv", mimeType: "text/csv", buffer: Buffer.from(RATES) };
  await page.locator("input[type=file]").last().setInputFiles(list);
  await press(page, /^Validate/);
  await page.getByText("No column fills Stock Qty").waitFor();
  await press(page, /^Import \d+ record/);
  // The first question of the import comes back when the import is through; leaving the page
  // earlier could cut it off.
  await page.getByText("What are you importing?").waitFor();

  await findRice();
  // The list had no column for stock, so the rice exists but has none to sell yet.
  await page.getByText("Out of stock. Enter what was bought in Purchases, what was counted in Inventory.").waitFor();
  await page.keyboard.press("Escape");
  await open(page, "Inventory");
  await press(page, "Actions");
  await page.getByRole("menuitem", { name: "Stock Adjustment" }).click();
  await page.getByLabel("Select Product").click();
  await type("rice");
  await page.keyboard.press("Enter");
  await type("20");
  await press(page, "Add 20 Units");
  await page.getByText("New stock: 20").waitFor();

  await findRice();
  const quantity = page.getByLabel(/^Quantity of/).first();
  // Half a unit is refused as long as the product is sold by the piece. The hint names the setting
  // that the next steps turn on.
  await quantity.fill("0.5");
  await quantity.press("Enter");
  await page.getByText("tick “Sold loose” in Products").waitFor();
  await press(page, "Clear");
  await open(page, "Products");
  await page
    .getByRole("row", { name: /Basmati Rice/ })
    .getByRole("button", { name: /Edit/ })
    .click();
  await page.getByText("Sold loose (by weight / measure)").click();
  await page.keyboard.press("F12");
  await page.getByText("Product updated").waitFor();

  await findRice();
  // The quantity is typed straight after the product was chosen, without a click into a field.
  await type("0.5");
  await page.keyboard.press("Enter");
  await page.getByLabel(/^Cart item /).waitFor();
  await page.keyboard.press("F5");
  // Must come before the first bill is finished, as both bills are expected without tax.
  await press(page, "Charge no tax from now on");
  await page.getByText("No bill is taxed any more").waitFor();
  await press(page, "Credit");
  await type("saleem, rickshaw");
  await page.keyboard.press("Enter");
  await press(page, "Has no phone");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).waitFor();
  await page.keyboard.press("F12");
  await finishSale(page);

  await findRice();
  await type("1");
  await page.keyboard.press("Enter");
  await page.getByLabel(/^Cart item /).waitFor();
  await page.keyboard.press("F12");
  await finishSale(page);
  const bills = await stored<SaleOrder[]>(page, "pos_completed_orders");
  // The newest bill stands first: one kilo at 320 makes 320, and the half kilo sold before it
  // makes 0.5 × 320 = 160.
  expect(bills.map(({ total, tax }) => [total, tax ?? 0])).toEqual([
    [320, 0],
    [160, 0],
  ]);

  await open(page, "Customers");
  await page.getByRole("row", { name: /saleem, rickshaw.*Rs\. 160/i }).waitFor();
  await open(page, "Day Close");
  // Only the second bill brought cash. The 160 on account must not be expected in the drawer, so
  // 320 closes the day.
  await page.getByLabel("Counted cash").fill("320");
  await press(page, "Close day");
  await page.getByRole("row", { name: /Amina Khan.*Rs\. 320.*Rs\. 0/ }).waitFor();
});
