/*
 * Plays three days of a shop with four PCs: a server PC, two counters, and the PC that becomes the
 * server when the first one is lost. Sales are made one after another on changing PCs while
 * backups, closes and network cuts happen between them, and the numbers are collected in one
 * shared list. That list is what the stored bills are compared with at each stage. At the end the
 * old server PC joins as a counter, brings the one bill that the backup lacked, and the closes of
 * all four PCs must add up to the bills.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import type { SaleOrder } from "../shared/records/sale";
import { editSnapshot } from "../shared/sale/billEdits";
import { closeDay, closesAt } from "./helper/dayCloses";
import { startHost, stopHost, temporaryFolder } from "./helper/host";
import { billNumbers, open, press, sell, signOut, stored } from "./helper/screens";
import {
  addCashier,
  addCounter,
  addProduct,
  allowCashiers,
  ask,
  cutNetwork,
  isCaughtUp,
  openCounter,
  openServer,
  pair,
  signIn,
  signInNew,
  submit,
} from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const DAY = 24 * 3_600_000;
/** Each is sold once and costs twice as much as the one before: a sum tells which bills are in it. */
const GOODS = Array.from({ length: 16 }, (_none, place) => ({
  barcode: String(8_961_014_001_230 + place),
  price: 10 * 2 ** place,
  stock: 50,
}));
/**
 * As a tuple its two places are known to the compiler, so TILLS[0] is a plain string and needs no
 * fallback.
 */
const TILLS = ["Counter 1", "Counter 2"] as const;
/**
 * The old server PC comes back as a counter of the new server, and this is the counter's name
 * there.
 */
const OLD_PC = "Old server PC";

type Bill = SaleOrder & { counterId?: string };

const billsAt = (page: Page) => stored<Bill[]>(page, "pos_completed_orders");

/** The numbers that are on paper. */
const given: string[] = [];

/**
 * The length of the list picks the article, so the first sale takes the first one, and the list
 * grows at the end of a sale. Calls must therefore run one after another: two at once would sell
 * the same article. The test makes exactly sixteen sales for the sixteen articles.
 */
async function sellNext(page: Page): Promise<string> {
  const before = await billNumbers(page);
  await open(page, "POS Sales");
  await sell(page, GOODS[given.length]?.barcode ?? "");
  // Another counter's bill can come at the same moment.
  const own = (await billsAt(page)).filter(({ mirrored }) => !mirrored).map(({ id }) => id);
  // What is new since the start is this sale's number. If the sale has left no bill, it is an
  // empty text.
  const [number = ""] = own.filter((id) => !before.includes(id));
  // A number that is on one customer's paper must not be given to another one, even by a PC that
  // was cut off.
  expect(given).not.toContain(number);
  given.push(number);
  return number;
}

/** Somebody wants one more of what was sold. */
async function addOne(page: Page, number: string): Promise<void> {
  // The request carries a snapshot of the bill as it is read here, beside the changed lines. The
  // bill is therefore read afresh and not kept from the sale.
  const bill = (await billsAt(page)).find(({ id }) => id === number) as Bill;
  const items = bill.items.map((line) => ({ ...line, quantity: line.quantity + 1 }));
  const edit = { id: crypto.randomUUID(), expected: editSnapshot(bill, []), items, reason: "One more", user: "" };
  await submit(page, { kind: "billEdit", orderId: number, request: { ...edit, time: new Date().toISOString() } });
}

/**
 * Other live regions can stand on the page, so the one is taken whose whole text is six digits.
 */
const codeOn = (page: Page) => page.locator("[aria-live=polite]").filter({ hasText: /^\d{6}$/ });

/** Somebody asks the server whose address stands there to take this PC for a counter. */
async function askToConnect(page: Page, counterId: string): Promise<void> {
  // The pattern is closed at both ends, as "Connect again" and "Connect this PC" are buttons too.
  await press(page, /^Connect$/);
  await press(page, "Yes, the codes match");
  await page.getByLabel("Counter created on the server PC").selectOption(counterId);
  await press(page, "Ask the administrator for approval");
  await codeOn(page).waitFor();
}

/** The administrator types the code that the PC shows, which goes on then. */
async function approve(page: Page, owner: Page): Promise<void> {
  const code = await codeOn(page).textContent();
  const { requests } = await ask(owner, "server", { op: "pairingPending" });
  // The first request is taken unseen, so no other PC may be waiting for approval at that moment.
  const [request] = requests as unknown as { requestId: string }[];
  await ask(owner, "server", { op: "pairingApprove", requestId: request?.requestId, code });
  await press(page, "Connect this PC");
}

async function comeIn(page: Page): Promise<void> {
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "owner");
  await press(page, /^Remind me/);
}

test("a lost server PC's shop goes on from a counter's backup, and the repaired PC joins it with every bill", async () => {
  // All of these PCs run on one machine, and the old server is started again while the new one is
  // running. Each needs an address of its own.
  const [url, nextUrl] = [`https://127.0.0.1:${testPort()}`, `https://127.0.0.1:${testPort()}`];
  const backups = await temporaryFolder();
  const dialogs = join(backups, "answer");
  const entries = { pos_tax_enabled: false, backup_path: backups };
  const onServer = { as: "admin", entries, dialogs, isClockSet: true } as const;
  const onCounter = { isNew: true, entries: { backup_path: backups }, isClockSet: true };
  const pcs = await Promise.all([onServer, onCounter, onCounter, onServer].map(openShop));
  const [lost, first, second, next] = pcs as [Shop, Shop, Shop, Shop];
  // The clocks of all four PCs move together, as bills and closes are filed by day. The story
  // begins two days back and ends today.
  const setDay = (ahead: number) => Promise.all(pcs.map((pc) => pc.setClock(ahead * DAY)));
  const tills = [first, second].map(({ page }, place) => ({ page, name: TILLS[place] ?? "" }));

  await setDay(-2);
  await openServer(lost, url);
  for (const [place, goods] of GOODS.entries()) await addProduct(lost.page, `Soap ${place}`, goods);
  await allowCashiers(lost.page, {
    pages: ["POS Sales", "Orders", "Day Close", "Backup"],
    actions: ["Orders:edit", "Day Close:create", "Backup:create"],
    rights: ["canCompleteSale", "canEditCart", "canProcessReturn", "canDeleteCartItem"],
  });
  for (const [place, { page, name }] of tills.entries()) {
    await writeFile(join([first, second][place]?.folder ?? "", "pc-role"), "counter");
    await openCounter(page, name, url, lost.page);
  }
  const edited = await sellNext(second.page);
  for (const { page } of [lost, first]) await sellNext(page);
  await addOne(second.page, edited);
  await closeDay(lost.page, "Main PC");
  await closeDay(first.page, TILLS[0]);

  // At noon of the next day. The second counter hasn't closed yesterday.
  await setDay(-1);
  for (const { page } of [lost, first, second]) await sellNext(page);
  await expect.poll(() => billNumbers(first.page)).toHaveLength(6);
  // Six numbers are there, but the backup is to hold all that the server has sent, so the counter
  // is given time to catch up before it is made.
  await isCaughtUp(first.page);
  const saved = await first.page.evaluate(
    (folder) => window.posDesktop?.runBackup?.({ folder, encrypt: false, keepCount: "3" }),
    backups,
  );
  await writeFile(dialogs, String(saved?.ok && saved.path));
  // This bill is made after the backup and the server stops right after it, so the new server
  // can't know it until the old PC returns.
  const sinceBackup = await sellNext(lost.page);
  await stopHost(lost.host);
  // No server is running now, and both counters have to sell without one.
  for (const { page } of tills) await sellNext(page);

  const owner = next.page;
  await openServer(next, nextUrl, "kept-apart", "backup");
  for (const { name } of tills) await addCashier(owner, name);
  // Until the administrator has approved it, the counter sells on.
  await signOut(first.page);
  await press(first.page, "Connect again");
  await first.page.getByLabel("Shop server address").fill(nextUrl);
  await askToConnect(first.page, TILLS[0]);
  await press(first.page, "Back to sign in");
  await signIn(first.page, `at ${TILLS[0]}`);
  await sellNext(first.page);
  await signOut(first.page);
  await press(first.page, "Connect again");
  await approve(first.page, owner);
  await pair(second.page, TILLS[1], nextUrl, owner);
  await second.page.reload();
  for (const { page, name } of tills) await signInNew(page, `at ${name}`);
  for (const { page } of [next, first, second]) await sellNext(page);
  // It is worked out at each call because the list goes on growing. The filter makes a new array,
  // so sorting it leaves the shared list in its order.
  const withoutLast = () => given.filter((number) => number !== sinceBackup).sort();
  for (const { page } of [next, first, second]) await expect.poll(() => billNumbers(page)).toEqual(withoutLast());

  // Next morning the old server PC is up first.
  await setDay(0);
  // While the new server can't be reached, the old PC must come to its question without an answer
  // from it. The two sales that follow wait at the counters.
  const mendNetwork = cutNetwork(next);
  for (const { page } of tills) await sellNext(page);
  const { page } = lost;
  await lost.setClock(0);
  await page.goto(await startHost(lost.folder, { dialogs }).ready);
  await comeIn(page);
  await page.getByRole("dialog", { name: "Is the shop on another PC now?" }).waitFor({ timeout: 90_000 });
  // It knows three bills of the first day, three of the second and its own last one. None of those
  // sold since has reached it.
  expect(await billNumbers(page)).toHaveLength(7);
  mendNetwork();
  // Fifteen bills are on paper by now, and the new server has fourteen: the one from after the
  // backup still lies on the old PC.
  await expect.poll(() => billNumbers(owner)).toEqual(withoutLast());

  // The counter has to exist on the server first, since the old PC chooses it from a list when it
  // asks to connect.
  await addCounter(owner, OLD_PC);
  await press(page, "Yes, connect this PC to it");
  await press(page, "Find the shop server on this network");
  await page.getByRole("button", { name: /Server code/ }).click();
  await askToConnect(page, OLD_PC);
  await approve(page, owner);
  await signInNew(page, `at ${OLD_PC}`);
  await sellNext(page);
  // Now the list is compared whole, with the bill that was left out until here.
  await expect.poll(() => billNumbers(owner)).toEqual([...given].sort());

  // Every rupee lies in one close.
  const all = [{ page: owner, name: "Main PC" }, ...tills, { page, name: OLD_PC }];
  for (const each of all) {
    // A close made before the last bills and closes have arrived could count a sale twice or miss
    // it, so each PC catches up first.
    await isCaughtUp(each.page);
    await closeDay(each.page, each.name);
  }
  const closes = (await Promise.all(all.map((each) => closesAt(each.page)))).flat();
  const sold = (await billsAt(owner)).reduce((sum, { total }) => sum + total, 0);
  expect(closes.reduce((sum, { totals }) => sum + totals.cashSales, 0)).toBe(sold);
  // If two PCs listed the same close, its cash would be in the sum twice. Different ids rule that
  // out.
  expect(new Set(closes.map(({ id }) => id)).size).toBe(closes.length);
});
