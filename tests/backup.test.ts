/*
 * Makes backups of a shop and has them restored, or copied to Google Drive, under the troubles
 * that can come between: a killed host, a lost connection, an upload that hangs, a folder that
 * stops answering. The tests work the shop's screens and then check what these show, the stored
 * history and the file names in the Google of the test. A fresh Google and home folder are set up
 * before each test. A restart keeps the shop's folder, so what is found afterwards has outlived
 * the old host.
 */
import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { readdirSync, readFileSync } from "node:fs";
import { chmod, writeFile } from "node:fs/promises";
import { basename, join } from "node:path";
import type { Page } from "playwright-core";
import { beforeEach, expect, test, vi } from "vitest";
import { openGoogle } from "../host/backup/drive/testGoogle";
import type { BackupHistoryRecord } from "../shared/backup/backupHistory";
import { PASSWORD } from "./helper/accounts";
import { clockScript } from "./helper/clock";
import { atEnd, startHost, temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { open, press, sell, stored } from "./helper/screens";
import { openShop, type Shop, store } from "./helper/shop";
import { silence } from "./helper/silentDrive";

const TEA = "8961014001230";
const DOT =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==";
const BACKUP_PASSWORD = "gulmohar-in-may";

const shopData = {
  biz_owner: "Amina Khan",
  pos_admin_email: "shop@example.com",
  pos_products: [{ id: 1, name: "Lipton Tea", category: "Tea", brand: "", status: "Active", image: DOT }],
  pos_variants: [
    { id: 11, productId: 1, sku: "T-1", barcode: TEA, price: 450, cost: 400, stock: 12, status: "Active" },
  ],
  pos_customers: [{ id: 7, name: "Ali Raza", phone: "+923001234567", status: "Active" }],
  pos_ledger_txns: [
    { id: "L1", party: "customer", partyId: "7", date: "2026-03-01", type: "opening", debit: 900, credit: 0 },
  ],
};

let google: Awaited<ReturnType<typeof openGoogle>>;

/** What a PC has that the shop asks: a folder for documents, a browser in which Google is answered, and a keyring. */
beforeEach(async () => {
  google = await openGoogle();
  atEnd(google.close);
  const home = await temporaryFolder();
  // Small programs found under the names of the desktop's own tools. The first fetches the address
  // it is given, so no browser window is needed. In the second, the empty loop leaves the last
  // argument in name: store writes standard input to a file of that name, a lookup prints that
  // file again, and a lookup whose last argument is none fails with exit code 1.
  const programs = {
    "xdg-open": `#!${process.execPath}\nfetch(process.argv[2]).then((page) => page.text());`,
    "secret-tool": `#!/bin/sh
for name; do :; done
case "$1-$name" in store-*) cat > "${home}/$name" ;; lookup-none) exit 1 ;; *) cat "${home}/$name" ;; esac`,
  };
  for (const [name, program] of Object.entries(programs)) {
    await writeFile(join(home, name), program);
    // Without the execute bit the files couldn't be started as commands.
    await chmod(join(home, name), 0o755);
  }
  vi.stubEnv("HOME", home);
  // The folder goes in front of the old PATH because the first match wins. The rest must stay, as
  // the script above needs cat from there.
  vi.stubEnv("PATH", `${home}:${process.env.PATH}`);
  for (const [name, value] of Object.entries(google.environment)) vi.stubEnv(name, value);
});

/** The owner's way from an empty PC to the counter; `choose` finds the backup, `correct` looks the shop through. */
async function bringBack(
  choose: (page: Page) => Promise<void>,
  correct: (page: Page) => Promise<void> = async () => {},
): Promise<Shop> {
  const shop = await openShop({ isNew: true });
  const { page } = shop;
  await press(page, "Continue");
  await press(page, /^Restore my shop from a backup/);
  // choose has to lead to the screen that names the shop it found, as the next step waits for that
  // heading. correct runs later, on the review screen, before anybody can sign in.
  await choose(page);
  await page.getByRole("heading", { name: "Karachi Corner Store" }).waitFor();
  await press(page, "Restore this shop");
  await page.getByRole("heading", { name: "Review your restored shop" }).waitFor();
  await correct(page);
  await press(page, "Continue to login");
  await press(page, /^Sign in as Administrator/);
  await page.getByLabel("Username", { exact: true }).fill("admin");
  await page.getByLabel("Password", { exact: true }).fill(PASSWORD);
  await press(page, "Sign In");
  await press(page, "Remind me at next sign-in");
  return shop;
}

/** Everything that lies in a folder, as one text. */
const allIn = (folder: string): string =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => readFileSync(join(entry.parentPath, entry.name), "latin1"))
    .join("\n");

test("the PC is lost, and the shop sells on another one", async () => {
  const { page, origin, folder, host } = await openShop({ as: "admin", entries: shopData });
  await press(page, "Remind me at next sign-in");
  await page.goto(`${origin}/settings?tab=backup`);
  await page.getByRole("switch", { name: "Encrypt backups with a password" }).click();
  await page.getByLabel("Backup password").fill(BACKUP_PASSWORD);
  await press(page, "Save Settings");
  await press(page, "Saved!");
  await press(page, "Backup Now");
  await page.getByText(/^Backup saved to .*\.mrvb\.$/).waitFor();
  await page.getByRole("row", { name: /Success/ }).waitFor();
  // Read as latin1, every byte becomes one character, so binary files can be searched for plain
  // text as well.
  expect(allIn(folder)).not.toContain(BACKUP_PASSWORD);
  // SIGKILL gives the host no chance to finish anything, so only what was already written counts.
  host.kill("SIGKILL");

  const { page: newPage } = await bringBack(async (setup) => {
    await setup.getByText("Newest").waitFor();
    await setup.getByLabel("Backup password").fill(BACKUP_PASSWORD);
    await setup.keyboard.press("Enter");
  });
  const sidebar = newPage.getByRole("navigation", { name: "Pages" });
  await sidebar.getByRole("button", { name: "POS Sales" }).click();
  await newPage.getByText("Cart is empty").waitFor();
  await scan(newPage, TEA);
  await newPage.keyboard.press("F12");
  const invoice = newPage.getByRole("dialog", { name: "Sale invoice" });
  await invoice.frameLocator("iframe").getByText("Lipton Tea").waitFor();
  // Nobody knows what the old PC has sold since.
  await invoice
    .frameLocator("iframe")
    .getByText(/INV-[1-9]\d{3}/)
    .first()
    .waitFor();
  await newPage.keyboard.press("Enter");
  await sidebar.getByRole("button", { name: "Products" }).click();
  const row = newPage.getByRole("row", { name: /Lipton Tea/ });
  // One of the 12 in stock has just been sold, so 11 are left.
  await expect.poll(() => row.textContent()).toContain("11");
  // A broken image has a natural width of 0, so 1 shows that the picture itself came back and not
  // just its entry.
  await expect.poll(() => row.locator("img").evaluate((photo: HTMLImageElement) => photo.naturalWidth)).toBe(1);
  await sidebar.getByRole("button", { name: "Customers" }).click();
  // The 900 is the debit of the opening ledger entry; the customer's own record doesn't hold it.
  await newPage.getByRole("row", { name: /Ali Raza.*900/ }).waitFor();
});

/** A shop whose owner has connected Google Drive, and has backups made every night at eleven. */
async function openWithCopies(more: object = {}): Promise<Shop> {
  // Keys in more are laid over shopData one by one: a key given here replaces the whole value and
  // isn't merged with it.
  const shop = await openShop({ as: "admin", entries: { ...shopData, ...more } });
  const { page, origin } = shop;
  await press(page, "Remind me at next sign-in");
  await page.goto(`${origin}/backup`);
  await press(page, "Connect Google Account");
  await page.getByText("Google Drive is connected.").waitFor();
  await press(page, "Got it");
  return shop;
}

/** The first night that was missed is made up for at once. */
async function backUpDaily(page: Page): Promise<void> {
  // The Backup screen must be open already. Callers then wait for a backup that they haven't asked
  // for with Backup Now.
  await press(page, "Daily");
  await press(page, "Save Schedule");
}

/** The PC is switched off, and on again so many days later. Answers the host, with its owner at the Backup screen. */
async function openAgain({ page, folder }: Shop, host: ChildProcess, days = 0): Promise<ChildProcess> {
  // The caller passes the process that runs now, since the Shop keeps naming the first one.
  // Waiting for its exit keeps two hosts from using the same folder. A process that had ended
  // earlier would not send the event again, and the wait would hang.
  host.kill("SIGKILL");
  await once(host, "exit");
  // Days count from the real present, not from the last restart: 1 and then 2 mean two days in a
  // row, with 2 adding 172,800,000 ms.
  const clock = clockScript(new Date(Date.now() + days * 86_400_000).toISOString());
  const next = startHost(folder, { clock });
  await page.goto(await next.ready);
  const owner = { username: "admin", password: PASSWORD, role: "admin" };
  // Signs in through the desktop bridge instead of the form, so that the Backup screen opened next
  // is the owner's.
  await page.evaluate((typed) => window.posDesktop?.login?.(typed), owner);
  await page.goto(`${new URL(await next.ready).origin}/backup`);
  await press(page, "Remind me at next sign-in");
  return next.process;
}

test("the shop comes back from its Google Drive: for its owner copies go on, and from a buyer he gets nothing more", async () => {
  const { page } = await openWithCopies({
    pos_daily_email: { enabled: true, owner: { name: "Owner", email: "shop@example.com" }, recipientAccess: [] },
    whatsapp_reports: { enabled: true, recipients: [{ name: "Owner", number: "923001234567", enabled: true }] },
  });
  await press(page, "Backup Now");
  await page.getByRole("row", { name: /Local \+ Drive/ }).waitFor();
  const fetch = async (setup: Page) => {
    await setup.getByLabel("Google email").fill("shop@example.com");
    await press(setup, "Get latest backup");
  };
  // The answer is a locator, which is looked up again on each use. So the region fetched before
  // the new connection below can still show the new address afterwards.
  const backUp = async ({ page, origin }: Shop) => {
    await page.goto(`${origin}/backup`);
    await press(page, "Backup Now");
    return page.getByRole("region", { name: "Google Drive" });
  };
  const reports = ({ page }: Shop) =>
    page.evaluate(async () => [
      (await window.posDesktop?.dailyEmailStatus?.())?.enabled,
      (await window.posDesktop?.whatsappReportRecipients?.())?.length,
    ]);

  const own = await bringBack(fetch);
  await (await backUp(own)).getByText("shop@example.com").waitFor();
  await own.page.getByRole("row", { name: /Local \+ Drive/ }).waitFor();
  // One copy is from the first shop and one from the restored shop. The same count after the sale
  // to a buyer shows that his backup didn't reach the former owner's Drive.
  expect(copies()).toHaveLength(2);
  expect(await reports(own)).toEqual([true, 1]);

  // The new name and registered email on the review screen are all that differs between the two
  // restores, so they alone must end the old connection and the reports.
  const sold = await bringBack(fetch, async (review) => {
    await review.getByLabel("Owner name").fill("Bilal Ahmed");
    await review.getByLabel("Registered email").fill("bilal@example.com");
    await review.getByText("the former owner gets nothing more").waitFor();
  });
  const drive = await backUp(sold);
  await sold.page.getByText("Google Drive is not connected any more.").first().waitFor();
  await drive.getByText("The connection is lost, so backups are not copied any more.").waitFor();
  expect(copies()).toHaveLength(2);
  expect(await reports(sold)).toEqual([false, 0]);
  // The Google of the test now goes by the new address, so the connection made below is the
  // buyer's own.
  google.email = "bilal@example.com";
  await press(sold.page, "Connect Google Account");
  await sold.page.getByText("Google Drive is connected.").waitFor();
  await press(sold.page, "Got it");
  await drive.getByText("bilal@example.com").waitFor();
});

const history = (page: Page) => stored<BackupHistoryRecord[]>(page, "backup_history");
/**
 * Asks Google itself rather than the shop's history. The test above can use it too, since test
 * bodies run only after the whole module has been loaded.
 */
const copies = () => google.names().filter((name) => name.startsWith("pos-backup-"));

test("Google has taken the connection back, and two days later the bell still says so", async () => {
  const shop = await openWithCopies();
  const { page } = shop;
  await backUpDaily(page);
  await page.getByRole("row", { name: /Local \+ Drive/ }).waitFor();
  google.isConnected = false;

  // Each restart replaces the process, so the variable has to follow it; with shop.host the second
  // round would wait for a process that is long gone.
  let { host } = shop;
  const bell = page.getByRole("button", { name: /^Notifications/ });
  const warning = page.getByText("Backup is not in Google Drive").first();
  for (const day of [1, 2]) {
    host = await openAgain(shop, host, day);
    // The backup made before the loop is the first record, so day 1 makes two and day 2 makes
    // three. The newest stands first, which is why index 0 is read for the error.
    await expect.poll(async () => (await history(page)).length).toBe(day + 1);
    await expect.poll(async () => (await history(page))[0]?.driveError).toMatch(/Connect .*again/);
    await bell.click();
    await warning.waitFor();
    await page.keyboard.press("Escape");
  }

  google.isConnected = true;
  await press(page, "Connect Google Account");
  await page.getByText("Google Drive is connected.").waitFor();
  await press(page, "Got it");
  // Of the three backups the first had been copied long before, and just one of the other two
  // follows now. The newest record then says Both, which shows that it was this one.
  await expect.poll(copies).toHaveLength(2);
  await expect.poll(async () => (await history(page))[0]?.destination).toBe("Both");
  await bell.click();
  await page.getByText("All clear").waitFor();
});

test("an upload that never ends makes no second backup of the day, and its copy follows on a better line", async () => {
  const shop = await openWithCopies();
  const { page } = shop;
  // Only PUT requests are left hanging, so the upload gets stuck while other calls are answered as
  // before.
  google.instead = ({ method }) => (method === "PUT" ? "never" : undefined);
  await backUpDaily(page);
  await page.getByRole("row", { name: /Being copied to Google Drive/ }).waitFor();

  // No days are added, so the day's backup exists already and must not be made twice. The single
  // record below shows it.
  const host = await openAgain(shop, shop.host);
  await expect.poll(async () => (await history(page))[0]?.driveError).toContain("The shop was closed before");
  expect(await history(page)).toHaveLength(1);
  await press(page, "Backup Now");
  await page
    .getByText(/This one follows by itself/)
    .first()
    .waitFor();

  google.instead = () => undefined;
  await openAgain(shop, host);
  await page.getByRole("row", { name: /Local \+ Drive/ }).waitFor();
  // Two backups were made, and neither had a copy while uploads hung. On the better line Google
  // gets exactly one file, and it bears the name of the newest.
  const [newest, ...earlier] = await history(page);
  expect(earlier).toHaveLength(1);
  expect(copies()).toEqual([basename(newest?.path ?? "")]);
});

test("a backup with photos comes back over the same shop", async () => {
  const { page, origin } = await openShop({ as: "admin", entries: shopData });
  await press(page, "Remind me at next sign-in");
  await open(page, "POS Sales");
  await sell(page, TEA);
  await page.goto(`${origin}/backup`);
  await press(page, "Backup Now");
  await page.getByRole("row", { name: /Success/ }).waitFor();
  const log = await stored(page, "pos_activity_log");
  // Makes sure that the log holds a media reference at all; otherwise comparing it after the
  // restore would say nothing about photos.
  expect(JSON.stringify(log)).toContain("pos-media://");
  // With the product list emptied, the photo seen later can have come only from the backup.
  await store(page, { pos_products: [] });

  await press(page, /^Restore pos-backup/);
  await press(page, "Compare backup");
  await press(page, "Confirm restore");
  await press(page, /^Sign in as Administrator/);
  await page.getByLabel("Username", { exact: true }).fill("admin");
  await page.getByLabel("Password", { exact: true }).fill(PASSWORD);
  await press(page, "Sign In");
  await press(page, "Remind me at next sign-in");
  await open(page, "Products");
  const photo = page.getByRole("row", { name: /Lipton Tea/ }).locator("img");
  await expect.poll(() => photo.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  // Entries may have been added since, so only as many as there were before are compared.
  expect((await stored(page, "pos_activity_log")).slice(0, log.length)).toEqual(log);
  expect(await stored(page, "pos_completed_orders")).toHaveLength(1);
});

test("the till sells on while the drive of the backups doesn't answer", async () => {
  const drive = await temporaryFolder();
  const { page, origin, host } = await openShop({ as: "admin", entries: { ...shopData, backup_path: drive } });
  await press(page, "Remind me at next sign-in");
  await page.goto(`${origin}/backup`);
  await page.getByText("0 backup files in this folder").waitFor();
  // The folder is silenced only after its files have been counted on the screen. The function
  // handed back ends the silence.
  const answerAgain = silence(drive, host);
  await press(page, "Backup Now");
  // This text shows that the backup is under way. Without the wait the sale could be made before
  // there is anything to disturb it.
  await page.getByText("Large backups can take a few minutes.").waitFor();

  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await page.getByText("Cart is empty").waitFor();
  await scan(page, TEA);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Sale invoice" }).waitFor();
  await page.keyboard.press("Enter");
  // A folder that doesn't answer may take far longer to be reported than a screen takes to change,
  // hence the full minute.
  await page.getByText(`${drive} does not answer.`).first().waitFor({ timeout: 60_000 });

  answerAgain();
  // The host has not been restarted, so this backup succeeds only if the failed one hasn't left it
  // stuck.
  await page.goto(`${origin}/backup`);
  await press(page, "Backup Now");
  await page.getByRole("row", { name: /Success/ }).waitFor();
});
