import { chromium, type Page } from "playwright-core";
import { ADMIN } from "./madeUpShop";
import { median, quantile, reportLimit } from "./measure";
import { clock, startHost, stopHost } from "./runningHost";

const SCANS = 40;
const SALES = 15;
const SEARCHES = ["rice", "golden leaf tea", "sku-77"];

const FRAME = 16;
const barcode = (id: number) => String(8_964_000_000_000 + id);

declare global {
  interface Window {
    /** Milliseconds from the next key until the screen stands still. */
    answered: Promise<number>;
  }
}

/** What a cashier waits for on the sale screen, with real keys in a shop of full size. */
export async function measureSelling(folder: string): Promise<void> {
  const { address, host } = await startHost(folder);
  const browser = await chromium.launch({
    executablePath: process.env.SHOP_BROWSER,
    chromiumSandbox: process.getuid?.() !== 0,
  });
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, timezoneId: "Asia/Karachi" });
  await context.addInitScript(clock());
  const page = await context.newPage();
  await page.goto(address);
  await signIn(page);

  const scans: number[] = [];
  for (let scan = 1; scan <= SCANS; scan += 1) {
    const item = scan * 400;
    await page.keyboard.type(barcode(item));
    scans.push(await answer(page, "Enter", `[data-cart-row^="${item}-"]`));
  }
  reportAnswers("Scan to the cart line", scans, FRAME, 50);

  const letters: number[] = [];
  for (const search of SEARCHES) {
    for (const letter of search) letters.push(await answer(page, letter));
    await page.keyboard.press("Escape");
  }
  reportAnswers("Letter to what the search finds", letters, 50, 50);

  const sales: number[] = [];
  for (let sale = 1; sale <= SALES; sale += 1) {
    await page.waitForTimeout(700);
    for (const item of [3_000, 5_000, 7_000]) {
      await page.keyboard.type(barcode(item + sale));
      await page.keyboard.press("Enter");
    }
    await page.waitForTimeout(300);
    sales.push(await answer(page, "F12", '[aria-label="Sale invoice"]'));
    await page.keyboard.press("Enter");
  }
  reportAnswers("Complete Sale to the receipt", sales, 150, 300);
  await browser.close();
  await stopHost(host);
}

async function signIn(page: Page): Promise<void> {
  await page.getByRole("textbox", { name: "Username" }).fill(ADMIN.username);
  await page.getByRole("textbox", { name: "Password" }).fill(ADMIN.password);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  await page.goto(new URL("/pos", page.url()).href);
  await page.getByRole("combobox", { name: "Search or scan a product" }).click();
  // The catalogue is read between the cashier's keys.
  await page.waitForTimeout(2_000);
}

const STILL_MS = 150;

/** How long the screen takes to answer a key: until nothing on it changes any more, or until something is there. */
async function answer(page: Page, key: string, awaited?: string): Promise<number> {
  await page.evaluate(
    ([still, selector]) => {
      window.answered = new Promise((done) => {
        let pressed = 0;
        let timer: ReturnType<typeof setTimeout>;
        const finish = (at: number) => {
          observer.disconnect();
          done(at - pressed);
        };
        const observer = new MutationObserver(() => {
          const now = performance.now();
          if (selector && document.querySelector(selector)) return finish(now);
          clearTimeout(timer);
          if (!selector) timer = setTimeout(finish, still, now);
        });
        const start = (event: KeyboardEvent) => {
          pressed = event.timeStamp;
          observer.observe(document, { subtree: true, childList: true, characterData: true, attributes: true });
        };
        window.addEventListener("keydown", start, { capture: true, once: true });
      });
    },
    [STILL_MS, awaited] as const,
  );
  await page.keyboard.press(key);
  return page.evaluate(() => window.answered);
}

function reportAnswers(what: string, times: readonly number[], usual: number, slowest: number): void {
  reportLimit(what, median(times), usual, "ms");
  reportLimit("  95 % of them", quantile(times, 0.95), slowest, "ms");
}
