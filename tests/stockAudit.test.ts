/*
 * Takes one stock audit through a saved pause, a sale, a killed host and its completion. Twenty of
 * 2,000 goods are counted by scanner, ten before the sale and ten after it. The host is then
 * restarted on the same folder, where the audit must resume with all twenty counts. At the end the
 * stock of every variant is compared, so that goods nobody counted are shown to be untouched.
 */
import { once } from "node:events";
import { expect, test } from "vitest";
import type { Variant } from "../shared/records/product";
import { PASSWORD } from "./helper/accounts";
import { startHost } from "./helper/host";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * Steps of 37 give each id a 13-digit code of its own: id 7 becomes 8961000000259.
 */
const codeOf = (id: number) => String(8_961_000_000_000 + id * 37);
const GOODS = Array.from({ length: 2_000 }, (_, place) => place + 1);
const COUNTED = GOODS.slice(0, 20);

/**
 * Variant and product ids don't overlap: variant 7 belongs to product 10007. Each variant starts
 * with a stock of 2.
 */
const entries = {
  pos_products: GOODS.map((id) => ({ id: 10_000 + id, name: `Soap ${id}`, status: "Active", attributes: {} })),
  pos_variants: GOODS.map((id) => ({
    ...{ id, productId: 10_000 + id, sku: codeOf(id), barcode: codeOf(id), price: 150, cost: 99.5, discount: 0 },
    ...{ stock: 2, lowStockLimit: 0, status: "Active" },
  })),
  pos_tax_enabled: false,
};

test("a count goes on after a sale and after a power cut, and then becomes the stock", async () => {
  const { page, origin, folder, host } = await openShop({ as: "admin", entries });
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  const scanGoods = async (ids: readonly number[]) => {
    for (const id of ids) await scan(page, codeOf(id));
  };
  const counted = () =>
    expect.poll(() => page.getByRole("progressbar", { name: "Items counted" }).getAttribute("value"));

  await page.goto(`${origin}/inventory/stock-audit`);
  await button("Remind me at next sign-in").click();
  await button("New Audit").click();
  await page.keyboard.type("June");
  await page.getByRole("button", { name: /^Scan \+ Qty/ }).click();
  await button("Start counting").click();
  await page.getByLabel("Scan barcode").waitFor();
  // Each scan asks how many there are; the next one says that it was one.
  await scanGoods(COUNTED.slice(0, 10));
  // The tenth item is still waiting for its quantity, as no further scan has followed. It gets 2,
  // the same as its stock, while the nine before it count as 1.
  await page.keyboard.type("2");
  await page.keyboard.press("Enter");
  await button("Save").click();
  await page.getByText("Progress saved").waitFor();

  await button("POS Sales").click({ modifiers: ["Control"] });
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  // Soap 7 was counted before this sale, so its count is in doubt until somebody confirms it.
  await scanGoods([7]);
  await page.keyboard.press("F12");
  await expect.poll(() => stored(page, "pos_completed_orders")).toHaveLength(1);
  await page.getByRole("dialog").waitFor();
  await page.keyboard.press("Escape");
  await page.getByRole("tab", { name: "Stock Audit" }).click();
  await page.getByText(/^1 went out after you counted\./).waitFor();
  // Wherever the cursor stands, a code is counted and not written into a count, which is still to be checked.
  await page.getByLabel("Shop count: Soap 7", { exact: true }).click();
  await scanGoods(COUNTED.slice(10));
  // No scan follows the twentieth item, so Enter settles its quantity as one.
  await page.keyboard.press("Enter");
  await counted().toBe("20");
  // The counts have to be in the store before the kill, or the restart would have nothing to bring
  // back.
  await expect.poll(() => stored(page, "pos_unsaved_counts")).toHaveLength(20);

  host.kill("SIGKILL");
  // The new host uses the same folder, so the old process must be gone first.
  await once(host, "exit");
  const again = await startHost(folder).ready;
  await page.goto(again);
  const owner = { username: "admin", password: PASSWORD, role: "admin" };
  await page.evaluate((typed) => window.posDesktop?.login?.(typed), owner);
  await page.goto(`${new URL(again).origin}/inventory/stock-audit`);
  await button("Remind me at next sign-in").click();
  await button("Resume").click();
  await counted().toBe("20");

  await button("Review & Complete").click();
  await page.getByText("Check them again first.").waitFor();
  // Completing is held up by Soap 7 alone, and this answer keeps its count at 1.
  await button("My count is right: still 1").click();
  await button("Review & Complete").click();
  await button("Complete Anyway").click();
  await button("Apply Stock Adjustment").click();
  await page.getByText(/^Audit SA-\d{4}-0001 completed — stock updated$/).waitFor();

  const variants = await stored<Variant[]>(page, "pos_variants");
  // Ids 1 to 20 end at 1, except id 10, which was counted as 2. Ids 21 to 2000 keep their 2.
  expect(variants.map(({ stock }) => stock)).toEqual(GOODS.map((id) => (COUNTED.includes(id) && id !== 10 ? 1 : 2)));
});
