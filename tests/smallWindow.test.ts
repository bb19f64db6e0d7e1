/*
 * Fills a shop with very long names and large sums, opens it in two small windows, and goes from
 * page to page to see whether what is needed can still be pressed or read. isInReach tests this at
 * the points of the screen where a press would land, and showsBeginning looks at the first letter
 * of a text that is cut off. Neither of them scrolls, so the test brings an element into view
 * first where a page may be longer than the window.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { openShop } from "./helper/shop";

const LONG = "Haji Muhammad Usman Tariq Siddiqui and Sons General Trading Company of Gulshan-e-Iqbal, Karachi";
const RICE = `Basmati Rice ${LONG} ${LONG}`;
/**
 * Runs from right to left, so its beginning is at the right, the opposite side from the other
 * names.
 */
const URDU = "حاجی محمد عثمان طارق صدیقی اینڈ سنز جنرل ٹریڈنگ کمپنی گلشن اقبال کراچی";
const day = "2026-03-14";
const stamps = { createdAt: `${day}T05:00:00.000Z`, updatedAt: `${day}T05:00:00.000Z` };
/**
 * 2 × 1,250,000 gives the 2,500,000 of the sale below.
 */
const line = { cartId: "c1", productId: 1, name: RICE, sku: "8964000000017", quantity: 2, price: 1_250_000 };
const sale = {
  ...{ id: "INV-1", cashier: "Sana", items: [line], subtotal: 2_500_000, discount: 0, tax: 0, total: 2_500_000 },
  ...{ paymentMethod: "cash", time: `${day}T05:10:00.000Z`, businessDate: day, status: "completed" },
};
const purchase = {
  ...{ id: "P1", supplierId: 1, supplier: LONG, invoice: "1", supplierInvoice: "BILL-2026-0001/KHI", date: day },
  ...{ paymentMode: "Cash", status: "Received", totalCost: 1_000_000 },
  items: [{ productId: 1, name: RICE, sku: line.sku, qty: 1, cost: 1_000_000 }],
};
/**
 * The pages in the loop below need at least one row, or the wait for a button in the last column
 * would fail.
 */
const entries = {
  pos_products: [
    { id: 1, name: RICE, category: LONG, brand: LONG, status: "Active", attributes: {}, ...stamps },
    { id: 2, name: URDU, category: "", brand: "", status: "Active", attributes: {}, ...stamps },
  ],
  pos_variants: [
    { id: 1, productId: 1, sku: line.sku, barcode: line.sku, price: 1_250_000, cost: 1, discount: 0, stock: 9 },
    { id: 2, productId: 2, sku: "2", barcode: "2", price: 100, cost: 1, discount: 0, stock: 9 },
  ],
  pos_customers: [{ id: 1, name: LONG, phone: "03001234567", city: "Karachi", status: "Active", ...stamps }],
  pos_suppliers: [{ id: 1, name: LONG, phone: "03217654321", company: LONG, status: "Active", ...stamps }],
  pos_completed_orders: [sale],
  pos_purchases: [purchase],
  pos_expenses: [
    { id: "e1", date: day, category: "Electricity", description: LONG, amount: 1_000_000, paymentMethod: "Cash" },
  ],
  pos_cash_txns: [
    { id: "c1", date: day, direction: "in", head: "Other Income", amount: 1_000_000, method: "cash", party: LONG },
  ],
};

/** Whether a press in the middle and at both ends of something reaches it. */
const isInReach = (element: Locator) =>
  element.evaluate((target) => {
    const { left, right, top, bottom } = target.getBoundingClientRect();
    // elementFromPoint gives what lies on top at a point, and null outside the window, which
    // contains answers with false. A child such as an icon counts as a hit. The ends are tested 3
    // pixels inward, so that the very edge doesn't decide.
    return [left + 3, (left + right) / 2, right - 3].every((x) =>
      target.contains(document.elementFromPoint(x, (top + bottom) / 2)),
    );
  });

/** Whether the first letter of a text that is cut off can be seen. */
const showsBeginning = (text: Locator) =>
  text.evaluate((element) => {
    // A range around the first character alone gives the place of that letter. The element has to
    // begin with plain text for this.
    const letter = document.createRange();
    letter.setStart(element.firstChild as Text, 0);
    letter.setEnd(element.firstChild as Text, 1);
    const [first, box] = [letter.getBoundingClientRect(), element.getBoundingClientRect()];
    // Both sides are compared, because the first letter may stand left or right. One pixel is
    // allowed for rounding.
    return first.width > 0 && first.left >= box.left - 1 && first.right <= box.right + 1;
  });

test.each([
  [911, 512],
  [1024, 700],
])("in a window of %i × %i nothing that is needed lies out of reach", async (width, height) => {
  // The given time, 11:00 at UTC+5, is 06:00 UTC and so 50 minutes after the sale at 05:10.
  const { page, origin } = await openShop({ entries, as: "manager", now: `${day}T11:00:00+05:00` });
  await page.setViewportSize({ width, height });

  for (const path of ["customers", "suppliers", "purchases", "sales-history", "inventory", "cash-book", "expenses"]) {
    await page.goto(`${origin}/${path}`);
    const buttons = page.locator("td:last-child :is(button, a)");
    await buttons.first().waitFor();
    await buttons.first().scrollIntoViewIfNeeded();
    for (const button of await buttons.all()) {
      // Path and label are in the comparison so that a failure names the button. expect.anything()
      // accepts an empty label, too.
      expect([path, await button.innerText(), await isInReach(button)]).toEqual([path, expect.anything(), true]);
    }
  }

  await page.goto(`${origin}/inventory`);
  // No column of dashes takes the room from the names.
  const name = await page.getByRole("cell", { name: /^Basmati Rice/ }).boundingBox();
  // Without a box the width is undefined, which fails as well.
  expect(name?.width).toBeGreaterThan(200);

  await page.goto(`${origin}/customers/1/ledger`);
  const title = page.getByRole("heading", { name: "Customer Ledger" });
  await title.waitFor();
  expect(await isInReach(title)).toBe(true);

  await page.goto(`${origin}/purchases/new`);
  const item = page.locator("[name=item]");
  await item.waitFor();
  expect(await isInReach(item)).toBe(true);

  await page.goto(`${origin}/inventory/print-labels`);
  expect(await showsBeginning(page.getByText(URDU).first())).toBe(true);
  await page.getByText("Basmati Rice").first().click();
  const print = page.getByRole("button", { name: "Print Labels", exact: false }).last();
  await print.scrollIntoViewIfNeeded();
  expect(await isInReach(print)).toBe(true);

  await page.goto(`${origin}/receipt-designer`);
  const copy = page.getByRole("button", { name: "Make editable copy" }).first();
  await copy.waitFor();
  expect(await isInReach(copy)).toBe(true);

  await page.goto(`${origin}/pos`);
  await page.getByRole("combobox", { name: "Search or scan a product" }).fill(line.sku);
  await page.keyboard.press("Enter");
  const remove = page.getByRole("button", { name: /^Remove / });
  // Both layouts are tested with the same locator, which is looked up afresh at each use. Two
  // toggles lead back to the first layout.
  for (const _layout of ["table", "cards"]) {
    await remove.waitFor();
    expect(await isInReach(remove)).toBe(true);
    await page.getByRole("button", { name: "Toggle cart table view" }).click();
  }
  await remove.click();
  await page.getByRole("button", { name: "Return Order" }).click();
  await page.getByRole("button", { name: /INV-1/ }).click();
  const returned = await page.getByRole("cell", { name: /^Basmati Rice/ }).boundingBox();
  expect(returned?.width).toBeGreaterThan(150);
  await page.getByRole("button", { name: "Close return" }).click();

  const settings = page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "Settings" });
  expect(await isInReach(settings)).toBe(true);
  await settings.click();
  await page.getByRole("heading", { name: "Settings" }).first().waitFor();
  // Opening the page must not push its button away, so it is tested again as the current one.
  expect([await settings.getAttribute("aria-current"), await isInReach(settings)]).toEqual(["page", true]);
});
