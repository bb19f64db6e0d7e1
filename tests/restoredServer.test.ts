/*
 * Follows a shop whose server is lost and reopened from a backup, with two counters that have
 * worked on in the meantime. Bills are made at distinct moments: before the backup, after it, with
 * a return, on a counter the backup doesn't know, and while no server runs. The test then checks
 * which of them the new server takes over by itself, which are left for somebody to read about,
 * and that no number is given twice. At the end another PC replaces the first counter, whose own
 * copy of the shop must be gone.
 */
import { readdirSync } from "node:fs";
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { SaleOrder } from "../shared/records/sale";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { billNumbers, open, press, sell, stored } from "./helper/screens";
import {
  addCounter,
  addProduct,
  allowCashiers,
  ask,
  openServer,
  pair,
  signIn,
  signInNew,
  submit,
} from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const KEPT = "kept-apart";

/**
 * Runs before the backup, so the soap, the cashiers' rights and both counter names are in it.
 * Counter 2 is paired only later, and that pairing is what the backup lacks.
 */
async function fillShop(owner: Page): Promise<void> {
  await addProduct(owner, "Lux Soap", SOAP);
  await allowCashiers(owner, {
    pages: ["POS Sales", "Orders", "Customers", "Day Close"],
    actions: ["Orders:return", "Day Close:create"],
    rights: ["canCompleteSale", "canProcessReturn"],
  });
  for (const name of ["Counter 1", "Counter 2"]) await addCounter(owner, name);
}

async function startWork({ page, folder }: Shop, counterId: string): Promise<void> {
  // The role is written before the reload, so that the page starts again with it in place. The
  // password made here from the counter's name is needed once more when the first counter signs in
  // after the restore.
  await writeFile(join(folder, "pc-role"), "counter");
  await page.reload();
  await signInNew(page, `at ${counterId}`);
}

/** Sells a piece of soap, and answers the bill's number. */
async function sellSoap(page: Page): Promise<string> {
  // The number is found by comparing the list before and after the sale. It therefore doesn't
  // depend on the order of the list, but no other bill may reach this page in between.
  const before = await billNumbers(page);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  const [bill = ""] = (await billNumbers(page)).filter((id) => !before.includes(id));
  return bill;
}

/**
 * Waits up to 20 seconds until nothing is left to send. Without it, a backup or a stop of the
 * server could come before a bill that the test counts as delivered.
 */
const saved = (page: Page) =>
  expect.poll(async () => (await ask(page, "syncStatus", {})).pending, { timeout: 20_000 }).toBe(0);

test("a server that comes back from a copy gets the bills made since, and somebody reads of all the rest", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [copies, backups] = await Promise.all([temporaryFolder(), temporaryFolder()]);
  const dialogs = join(copies, "answer");
  await writeFile(dialogs, join(copies, "shop.kvrodb"));
  const onServer = { as: "admin", entries: { pos_tax_enabled: false, backup_path: backups }, dialogs } as const;
  const onCounter = { isNew: true, entries: { backup_path: backups } };
  const [broken, known, second] = await Promise.all([openShop(onServer), openShop(onCounter), openShop(onCounter)]);
  const first = known.page;
  await openServer(broken, url);
  await fillShop(broken.page);
  await pair(first, "Counter 1", url, broken.page);
  await startWork(known, "Counter 1");
  // This bill must be delivered before the backup is made, since it stands for what the copy
  // already contains.
  const old = await sellSoap(first);
  await saved(first);
  await ask(broken.page, "server", { op: "backup", password: KEPT });

  // What the copy lacks: a customer, a return, a day close, and a whole counter.
  const opening = { amount: 0, side: "due", date: "" };
  await submit(broken.page, {
    kind: "profile",
    localId: null,
    expectedRevision: null,
    profile: named("Bilal"),
    opening,
  });
  // The elements of the array are awaited one after the other, so these are two separate sales on
  // the same counter, never two at once.
  const [sold, returned] = [await sellSoap(first), await sellSoap(first)];
  await saved(first);
  const [line] =
    (await stored<SaleOrder[]>(first, "pos_completed_orders")).find(({ id }) => id === returned)?.items ?? [];
  // A return names its lines by cartId, so that of the sold soap has to be looked up in the stored
  // bill first.
  const quantities = { [line?.cartId ?? ""]: 1 };
  await submit(first, { kind: "return", orderId: returned, quantities, reason: "Torn", exchanging: false });
  // Three bills of 140 make 420 in cash; one return takes 140 out, and 280 are expected. The same
  // 280 are given as counted, so the drawer has no difference.
  const counted = { cashSales: 3 * SOAP.price, refunds: SOAP.price, expected: 2 * SOAP.price };
  const nothing = { cardSales: 0, bankSales: 0, easypaisaSales: 0, kissanSales: 0, opening: 0 };
  const date = (await stored<SaleOrder[]>(first, "pos_completed_orders"))[0]?.businessDate;
  const totals = { ...nothing, ...counted };
  await submit(first, { kind: "dayClose", date, opening: 0, counted: counted.expected, totals });
  const closes = await stored<DayCloseRecord[]>(first, "pos_day_closes");
  expect(closes).toMatchObject([{ totals: counted }]);
  await pair(second.page, "Counter 2", url, broken.page);
  await startWork(second, "Counter 2");
  const late = await sellSoap(second.page);
  await saved(second.page);
  // The second counter's bill has travelled through the server to the first one. Both counters
  // thus hold it when the server stops.
  await expect.poll(() => billNumbers(first)).toContain(late);

  await stopHost(broken.host);
  // Sold with no server running, so it exists on the first counter alone until the next server
  // takes it.
  const unsent = await sellSoap(first);
  const next = await openShop(onServer);
  await openServer(next, url, KEPT);
  const owner = next.page;
  await expect.poll(() => billNumbers(owner), { timeout: 60_000 }).toEqual(expect.arrayContaining([old, sold, unsent]));
  // The bill with the return isn't added by itself, unlike the other two of this counter. It turns
  // up further down in the message about what is only in the backup.
  expect(await billNumbers(owner)).not.toContain(returned);
  expect(await stored(first, "pos_day_closes")).toEqual(closes);

  // The restored server doesn't know the second counter, which follows it only once somebody has connected it again.
  await expect.poll(async () => (await ask(second.page, "status", {})).isCutOff, { timeout: 20_000 }).toBe(true);
  await pair(second.page, "Counter 2", url, owner);
  await expect.poll(() => billNumbers(owner), { timeout: 30_000 }).toContain(late);
  // No number is on paper twice.
  const ofOwner = await sellSoap(owner);
  // The five numbers include those the new server did not get by itself, since their receipts have
  // been given out as well.
  expect([old, sold, returned, unsent, late]).not.toContain(ofOwner);

  // One bill and one return of 140 each: the soap that was sold and brought back. The counter and
  // the owner must read the same text.
  const lost = /Only in its backup: 1 bill for Rs\. 140, 1 return for Rs\. 140/;
  await signIn(first, "at Counter 1");
  await open(first, "Orders");
  await first.getByText(lost).waitFor();
  await open(owner, "Orders");
  const review = owner.getByText(lost);
  await owner.getByText(`Bill ${returned}`).waitFor();
  expect(readdirSync(backups).filter((name) => name.startsWith("Before taking over")).length).toBeGreaterThan(0);
  await press(owner, "Acknowledge review");
  await review.waitFor({ state: "hidden" });

  // Another PC takes the place of the first one, which is used for a new shop: nothing of this one is in it.
  await ask(owner, "server", { op: "counterReplace", counterId: "Counter 1", confirmed: true });
  await pair((await openShop(onCounter)).page, "Counter 1", url, owner);
  await first.getByText("Another PC has taken the place").waitFor();
  // It notes that a moment later.
  await first.waitForTimeout(1_000);
  // The host is started again from the same folder to show that being replaced is remembered on
  // the disk and not just by the open page.
  await stopHost(known.host);
  await first.goto(await startHost(known.folder).ready);
  await press(first, "Change how this PC is used");
  await press(first, /^Continue/);
  await first.getByText("Change how this PC is used").waitFor();
  // Neither bills nor goods of the old shop are left on this PC. What it had is kept as a file in
  // the backup folder, which the next check looks for.
  expect([await billNumbers(first), await stored(first, "pos_products")]).toEqual([[], []]);
  expect(readdirSync(backups)).toContainEqual(expect.stringContaining("Before leaving the shop"));
});

/**
 * Stands below the test that uses it. That works because the test body runs only after the whole
 * module has been evaluated.
 */
const named = (name: string) => ({ name, phone: "", address: "", city: "", status: "Active", creditLimit: 0 });
