import { execFileSync } from "node:child_process";
import { rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import { postgresHome } from "../../host/shopServer/database/postgresHome";
import type { CounterAnswer } from "../../shared/bridge/counterChannel";
import { atEnd, stopHost } from "./host";
import { press, signOut } from "./screens";
import type { Shop } from "./shop";

/** The owner's password, and that of every cashier who has signed in. */
const TILL_PASSWORD = "till-2026";
const TEMPORARY = "temporary-1";

type Answer = Record<string, string & object[]>;

/** Asks the shop server's channel of a PC, as its panels do. */
export async function ask(page: Page, method: string, request: object): Promise<Answer> {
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

/** A change that a counter hands to the shop server. */
export const submit = (page: Page, action: object) => ask(page, "customer", { op: "submit", action });

/** Waits until a PC has all that is in the shop. */
export const isCaughtUp = (page: Page) =>
  expect.poll(() => ask(page, "customer", { op: "refresh" }).catch(String)).toEqual({ more: false });

export async function signIn(page: Page, username: string, password = TILL_PASSWORD): Promise<void> {
  await page.getByLabel("Username", { exact: true }).fill(username);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await press(page, "Sign In");
}

/** Has the shop server approve a PC as the counter. */
export async function approvePc(page: Page, counterId: string, url: string, serverPc: Page): Promise<void> {
  const { code } = await ask(page, "pairing", { op: "configure", url });
  await ask(page, "pairing", { op: "configure", url, code });
  await ask(page, "pairing", { op: "requestApproval", counterId });
  const { again, ...view } = await ask(page, "pairing", { op: "status" });
  const { approvalCode } = (again ?? view) as { approvalCode?: string };
  const { requests } = await ask(serverPc, "server", { op: "pairingPending" });
  const [request] = requests as unknown as { requestId: string }[];
  await ask(serverPc, "server", { op: "pairingApprove", requestId: request?.requestId, code: approvalCode });
  await ask(page, "pairing", { op: "checkApproval" });
}

/** Makes a PC the counter, as its panels do; also one whose own server is lost. */
export async function pair(page: Page, counterId: string, url: string, serverPc: Page): Promise<void> {
  await approvePc(page, counterId, url, serverPc);
  expect(await ask(page, "pairing", { op: "begin", counterId })).toEqual({ phase: "complete" });
}

/** Where the shop server of a PC keeps its database. */
export const databaseOf = ({ folder }: Shop) => postgresHome(join(folder, "shop-server")).data;

/** The database of a PC's shop server ends with the test. */
export function dropDatabase(shop: Shop): void {
  atEnd(async () => {
    await stopHost(shop.host);
    await rm(dirname(databaseOf(shop)), { recursive: true, force: true });
  });
}

/** From what a shop comes in: a copy of its database, a plain backup of one of its PCs, or what this PC has itself. */
type Source = "copy" | "backup" | "this PC";

/** Sets up the shop server of a PC and starts it; with a password for copies, with the shop that lies in a file. */
export async function startServer(
  shop: Shop,
  port: number,
  copyPassword?: string,
  source: Source = "copy",
): Promise<void> {
  dropDatabase(shop);
  const { page } = shop;
  await ask(page, "server", { op: "configureBuiltIn", port, expectedRevision: null });
  await ask(page, "server", { op: "provision", username: "owner", password: TILL_PASSWORD });
  await ask(page, "serverTls", { op: "generate", host: "127.0.0.1" });
  if (copyPassword && source === "copy") {
    expect(await ask(page, "server", { op: "restore", password: copyPassword })).toEqual({ restored: true });
  } else if (copyPassword) {
    await ask(
      page,
      "server",
      source === "backup" ? { op: "legacyPreview", password: "" } : { op: "legacyPreviewStaged" },
    );
    await ask(page, "server", { op: "legacyImport", password: "", recoveryPassword: copyPassword });
  }
  await ask(page, "server", { op: "start" });
}

/** Makes a PC the shop's server and first counter, and signs the owner in. */
export async function openServer(shop: Shop, url: string, copyPassword?: string, source?: Source): Promise<void> {
  const { page, folder } = shop;
  await writeFile(join(folder, "pc-role"), "server");
  await startServer(shop, Number(new URL(url).port), copyPassword, source);
  await pair(page, "Main PC", url, page);
  await signOut(page);
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "owner");
  await press(page, /^Remind me/);
}

/** The process of a PC's shop server. */
export const serverProcess = ({ host }: Shop) =>
  Number.parseInt(String(execFileSync("pgrep", ["-P", String(host.pid), "-f", "shopServer"])), 10);

/** Cuts all PCs off from the shop server, whichever way they try, until the returned function is called. */
export function cutNetwork(shop: Shop): () => void {
  const program = serverProcess(shop);
  process.kill(program, "SIGSTOP");
  let isCut = true;
  const mend = () => {
    if (isCut) process.kill(program, "SIGCONT");
    isCut = false;
  };
  // A program that stands still can't be ended either.
  atEnd(async () => mend());
  return mend;
}

/** Puts an article into the shared catalogue. */
export async function addProduct(
  owner: Page,
  name: string,
  { barcode = "", price = 0, stock = 0, attributes = {} },
): Promise<void> {
  const product = { id: crypto.randomUUID(), name, category: "", brand: "", description: "" };
  const pack = { id: crypto.randomUUID(), productId: product.id, name, attributes, barcode };
  await ask(owner, "editCatalogue", {
    ...{ requestId: crypto.randomUUID(), sourceProduct: null, imageData: "", supplierName: "" },
    product: { ...product, expectedRevision: null, taxRateBasisPoints: null, attributes: {}, active: true },
    variants: [
      {
        record: {
          ...{ ...pack, expectedRevision: null, pricePaisa: price * 100, costPaisa: price * 80, discountPaisa: 0 },
          ...{ lowStockMilli: 0, quantityStepMilli: 1_000, active: true },
        },
        ...{ openingStockMilli: stock * 1_000, archived: false },
      },
    ],
  });
}

const allOf = (names: readonly string[]) => Object.fromEntries(names.map((name) => [name, true]));

/** What the cashiers may open, do there, and do at the till. */
export async function allowCashiers(
  owner: Page,
  { pages, rights, actions = [] }: { pages: readonly string[]; rights: readonly string[]; actions?: readonly string[] },
): Promise<void> {
  const settings = { cashierSidebar: allOf(pages), cashierFeatures: allOf(actions) };
  const known = (await ask(owner, "customer", { op: "status" })) as unknown as Record<string, Answer | null>;
  const expected = (policy: string) => ({ kind: policy, expectedRevision: known[policy]?.revision ?? null });
  await submit(owner, { ...expected("shopSettings"), settings });
  await submit(owner, { ...expected("cashierPolicy"), permissions: allOf(rights) });
}

/** Makes an account for the cashier of a counter. Answers her name. */
export async function addCashier(owner: Page, counterId: string): Promise<string> {
  const username = `at ${counterId}`;
  await ask(owner, "users", { op: "userCreate", username, password: TEMPORARY, counterId });
  return username;
}

/** Adds a counter without a PC, and its cashier. Answers her name. */
export async function addCounter(owner: Page, counterId: string): Promise<string> {
  await ask(owner, "server", { op: "counterCreate", name: counterId });
  return addCashier(owner, counterId);
}

/** A new cashier signs in, and chooses her own password. */
export async function signInNew(page: Page, username: string): Promise<void> {
  await signIn(page, username, TEMPORARY);
  await page.getByLabel("New password", { exact: true }).fill(TILL_PASSWORD);
  await page.getByLabel("Confirm new password").fill(TILL_PASSWORD);
  await press(page, "Save and sign in");
}

/** Makes a new PC a counter, and signs its new cashier in. Answers her name. */
export async function openCounter(page: Page, counterId: string, url: string, owner: Page): Promise<string> {
  const username = await addCounter(owner, counterId);
  await pair(page, counterId, url, owner);
  await page.reload();
  await signInNew(page, username);
  return username;
}
