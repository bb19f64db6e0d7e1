/*
 * Plays the loss of a shop's server PC from the side of its one counter, which finally becomes the
 * server itself. The counter saves what it has, begins anew, is brought back once, begins anew
 * again, and then gets its data back by an import and is paired with its own server. The steps
 * build on each other, and the list of bills noted right after the loss is the measure at each
 * return. The host takes another address whenever it begins anew, so the page has to be sent there
 * each time.
 */
import type { ChildProcess } from "node:child_process";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { DayCloseRecord } from "../shared/records/dayClose";
import { stopHost, temporaryFolder } from "./helper/host";
import { billNumbers, open, press, sell, stored } from "./helper/screens";
import {
  addProduct,
  allowCashiers,
  ask,
  dropDatabase,
  isCaughtUp,
  openCounter,
  openServer,
  pair,
  signIn,
} from "./helper/sharedShop";
import { openShop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const TILL = "Counter 1";
const OWNER = "owner-2026";
const HOUR = 3_600_000;

async function sellSoap(page: Page): Promise<void> {
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
}

/** The shop begins anew by itself, at another address. */
const nextAddress = ({ stdout }: ChildProcess) =>
  new Promise<string>((resolve) => {
    // Looks for the line in each piece of output by itself. Only the first address counts, as a
    // promise resolves once, so each new beginning needs a call of its own.
    stdout?.on("data", (text) => {
      const address = /^Ready: (\S+)$/m.exec(String(text))?.[1];
      if (address) resolve(address);
    });
  });

test("a shop of two PCs goes on with its counter alone, which takes the place of the lost server PC", async () => {
  const [url, nextUrl] = [`https://127.0.0.1:${testPort()}`, `https://127.0.0.1:${testPort()}`];
  const backups = await temporaryFolder();
  const owner = { biz_owner: "Amina Khan", biz_phone: "+923001234567" };
  const entries = { pos_tax_enabled: false, backup_path: backups, ...owner };
  const [lost, till] = await Promise.all([
    openShop({ as: "admin", entries }),
    openShop({ isNew: true, entries: { backup_path: backups }, isClockSet: true }),
  ]);
  const { page, host, folder } = till;
  await openServer(lost, url);
  await addProduct(lost.page, "Lux Soap", SOAP);
  await allowCashiers(lost.page, { pages: ["POS Sales"], rights: ["canCompleteSale"] });
  await writeFile(join(folder, "pc-role"), "counter");
  await openCounter(page, TILL, url, lost.page);
  await sellSoap(page);
  await sellSoap(lost.page);
  // The counter's own bill and the one made on the server PC. The server is stopped only when both
  // are here; otherwise the list noted below could lack the second.
  await expect.poll(() => billNumbers(page), { timeout: 20_000 }).toHaveLength(2);
  await stopHost(lost.host);
  await sellSoap(page);
  const sold = await billNumbers(page);

  // The cashier follows the steps on her sign-in page.
  await expect.poll(async () => (await ask(page, "status", {})).isCutOff).toBe(true);
  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  // The clock is set before the reload, so the sign-in page is built with the later time.
  await till.setClock(HOUR);
  await page.reload();
  await press(page, "Save all that this counter has");
  await page.getByText("Copy it to a USB stick").waitFor();
  // Listens before the buttons are pressed, because a line printed earlier than the listener is
  // attached would be missed.
  const begunAnew = nextAddress(host);
  await press(page, "Use this PC in its place");
  await press(page, "Yes, use this PC");
  await page.goto(await begunAnew);

  // The server PC was only late: one press, and the counter is there again.
  const isBack = nextAddress(host);
  await press(page, `Bring “${TILL}” back`);
  await page.goto(await isBack);
  await page.getByText("No shop server has answered since").waitFor();
  // All three bills are there again, including the one that the lost PC made and the one sold
  // after it stopped.
  expect(await billNumbers(page)).toEqual(sold);

  // It is lost.
  const begunForGood = nextAddress(host);
  await press(page, "Use this PC in its place");
  await press(page, "Yes, use this PC");
  await page.goto(await begunForGood);
  await press(page, "Continue");
  await press(page, "Yes, this is the Main Server");

  // Its details are known, and the owner makes an account.
  await page.getByRole("heading", { name: "Business Information" }).waitFor();
  await press(page, "Continue");
  await page.getByLabel(/Email/).first().fill("amina@example.com");
  await press(page, "Continue");
  await page.getByLabel(/Username/).fill("amina");
  // The same password is used later to provision the server, to open the recovery copy and to sign
  // in, so a change here must reach all of them.
  for (const label of [/^Password/, /^Confirm/]) await page.getByLabel(label).first().fill(OWNER);
  await press(page, "Continue");
  await page.getByRole("heading", { name: "Backup Location" }).waitFor();
  await press(page, /Install|Continue/);
  await press(page, /^Remind me/);

  // She is led to where the shop comes back.
  await page.getByText("5. Bring the shop back").waitFor();
  dropDatabase(till);
  // The port comes from the second address, the one this PC is paired with below. Both must stay
  // the same, or the pairing would look for the server elsewhere.
  await ask(page, "server", { op: "configureBuiltIn", port: Number(new URL(nextUrl).port), expectedRevision: null });
  await ask(page, "server", { op: "provision", username: "amina", password: OWNER });
  await ask(page, "serverTls", { op: "generate", host: "127.0.0.1" });
  await page.reload();
  await press(page, `Preview the backup of “${TILL}”`);
  await page.getByLabel(/^Recovery-copy password/).fill(OWNER);
  await press(page, "Import listed data");
  await page.getByText("Import completed").waitFor({ timeout: 60_000 });
  // The server starts after the import has completed, so it is the restored shop that the counter
  // is then paired with.
  await ask(page, "server", { op: "start" });
  // This page stands for both sides here: it is the counter being paired and also the server PC
  // that approves it.
  await pair(page, TILL, nextUrl, page);
  await page.reload();
  // She is still signed in with the account that this PC had before it was connected.
  await press(page, "Log out");
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "amina", OWNER);
  await press(page, /^Remind me/);
  // The signed-in owner must see the same bills as before the loss, in equal number and order,
  // before a further sale is added.
  await expect.poll(() => billNumbers(page), { timeout: 20_000 }).toEqual(sold);
  await sellSoap(page);
  expect(await billNumbers(page)).toHaveLength(4);

  // What lies in this drawer is in one close, and the lost PC's cash is not.
  await isCaughtUp(page);
  await open(page, "Day Close");
  await page.getByText("Customer accounts use the shared shop server.").waitFor();
  // Of the four bills, three were paid into this drawer: one before the loss, one after it and one
  // just now, so 3 × 140 = 420. The fourth 140 lies in the lost PC, and counting it would leave a
  // difference of 140 instead of 0.
  await page.getByLabel("Counted cash").fill(String(3 * SOAP.price));
  await press(page, "Close day");
  await expect.poll(() => stored(page, "pos_day_closes"), { timeout: 20_000 }).toHaveLength(1);
  const [close] = await stored<DayCloseRecord[]>(page, "pos_day_closes");
  expect(close).toMatchObject({ difference: 0, totals: { cashSales: 3 * SOAP.price } });
});
