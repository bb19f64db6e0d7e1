/*
 * Serves customers quickly while the server's answer to the bill before is held back, and checks
 * what each bill holds and where the typed letters go. Cutting the network gives back a function
 * that mends it, so the test decides at which letter or scan the late answer arrives. The first
 * test does this at a counter beside a server PC, once with a sale that is refused and once with
 * one that succeeds. The second needs one PC and looks at the message after a return in the same
 * way.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { SaleOrder } from "../shared/records/sale";
import { scan } from "./helper/scanner";
import { billNumbers, open, press, sell, stored } from "./helper/screens";
import { addProduct, cutNetwork, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const BOOK = { barcode: "8961014005559", price: 900, stock: 50 };
/** What is found by the end of the name that is being typed. */
const CLEANER = { barcode: "8961014007775", price: 250, stock: 50 };

/**
 * With 90 ms between the keys the page has time to react between two letters, as it has with a
 * person.
 */
const type = (page: Page, text: string) => page.keyboard.type(text, { delay: 90 });

/**
 * The customer starts with nothing owed, so the first credit sale is measured against the limit
 * alone. A limit of 0 doesn't stop a sale: Danish has one and buys for 900.
 */
async function addCustomer(page: Page, name: string, creditLimit: number): Promise<void> {
  const profile = { name, phone: "", address: "", city: "", status: "Active", creditLimit };
  const opening = { amount: 0, side: "due", date: "" };
  await submit(page, { kind: "profile", localId: null, expectedRevision: null, profile, opening });
}

test("on a slow line the next customer is served at once, and nobody's goods come on another one's bill", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
  ]);
  // Goods and customers are entered on the server PC before the counter joins, so the counter has
  // them from the start.
  await openServer(serverPc, url);
  await addProduct(serverPc.page, "Lux Soap", SOAP);
  await addProduct(serverPc.page, "Atlas", BOOK);
  await addProduct(serverPc.page, "Dish Cleaner", CLEANER);
  await addCustomer(serverPc.page, "Ali", 100);
  await addCustomer(serverPc.page, "Danish", 0);
  await openCounter(page, "Counter 1", url, serverPc.page);
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();

  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  const search = page.getByLabel("Customer name or phone");
  // A bill without a customer is shown as "cash". The texts are sorted, so the order in which
  // bills were stored doesn't matter.
  const bills = async () =>
    (await stored<SaleOrder[]>(page, "pos_completed_orders"))
      .map(
        ({ customerName = "cash", items }) =>
          `${customerName}: ${items.map(({ name, quantity }) => `${quantity} ${name}`)}`,
      )
      .sort();
  // The name is left without Enter, so the customer isn't chosen yet and a late answer can come
  // into the middle of it.
  const begin = async (name: string) => {
    await press(page, "Credit");
    await type(page, name);
  };

  // Ali is over his limit, which his bill learns while the next name is being typed.
  await scan(page, SOAP.barcode);
  await begin("ali");
  await page.keyboard.press("Enter");
  // The soap costs 140 and Ali's limit is 100, but with the line cut this answer can't come before
  // it is let through.
  let goOn = cutNetwork(serverPc);
  await page.keyboard.press("F12");
  await press(page, "Remove customer");
  await begin("dan");
  goOn();
  await page.getByText("The sale to Ali was not saved. It is on hold.").waitFor();
  // These letters belong to "danish". If the message had taken the cursor to the product search,
  // they would find the Dish Cleaner instead.
  await type(page, "ish");
  await page.keyboard.press("Enter");
  await scan(page, BOOK.barcode);
  await page.keyboard.press("F12");
  await invoice.waitFor();
  // Ali's soap must be neither stored nor on this bill. It waits on hold, which the next line
  // looks for.
  expect(await bills()).toEqual(["Danish: 1 Atlas"]);
  await page.getByRole("button", { name: "Hold 1", exact: true }).waitFor();

  // The first press beside the last receipt is one for the next customer.
  await begin("danish");
  await page.keyboard.press("Enter");
  await scan(page, SOAP.barcode);
  goOn = cutNetwork(serverPc);
  await page.keyboard.press("F12");
  // The lines of the bill under way are all that she sees: her keys are for what she has scanned since.
  await scan(page, BOOK.barcode);
  // The 3 is meant for the book just scanned. If the keys went to the bill under way, its soap
  // would become three.
  for (const key of ["Tab", "3", "Enter"]) await page.keyboard.press(key);
  await scan(page, CLEANER.barcode);
  // This takes away the cleaner, the last thing scanned, so the cash bill is left with three
  // books.
  await page.keyboard.press("Delete");
  await page.keyboard.press("F12");
  await press(page, "Remove customer");
  await begin("dan");
  goOn();
  await expect.poll(bills).toEqual(["Danish: 1 Atlas", "Danish: 1 Lux Soap", "cash: 3 Atlas"]);
  await type(page, "ish");
  // The name was typed in two halves around the late answer and must be whole, and no receipt may
  // have opened over it.
  expect([await search.inputValue(), await invoice.count()]).toEqual(["danish", 0]);
});

test("what tells of a return over the sale makes room for the first press beside it", async () => {
  // One code serves as both sku and barcode, and the goods are put straight into the stored data,
  // as no server takes part here.
  const codes = { sku: SOAP.barcode, barcode: SOAP.barcode };
  const { page } = await openShop({
    as: "manager",
    entries: {
      pos_products: [{ id: 1001, name: "Lux Soap", status: "Active" }],
      pos_variants: [{ ...SOAP, ...codes, id: 1, productId: 1001, cost: 60, lowStockLimit: 0, attributes: {} }],
    },
  });
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  // The number of the bill just made is scanned like a barcode to find the sale that the item
  // comes from.
  await scan(page, (await billNumbers(page))[0] ?? "");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await scan(page, SOAP.barcode);
  await page.keyboard.press("F12");
  await page.getByRole("button", { name: /^Confirm return · / }).press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();

  // The message about the return is still open here. This press has to close it and also start the
  // credit sale, or the letters would be lost.
  await press(page, "Credit");
  await type(page, "dan");
  const typed = await page.getByLabel("Customer name or phone").inputValue();
  expect([typed, await page.getByRole("dialog").count()]).toEqual(["dan", 0]);
});
