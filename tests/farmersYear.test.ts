/*
 * Follows a farm shop through two planned price changes while just a cashier signs in, and checks
 * the debt of the bank for an old card sale. The administrator plans the rates first, and a new
 * batch is stored after that, so the rates must also reach stock that came later. Then the session
 * ends, the cashier reads the debt, and the clock is moved forward before each of two sales.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { localDay } from "../shared/day/businessDay";
import type { SaleOrder } from "../shared/records/sale";
import { PASSWORD } from "./helper/accounts";
import { open, press, sell, stored } from "./helper/screens";
import { openShop, type Shop } from "./helper/shop";

const DAY = 86_400_000;
/**
 * Gives the local calendar date so many days from now, or before now for a negative number.
 */
const dayIn = (days: number) => localDay(Date.now() + days * DAY);

const batch = (id: number, batch_no: string) => ({
  ...{ id, productId: 1, sku: `S${id}`, barcode: `89610000000${id}`, price: 4_400, cost: 4_000, discount: 0 },
  ...{ stock: 50, lowStockLimit: 1, attributes: { pack_size: "50 kg", batch_no } },
});
/**
 * Left out of the entries on purpose: it is stored after the rates are planned, and it is the
 * batch that gets sold.
 */
const LATER = batch(12, "U8");
const entries = {
  biz_type: "agri",
  pos_tax_enabled: false,
  pos_products: [
    { id: 1, name: "Urea", category: "Fertilizer", status: "Active", attributes: { product_kind: "Khaad" } },
  ],
  pos_variants: [batch(11, "U7")],
  pos_completed_orders: [
    {
      ...{
        id: "INV-1",
        time: `${dayIn(-300)}T10:00:00+05:00`,
        businessDate: dayIn(-300),
        status: "completed",
        items: [],
      },
      ...{ subtotal: 9_000, discount: 0, tax: 0, total: 9_000, paymentMethod: "Kissan Card" },
      ...{ payments: { kissan: 9_000 }, kissanCard: { name: "Allah Ditta", cnic: "35201-1234567-1" } },
    },
  ],
};

async function planRate(page: Page, rate: number, day: string): Promise<void> {
  const field = page.getByLabel("New rate of Urea 50 kg");
  await field.fill(String(rate));
  // The field takes the day first: 2026-03-09 is typed as 09/03/2026.
  await page.getByLabel("Effective from").fill(day.split("-").reverse().join("/"));
  await press(page, "Schedule 1 rate");
  // The emptied field shows that the rate was taken, so the next call can't fill it too early.
  await expect.poll(() => field.inputValue()).toBe("");
}

/** She turns the PC on after so many days, and sells one bag. Answers what it has cost. */
async function sellAfter({ page, setClock }: Shop, days: number): Promise<number | undefined> {
  await setClock(days * DAY);
  await page.reload();
  await open(page, "POS Sales");
  // Selling before this notice could still charge the old rate.
  await page.getByText(/^Scheduled rates for .+ are now in effect/).waitFor();
  await sell(page, LATER.barcode);
  // New bills stand first, so this is the one just saved. With no bill at all the answer is
  // undefined.
  return (await stored<SaleOrder[]>(page, "pos_completed_orders"))[0]?.total;
}

test("a farm shop that only a cashier opens charges each planned rate from its day on, and knows what the bank owes", async () => {
  const shop = await openShop({ as: "admin", isClockSet: true, entries });
  const { page } = shop;
  await press(page, "Remind me at next sign-in");
  await open(page, "Reports");
  await page.getByRole("tab", { name: "Agri Registers" }).click();
  await page.getByRole("tab", { name: "Rates" }).click();
  await planRate(page, 4_600, dayIn(10));
  // Equal to the price at the start, so the second change must lower the rate again from 4,600.
  await planRate(page, 4_400, dayIn(20));
  const delivered = { pos_variants: { upsert: [JSON.stringify(LATER)] } };
  // Stored past the screens, while the administrator's session is still open.
  await page.evaluate((changes) => window.posData?.requestAsync({ op: "patch", changes, sets: {} }), delivered);
  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();

  await press(page, /^Sign in as Cashier/);
  await page.getByLabel("Username", { exact: true }).fill("cashier");
  await page.getByLabel("Password", { exact: true }).fill(PASSWORD);
  await press(page, "Sign In");
  await press(page, /^Notifications, /);
  await page.getByText(/^1 Kissan Card bill \(Rs. 9,000\) not paid by the bank/).waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("link", { name: /Due from bank Rs. 9,000 · 1 bill/ }).click();
  // Comes before the clock is moved, as the bill would otherwise be older than 300 days.
  await page.getByRole("row", { name: /INV-1.+300 days.+Allah Ditta.+Rs. 9,000/ }).waitFor();

  expect(await sellAfter(shop, 10)).toBe(4_600);
  expect(await sellAfter(shop, 20)).toBe(4_400);
});
