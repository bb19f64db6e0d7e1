import type { Page } from "playwright-core";
import { median, reportLimit } from "./measure";
import { memoryOf } from "./runningHost";
import { answer, openWindow } from "./window";

const OPENINGS = 8;
const DASHBOARD = '[aria-label="Recent Sales"] .badge';
/** The figures of the chosen days are there, and not those of the days before. */
const OVERVIEW = '[aria-busy="false"] [aria-label="Payment Methods"] li';

declare global {
  interface Window {
    /** The longest that a key has waited, in milliseconds. */
    slowestKey: number;
  }
}

/** The dashboard and the reports in the window of a shop of full size, opened with real keys. */
export async function measureReportScreens(folder: string): Promise<void> {
  const { page, close } = await openWindow(folder);
  const press = async (name: string, awaited: string) => {
    await page.getByRole("button", { name, exact: true }).focus();
    return answer(page, "Enter", awaited);
  };

  const dashboards: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening += 1) {
    await press("Shop Expenses", '[aria-label="Shop expenses"]');
    await page.waitForTimeout(1_000);
    dashboards.push(await press("Dashboard", DASHBOARD));
  }
  reportLimit("The dashboard stands", median(dashboards), 300, "ms", `slowest ${Math.max(...dashboards).toFixed(0)}`);

  reportLimit("The reports of this month stand", await press("Reports", OVERVIEW), 1_000, "ms", "opened first");
  await press("Today", OVERVIEW);
  reportLimit("  chosen again", await press("This Month", OVERVIEW), 1_000, "ms");

  await watchKeys(page);
  const history = press("All Time", OVERVIEW);
  let isOver = false;
  history.then(() => {
    isOver = true;
  });
  while (!isOver) {
    await page.waitForTimeout(100);
    await page.keyboard.press("Tab");
  }
  reportLimit("  those of all time", await history, 5_000, "ms");
  reportLimit("  a key that is pressed meanwhile", await slowestKey(page), 100, "ms", "the slowest");
  reportLimit("The memory of the window", await pageMemory(page), 1_000, "MB");
  await close();
}

/** The longest that a key has waited since `watchKeys`, in milliseconds. */
export const slowestKey = (page: Page) => page.evaluate(() => window.slowestKey);

export async function watchKeys(page: Page): Promise<void> {
  await page.evaluate(() => {
    window.slowestKey = 0;
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) window.slowestKey = Math.max(window.slowestKey, duration);
    }).observe({ type: "event", durationThreshold: 16 } as PerformanceObserverInit);
  });
}

/** Megabytes of the browser's processes that draw pages. */
async function pageMemory(page: Page): Promise<number> {
  const session = await page.context().browser()?.newBrowserCDPSession();
  const { processInfo = [] } = (await session?.send("SystemInfo.getProcessInfo")) ?? {};
  const drawing = processInfo.filter(({ type }) => type === "renderer");
  return drawing.reduce((sum, { id }) => sum + memoryOf({ pid: id }).now, 0);
}
