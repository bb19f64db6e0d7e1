import { rm, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openLine } from "../host/counter/testLine";
import { postgresHome } from "../host/shopServer/database/postgresHome";
import type { CounterAnswer } from "../shared/bridge/counterChannel";
import { atEnd } from "./helper/host";
import { scan } from "./helper/scanner";
import { openShop } from "./helper/shop";

const SOAP = "8961014001230";
const PASSWORD = "till-2026";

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

async function signIn(page: Page, username: string, password: string): Promise<void> {
  await page.getByLabel("Username", { exact: true }).fill(username);
  await page.getByLabel("Password", { exact: true }).fill(password);
  await press(page, "Sign In");
}

/** A server PC with one product and a free counter, on which its owner has signed in. */
async function openServerPc(port: number) {
  const { page, folder } = await openShop({ as: "admin" });
  atEnd(() => rm(dirname(postgresHome(join(folder, "shop-server")).data), { recursive: true, force: true }));
  await writeFile(join(folder, "pc-role"), "server");
  await ask(page, "server", { op: "configureBuiltIn", port, expectedRevision: null });
  await ask(page, "server", { op: "provision", username: "owner", password: PASSWORD });
  await ask(page, "serverTls", { op: "generate", host: "127.0.0.1" });
  await ask(page, "server", { op: "start" });

  const url = `https://127.0.0.1:${port}`;
  const { code } = await ask(page, "pairing", { op: "configure", url });
  await ask(page, "pairing", { op: "configure", url, code });
  await ask(page, "pairing", { op: "requestApproval", counterId: "Main PC" });
  await approve(page, (await ask(page, "pairing", { op: "status" })).approvalCode ?? "");
  await ask(page, "pairing", { op: "checkApproval" });
  expect(await ask(page, "pairing", { op: "begin", counterId: "Main PC" })).toEqual({ phase: "complete" });

  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();
  await press(page, /^Sign in as Administrator/);
  await signIn(page, "owner", PASSWORD);
  await page.getByRole("button", { name: /^Account menu/ }).waitFor();
  const product = { id: crypto.randomUUID(), name: "Lux Soap", category: "Personal", brand: "", description: "" };
  const pack = { id: crypto.randomUUID(), productId: product.id, name: product.name, barcode: SOAP, attributes: {} };
  await ask(page, "editCatalogue", {
    ...{ requestId: crypto.randomUUID(), sourceProduct: null, imageData: "", supplierName: "" },
    product: { ...product, expectedRevision: null, taxRateBasisPoints: null, attributes: {}, active: true },
    variants: [
      {
        record: {
          ...{ ...pack, expectedRevision: null, pricePaisa: 14_000, costPaisa: 11_800, discountPaisa: 0 },
          ...{ lowStockMilli: 0, quantityStepMilli: 1_000, active: true },
        },
        ...{ openingStockMilli: 12_000, archived: false },
      },
    ],
  });
  await ask(page, "server", { op: "counterCreate", name: "Counter 1" });
  const cashier = { username: "sana", password: "temporary-1", counterId: "Counter 1" };
  await ask(page, "users", { op: "userCreate", ...cashier });
  return { page, url };
}

async function approve(page: Page, code: string): Promise<void> {
  const { requests = [] } = await ask(page, "server", { op: "pairingPending" });
  const [request] = requests as unknown as { requestId: string }[];
  await ask(page, "server", { op: "pairingApprove", requestId: request?.requestId, code });
}

test("a new PC becomes a counter, sells at once, and goes on selling without the network", {
  timeout: 240_000,
}, async () => {
  const port = 40_000 + (process.pid % 20_000);
  const owner = await openServerPc(port);
  const line = await openLine(port);
  atEnd(async () => line.close());

  const begun = Date.now();
  const { page } = await openShop({ isNew: true });
  await page.getByText("Additional counter", { exact: false }).first().click();
  await press(page, /^Continue/);
  await page.getByLabel("Shop server address").fill(`https://127.0.0.1:${line.port}`);
  await press(page, /^Connect/);
  await press(page, "Yes, the codes match");
  await press(page, "Ask the administrator for approval");
  const code = page.locator("[aria-live=polite]").filter({ hasText: /^\d{6}$/ });
  await approve(owner.page, (await code.textContent()) ?? "");
  await press(page, "Check now");
  await press(page, /^Connect this PC|^Register this PC/);
  await signIn(page, "sana", "temporary-1");
  await page.getByText("Choose your own password").waitFor();
  await page.getByLabel("New password", { exact: true }).fill(PASSWORD);
  await page.getByLabel("Confirm new password").fill(PASSWORD);
  await press(page, "Save and sign in");

  const sell = async () => {
    await page.getByText("Cart is empty").waitFor();
    await scan(page, SOAP);
    await page.getByText("Lux Soap").first().waitFor();
    await page.keyboard.press("F12");
    const invoice = page.getByRole("dialog", { name: "Sale invoice" });
    await invoice.waitFor();
    await page.keyboard.press("Escape");
    await invoice.waitFor({ state: "hidden" });
    // Nobody serves two customers within half a second: such a press counts as the first one's.
    await page.waitForTimeout(600);
  };
  await page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name: "POS Sales" }).click();
  await sell();
  expect(Date.now() - begun).toBeLessThan(60_000);
  const bills = () =>
    owner.page.evaluate(async () => {
      const answer = await window.posData?.requestAsync({ op: "get", key: "pos_completed_orders" });
      return JSON.parse((answer?.ok && (answer.value as string)) || "[]").map(
        ({ counterId }: { counterId: string }) => counterId,
      );
    });
  await expect.poll(bills).toEqual(["Counter 1"]);

  line.break("silent");
  await sell();
  await sell();
  line.mend();
  await expect.poll(bills, { timeout: 10_000 }).toHaveLength(3);
});
