import { execFileSync } from "node:child_process";
import { rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import { testPort } from "../host/shopServer/testPort";
import type { CounterAnswer } from "../shared/bridge/counterChannel";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import { atEnd } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop, type Shop } from "./helper/shop";

const SOAP = { barcode: "8961014001230", price: 140, stock: 12 };
const PASSWORD = "till-2026";
const TEMPORARY = "temporary-1";
const AWAY = "The shop server does not answer. Cash sales go on";

/** Asks the shop server's channel of a PC, as its panels do. */
async function ask(page: Page, method: string, request: object): Promise<Record<string, string & object[]>> {
  const answer = await page.evaluate(
    ([name, sent]) => {
      const channel = window.posCounter as unknown as Record<string, (request: object) => Promise<CounterAnswer>>;
      return channel[name]?.(sent);
    },
    [method, request] as const,
  );
  if (!answer?.ok) throw new Error(answer?.error ?? "This PC has no shop server.");
  return answer.data as Record<string, string & object[]>;
}

const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first().click();
const open = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true }).click();

async function signIn(page: Page, username: string, password: string): Promise<void> {
  await page.getByLabel("Username", { exact: true }).fill(username);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await press(page, "Sign In");
}

/** Makes a PC the counter, as its panels do. */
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

/** Makes a PC the server of a shop with one product and two counters, and signs its owner in. */
async function openServer({ page, folder }: Shop, url: string): Promise<void> {
  atEnd(() => rm(dirname(postgresHome(join(folder, "shop-server")).data), { recursive: true, force: true }));
  await writeFile(join(folder, "pc-role"), "server");
  await ask(page, "server", { op: "configureBuiltIn", port: Number(new URL(url).port), expectedRevision: null });
  await ask(page, "server", { op: "provision", username: "owner", password: PASSWORD });
  await ask(page, "serverTls", { op: "generate", host: "127.0.0.1" });
  await ask(page, "server", { op: "start" });
  await pair(page, "Main PC", url, page);

  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "owner", PASSWORD);
  await press(page, /^Remind me/);
  const product = { id: crypto.randomUUID(), name: "Lux Soap", category: "Personal", brand: "", description: "" };
  const pack = { id: crypto.randomUUID(), productId: product.id, name: product.name, attributes: {} };
  await ask(page, "editCatalogue", {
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
  const cashierSidebar = { "POS Sales": true, Orders: true, Customers: true, Purchases: true };
  const action = { kind: "shopSettings", expectedRevision: null, settings: { cashierSidebar } };
  await ask(page, "customer", { op: "submit", action });
  for (const name of ["Counter 1", "Counter 2"]) {
    await ask(page, "server", { op: "counterCreate", name });
    await ask(page, "users", { op: "userCreate", username: `at ${name}`, password: TEMPORARY, counterId: name });
  }
}

/** Cuts all PCs off from the shop server, whichever way they try, until the returned function is called. */
function cutNetwork({ host }: Shop): () => void {
  const program = Number(execFileSync("pgrep", ["-P", String(host.pid), "-f", "shopServer"]));
  process.kill(program, "SIGSTOP");
  const mend = () => void process.kill(program, "SIGCONT");
  // A program that stands still can't be ended either.
  atEnd(async () => mend());
  return mend;
}

/** What the owner does when a new PC shows its code. */
async function approve(page: Page, counterId: string, code: string): Promise<void> {
  await open(page, "Settings");
  await page.getByRole("tab", { name: "System" }).click();
  await page.getByLabel(`Code shown on ${counterId}`).fill(code);
  await press(page, "Approve");
}

/** A cashier signs in for the first time, and opens the sale screen. */
async function startWork(page: Page, counterId: string): Promise<void> {
  await signIn(page, `at ${counterId}`, TEMPORARY);
  await page.getByLabel("New password", { exact: true }).fill(PASSWORD);
  await page.getByLabel("Confirm new password").fill(PASSWORD);
  await press(page, "Save and sign in");
  await open(page, "POS Sales");
}

async function sell(page: Page): Promise<void> {
  await page.getByText("Cart is empty").waitFor();
  await scan(page, SOAP.barcode);
  await page.getByLabel("Cart item Lux Soap").waitFor();
  await page.keyboard.press("F12");
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  await invoice.waitFor().catch(async () => {
    throw new Error(`No invoice came. The screen says: ${await page.locator("body").innerText()}`);
  });
  await page.keyboard.press("Escape");
  await invoice.waitFor({ state: "hidden" });
  // Nobody serves two customers within half a second: such a press counts as the first one's.
  await page.waitForTimeout(600);
}

/** What a PC knows of the shop: every bill once, the money for them, and what is left of the soap. */
function knownAt(page: Page): Promise<{ bills: string[]; cash: number; stock: number | undefined }> {
  return page.evaluate(async () => {
    const read = async (key: string) => {
      const answer = await window.posData?.requestAsync({ op: "get", key });
      return JSON.parse((answer?.ok && (answer.value as string)) || "[]");
    };
    const sales = (await read("pos_completed_orders")) as SaleOrder[];
    const [soap] = (await read("pos_variants")) as Variant[];
    return {
      bills: sales.map(({ id }) => id).sort(),
      cash: sales.reduce((sum, { total }) => sum + total, 0),
      stock: soap?.stock,
    };
  });
}

test("a new PC becomes a counter and sells at once; without the network all sell on, and lose nothing", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, { page: first }, { page: second }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
    openShop({ isNew: true }),
  ]);
  const owner = serverPc.page;
  await openServer(serverPc, url);
  await pair(second, "Counter 2", url, owner);
  await second.reload();

  const begun = Date.now();
  await first.getByText("Additional counter", { exact: false }).first().click();
  await press(first, /^Continue/);
  await first.getByLabel("Shop server address").fill(url);
  await press(first, /^Connect/);
  await press(first, "Yes, the codes match");
  await first.getByLabel("Counter created on the server PC").selectOption("Counter 1");
  await press(first, "Ask the administrator for approval");
  const code = first.locator("[aria-live=polite]").filter({ hasText: /^\d{6}$/ });
  await approve(owner, "Counter 1", (await code.textContent()) ?? "");
  await press(first, "Connect this PC");
  await open(owner, "Sales History");

  await startWork(first, "Counter 1");
  await sell(first);
  const [bill = ""] = (await knownAt(first)).bills;
  await owner.getByText(bill).first().waitFor({ timeout: 5_000 });
  expect(Date.now() - begun).toBeLessThan(180_000);
  await startWork(second, "Counter 2");

  const mendNetwork = cutNetwork(serverPc);
  await sell(second);
  await sell(first);
  await sell(second);
  for (const name of ["Customers", "Purchases"]) {
    await open(first, name);
    await first.getByText(AWAY).first().waitFor();
  }

  mendNetwork();
  const sold = 4;
  const all = { bills: expect.objectContaining({ length: sold }), cash: sold * SOAP.price, stock: SOAP.stock - sold };
  await expect
    .poll(() => Promise.all([owner, first, second].map(knownAt)), { timeout: 10_000 })
    .toEqual([all, all, all]);
});
