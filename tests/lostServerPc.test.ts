import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { SaleOrder } from "../shared/records/sale";
import { stopHost, temporaryFolder } from "./helper/host";
import { open, sell, stored } from "./helper/screens";
import { addProduct, ask, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };

/** The bills that a PC knows, with the counters that have made them. */
const billsAt = async (page: Page) =>
  Object.fromEntries(
    (await stored<(SaleOrder & { counterId?: string })[]>(page, "pos_completed_orders")).map(({ id, counterId }) => [
      id,
      counterId,
    ]),
  );

/** Sells a piece of soap, and answers the bill's number. */
async function sellSoap(page: Page): Promise<string> {
  const before = await billsAt(page);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  return Object.keys(await billsAt(page)).find((id) => !(id in before)) ?? "";
}

test("a shop whose server PC is lost comes back from the plain backup of one counter", async () => {
  const [url, nextUrl] = [`https://127.0.0.1:${testPort()}`, `https://127.0.0.1:${testPort()}`];
  const backups = await temporaryFolder();
  const dialogs = join(backups, "answer");
  const entries = { pos_tax_enabled: false, backup_path: backups };
  const [lost, first, second, next] = await Promise.all([
    openShop({ as: "admin", entries }),
    openShop({ isNew: true, entries: { backup_path: backups } }),
    openShop({ isNew: true, entries: { backup_path: backups } }),
    openShop({ as: "admin", entries, dialogs }),
  ]);
  await openServer(lost, url);
  await addProduct(lost.page, "Lux Soap", SOAP);
  const cashiers = {
    cashierSidebar: { "POS Sales": true, Orders: true, Backup: true },
    cashierFeatures: { "Backup:create": true },
  };
  await submit(lost.page, { kind: "shopSettings", expectedRevision: null, settings: cashiers });
  await submit(lost.page, { kind: "cashierPolicy", expectedRevision: null, permissions: { canCompleteSale: true } });
  for (const [shop, name] of [
    [first, "Counter 1"],
    [second, "Counter 2"],
  ] as const) {
    await writeFile(join(shop.folder, "pc-role"), "counter");
    await openCounter(shop.page, name, url, lost.page);
  }
  const ofMain = await sellSoap(lost.page);
  const ofSecond = await sellSoap(second.page);
  const ofFirst = await sellSoap(first.page);
  await expect.poll(async () => Object.keys(await billsAt(first.page)), { timeout: 20_000 }).toHaveLength(3);
  const saved = await first.page.evaluate(
    (folder) => window.posDesktop?.runBackup?.({ folder, encrypt: false, keepCount: "3" }),
    backups,
  );
  await writeFile(dialogs, String(saved?.ok && saved.path));
  const sinceBackup = await sellSoap(lost.page);
  await stopHost(lost.host);

  await openServer(next, nextUrl, "kept-apart", "backup");
  const owner = next.page;
  const back = { [ofMain]: undefined, [ofFirst]: "Counter 1", [ofSecond]: "Counter 2" };
  await expect.poll(() => billsAt(owner), { timeout: 20_000 }).toEqual(back);
  expect(await ask(owner, "server", { op: "counterList" })).toMatchObject({
    counters: [{ name: "Main PC" }, { name: "Counter 1", registered: false }, { name: "Counter 2", registered: false }],
  });
  // What was sold after the backup is on paper, and its number is not given again.
  expect([ofMain, sinceBackup]).not.toContain(await sellSoap(owner));
});
