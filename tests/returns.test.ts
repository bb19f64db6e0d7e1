/*
 * Tries three ways of bringing goods back at the sale screen: with the receipt's number, by
 * exchange, and without a bill. Before each test a new shop is opened with three articles and two
 * bills, and its page is put into the variable that the short helpers below use. The tests work
 * with scans and keys where they can, then read the stored returns and bills. The expected amounts
 * follow from the bills' two discounts, one per piece and one on the whole bill.
 */
import type { Page } from "playwright-core";
import { beforeEach, expect, test } from "vitest";
import type { SaleOrder } from "../shared/records/sale";
import type { SaleReturn } from "../shared/records/saleReturn";
import { scan as scanOn } from "./helper/scanner";
import { stored as storedAt } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * Gives codes of 13 digits, such as 8961000000001 for article 1.
 */
const barcode = (id: number) => String(8_961_000_000_000 + id);
const NAMES = ["Polo Shirt", "Cotton Kurta", "Leather Belt"];
const goods = NAMES.map((name, place) => ({ id: place + 1, name, sku: `S-${place + 1}`, barcode: barcode(place + 1) }));
const TIME = new Date();

/** A bill of the first so many goods, two of each, with 400 off. */
const bill = (id: string, days: number, count: number) => ({
  id,
  cashier: "Sana",
  items: goods.slice(0, count).map(({ id: productId, ...names }) => {
    // Each piece was 1,000 and sold for 900. The 400 off the whole bill are shared out as well:
    // with two articles, 400 of 3,600 is a ninth, so a piece returns 800; with three, 400 of 5,400
    // leaves 833.33, which is given back as 833.
    return {
      ...names,
      cartId: `${productId}-`,
      productId,
      quantity: 2,
      price: 900,
      originalPrice: 1_000,
      discount: 100,
    };
  }),
  subtotal: 1_800 * count,
  discount: 400,
  tax: 0,
  total: 1_800 * count - 400,
  paymentMethod: "Cash",
  time: new Date(TIME.getTime() - days * 86_400_000).toISOString(),
  status: "completed",
});

let page: Page;
beforeEach(async () => {
  // Product ids start at 101 and variant ids at 1, so one taken for the other finds nothing.
  const entries = {
    pos_products: goods.map(({ id, name }) => ({ id: 100 + id, name, status: "Active", image: "", attributes: {} })),
    pos_variants: goods.map(({ id, sku, barcode }) => {
      // Today's price is 1,000 without a discount, unlike the 900 on the old bills. A return
      // therefore shows by its amount which price it went by.
      return {
        id,
        sku,
        barcode,
        productId: 100 + id,
        price: 1_000,
        cost: 500,
        discount: 0,
        stock: 10,
        lowStockLimit: 1,
      };
    }),
    pos_completed_orders: [bill("A-102", 1, 3), bill("A-101", 400, 2)],
    pos_tax_enabled: false,
  };
  ({ page } = await openShop({ entries, as: "manager" }));
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
});

const press = (key: string) => page.keyboard.press(key);
const scan = (code: string) => scanOn(page, code);
const dialog = (name: string) => page.getByRole("dialog", { name, exact: true });

const stored = <Row>(key: "pos_returns" | "pos_completed_orders") => storedAt<Row[]>(page, key);
/**
 * Makes one line of text per return, as in “A-101 Polo Shirt×1 800”. Joining turns a missing order
 * number into nothing, so a return without a bill begins with a space.
 */
const returned = async () =>
  (await stored<SaleReturn>("pos_returns")).map(({ originalOrderId, items, refundTotal }) =>
    [originalOrderId, ...items.map(({ name, returnQty }) => `${name}×${returnQty}`), refundTotal].join(" "),
  );

test("a shirt comes back with its receipt: two scans and three keys, however old the bill is", async () => {
  await press("F11");
  await dialog("Return an item").waitFor();
  // The number is scanned in small letters, yet must find bill A-101, which is 400 days old.
  await scan("a-101");
  await dialog("Return order").waitFor();
  // The cursor is in a quantity: the code must not become one.
  await scan(barcode(1));
  await press("F12");
  await dialog("Confirm return").waitFor();
  // A second press, and the next customer's scan, save nothing more.
  await page.evaluate(() => {
    // Both clicks happen in one go inside the page, on the button that has the focus, so the
    // second comes before the page has had a chance to answer the first.
    const button = document.activeElement as HTMLButtonElement;
    button.click();
    button.click();
  });
  await dialog("Return saved").waitFor();
  await scan(barcode(2));
  // One entry with one shirt proves that neither the second click nor the later scan of a kurta
  // was saved.
  expect(await returned()).toEqual(["A-101 Polo Shirt×1 800"]);
  await press("Escape");
  await dialog("Return saved").waitFor({ state: "detached" });
});

test("an exchange pays for its own customer's new goods, also when the next customer is served first", async () => {
  await press("F11");
  // Only A-102 has a belt on it, so a single order is found. Older orders must have finished
  // loading before Enter, or the list could still change under the key.
  await scan(barcode(3));
  await page.getByText("Showing 1–1 of 1 orders").waitFor();
  await page.getByText("Loading older orders").waitFor({ state: "hidden" });
  await press("Enter");
  await dialog("Return order").waitFor();
  // The cursor is at the belt that was scanned, the last one of the bill.
  await press("ArrowRight");
  await press("Shift+Tab");
  // One step back from the belt is the kurta, the line before it, which shows where the cursor
  // was.
  expect(await page.evaluate(() => document.activeElement?.getAttribute("aria-label"))).toContain("Cotton Kurta");
  await page.getByRole("button", { name: "Return & Exchange" }).press("Enter");
  await page.getByText("Add the replacement product to the cart").waitFor();
  await scan(barcode(2));
  // The exchange is put aside with its replacement in the cart. Its credit must go with it and not
  // stay behind for whoever is served next.
  await page.getByRole("button", { name: "Hold", exact: true }).click();
  await page.getByText("Cart is empty").waitFor();
  await scan(barcode(1));
  await press("F12");
  await dialog("Sale invoice").waitFor();
  await press("Escape");
  // Reads the newest bill, which comes first in the list. After the next customer's sale it must
  // have no exchange at all.
  const paidWith = async () => (await stored<SaleOrder>("pos_completed_orders"))[0]?.exchange?.amount;
  expect(await paidWith()).toBeUndefined();

  await page.getByRole("button", { name: /^Hold/ }).click();
  await press("Enter");
  await page.getByRole("button", { name: /^Complete Exchange/ }).waitFor();
  await press("F12");
  await expect.poll(paidWith).toBe(833);
  // The new kurta costs 1,000 and the credit is 833, so 167 are left to pay and no cash is handed
  // back.
  expect(await stored("pos_returns")).toMatchObject([{ exchangeCredit: 833, exchangeSaleTotal: 1_000, cashRefund: 0 }]);
});

test("goods without a bill come back at their price of today", async () => {
  await press("F11");
  await page.getByRole("button", { name: "No bill? Return without receipt" }).press("Enter");
  await dialog("Return without receipt").waitFor();
  // Scanning the same code twice counts two pieces, and the button then names 2 × 1,000.
  await scan(barcode(2));
  await scan(barcode(2));
  await press("F12");
  await page.getByRole("button", { name: "Confirm return · Rs. 2,000" }).press("Enter");
  await expect.poll(returned).toContain(" Cotton Kurta×2 2000");
});
