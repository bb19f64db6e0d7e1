/*
 * Takes a cashier through a working day twice, on a shop's only PC and at a counter linked to a
 * server, with the same steps. They come in two rounds: one with the usual rights, one after
 * returns, payments and more pages are allowed. The first round makes the credit sale whose debt
 * the second reduces, and it needs an open exchange credit of 100, which each test must provide
 * beforehand. At the end the stored records must give the same figures both times.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { LedgerEntry } from "../shared/records/ledger";
import type { SaleOrder } from "../shared/records/sale";
import type { SaleReturn } from "../shared/records/saleReturn";
import { PASSWORD } from "./helper/accounts";
import { scan } from "./helper/scanner";
import { finishSale, open, press, putInCart, sell, stored } from "./helper/screens";
import { addProduct, ask, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop, store } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 100, stock: 50 };
/** What every cashier lacks who was given no other rights. */
const MORE_RIGHTS = { canProcessReturn: true, canReceivePayment: true };
/**
 * One test stores this under pos_cashier_sidebar, the other sends it to the server as
 * cashierSidebar.
 */
const MORE_PAGES = { Customers: true, Orders: true, "POS Sales": true, "Day Close": true };

async function chooseCustomer(page: Page, name: string): Promise<void> {
  // The name is typed without a click into any field, so what opens here has to hold the focus;
  // Enter then takes the customer found.
  await press(page, /^Walk-in customer/);
  await page.keyboard.type(name);
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).check();
}

async function takeBack(page: Page, invoice: string, answer: string): Promise<void> {
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  // The invoice number is scanned first and the barcode of the item second. Each dialog has to be
  // open before its scan, or the digits would land elsewhere.
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  await scan(page, invoice);
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await scan(page, SOAP.barcode);
  await press(page, answer);
}

/** What nobody has to allow her: to sell, for cash and on account, to wait, and to write down a new customer. */
async function workWithUsualRights(page: Page): Promise<void> {
  await open(page, "Customers");
  await press(page, "Add Customer");
  await page.getByLabel(/^Name/).fill("Farida");
  await page.getByLabel(/^Phone/).fill("0300-7654321");
  await page.keyboard.press("Enter");
  await page.getByRole("row", { name: /Farida/ }).waitFor();

  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  // This sale puts a debt of 100 on the new customer and no money into the drawer.
  await putInCart(page, SOAP.barcode);
  await chooseCustomer(page, "farida");
  await page.keyboard.press("F12");
  await finishSale(page);

  await putInCart(page, SOAP.barcode);
  await press(page, "Hold");
  await page.getByText("Cart is empty").waitFor();
  await press(page, /^Hold/);
  await page.keyboard.press("Enter");
  await page.getByLabel(/^Cart item /).waitFor();
  // Somebody else has taken goods back for it.
  await page.getByRole("checkbox", { name: "Use for this sale" }).check();
  await page.keyboard.press("F12");
  await finishSale(page);
}

/** What she needs a right for: with it, nothing else stands in her way. */
async function workWithMoreRights(page: Page, invoice: string, drawer: number): Promise<void> {
  // The refund of 100 is paid in cash, which cancels one cash sale in the drawer.
  await takeBack(page, invoice, "Review return");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.keyboard.press("Escape");

  await open(page, "Customers");
  await page.getByLabel("Receive Payment from Farida", { exact: true }).click();
  await page.getByLabel("Amount received (Rs.)").fill("80");
  await press(page, "Save Payment");
  await page.getByRole("tab", { name: "Collection" }).click();
  // With the 80 corrected to 60, 100 - 60 = 40 is still owed, and the refusal to delete must name
  // that sum.
  await press(page, /^Edit Rs. 80/);
  await page.getByLabel("Edit amount").fill("60");
  await press(page, "Save");
  await page.getByRole("button", { name: /^Edit Rs. 60/ }).waitFor();

  await page.getByRole("tab", { name: "Customers", exact: true }).click();
  await press(page, "Delete Farida");
  await page.getByText("Farida still owes the shop Rs. 40. Only the administrator can delete this customer.").waitFor();
  await press(page, "OK, Got It");

  await open(page, "Day Close");
  // On the only PC, 100 from the cash sale less 100 refunded plus 60 received makes 60. The
  // counter has made one more cash sale of 100, hence 160. The sale on account and the exchange
  // add nothing.
  await page.getByLabel("Counted cash").fill(String(drawer));
  // A double press must close the day once: the expected list has one record, and toMatchObject
  // compares the length of an array too.
  await page.getByRole("button", { name: "Close day" }).dblclick({ delay: 40 });
  await expect.poll(() => stored<DayCloseRecord[]>(page, "pos_day_closes")).toMatchObject([{ difference: 0 }]);
  await page.getByText(/^(?:Day closed|Drawer counted)/).waitFor();
  expect(await page.getByText("Enter valid opening").count()).toBe(0);
}

/** The day as the PC has stored it. */
async function checkDay(page: Page): Promise<void> {
  const [sales, returns, ledger] = await Promise.all([
    stored<SaleOrder[]>(page, "pos_completed_orders"),
    stored<SaleReturn[]>(page, "pos_returns"),
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
  ]);
  expect(sales.filter(({ exchange }) => exchange)).toMatchObject([{ total: 100 }]);
  // The newest comes first: today's return was paid out in cash, while the earlier exchange paid
  // none and counts as settled, because the bill above has used its credit.
  expect(returns.map(({ exchangeSettled, cashRefund }) => [Boolean(exchangeSettled), cashRefund])).toEqual([
    [false, 100],
    [true, 0],
  ]);
  // Debits less credits come to 100 - 60 = 40, however the correction of the payment was booked.
  expect(ledger.reduce((sum, { debit, credit }) => sum + debit - credit, 0)).toBe(40);
}

test("a cashier works all day on the only PC of a shop that has sold for years", async () => {
  const line = { cartId: "1-", productId: 1, name: "Soap", sku: "S-1", quantity: 1, price: 100 };
  const old = { cashier: "Omar", items: [line], subtotal: 100, discount: 0, tax: 0, total: 100, paymentMethod: "Cash" };
  const yesterday = "2026-03-13T10:30:00+05:00";
  const entries = {
    pos_tax_enabled: false,
    pos_products: [{ id: 7, name: "Soap" }],
    pos_variants: [{ id: 1, productId: 7, sku: "S-1", ...SOAP, cost: 80, discount: 0, lowStockLimit: 0 }],
    pos_customers: [{ id: 1, name: "Bilal", phone: "03001234567" }],
    pos_completed_orders: [{ ...old, id: "A-1", time: yesterday, status: "fully_returned" }],
    // The manager's exchange.
    pos_returns: [
      {
        ...{ id: "RTN-1", originalOrderId: "A-1", type: "full", items: [{ ...line, returnQty: 1 }], time: yesterday },
        ...{ refundTotal: 100, exchangeCredit: 100, cashRefund: 0, returnedBy: "Bilal Ahmed" },
      },
    ],
  };
  // By day: a new shop's first night has the date of the day to come, and closing that one is asked about.
  const { page, origin } = await openShop({ entries, as: "cashier", now: "2026-03-14T10:30:00+05:00" });
  // This round runs before further rights are stored, so it shows that it needs none of them.
  await workWithUsualRights(page);

  const signIn = (role: string) =>
    page.evaluate((typed) => window.posDesktop?.login?.(typed), { username: role, password: PASSWORD, role });
  await signIn("admin");
  // Both are stored while the admin is signed in. The cashier then signs in again and the page is
  // loaded anew, so that she goes on with the new rights.
  await store(page, { pos_cashier_sidebar: MORE_PAGES, pos_cashier_perms: MORE_RIGHTS });
  await signIn("cashier");
  await page.goto(origin);
  await workWithMoreRights(page, "INV-1", 60);
  await checkDay(page);
});

test("a cashier works all day at a counter", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const server = await openShop({ as: "admin", entries: { pos_tax_enabled: false } });
  const { page } = await openShop({ isNew: true });
  const owner = server.page;
  await openServer(server, url);
  await addProduct(owner, "Soap", SOAP);
  await openCounter(page, "Counter 1", url, owner);
  // A change must name the revision it builds on, so the current one is asked for each time, with
  // null while there is no policy. The poll waits until the change has reached the counter, where
  // the next steps rely on it.
  const allow = async (permissions: object) => {
    const { cashierPolicy } = (await ask(owner, "customer", { op: "status" })) as { cashierPolicy?: unknown };
    const { revision = null } = (cashierPolicy ?? {}) as { revision?: number };
    await submit(owner, { kind: "cashierPolicy", expectedRevision: revision, permissions });
    await expect.poll(() => stored(page, "pos_cashier_perms")).toMatchObject(permissions);
  };
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  const [exchanged] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  await allow(MORE_RIGHTS);
  const quantities = { [exchanged?.items[0]?.cartId ?? ""]: 1 };
  // With exchanging, the 100 stay as credit instead of being paid out, and the first round then
  // spends them.
  await submit(page, { kind: "return", orderId: exchanged?.id, quantities, reason: "Torn", exchanging: true });
  // The rights are taken away again, because the first round has to do without them.
  await allow({ canProcessReturn: false, canReceivePayment: false });
  await workWithUsualRights(page);

  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings: { cashierSidebar: MORE_PAGES } });
  await allow(MORE_RIGHTS);
  const bills = await stored<SaleOrder[]>(page, "pos_completed_orders");
  // Of the four bills made at the counter this leaves out the one already returned, the one paid
  // with the credit and the one on account. The cash sale of the first round remains.
  const forCash = bills.find(({ id, exchange, khata }) => id !== exchanged?.id && !exchange && !khata);
  await workWithMoreRights(page, forCash?.id ?? "", 160);
  await checkDay(page);
});
