import { readFileSync } from "node:fs";
import { join } from "node:path";
import type { Browser } from "playwright-core";
import { openBrowser } from "../frontend/core/testing/openBrowser";
import { ADMIN } from "./madeUpShop";
import { median, report, reportLimit } from "./measure";
import { openOwnWindow } from "./ownWindow";
import { clock, startHost, stopHost } from "./runningHost";

const STARTS = 5;
const WRITES = 30;
/** How many rows, and in how many seconds. */
const IMPORTS = [
  [10_000, 10],
  [50_000, 60],
] as const;

async function newPage(browser: Browser) {
  const context = await browser.newContext({
    viewport: { width: 1366, height: 768 },
    locale: "en-PK",
    timezoneId: "Asia/Karachi",
  });
  await context.addInitScript(clock());
  return context.newPage();
}

/** From the start of the program to the first screen that can be used, the start of the browser included; in seconds. */
export async function measureStart(name: string, folder: string, goal: number): Promise<number> {
  const seconds: number[] = [];
  for (let run = 0; run < STARTS; run += 1) {
    const start = performance.now();
    const { page, close } = await openOwnWindow(folder);
    // Looked for with every frame: a locator alone looks twice a second.
    await page.waitForFunction('document.querySelector("input[type=password]")');
    await page.locator("input[type=password]").click({ trial: true });
    seconds.push((performance.now() - start) / 1_000);
    await close();
  }
  const details = `fastest ${Math.min(...seconds).toFixed(2)}`;
  reportLimit(`Start to the first screen, ${name}`, median(seconds), goal, "s", details);
  return median(seconds);
}

/** A password has six characters at least: so many seconds lie between the first screen and the sale screen. */
const SIGN_IN = 1.5;

/** The sale screen comes next. Its lists follow the first screen while somebody signs in there, and are read by then. */
export async function measureSaleScreen(folder: string, start: number, startGoal: number): Promise<void> {
  const times: number[] = [];
  for (let run = 0; run < STARTS; run += 1) {
    const { page, close } = await openBenchPage(folder);
    times.push(await page.evaluate(() => window.firstRead));
    await close();
  }
  const read = median(times);
  const details = `its lists ${read.toFixed(0)} ms after the settings`;
  reportLimit("Start to a sale screen with its data", start + read / 1_000, startGoal + SIGN_IN, "s", details);
}

/** One changed record in a window that holds the whole shop: until it is drawn, and what is parsed for it. */
export async function measureRedraw(folder: string): Promise<void> {
  const { page, close } = await openBenchPage(folder);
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
  await close();
}

/** A spreadsheet that comes on top of a large catalogue, while a cashier sells in the same window. */
export async function measureImport(folder: string): Promise<void> {
  const { page, close } = await openBenchPage(folder);
  for (const [rows, goal] of IMPORTS) {
    const { whole, sales, longestTask } = await page.evaluate((count) => window.importRows(count), rows);
    reportLimit(`${rows} spreadsheet rows imported`, whole / 1_000, goal, "s");
    reportLimit("  a sale meanwhile is saved", Math.max(...sales), 500, "ms", `median ${median(sales).toFixed(0)}`);
    reportLimit("  longest wait for an answer to a key", longestTask, 100, "ms");
  }
  await close();
}

/** A page that holds the whole shop and shows its large lists. */
export async function openBenchPage(folder: string) {
  const { address, host } = await startHost(folder);
  const browser = await openBrowser();
  const page = await newPage(browser);
  page.on("pageerror", (error) => {
    throw error;
  });
  const { origin } = new URL(address);
  await page.context().request.get(address, { maxRedirects: 0 });
  const body = '<!doctype html><script src="/bridge.js"></script><div id="root"></div>';
  await page.route(`${origin}/bench`, (route) => route.fulfill({ contentType: "text/html", body }));
  await page.goto(`${origin}/bench`);
  await page.evaluate((admin) => window.posDesktop?.login?.({ ...admin, role: "admin" }), ADMIN);
  await page.addScriptTag({ type: "module", content: readFileSync(join("dist-bench", "page.js"), "utf8") });
  await page.waitForFunction("window.bench");
  const close = async () => {
    await browser.close();
    await stopHost(host);
  };
  return { page, close };
}
