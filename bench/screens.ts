import { readFileSync } from "node:fs";
import { join } from "node:path";
import { type Browser, chromium } from "playwright-core";
import { median, report, reportLimit } from "./measure";
import { clock, startHost, stopHost } from "./runningHost";

const STARTS = 5;
const WRITES = 30;

function startBrowser(): Promise<Browser> {
  return chromium.launch({ executablePath: process.env.SHOP_BROWSER, chromiumSandbox: process.getuid?.() !== 0 });
}

async function newPage(browser: Browser) {
  const context = await browser.newContext({
    viewport: { width: 1366, height: 768 },
    locale: "en-PK",
    timezoneId: "Asia/Karachi",
  });
  await context.addInitScript(clock());
  return context.newPage();
}

/** From the start of the host to the first screen that can be used, the start of the browser included. */
export async function measureStart(name: string, folder: string, goal: number): Promise<void> {
  const seconds: number[] = [];
  const untilReady: number[] = [];
  for (let run = 0; run < STARTS; run += 1) {
    const start = performance.now();
    const { address, host } = await startHost(folder);
    untilReady.push(performance.now() - start);
    const browser = await startBrowser();
    const page = await newPage(browser);
    await page.goto(address);
    await page.locator("input[type=password]").click({ trial: true });
    seconds.push((performance.now() - start) / 1_000);
    await browser.close();
    await stopHost(host);
  }
  reportLimit(
    `Start to the first screen, ${name}`,
    median(seconds),
    goal,
    "s",
    `host ready after ${(median(untilReady) / 1_000).toFixed(2)}`,
  );
}

/** One changed record in a window that holds the whole shop: until it is drawn, and what is parsed for it. */
export async function measureRedraw(folder: string): Promise<void> {
  const { address, host } = await startHost(folder);
  const browser = await startBrowser();
  const page = await newPage(browser);
  page.on("pageerror", (error) => {
    throw error;
  });
  const { origin } = new URL(address);
  await page.context().request.get(address, { maxRedirects: 0 });
  const body = '<!doctype html><script src="/bridge.js"></script><div id="root"></div>';
  await page.route(`${origin}/bench`, (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto(`${origin}/bench`);
  await page.addScriptTag({ type: "module", content: readFileSync(join("dist-bench", "page.js"), "utf8") });
  await page.waitForFunction("window.bench");
  for (const what of ["sale", "variant"] as const) {
    const { times, parsed } = await page.evaluate(([what, writes]) => window.bench(what, writes), [
      what,
      WRITES,
    ] as const);
    reportLimit(
      `A changed ${what} until it is drawn`,
      median(times),
      50,
      "ms",
      `slowest ${Math.max(...times).toFixed(0)}`,
    );
    report("  largest text parsed for it", `${parsed} characters`, "no whole list", parsed > 10_000);
  }
  await browser.close();
  await stopHost(host);
}
