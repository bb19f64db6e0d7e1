import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import { clockScript } from "./helper/clock";
import { openFaultyServer } from "./helper/faultyServer";
import { atEnd, startHost, stopHost } from "./helper/host";
import { finishSale, open, press, putInCart, stored } from "./helper/screens";
import { addProduct, openCounter, openServer, serverProcess, signIn, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 12 };

async function chooseCredit(page: Page): Promise<void> {
  await page.getByRole("button", { name: /^Walk-in customer/ }).press("Enter");
  await page.keyboard.type("bilal");
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Credit (on account)" }).press("Space");
}

/** What a PC knows of the shop: what Bilal owes, what is left of the soap, and what became of every bill. */
async function knownAt(page: Page) {
  const [account, [soap], sales] = await Promise.all([
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
    stored<Variant[]>(page, "pos_variants"),
    stored<SaleOrder[]>(page, "pos_completed_orders"),
  ]);
  return {
    owed: account.reduce((sum, { debit, credit }) => sum + debit - credit, 0),
    stock: soap?.stock,
    bills: sales.map(({ paymentMethod, status }) => `${paymentMethod} ${status}`).sort(),
  };
}

test("a credit sale that was withdrawn counts nowhere, and a fault of the server withdraws none", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const server = await openFaultyServer();
  const counter = await openShop({ isNew: true });
  const owner = server.page;
  await openServer(server, url);
  await addProduct(owner, "Lux Soap", SOAP);
  const profile = { name: "Bilal Khan", phone: "03001234567", address: "", city: "", status: "Active", creditLimit: 0 };
  const opening = { amount: 0, side: "due", date: "" };
  await submit(owner, { kind: "profile", localId: null, expectedRevision: null, profile, opening });
  const { page } = counter;
  // With the rights that every cashier has who was given no others.
  const cashier = await openCounter(page, "Counter 1", url, owner);
  await open(page, "POS Sales");

  server.nextFault("fails");
  await putInCart(page, SOAP.barcode);
  await chooseCredit(page);
  await page.keyboard.press("F12");
  await finishSale(page);
  expect(server.hadFault()).toBe(true);
  const sold = { owed: 140, stock: 11, bills: ["Credit completed"] };
  await expect.poll(() => Promise.all([owner, page].map(knownAt))).toEqual([sold, sold]);

  const program = serverProcess(server);
  const goOn = async () => void process.kill(program, "SIGCONT");
  // A program that stands still can't be ended either.
  atEnd(goOn);
  server.nextFault("stands still");
  await putInCart(page, SOAP.barcode);
  await chooseCredit(page);
  // An order that has waited goes with its bill, and comes back without it.
  await page.getByRole("button", { name: "Hold", exact: true }).click();
  await page.getByText("Cart is empty").waitFor();
  const isWaiting = page.getByRole("button", { name: "Hold 1", exact: true });
  await isWaiting.click();
  await page.keyboard.press("Enter");
  await isWaiting.waitFor({ state: "hidden" });
  await page.keyboard.press("F12");
  await page.getByText("A shop credit sale to Bilal Khan for Rs. 140 needs recovery").waitFor();
  expect(server.hadFault()).toBe(true);
  // What may be sold is neither in the cart any more nor on hold.
  await page.getByText("Cart is empty").waitFor();
  expect(await isWaiting.count()).toBe(0);

  // Two minutes later, after the cashier has tried what everybody tries.
  await stopHost(counter.host);
  const later = clockScript(new Date(Date.now() + 120_000).toISOString());
  await page.goto(await startHost(counter.folder, { clock: later }).ready);
  await signIn(page, cashier);
  await open(page, "POS Sales");
  await press(page, "Withdraw it");
  await page.getByText("If it has reached the shop server, it is cancelled there").waitFor();
  // It comes back by itself, and is paid at once.
  await page.getByRole("checkbox", { name: "Credit (on account)" }).press("Space");
  await page.keyboard.press("F12");
  await finishSale(page);

  await goOn();
  const all = { owed: 140, stock: 10, bills: ["Cash completed", "Credit completed", "Credit fully_returned"] };
  await expect.poll(() => Promise.all([owner, page].map(knownAt))).toEqual([all, all]);
  await open(owner, "Orders");
  await owner.getByText("Shared sales awaiting review: 0.").waitFor();
});
