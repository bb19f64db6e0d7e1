/*
 * Checks figures that the shop derives from its sales and its planned prices, with the clock set
 * to a fixed evening. The first test follows the same 13 sales through dashboard, reports and the
 * exported file, and then stops the host to look at what it leaves on the disk. The second lets a
 * price order fall due while the PC was off, and makes sure that it isn't applied again after a
 * restart.
 */
import { readdir, readFile } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { stopHost } from "./helper/host";
import { stored } from "./helper/screens";
import { openShop, store } from "./helper/shop";

const NOW = "2026-03-14T18:00:00+05:00";

/**
 * The remainder keeps the hour between 10 and 17, before the 18:00 of `NOW`: sale 20 gives 20 % 8
 * = 4 and so 14:15.
 */
const sale = (number: number, day: string, total: number) => ({
  id: `INV-${number}`,
  time: `${day}T1${number % 8}:15:00+05:00`,
  businessDate: day,
  status: "completed",
  cashier: "Amina Khan",
  items: [{ cartId: "1", productId: 11, sku: "S11", name: "Urea", quantity: 1, price: total, cost: total / 2 }],
  ...{ subtotal: total, discount: 0, tax: 0, total, paymentMethod: "Cash", payments: { cash: total } },
});
const entries = {
  biz_type: "agri",
  pos_business_day: "2026-03-14",
  pos_products: [
    { id: 1, name: "Urea", category: "Fertilizer", status: "Active", attributes: { product_kind: "Khaad" } },
  ],
  pos_variants: [{ id: 11, productId: 1, sku: "S11", price: 4_400, cost: 4_000, discount: 0, stock: 50 }],
};

const shown = (page: Page, text: string) => page.getByText(text, { exact: true }).first().waitFor();

test("dashboard, reports and the saved file say the same of a day", async () => {
  // These add up to 5,150.5, and the ten older ones to 1,000. The odd half rupee shows where a sum
  // is rounded: the dashboard keeps it, the reports page shows 5,151.
  const today = [1_250, 900.5, 3_000].map((total, place) => sale(20 + place, "2026-03-14", total));
  const older = Array.from({ length: 10 }, (_, place) => sale(place, "2025-11-02", 100));
  const sales = [...today, ...older];
  const { page, folder, host } = await openShop({
    as: "admin",
    now: NOW,
    entries: { ...entries, pos_completed_orders: sales },
  });
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await shown(page, "Rs. 5,150.5");
  await page.getByRole("img", { name: "9 AM: Rs. 0" }).focus();
  // Five steps from 9 AM lead to 2 PM, the hour of the first sale of 1,250.
  for (const _hour of [1, 2, 3, 4, 5]) await page.keyboard.press("ArrowRight");
  await shown(page, "Rs. 1,250");

  await page.getByRole("button", { name: "Reports", exact: true }).click();
  await page.getByRole("button", { name: "Today" }).click();
  await shown(page, "Rs. 5,151");
  await page.getByRole("button", { name: "All Time" }).click();
  await shown(page, "Rs. 6,151");

  await page.getByRole("tab", { name: "Build a report" }).click();
  await page.getByText("Beginning to Latest · 13 records").waitFor();
  await page.getByRole("button", { name: "Export" }).click();
  // The wait for the download starts before the click, so a quick one can't be missed.
  const [file] = await Promise.all([
    page.waitForEvent("download"),
    page.getByRole("menuitem", { name: "CSV" }).click(),
  ]);
  expect(file.suggestedFilename()).toBe("sales-register-all-latest.csv");
  const [head, ...lines] = (await readFile(await file.path(), "utf8")).split("\r\n");
  expect(head).toMatch(/^\uFEFF"Date","Invoice".*"Total"$/);
  // Only the last field counts, so commas in earlier ones do no harm. The total itself must come
  // without a thousands separator: "1,250" would be read as 250.
  const total = lines.reduce((sum, line) => sum + Number(line.split(",").at(-1)?.replaceAll('"', "")), 0);
  expect([lines.length, total]).toEqual([13, 6_150.5]);

  // Nobody reads the shop's file any more, so that it closes in order.
  await stopHost(host);
  // SQLite removes this file when the last connection closes properly, so finding it would mean
  // that the host stopped without closing its database.
  expect(await readdir(folder)).not.toContain("pos.db-wal");
});

test("a planned price holds after a week without the PC, once", async () => {
  const order = {
    ...{ id: "order-1", effective: "2026-03-08", user: "Amina Khan", at: "2026-03-01T09:00:00.000Z" },
    ...{ prices: [{ variantId: 11, newPrice: 4_650 }], notified: [] },
  };
  const { page } = await openShop({ as: "admin", now: NOW, entries: { ...entries, pos_price_schedule: [order] } });
  await page.getByText("Scheduled rates for 2026-03-08 are now in effect (1 change).").waitFor();
  // The order was due on the 8th and the clock says the 14th, so it is applied late, at the first
  // opening.
  expect(await stored(page, "pos_variants")).toMatchObject([{ price: 4_650 }]);

  // Somebody decides otherwise, and the shop is opened again.
  await store(page, { pos_variants: entries.pos_variants.map((variant) => ({ ...variant, price: 4_500 })) });
  await page.reload();
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.getByRole("button", { name: "Reports", exact: true }).click();
  await page.getByRole("tab", { name: "Agri Registers" }).click();
  await page.getByRole("tab", { name: "Rates" }).click();
  // The register keeps the change as it was made, from 4,400 to 4,650, whatever the price is now.
  await page.getByRole("row", { name: /Urea.*Rs\. 4,400 Rs\. 4,650 Amina Khan/ }).waitFor();
  // The order is still past its date after the reload. Were it applied a second time, 4,650 would
  // stand here again.
  expect(await stored(page, "pos_variants")).toMatchObject([{ price: 4_500 }]);
});
