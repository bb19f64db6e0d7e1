/*
 * Sets up a server PC and two counters, takes one counter through the pairing by hand, and lets
 * both sell with and without the network. The other counter is paired by a helper beforehand, so
 * that the timed part covers a single new PC. At the end all three PCs are asked for the same
 * summary, and they must agree on bills, cash and stock.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import { open, press, sell, stored } from "./helper/screens";
import { addCounter, addProduct, cutNetwork, openServer, pair, signInNew, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 12 };
/**
 * The beginning of a longer notice, found as a part of the text on the page.
 */
const AWAY = "The shop server does not answer. Cash sales go on";

/** What the owner does when a new PC shows its code. */
async function approve(page: Page, counterId: string, code: string): Promise<void> {
  await open(page, "Settings");
  await page.getByRole("tab", { name: "System" }).click();
  await page.getByLabel(`Code shown on ${counterId}`).fill(code);
  await press(page, "Approve");
}

/** What a PC knows of the shop: every bill once, the money for them, and what is left of the soap. */
async function knownAt(page: Page): Promise<{ bills: string[]; cash: number; stock: number | undefined }> {
  // The shop has a single article, so the first variant is the soap. Before a PC has received it,
  // the stock is undefined and not an error, which lets the summary be polled.
  const [sales, [soap]] = await Promise.all([
    stored<SaleOrder[]>(page, "pos_completed_orders"),
    stored<Variant[]>(page, "pos_variants"),
  ]);
  return {
    bills: sales.map(({ id }) => id).sort(),
    cash: sales.reduce((sum, { total }) => sum + total, 0),
    stock: soap?.stock,
  };
}

test("a new PC becomes a counter and sells at once; without the network all sell on, and lose nothing", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page: first }, { page: second }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
    openShop({ isNew: true }),
  ]);
  const owner = serverPc.page;
  await openServer(serverPc, url);
  await addProduct(owner, "Lux Soap", SOAP);
  const cashierSidebar = { "POS Sales": true, Orders: true, Customers: true, Purchases: true };
  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings: { cashierSidebar } });
  const cashiers = [await addCounter(owner, "Counter 1"), await addCounter(owner, "Counter 2")] as const;
  await pair(second, "Counter 2", url, owner);
  await second.reload();

  // The time runs from the first click on the new PC to its first bill on the owner's screen, with
  // the approval in between, and may be three minutes at most.
  const begun = Date.now();
  await first.getByText("Additional counter", { exact: false }).first().click();
  await press(first, /^Continue/);
  await first.getByLabel("Shop server address").fill(url);
  await press(first, /^Connect/);
  await press(first, "Yes, the codes match");
  await first.getByLabel("Counter created on the server PC").selectOption("Counter 1");
  await press(first, "Ask the administrator for approval");
  const code = first.locator("[aria-live=polite]").filter({ hasText: /^\d{6}$/ });
  // Reading the text waits until six digits are shown, so the owner is never handed a half-built
  // page's text.
  await approve(owner, "Counter 1", (await code.textContent()) ?? "");
  await press(first, "Connect this PC");
  await open(owner, "Sales History");

  await signInNew(first, cashiers[0]);
  await open(first, "POS Sales");
  await sell(first, SOAP.barcode);
  const [bill = ""] = (await knownAt(first)).bills;
  // Sales History was opened on the owner's PC before this sale, so the bill has to appear there
  // without a reload.
  await owner.getByText(bill).first().waitFor({ timeout: 5_000 });
  expect(Date.now() - begun).toBeLessThan(180_000);
  await signInNew(second, cashiers[1]);
  await open(second, "POS Sales");

  const mendNetwork = cutNetwork(serverPc);
  // Both counters sell while cut off, and neither can know of the other's bills. Their stock
  // figures differ until the network is back.
  await sell(second, SOAP.barcode);
  await sell(first, SOAP.barcode);
  await sell(second, SOAP.barcode);
  // These pages need the server, so they show the notice, while selling goes on.
  for (const name of ["Customers", "Purchases"]) {
    await open(first, name);
    await first.getByText(AWAY).first().waitFor();
  }

  mendNetwork();
  // One sale before the cut and three during it. Each PC must therefore come to 4 bills, 4 × 140 =
  // 560 in cash and 12 − 4 = 8 pieces. A bill counted twice or lost would upset all three figures.
  const sold = 4;
  const all = { bills: expect.objectContaining({ length: sold }), cash: sold * SOAP.price, stock: SOAP.stock - sold };
  await expect
    .poll(() => Promise.all([owner, first, second].map(knownAt)), { timeout: 10_000 })
    .toEqual([all, all, all]);
});
