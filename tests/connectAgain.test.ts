/*
 * Runs three PCs, two that act as servers and one counter, and follows one counter from the server
 * it knows to another that was set up with a copy of the shop. The counter asks the second server
 * for approval while the first is out of reach, goes on selling, and is approved only after the
 * first has been stopped. What each PC holds is compared by the ids of its bills, which shows when
 * the second server gets any.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { SaleOrder } from "../shared/records/sale";
import { stopHost, temporaryFolder } from "./helper/host";
import { open, press, sell, stored } from "./helper/screens";
import { addProduct, ask, cutNetwork, openCounter, openServer, signIn, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const KEPT = "kept-apart";
const TILL = "Counter 1";

/**
 * Sorted, so that two PCs agree whatever the order in which the bills reached them.
 */
const billsAt = async (page: Page) =>
  (await stored<SaleOrder[]>(page, "pos_completed_orders")).map(({ id }) => id).sort();

async function sellSoap(page: Page): Promise<void> {
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
}

/**
 * Reloads after the session is cleared, so that the page starts again at the sign-in, where
 * "Connect again" is offered.
 */
async function signOut(page: Page): Promise<void> {
  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();
}

test("a stranger who has the shop's id gets nothing of a counter; approved, the new server PC gets everything", async () => {
  const [url, nextUrl] = [`https://127.0.0.1:${testPort()}`, `https://127.0.0.1:${testPort()}`];
  const copies = await temporaryFolder();
  const dialogs = join(copies, "answer");
  // The file holds a path, not a copy of the shop. Both server PCs are started with the same one.
  await writeFile(dialogs, join(copies, "shop.kvrodb"));
  const onServer = { as: "admin", entries: { pos_tax_enabled: false, backup_path: copies }, dialogs } as const;
  const [own, till, next] = await Promise.all([
    openShop(onServer),
    openShop({ isNew: true, entries: { backup_path: copies } }),
    openShop(onServer),
  ]);
  const { page } = till;
  await openServer(own, url);
  await addProduct(own.page, "Lux Soap", SOAP);
  await submit(own.page, {
    ...{ kind: "shopSettings", expectedRevision: null, settings: { cashierSidebar: { "POS Sales": true } } },
  });
  await submit(own.page, { kind: "cashierPolicy", expectedRevision: null, permissions: { canCompleteSale: true } });
  await ask(own.page, "server", { op: "backup", password: KEPT });
  await writeFile(join(till.folder, "pc-role"), "counter");
  const cashier = await openCounter(page, TILL, url, own.page);
  await sellSoap(page);

  // Somebody has a copy of the shop, and a server that proves its id by that.
  await openServer(next, nextUrl, KEPT);
  await ask(next.page, "server", { op: "counterCreate", name: TILL });
  const mendNetwork = cutNetwork(own);
  await signOut(page);
  await press(page, "Connect again");
  await page.getByLabel("Shop server address").fill(nextUrl);
  await press(page, /^Connect$/);
  await press(page, "Yes, the codes match");
  await press(page, "Ask the administrator for approval");
  // Matches nothing until six digits are shown. The locator is looked up anew at each use, so it
  // also finds the code when the page is opened again later.
  const code = page.locator("[aria-live=polite]").filter({ hasText: /^\d{6}$/ });
  await code.waitFor();
  await press(page, "Back to sign in");
  await signIn(page, cashier);
  await sellSoap(page);
  mendNetwork();
  // The second bill was made while the network was cut, and must reach the first server by itself
  // once it is mended. The waiting request to the other server must not divert it.
  await expect.poll(() => billsAt(own.page), { timeout: 20_000 }).toHaveLength(2);
  expect(await billsAt(next.page)).toEqual([]);
  expect(await ask(page, "status", {})).toMatchObject({ isCutOff: false });

  // Now the server PC is lost for good, and the request is approved.
  await stopHost(own.host);
  await sellSoap(page);
  await signOut(page);
  await press(page, "Connect again");
  const { requests } = await ask(next.page, "server", { op: "pairingPending" });
  const [request] = requests as unknown as { requestId: string }[];
  // The code is read only now, after a sign-in, two sales and a reload since the request was made,
  // so the same request must still stand with a code that fits it.
  const approval = { requestId: request?.requestId, code: await code.textContent() };
  await ask(next.page, "server", { op: "pairingApprove", ...approval });
  await press(page, "Connect this PC");
  // The bills of the counter are read once, before the polling starts. The length of 3 checked
  // afterwards rules out that two empty lists have matched.
  await expect.poll(() => billsAt(next.page), { timeout: 20_000 }).toEqual(await billsAt(page));
  expect(await billsAt(page)).toHaveLength(3);
});
