import type { Page } from "playwright-core";
import { openBrowser } from "../frontend/core/testing/openBrowser";
import { ADMIN } from "./madeUpShop";
import { median, quantile, reportLimit } from "./measure";
import { clock, startHost, stopHost } from "./runningHost";

const STILL_MS = 150;

declare global {
  interface Window {
    /** Milliseconds from the next key until the screen stands still. */
    answered: Promise<number>;
  }
}

/** The shop's window with the administrator signed in. */
export async function openWindow(folder: string) {
  const { address, host } = await startHost(folder);
  const browser = await openBrowser();
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, timezoneId: "Asia/Karachi" });
  await context.addInitScript(clock());
  const page = await context.newPage();
  await page.goto(address);
  await page.getByRole("textbox", { name: "Username" }).fill(ADMIN.username);
  await page.getByRole("textbox", { name: "Password" }).fill(ADMIN.password);
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Remind me at next sign-in" }).click();
  const close = async () => {
    await browser.close();
    await stopHost(host);
  };
  return { page, close };
}

/** Opens a page of the shop and puts the cursor into one of its fields. */
export async function goTo(page: Page, path: string, field: string): Promise<void> {
  await page.goto(new URL(path, page.url()).href);
  await page.getByPlaceholder(field).click();
  // Lists are read between the first keys.
  await page.waitForTimeout(2_000);
}

/** How long the screen takes to answer a key: until nothing on it changes any more, or until something is there. */
export async function answer(page: Page, key: string, awaited?: string): Promise<number> {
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

export function reportAnswers(what: string, times: readonly number[], usual: number, slowest: number): void {
  reportLimit(what, median(times), usual, "ms");
  reportLimit("  95 % of them", quantile(times, 0.95), slowest, "ms");
}
