/*
 * Sells at a till where scans and keys arrive faster than anybody reads the screen. Both tests
 * start from openTill, which stocks four goods, one of them with nothing left, and feed their
 * steps through work. What has been sold is read from the stored orders and not from the screen,
 * so a bill that was closed too early or mixed with the next one shows up. The first test follows
 * a credit sale that is stopped several times, the second a row of cash customers.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { answerStop, open, press, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";
const BOOK = "8961014005559";
const CLEANER = "8961014007775";
/** The books have none of it. */
const TEA = "8961014002220";
const STOCK = {
  "Lux Soap": [SOAP, 140, 50],
  Atlas: [BOOK, 900, 50],
  "Dish Cleaner": [CLEANER, 250, 50],
  Tea: [TEA, 1, 0],
};
/**
 * The place in STOCK gives the ids: Atlas, at place 1, is variant 2 of product 1002.
 */
const goods = Object.entries(STOCK).map(([name, [barcode, price, stock]], place) => ({
  product: { id: 1001 + place, name, status: "Active" },
  variant: {
    ...{ id: 1 + place, productId: 1001 + place, sku: barcode, barcode, price, stock },
    ...{ cost: 60, lowStockLimit: 0, attributes: {} },
  },
}));

/** A till that nobody waits at. */
async function openTill() {
  const { page } = await openShop({
    as: "manager",
    entries: {
      pos_tax_enabled: false,
      pos_products: goods.map(({ product }) => product),
      pos_variants: goods.map(({ variant }) => variant),
      pos_customers: [{ id: 1, name: "Ali", phone: "03001234567", status: "Active", creditLimit: 0 }],
    },
  });
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  // Turns each stored order into a line such as "Ali: Lux Soap, Atlas", with "cash" where no
  // customer is named. The stored list has the newest first, so it is reversed into the order of
  // selling.
  const bills = async () =>
    (await stored<SaleOrder[]>(page, "pos_completed_orders"))
      .map(({ customerName = "cash", items }) => `${customerName}: ${items.map(({ name }) => name).join(", ")}`)
      .reverse();
  return { page, bills, card: page.getByRole("dialog") };
}

/** As quickly as hands go from one thing to the next. */
async function work(page: Page, ...steps: string[]): Promise<void> {
  for (const step of steps) {
    // Steps made of digits alone go through the scanner helper, even a single "5". Others are
    // names of keys.
    if (/^\d+$/.test(step)) await scan(page, step);
    else await page.keyboard.press(step);
    await page.waitForTimeout(900);
  }
}

test("what was refused is scanned again, and one thing more for a customer on credit: nothing is sold until she says so", async () => {
  const { page, bills, card } = await openTill();
  // Tea has a stock of 0, so it is refused and only the soap is on the bill.
  await work(page, SOAP, TEA);
  await page.getByRole("button", { name: "Credit", exact: true }).click();
  // Two letters are typed but no customer is chosen, so F12 must not sell on credit.
  await page.keyboard.type("al");
  await page.keyboard.press("F12");
  await answerStop(page, "Choose who buys on credit", "Escape");
  // Who is still being entered as a new customer isn't on the bill either.
  await page.getByLabel("Customer name or phone").fill("Bilal");
  await work(page, "Enter", "F12");
  await answerStop(page, "Choose who buys on credit", "Escape");
  await press(page, "Back");
  await page.getByLabel("Customer name or phone").fill("ali");
  await page.keyboard.press("Enter");
  await work(page, "F12");
  await card.getByText("Not on this bill: Tea, out of stock.").waitFor();
  // The card is open during these scans. Tea and Atlas are counted as two that came since, and F1
  // must not close the sale either.
  await work(page, TEA, BOOK, "F1");
  await card.getByText("2 scanned since: on the next bill, or on this one if you go back.").waitFor();
  expect(await bills()).toEqual([]);
  // Escape goes back to the bill, which now takes in Atlas.
  await work(page, "Escape");
  await page.getByLabel("Quantity of Atlas", { exact: true }).waitFor();
  // The discount that she has thought of in front of the card counts.
  await work(page, "F12", "F4", "5", "0", "F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  expect(await bills()).toEqual(["Ali: Lux Soap, Atlas"]);
  // The pattern has one element, so this also requires that exactly one order is stored.
  expect(await stored<SaleOrder[]>(page, "pos_completed_orders")).toMatchObject([{ discount: 50 }]);
});

test("three customers are served without a look at the screen, and each has a bill of his own", async () => {
  const { page, bills } = await openTill();
  // The refused tea holds up the first F12, and the later scans arrive behind that stop. Still, no
  // article may slip into a neighbour's bill.
  await work(page, SOAP, TEA, "F12", BOOK, "F12", CLEANER, "F12");
  await answerStop(page, "Is this bill complete, too?", "F12");
  await expect.poll(bills).toEqual(["cash: Lux Soap", "cash: Atlas", "cash: Dish Cleaner"]);

  // An Enter by habit doesn't sell what has come behind a bill whose quantity had the cursor.
  await work(page, SOAP, "Tab");
  await page.keyboard.type("2,5");
  // F12 comes while the cursor is in the quantity, and Atlas is scanned behind that bill. Once the
  // first is on hold, Atlas stands in the cart.
  await work(page, "F12", BOOK);
  await page.getByRole("button", { name: "Put on hold" }).click();
  await page.getByLabel("Quantity of Atlas", { exact: true }).waitFor();
  await work(page, "Enter");
  // Still the three bills from before: neither the held bill nor Atlas was sold.
  expect(await bills()).toHaveLength(3);
});
