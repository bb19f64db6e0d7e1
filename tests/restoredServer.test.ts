import { readdirSync } from "node:fs";
import { rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import { testPort } from "../host/shopServer/testPort";
import type { CounterAnswer } from "../shared/bridge/counterChannel";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { SaleOrder } from "../shared/records/sale";
import { atEnd, startHost, stopHost, temporaryFolder } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop, type Shop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 50 };
const PASSWORD = "till-2026";
const KEPT = "kept-apart";

type Answer = Record<string, string & object[]>;

/** Asks the shop server's channel of a PC, as its panels do. */
async function ask(page: Page, method: string, request: object): Promise<Answer> {
  const answer = await page.evaluate(
    ([name, sent]) => {
      const channel = window.posCounter as unknown as Record<string, (request: object) => Promise<CounterAnswer>>;
      return channel[name]?.(sent);
    },
    [method, request] as const,
  );
  if (!answer?.ok) throw new Error(answer?.error ?? "This PC has no shop server.");
  return answer.data as Answer;
}

const submit = (page: Page, action: object) => ask(page, "customer", { op: "submit", action });
const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first().click();
const open = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true }).click();

async function read<Value>(page: Page, key: string): Promise<Value> {
  const answer = await page.evaluate((asked) => window.posData?.requestAsync({ op: "get", key: asked }), key);
  return JSON.parse((answer?.ok && (answer.value as string)) || "[]") as Value;
}
const billsAt = async (page: Page) =>
  (await read<SaleOrder[]>(page, "pos_completed_orders")).map(({ id }) => id).sort();

async function pair(page: Page, counterId: string, url: string, serverPc: Page): Promise<void> {
  const { code } = await ask(page, "pairing", { op: "configure", url });
  await ask(page, "pairing", { op: "configure", url, code });
  await ask(page, "pairing", { op: "requestApproval", counterId });
  const { approvalCode } = await ask(page, "pairing", { op: "status" });
  const { requests } = await ask(serverPc, "server", { op: "pairingPending" });
  const [request] = requests as unknown as { requestId: string }[];
  await ask(serverPc, "server", { op: "pairingApprove", requestId: request?.requestId, code: approvalCode });
  await ask(page, "pairing", { op: "checkApproval" });
  expect(await ask(page, "pairing", { op: "begin", counterId })).toEqual({ phase: "complete" });
}

async function signIn(page: Page, username: string, password: string): Promise<void> {
  await page.getByLabel("Username", { exact: true }).fill(username);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await press(page, "Sign In");
}

/** Makes a PC the shop's server, with a copy if there is one, and signs the owner in. */
async function openServer({ page, folder }: Shop, url: string, withCopy: boolean): Promise<void> {
  atEnd(() => rm(dirname(postgresHome(join(folder, "shop-server")).data), { recursive: true, force: true }));
  await writeFile(join(folder, "pc-role"), "server");
  await ask(page, "server", { op: "configureBuiltIn", port: Number(new URL(url).port), expectedRevision: null });
  await ask(page, "server", { op: "provision", username: "owner", password: PASSWORD });
  await ask(page, "serverTls", { op: "generate", host: "127.0.0.1" });
  if (withCopy) expect(await ask(page, "server", { op: "restore", password: KEPT })).toEqual({ restored: true });
  await ask(page, "server", { op: "start" });
  await pair(page, "Main PC", url, page);
  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "owner", PASSWORD);
  await press(page, /^Remind me/);
}

async function fillShop(owner: Page): Promise<void> {
  const product = { id: crypto.randomUUID(), name: "Lux Soap", category: "Personal", brand: "", description: "" };
  const pack = { id: crypto.randomUUID(), productId: product.id, name: product.name, attributes: {} };
  await ask(owner, "editCatalogue", {
    ...{ requestId: crypto.randomUUID(), sourceProduct: null, imageData: "", supplierName: "" },
    product: { ...product, expectedRevision: null, taxRateBasisPoints: null, attributes: {}, active: true },
    variants: [
      {
        record: {
          ...{ ...pack, barcode: SOAP.barcode, expectedRevision: null, pricePaisa: SOAP.price * 100 },
          ...{ costPaisa: 11_800, discountPaisa: 0, lowStockMilli: 0, quantityStepMilli: 1_000, active: true },
        },
        ...{ openingStockMilli: SOAP.stock * 1_000, archived: false },
      },
    ],
  });
  const cashierSidebar = { "POS Sales": true, Orders: true, Customers: true, "Day Close": true };
  const cashierFeatures = { "Orders:return": true, "Day Close:create": true };
  const settings = { cashierSidebar, cashierFeatures };
  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings });
  const permissions = { canCompleteSale: true, canProcessReturn: true };
  await submit(owner, { kind: "cashierPolicy", expectedRevision: null, permissions });
  for (const name of ["Counter 1", "Counter 2"]) {
    await ask(owner, "server", { op: "counterCreate", name });
    await ask(owner, "users", { op: "userCreate", username: `at ${name}`, password: "temporary-1", counterId: name });
  }
}

async function startWork({ page, folder }: Shop, counterId: string): Promise<void> {
  await writeFile(join(folder, "pc-role"), "counter");
  await page.reload();
  await signIn(page, `at ${counterId}`, "temporary-1");
  await page.getByLabel("New password", { exact: true }).fill(PASSWORD);
  await page.getByLabel("Confirm new password").fill(PASSWORD);
  await press(page, "Save and sign in");
}

/** Sells a piece of soap, and answers the bill's number. */
async function sell(page: Page): Promise<string> {
  const before = await billsAt(page);
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await scan(page, SOAP.barcode);
  await page.getByLabel("Cart item Lux Soap").waitFor();
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  await invoice.waitFor();
  await page.keyboard.press("Escape");
  await invoice.waitFor({ state: "hidden" });
  // Nobody serves two customers within half a second: such a press counts as the first one's.
  await page.waitForTimeout(600);
  const [bill = ""] = (await billsAt(page)).filter((id) => !before.includes(id));
  return bill;
}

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
  await openServer(broken, url, false);
  await fillShop(broken.page);
  await pair(first, "Counter 1", url, broken.page);
  await startWork(known, "Counter 1");
  const old = await sell(first);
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
  const [sold, returned] = [await sell(first), await sell(first)];
  await saved(first);
  const [line] =
    (await read<SaleOrder[]>(first, "pos_completed_orders")).find(({ id }) => id === returned)?.items ?? [];
  const quantities = { [line?.cartId ?? ""]: 1 };
  await submit(first, { kind: "return", orderId: returned, quantities, reason: "Torn", exchanging: false });
  const counted = { cashSales: 3 * SOAP.price, refunds: SOAP.price, expected: 2 * SOAP.price };
  const nothing = { cardSales: 0, bankSales: 0, easypaisaSales: 0, kissanSales: 0, opening: 0 };
  const date = (await read<SaleOrder[]>(first, "pos_completed_orders"))[0]?.businessDate;
  const totals = { ...nothing, ...counted };
  await submit(first, { kind: "dayClose", date, opening: 0, counted: counted.expected, totals });
  const closes = await read<DayCloseRecord[]>(first, "pos_day_closes");
  expect(closes).toMatchObject([{ totals: counted }]);
  await pair(second.page, "Counter 2", url, broken.page);
  await startWork(second, "Counter 2");
  const late = await sell(second.page);
  await saved(second.page);
  await expect.poll(() => billsAt(first)).toContain(late);

  await stopHost(broken.host);
  const unsent = await sell(first);
  const next = await openShop(onServer);
  await openServer(next, url, true);
  const owner = next.page;
  await expect.poll(() => billsAt(owner), { timeout: 60_000 }).toEqual(expect.arrayContaining([old, sold, unsent]));
  expect(await billsAt(owner)).not.toContain(returned);
  expect(await read(first, "pos_day_closes")).toEqual(closes);

  // The restored server doesn't know the second counter. Started again, it can be paired anew, with all that it has.
  await second.page.getByText("doesn't know this PC any more").waitFor({ timeout: 60_000 });
  await stopHost(second.host);
  const again = await startHost(second.folder).ready;
  await second.page.goto(again);
  await second.page
    .getByText(/Connect this counter|How will this PC be used/)
    .first()
    .waitFor();
  await pair(second.page, "Counter 2", url, owner);
  await expect.poll(() => billsAt(owner), { timeout: 30_000 }).toContain(late);
  // No number is on paper twice.
  const ofOwner = await sell(owner);
  expect([old, sold, returned, unsent, late]).not.toContain(ofOwner);

  const lost = /Only in its backup: 1 bill for Rs\. 140, 1 return for Rs\. 140/;
  await signIn(first, "at Counter 1", PASSWORD);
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
  await stopHost(known.host);
  await first.goto(await startHost(known.folder).ready);
  await press(first, "Change how this PC is used");
  await press(first, /^Continue/);
  await first.getByText("Change how this PC is used").waitFor();
  expect([await billsAt(first), await read(first, "pos_products")]).toEqual([[], []]);
  expect(readdirSync(backups)).toContainEqual(expect.stringContaining("Before leaving the shop"));
});

const named = (name: string) => ({ name, phone: "", address: "", city: "", status: "Active", creditLimit: 0 });
