/*
 * Plays through what becomes of a held order and an open cart when the server goes back to a
 * backup older than the honey and the customer in them. The first server gives numbers to honey
 * and Bilal; the next one, opened from the backup, gives the same numbers to milk and Zubair while
 * the counter's process is frozen. The counter then wakes, signs in again, sells for cash and
 * looks at its day close, and the outcome is read from the new server's own records. Each stage
 * needs the state that the one before has left.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { calendarBusinessDay } from "../shared/day/businessDay";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import { atEnd, stopHost, temporaryFolder } from "./helper/host";
import { answerStop, finishSale, open, press, putInCart, stored } from "./helper/screens";
import { addProduct, allowCashiers, ask, openCounter, openServer, signIn, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const HONEY = { barcode: "8961014005559", price: 900, stock: 20 };
const MILK = { barcode: "8961014007775", price: 250, stock: 30 };
const COPY = "kept-apart";

/**
 * Both nulls stand for a profile that doesn't exist yet. The opening amount of 0 keeps the account
 * empty, so that a later payment of 500 shows as a plain advance.
 */
const addCustomer = (page: Page, name: string) => {
  const profile = { name, phone: "", address: "", city: "", status: "Active", creditLimit: 0 };
  const opening = { amount: 0, side: "due", date: "" };
  return submit(page, { kind: "profile", localId: null, expectedRevision: null, profile, opening });
};
/** The number of what came into the shop last. */
const newestId = async (page: Page, key: "pos_variants" | "pos_customers") =>
  Math.max(...(await stored<{ id: number }[]>(page, key)).map(({ id }) => id));
const cartItem = (page: Page, name: string) => page.getByLabel(new RegExp(`^Cart item .*${name}`)).first();

/**
 * Needs Bilal's payment to be on this page already: the wait for the advance of Rs. 500 ends only
 * when he is chosen and his account is known, so a caller can press Hold straight afterwards.
 */
async function putOnCredit(page: Page): Promise<void> {
  await putInCart(page, HONEY.barcode);
  await press(page, "Credit");
  await page.getByLabel("Customer name or phone").fill("Bilal");
  await page.keyboard.press("Enter");
  await page.getByText("Rs. 500 advance").waitFor();
}

test("a held order and the open cart are sold to nobody else over a copy that has given their numbers to others", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const folder = await temporaryFolder();
  const dialogs = join(folder, "answer");
  // The file holds the path of the shop's database. Both servers are opened with the same options,
  // and so with the same answer and the same backup folder.
  await writeFile(dialogs, join(folder, "shop.kvrodb"));
  const onServer = { as: "admin", entries: { pos_tax_enabled: false, backup_path: folder }, dialogs } as const;
  const [broken, counter] = await Promise.all([
    openShop(onServer),
    openShop({ isNew: true, entries: { backup_path: folder } }),
  ]);
  const till = counter.page;
  await openServer(broken, url);
  await addProduct(broken.page, "Lux Soap", SOAP);
  await allowCashiers(broken.page, {
    pages: ["POS Sales", "Orders", "Customers", "Day Close"],
    actions: ["Customers:account"],
    rights: ["canCompleteSale", "canCreditSale", "canHoldOrder", "canEditCart", "canReceivePayment"],
  });
  const cashier = await openCounter(till, "Counter 1", url, broken.page);
  await open(till, "POS Sales");
  // The backup has to come before honey and Bilal are added. Made any later, it would contain
  // them, and their numbers would not be free for milk and Zubair.
  await ask(broken.page, "server", { op: "backup", password: COPY });

  // Since the copy: honey, Bilal, and what he has paid.
  await addProduct(broken.page, "Honey", HONEY);
  await addCustomer(broken.page, "Bilal");
  await expect.poll(async () => (await stored(till, "pos_customers")).length).toBe(1);
  // Read from the counter's own storage, because its carts refer to goods and people by these
  // numbers.
  const [honey, bilal] = [await newestId(till, "pos_variants"), await newestId(till, "pos_customers")];
  const payment = { amount: 500, date: calendarBusinessDay(Date.now()), method: "cash", refNo: "", description: "" };
  await submit(till, { kind: "receive", localId: bilal, ...payment });
  await putOnCredit(till);
  // Hold empties the cart, so the second call fills a new one. From here on the counter has one
  // held and one open bill for the same honey and the same customer.
  await press(till, "Hold");
  await putOnCredit(till);

  // The counter hears nothing until the next server has given both numbers to others.
  await stopHost(broken.host);
  const goOn = () => counter.host.kill("SIGCONT");
  // Registered before the process is stopped, so that a failure further down doesn't leave it
  // frozen. A stopped process doesn't act on an ordinary request to end until it gets SIGCONT.
  atEnd(async () => void goOn());
  counter.host.kill("SIGSTOP");
  const { page: owner } = await openShop(onServer).then(async (next) => {
    await openServer(next, url, COPY);
    return next;
  });
  await addProduct(owner, "Milk", MILK);
  await addCustomer(owner, "Zubair");
  // The match also fixes the length of the list: Zubair is the only customer, and he has Bilal's
  // number. Together with the same check for milk, this proves the clash before the counter wakes
  // up.
  await expect.poll(() => stored(owner, "pos_customers")).toMatchObject([{ id: bilal, name: "Zubair" }]);
  expect(await newestId(owner, "pos_variants")).toBe(honey);
  goOn();

  await till.getByText("Please sign in again.").waitFor({ timeout: 60_000 });
  await signIn(till, cashier);
  await open(till, "POS Sales");
  await cartItem(till, "Honey").waitFor();
  const question = till.getByText("This bill was for Bilal. Choose the customer again.");
  await question.waitFor();
  // With the question still open, F12 must not complete the bill. Escape closes the message, and
  // only “Sell for cash” lets the next F12 through.
  await till.keyboard.press("F12");
  await answerStop(till, "Choose the customer again, or press “Sell for cash”.", "Escape");
  await press(till, "Sell for cash");
  await till.keyboard.press("F12");
  await finishSale(till);

  // The cart is empty after the sale, so this brings the held order back. It must ask the same
  // question, as it was put aside with the same old customer number.
  await press(till, /^Hold/);
  await till.keyboard.press("Enter");
  await cartItem(till, "Honey").waitFor();
  await question.waitFor();

  const bills = () => stored<SaleOrder[]>(owner, "pos_completed_orders");
  // A productId of null means the line keeps its name and price, 900, but points to no goods. With
  // honey's old number in it, it would point to milk.
  await expect.poll(bills).toMatchObject([{ total: HONEY.price, items: [{ name: "Honey", productId: null }] }]);
  expect((await bills())[0]).not.toHaveProperty("customerId");
  // The number that once meant honey now finds milk, still with all 30 pieces. A sale booked by
  // number would have left 29.
  const milk = (await stored<Variant[]>(owner, "pos_variants")).find(({ id }) => id === honey);
  expect(milk).toMatchObject({ barcode: MILK.barcode, stock: MILK.stock });

  // Bilal's money lies in the drawer, and in no account.
  await open(till, "Day Close");
  await till
    .getByText("lacks 1 payment for Rs. 500 of this drawer. So Rs. 500 more lies in it than expected.")
    .waitFor();
  await press(owner, /^Notifications/);
  await press(owner, /Bills or payments are missing/);
  await press(owner, "Acknowledge review");
  // The list is opened afresh, so that the absence of the message is seen after the
  // acknowledgement.
  await press(owner, /^Notifications/);
  await owner.getByText("Bills or payments are missing").waitFor({ state: "hidden" });
});
