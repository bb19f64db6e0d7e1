/*
 * Drives the sale page through an evening and the next morning. Three goods are scanned and put on
 * hold, then stock, a price and the page's clock change while the bill waits. Once it is taken up
 * again, the test checks the warnings, which changes the cart still accepts, and the order that is
 * stored in the end. The steps share one page and one cart, so each depends on those before it.
 */
import { expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import { clockScript } from "./helper/clock";
import { scan } from "./helper/scanner";
import { stored } from "./helper/screens";
import { openShop, store } from "./helper/shop";

/**
 * Variant 1 belongs to product 101, variant 3 to product 103 with barcode 8961000000003. What
 * `more` holds is spread last, so it replaces a default such as the price.
 */
const variant = (id: number, stock: number, more = {}) => {
  const barcode = String(8_961_000_000_000 + id);
  return {
    ...{ id, productId: 100 + id, sku: barcode, barcode, price: 100, cost: 60, discount: 0, lowStockLimit: 0 },
    ...{ stock, ...more },
  };
};
const cream = variant(3, 5, { attributes: { expiry_date: "2026-03-14" } });
/** Another customer has brought a kurta back, and is still looking for one that fits. */
const exchanged = {
  ...{ id: "RTN-1", originalOrderId: "INV-0", type: "full", items: [], time: "2026-03-14T12:00:00Z" },
  ...{ refundTotal: 1_050, exchangeCredit: 1_050, cashRefund: 0 },
};
const entries = {
  pos_returns: [exchanged],
  pos_tax_enabled: false,
  pos_products: ["Perfume", "Sugar", "Cream"].map((name, place) => ({ id: 101 + place, name, attributes: {} })),
  pos_variants: [variant(1, 1), variant(2, 10), cream],
};

test("a bill held overnight knows what has come in, gone out and expired, and keeps its goods and prices", async () => {
  const { page, context, origin } = await openShop({ entries, as: "cashier", now: "2026-03-15T09:00:00+05:00" });
  const openSale = async () => {
    await page.goto(`${origin}/pos`);
    await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  };
  // Reads the fields at once without waiting for any, so the cart must already be on the screen.
  const quantities = () =>
    page
      .locator("[data-cart-quantity]")
      .evaluateAll((fields) => fields.map((each) => (each as HTMLInputElement).value));
  /** On the page alone, from the next time that it opens. */
  const turnClock = (hours: number) =>
    context.addInitScript(clockScript(new Date(Date.now() + hours * 3_600_000).toISOString()));

  // Twelve hours before 09:00 on 15 March is 21:00 on the 14th, when the cream can still be sold.
  await turnClock(-12);
  await openSale();
  for (const id of [1, 2, 3]) await scan(page, variant(id, 0).barcode);
  const sugar = page.getByLabel("Quantity of Sugar", { exact: true });
  await sugar.fill("6");
  // Somebody else wants to sign in: what would be lost is said first.
  await page.getByRole("button", { name: /^Account menu/ }).click();
  await page.getByRole("menuitem", { name: "Logout" }).click();
  await page.getByText("The sale in progress, and whatever else isn't saved, will be lost.").waitFor();
  await page.getByRole("button", { name: "Cancel", exact: true }).click();
  await page.getByRole("button", { name: "Hold", exact: true }).click();
  await page.getByText("Cart is empty").waitFor();

  // Each script shifts the Date it finds, and both run at the next load: -12 and +12 hours cancel
  // out, which makes it the 15th.
  await turnClock(12);
  await store(page, { pos_variants: [variant(1, 6), variant(2, 2, { price: 120 }), cream] });
  await openSale();
  await page.getByRole("button", { name: /^Hold/ }).click();
  await page.keyboard.press("Enter");
  await page.getByText("Only 2 of Sugar in stock.\nCream expired — Exp 03/2026. It cannot be sold.").waitFor();
  expect(await quantities()).toEqual(["1", "6", "1"]);

  await page.getByRole("button", { name: "Increase quantity of Perfume" }).click();
  // The cart holds 6 of Sugar and the stock is now 2, so one more is refused.
  await scan(page, variant(2, 0).barcode);
  await page.getByText("Only 2 in stock for this item.").waitFor();
  await sugar.fill("2");
  await page.getByRole("button", { name: "Remove Cream" }).click();
  expect(await page.getByRole("checkbox", { name: "Use for this sale" }).isChecked()).toBe(false);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.getByText("credit Rs. 1,050").waitFor();
  const [bill] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  // 2 × 100 + 2 × 100 = 400; at the new Sugar price of 120 it would be 440.
  expect([bill?.total, bill?.exchange]).toEqual([400, undefined]);
  expect(bill?.items.map(({ name, quantity, price }) => [name, quantity, price])).toEqual([
    ["Perfume", 2, 100],
    ["Sugar", 2, 100],
  ]);
});
