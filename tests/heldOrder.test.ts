/*
 * Two tests of orders put on hold and taken up later, each played through the sale page and
 * checked in the stored order. In the first, stock, price and date change while the bill waits. In
 * the second, the person at the PC changes: a cashier may look at a manager's quotation without
 * selling or losing it, and the manager then sells it on the terms he typed. Both reopen the page
 * between steps, so the held order has to outlast the page that made it.
 */
import { expect, test } from "vitest";
import type { Role } from "../shared/records/account";
import type { SaleOrder } from "../shared/records/sale";
import { PASSWORD } from "./helper/accounts";
import { clockScript } from "./helper/clock";
import { scan } from "./helper/scanner";
import { answerStop, stored } from "./helper/screens";
import { openShop, store } from "./helper/shop";

const variant = (id: number, stock: number, more = {}) => {
  const barcode = String(8_961_000_000_000 + id);
  return {
    ...{ id, productId: 100 + id, sku: barcode, barcode, price: 100, cost: 60, discount: 0, lowStockLimit: 0 },
    ...{ stock, ...more },
  };
};
/**
 * Its last day is 14 March, so it is good when the bill is held and expired when the bill is taken
 * up.
 */
const cream = variant(3, 5, { attributes: { expiry_date: "2026-03-14" } });
/** Another customer has brought a kurta back, and is still looking for one that fits. */
const exchanged = {
  ...{ id: "RTN-1", originalOrderId: "INV-0", type: "full", items: [], time: "2026-03-14T12:00:00Z" },
  ...{ refundTotal: 1_050, exchangeCredit: 1_050, cashRefund: 0 },
};
/**
 * Product ids 101 to 103 match the productId of variants 1 to 3. Tax is off, so the total is the
 * plain sum of the lines.
 */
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
  const quantities = () =>
    page
      .locator("[data-cart-quantity]")
      .evaluateAll((fields) => fields.map((each) => (each as HTMLInputElement).value));
  /** On the page alone, from the next time that it opens. */
  const turnClock = (hours: number) =>
    context.addInitScript(clockScript(new Date(Date.now() + hours * 3_600_000).toISOString()));

  await turnClock(-12);
  await openSale();
  for (const id of [1, 2, 3]) await scan(page, variant(id, 0).barcode);
  // A locator finds its field anew at each use, so this one still works after the page has been
  // reloaded.
  const sugar = page.getByLabel("Quantity of Sugar", { exact: true });
  await sugar.fill("6");
  // Somebody else wants to sign in: what would be lost is said first.
  await page.getByRole("button", { name: /^Account menu/ }).click();
  await page.getByRole("menuitem", { name: "Logout" }).click();
  await page.getByText("The sale in progress, and whatever else isn't saved, will be lost.").waitFor();
  // Cancelling must leave the cart as it was, since the same three goods are put on hold next.
  await page.getByRole("button", { name: "Cancel", exact: true }).click();
  await page.getByRole("button", { name: "Hold", exact: true }).click();
  await page.getByText("Cart is empty").waitFor();

  await turnClock(12);
  await store(page, { pos_variants: [variant(1, 6), variant(2, 2, { price: 120 }), cream] });
  await openSale();
  await page.getByRole("button", { name: /^Hold/ }).click();
  await page.keyboard.press("Enter");
  await page.getByText("Only 2 of Sugar in stock.\nCream expired — Exp 03/2026. It cannot be sold.").waitFor();
  // The 6 of Sugar stay although only 2 are left: taking a bill up warns but doesn't alter
  // quantities.
  expect(await quantities()).toEqual(["1", "6", "1"]);

  // Possible only with the new stock of 6, as there was a single Perfume when the bill was held.
  await page.getByRole("button", { name: "Increase quantity of Perfume" }).click();
  await scan(page, variant(2, 0).barcode);
  await page.getByText("Only 2 in stock for this item.").waitFor();
  await sugar.fill("2");
  await page.getByRole("button", { name: "Remove Cream" }).click();
  // The credit belongs to another customer's return, so it must not be ticked by itself; the
  // stored order's exchange is undefined for the same reason.
  expect(await page.getByRole("checkbox", { name: "Use for this sale" }).isChecked()).toBe(false);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.getByText("credit Rs. 1,050").waitFor();
  const [bill] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  expect([bill?.total, bill?.exchange]).toEqual([400, undefined]);
  expect(bill?.items.map(({ name, quantity, price }) => [name, quantity, price])).toEqual([
    ["Perfume", 2, 100],
    ["Sugar", 2, 100],
  ]);
});

test("the owner's quotation outlives whoever looks at it, and is sold with his terms", async () => {
  const { page, origin } = await openShop({
    entries: {
      pos_products: [{ id: 101, name: "Solar panel 550 W", attributes: {} }],
      pos_variants: [variant(1, 8, { price: 36_000 })],
      pos_customers: [{ id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 }],
    },
    as: "manager",
  });
  const openSale = async () => {
    await page.goto(`${origin}/pos`);
    await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
  };
  // Signs in through the page's own bridge, where the username equals the role. Without
  // `posDesktop` or its `login` the optional call does nothing, and the previous user would stay.
  // The page is then opened afresh.
  const comeIn = async (username: Role) => {
    await page.evaluate((input) => window.posDesktop?.login?.(input), { username, password: PASSWORD, role: username });
    await openSale();
  };
  const summary = page.getByRole("region", { name: "Order summary" });
  const total = summary.locator(".sum-total");
  // Waits for the quantity field at the end, so that no later step acts on a cart that is still
  // empty.
  const takeUp = async () => {
    await summary.getByRole("button", { name: "Hold 1" }).click();
    await page.getByRole("button", { name: /^1 Order 1/ }).dblclick();
    await page.getByLabel("Quantity of Solar panel 550 W", { exact: true }).waitFor();
  };
  // The number in the button's name counts the waiting orders, so "Hold 1" shows that the
  // quotation is back on hold.
  const isWaiting = () => summary.getByRole("button", { name: "Hold 1" }).waitFor();

  await openSale();
  await scan(page, variant(1, 0).barcode);
  // The second scan makes the quantity 2, which is 72,000 before the discount.
  await scan(page, variant(1, 0).barcode);
  await summary.getByRole("button", { name: "Credit", exact: true }).click();
  // Goes to whatever has the focus, so the click on Credit must have led to the customer search.
  await page.keyboard.type("bilal");
  await page.keyboard.press("Enter");
  await page.getByLabel("Order discount in rupees").fill("3000");
  await page.getByRole("switch", { name: "Apply tax to this sale" }).click();
  await page.getByLabel("Paid now (cash)").fill("20000");
  await summary.getByRole("button", { name: "Hold", exact: true }).click();
  await page.getByText(/^Paid now Rs. 20,000: typed for this order, and not taken yet/).waitFor();

  await comeIn("cashier");
  await takeUp();
  await summary.getByText("discount of Rs. 3,000 · tax exemption").waitFor();
  await page.keyboard.press("F12");
  await answerStop(page, /^Not on this bill: /, "Escape");
  // Clearing a taken-up order must put it back on hold, not delete it.
  await summary.getByRole("button", { name: "Clear", exact: true }).dblclick();
  await isWaiting();
  // The program ends while she looks at it again.
  await takeUp();
  await openSale();
  await isWaiting();

  await comeIn("manager");
  await takeUp();
  // 72,000 less 3,000 without tax. The text is read again until it fits, as the total may not be
  // drawn yet.
  await expect.poll(() => total.innerText()).toContain("69,000");
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  const [bill] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  // Of the 69,000, 20,000 is paid now and 49,000 goes on the khata.
  expect(bill).toMatchObject({ discount: 3000, tax: 0, khata: { paid: 20_000, onKhata: 49_000 } });
  await openSale();
  // The exact name has no number after it: once sold, the order no longer waits.
  await summary.getByRole("button", { name: "Hold", exact: true }).waitFor();
});
