import type { Page } from "playwright-core";
import type { StorageKey } from "../../shared/records/stored";
import { scan } from "./scanner";

/** Presses the first button of this name. */
export const press = (page: Page, name: string | RegExp) => page.getByRole("button", { name }).first().click();
/** Goes to a page of the sidebar. */
export const open = (page: Page, name: string) =>
  page.getByRole("navigation", { name: "Pages" }).getByRole("button", { name, exact: true }).click();

export async function putInCart(page: Page, barcode: string): Promise<void> {
  await page.getByText("Cart is empty").waitFor();
  await scan(page, barcode);
  await page
    .getByLabel(/^Cart item /)
    .first()
    .waitFor();
}

/** Waits until a sale is saved, closes its invoice and turns to the next customer. */
export async function finishSale(page: Page): Promise<void> {
  const invoice = page.getByRole("dialog", { name: "Sale invoice" });
  await invoice.waitFor();
  await page.keyboard.press("Escape");
  await invoice.waitFor({ state: "hidden" });
}

/** A sale that has stopped asks, or says why. An answer that comes sooner counts for nothing. */
export async function answerStop(page: Page, reason: string | RegExp, key: "Escape" | "F12"): Promise<void> {
  const card = page.getByRole("dialog", { name: reason });
  await card.waitFor();
  await page.waitForTimeout(750);
  await page.keyboard.press(key);
  await card.waitFor({ state: "hidden" });
}

/** Sells one piece for cash on the open sale screen. */
export async function sell(page: Page, barcode: string): Promise<void> {
  await putInCart(page, barcode);
  await page.keyboard.press("F12");
  await finishSale(page);
}

/** What a PC has stored under a key. */
export async function stored<Value = object[]>(page: Page, key: StorageKey): Promise<Value> {
  const answer = await page.evaluate((asked) => window.posData?.requestAsync({ op: "get", key: asked }), key);
  return JSON.parse(String((answer?.ok && answer.value) || "[]")) as Value;
}

export const billNumbers = async (page: Page): Promise<string[]> =>
  (await stored<{ id: string }[]>(page, "pos_completed_orders")).map(({ id }) => id).sort();

/** Whoever was signed in is gone, and nobody is asked about an open sale. */
export async function signOut(page: Page): Promise<void> {
  await page.evaluate(() => window.posDesktop?.setSession?.(null));
  await page.reload();
}
