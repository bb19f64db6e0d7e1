/*
 * Runs whole shops on this machine, stops their hosts and checks that bills survive on the PC that
 * takes over. In both tests a backup is made first and then bills are written that it doesn't
 * hold; a server is opened from that backup on another PC, and those bills have to reach it. In
 * the first test they were sold on the new PC itself, in the second at a till that was switched
 * off meanwhile. The file passed as dialogs holds a path and has to be written before the step
 * that needs it.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { restoreOnFirstPage } from "./helper/newShop";
import { billNumbers, open, sell } from "./helper/screens";
import { addProduct, allowCashiers, ask, openCounter, openServer, pair } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const TILL = "Counter 1";
const KEPT = "kept-apart";

async function sellSoap(page: Page): Promise<void> {
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
}

/** Nobody but the shop has what is on its way there. */
const isSent = (page: Page) => expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);

test("what a new server PC sells before the shop is brought in there comes into the shop", async () => {
  const backups = await temporaryFolder();
  const dialogs = join(backups, "answer");
  const entries = { pos_tax_enabled: false, backup_path: backups, biz_owner: "Amina Khan" };
  const lost = await openShop({ as: "admin", entries, dialogs });
  await openServer(lost, `https://127.0.0.1:${testPort()}`);
  await addProduct(lost.page, "Lux Soap", SOAP);
  await sellSoap(lost.page);
  const backup = await lost.page.evaluate(
    (folder) => window.posDesktop?.runBackup?.({ folder, encrypt: false, keepCount: "3" }),
    backups,
  );
  expect(backup?.ok).toBe(true);
  await stopHost(lost.host);
  await writeFile(dialogs, backups);

  const next = await openShop({ isNew: true, dialogs });
  const { page } = next;
  await restoreOnFirstPage(page);
  for (const _customer of [1, 2]) await sellSoap(page);
  // One bill came with the backup and two were sold here, so three are expected.
  const sold = await billNumbers(page);
  expect(sold).toHaveLength(3);

  // Until now the file named the folder, from here on it names the backup itself. The check of ok
  // above has passed, so this text is a path and not "false" or "undefined".
  await writeFile(dialogs, String(backup?.ok && backup.path));
  await openServer(next, `https://127.0.0.1:${testPort()}`, KEPT, "backup");
  await isSent(page);
  await sellSoap(page);
  await expect.poll(() => billNumbers(page)).toHaveLength(4);
  // Four bills would also be there if one of the three were lost and another came twice, so their
  // numbers are looked for.
  expect(await billNumbers(page)).toEqual(expect.arrayContaining(sold));
});

test("a till that was off while its shop came back, and that another PC has replaced, still hands over its bills", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const folder = await temporaryFolder();
  const dialogs = join(folder, "answer");
  await writeFile(dialogs, join(folder, "shop.kvrodb"));
  const entries = { pos_tax_enabled: false, backup_path: folder };
  const onServer = { as: "admin", entries, dialogs } as const;
  const onCounter = { isNew: true, entries: { backup_path: folder } };
  // Promise.all keeps the order of the list: the first and third are server PCs, the second and
  // fourth are new PCs for the counter.
  const [lost, till, next, other] = await Promise.all([onServer, onCounter, onServer, onCounter].map(openShop));
  if (!lost || !till || !next || !other) throw new Error("A PC is missing.");
  await openServer(lost, url);
  await addProduct(lost.page, "Lux Soap", SOAP);
  await allowCashiers(lost.page, { pages: ["POS Sales"], rights: ["canCompleteSale"] });
  await writeFile(join(till.folder, "pc-role"), "counter");
  await openCounter(till.page, TILL, url, lost.page);
  // At this point the server knows the till but has no bill. The sale has to come later, or the
  // new server wouldn't start with the empty list that is expected below.
  await ask(lost.page, "server", { op: "backup", password: KEPT });
  await sellSoap(till.page);
  // Nothing is pending any more, so the till has already handed its bill over once, to the server
  // that is lost next.
  await isSent(till.page);
  const sold = await billNumbers(till.page);
  await stopHost(till.host);
  await stopHost(lost.host);

  // The address stays the same, so the old till finds the new server where it knew the lost one.
  await openServer(next, url, KEPT);
  await ask(next.page, "server", { op: "counterReplace", counterId: TILL, confirmed: true });
  await pair(other.page, TILL, url, next.page);
  expect(await billNumbers(next.page)).toEqual([]);
  const again = startHost(till.folder);
  await again.ready;
  await expect.poll(() => billNumbers(next.page), { timeout: 60_000 }).toEqual(sold);
  await stopHost(again.process);

  // Now it can be used for something else.
  await till.page.goto(await startHost(till.folder).ready);
  await till.page.getByRole("heading", { name: "Connect this counter" }).waitFor();
});
