/*
 * Damages the database of a shop's server, restores it from a copy, and checks that the bills
 * outlive it. The copy is made after the first sale, so the second bill is in the damaged database
 * and on the PC but not in the copy. A shortened copy is tried first and must leave nothing beside
 * the database. Then the whole copy is restored, and both processes are killed midway. After the
 * restart the server must run again, and a third sale must join the two old bills.
 */
import { existsSync, readdirSync } from "node:fs";
import { open as openFile, readFile, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { billNumbers, open, press, sell } from "./helper/screens";
import { addProduct, ask, databaseOf, openServer, serverProcess, signIn } from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";
const KEPT = "kept-apart";

async function sellSoap(page: Page): Promise<void> {
  await open(page, "POS Sales");
  await sell(page, SOAP);
}

/** As a disk does on which a power cut has left nothing of a file. */
async function damage(database: string): Promise<void> {
  // The mode "r+" writes over the first 8,192 bytes without emptying the file first, and fails on
  // a wrong path instead of making a new file there.
  const file = await openFile(join(database, "global/pg_control"), "r+");
  await file.write(Buffer.alloc(8_192), 0, 8_192, 0);
  await file.close();
}

test("an owner brings her shop back over its damaged database, with half a copy first and a power cut on the way", async () => {
  const folder = await temporaryFolder();
  const [copy, chosen] = [join(folder, "shop.kvrodb"), join(folder, "chosen")];
  // This file holds a path, not a copy. Writing another path into it later changes what the next
  // restore is given, without a new host.
  await writeFile(chosen, copy);
  const entries = { pos_tax_enabled: false, backup_path: await temporaryFolder() };
  const shop = await openShop({ as: "admin", entries, dialogs: chosen });
  const { page } = shop;
  await openServer(shop, `https://127.0.0.1:${testPort()}`);
  await addProduct(page, "Lux Soap", { barcode: SOAP, price: 140, stock: 50 });
  await sellSoap(page);
  // The first bill must have reached the server before the backup, or the copy would lack it too.
  await expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);
  await ask(page, "server", { op: "backup", password: KEPT });
  await sellSoap(page);
  const sold = await billNumbers(page);
  expect(sold).toHaveLength(2);
  await expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);

  // The host stops first, because a running PostgreSQL could write its control file again over the
  // damage.
  await stopHost(shop.host);
  const database = databaseOf(shop);
  await damage(database);
  let host = startHost(shop.folder, { dialogs: chosen });
  await page.goto(await host.ready);
  const comeIn = async () => {
    await press(page, /^Sign in as Administrator/);
    await signIn(page, "owner");
    await press(page, /^Remind me/);
  };
  await comeIn();
  const openSystem = async () => {
    await open(page, "Settings");
    await page.getByRole("tab", { name: "System" }).click();
  };
  await openSystem();
  await page.getByText("is damaged and doesn't open").first().waitFor();
  await press(page, "Stop server");
  await page.getByText("Status: Stopped").waitFor();
  await press(page, "Bring a lost shop back");
  await page.getByRole("link", { name: "Restore a .kvrodb copy" }).click();

  // Returns right after the confirming click and doesn't wait for an outcome, so one caller can
  // look for the refusal and the other can cut the power midway.
  const restore = async () => {
    await page.getByLabel("Backup password (at least 6 characters)").fill(KEPT);
    await press(page, "Restore to empty database");
    const question = page.getByRole("alertdialog").or(page.getByRole("dialog"));
    await question.getByText("put aside").first().waitFor();
    await question.getByRole("button", { name: "Put aside and go on" }).click();
  };
  // The dot after the name leaves out the database folder itself and finds what a restore puts
  // next to it, such as a name ending in ".filled".
  const beside = () => readdirSync(dirname(database)).filter((name) => name.startsWith(`${basename(database)}.`));
  await writeFile(`${copy}.half`, (await readFile(copy)).subarray(0, -1_000));
  await writeFile(chosen, `${copy}.half`);
  await restore();
  await page.getByText("not complete").waitFor();
  expect(beside()).toEqual([]);

  // The power goes as the new database is about to take the old one's place.
  await writeFile(chosen, copy);
  // Asked for before the restore begins, and with the second host's process, since shop.host is
  // the one already stopped.
  const program = serverProcess({ ...shop, host: host.process });
  await restore();
  // Looks again on each turn of the event loop, without a pause, so that the kill follows as soon
  // as the filled database appears.
  while (!existsSync(`${database}.filled`)) await new Promise(setImmediate);
  process.kill(program, "SIGKILL");
  host.process.kill("SIGKILL");
  host = startHost(shop.folder, { dialogs: chosen });
  await page.goto(await host.ready);
  await comeIn();
  // What the copy lacks, this PC still has.
  await expect
    .poll(() => ask(page, "server", { op: "counterList" }))
    .toMatchObject({ counters: [{ registered: true }] });
  // Exactly one neighbour may remain, the old database put aside. A leftover ".filled" would make
  // the list longer.
  expect(beside()).toEqual([expect.stringContaining(".aside-")]);
  await openSystem();
  await press(page, "Start server");
  await page.getByText("Status: Running").waitFor();
  await sellSoap(page);
  await expect.poll(() => billNumbers(page)).toHaveLength(3);
  expect(await billNumbers(page)).toEqual(expect.arrayContaining(sold));
  await expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);
});
