/*
 * Sets up a shop server, a counter that belongs to it, and a second server opened from a copy of
 * the same shop. The counter sells once while connected, is cut off, tries to join the second
 * server and then sells again. Both bills must reach its own server and none the other.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { temporaryFolder } from "./helper/host";
import { billNumbers, open, press, sell, signOut } from "./helper/screens";
import {
  addCounter,
  addProduct,
  allowCashiers,
  ask,
  cutNetwork,
  openCounter,
  openServer,
  signIn,
} from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const KEPT = "kept-apart";
const TILL = "Counter 1";

test("a stranger's server with the shop's id gets nothing of a counter, which goes on with its own", async () => {
  const [url, strangersUrl] = [`https://127.0.0.1:${testPort()}`, `https://127.0.0.1:${testPort()}`];
  const copies = await temporaryFolder();
  const dialogs = join(copies, "answer");
  // This file holds the path of the copy, and both servers are given it as their dialogs.
  await writeFile(dialogs, join(copies, "shop.kvrodb"));
  const onServer = { as: "admin", entries: { pos_tax_enabled: false, backup_path: copies }, dialogs } as const;
  const [own, till, stranger] = await Promise.all([
    openShop(onServer),
    openShop({ isNew: true, entries: { backup_path: copies } }),
    openShop(onServer),
  ]);
  const { page } = till;
  await openServer(own, url);
  await addProduct(own.page, "Lux Soap", SOAP);
  await allowCashiers(own.page, { pages: ["POS Sales"], rights: ["canCompleteSale"] });
  // The copy is made before the counter is added, so the second server has to add a counter of
  // that name itself.
  await ask(own.page, "server", { op: "backup", password: KEPT });
  await writeFile(join(till.folder, "pc-role"), "counter");
  const cashier = await openCounter(page, TILL, url, own.page);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);

  // A copy that is older than the counter brings all that proves the shop.
  await openServer(stranger, strangersUrl, KEPT);
  await addCounter(stranger.page, TILL);
  // Cuts off only the shop's own server and returns the function that restores it.
  const mendNetwork = cutNetwork(own);
  await signOut(page);
  await press(page, "Connect again");
  await page.getByLabel("Shop server address").fill(strangersUrl);
  await press(page, /^Connect$/);
  await press(page, "Yes, the codes match");
  await press(page, "Ask the administrator for approval");
  await page
    .locator("[aria-live=polite]")
    .filter({ hasText: /^\d{6}$/ })
    .waitFor();
  // The request for approval is left unanswered, and the cashier signs in again with the account
  // from the shop's own server.
  await press(page, "Back to sign in");
  await signIn(page, cashier);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);

  mendNetwork();
  // One bill from before the cut and one from during it. Waiting for both first gives the check
  // for an empty list on the other server its meaning.
  await expect.poll(() => billNumbers(own.page), { timeout: 20_000 }).toHaveLength(2);
  expect(await billNumbers(stranger.page)).toEqual([]);
  expect(await ask(page, "status", {})).toMatchObject({ isCutOff: false });
});
