import type { ChildProcess } from "node:child_process";
import { cp } from "node:fs/promises";
import { join } from "node:path";
import type { Browser, BrowserContext, Page } from "playwright-core";
import { afterEach } from "vitest";
import { openBrowser } from "../../frontend/core/testing/openBrowser";
import type { Role } from "../../shared/records/account";
import { accountEntries, PASSWORD } from "./accounts";
import { clockScript, setClockIn, setClockScript } from "./clock";
import { atEnd, startHost, temporaryFolder } from "./host";

interface ShopOptions {
  /** What is stored beforehand; whatever is no text is stored as JSON. */
  entries?: Record<string, unknown>;
  /** Who is signed in; nobody when missing. */
  as?: Role;
  /** When it happens, such as "2026-03-14T10:30:00+05:00"; the clocks run on from there. */
  now?: string;
  /** Its clock is set while it runs, with `setClock`. */
  isClockSet?: boolean;
  /** With `isClockSet`: by how many milliseconds it is ahead at first. */
  ahead?: number;
  /** The data of this PC, which has ended, are copied to the new one. */
  copyOf?: string;
  /** An empty PC: nothing is stored but `entries`, not even accounts. */
  isNew?: boolean;
  /** Answers every dialog for a file or folder with what this file holds. */
  dialogs?: string;
}

export interface Shop {
  page: Page;
  context: BrowserContext;
  /** Where the shop is served, without a path. */
  origin: string;
  folder: string;
  host: ChildProcess;
  /** Sets the clock of this PC while it runs, so many milliseconds ahead of the right time. */
  setClock(ahead: number): Promise<void>;
}

let browser: Promise<Browser> | undefined;

const openPages: Page[] = [];

/** What the screens of a failed journey say tells more than what it waited for. */
afterEach(async ({ task }) => {
  if (task.result?.state !== "fail") return;
  for (const page of openPages.filter((each) => !each.isClosed())) {
    const text = await page.locator("body").innerText({ timeout: 2_000 }).catch(String);
    console.error(`"${task.name}" has failed at ${new Date().toISOString()}. ${page.url()} says:\n${text}`);
  }
});

/** Opens a shop of its own in a page of its own. It ends with the test file, which fails if a script of it has failed. */
export async function openShop({
  entries = {},
  as,
  now,
  isNew = false,
  isClockSet = false,
  ahead = 0,
  copyOf,
  dialogs,
}: ShopOptions = {}): Promise<Shop> {
  const folder = await temporaryFolder();
  if (copyOf) await cp(copyOf, folder, { recursive: true });
  const clock = now && clockScript(now);
  const clockFile = isClockSet ? join(await temporaryFolder(), "clock") : undefined;
  if (clockFile) await setClockIn(clockFile, ahead);
  const host = startHost(folder, { clock, clockFile, dialogs });
  const [address, context, accounts] = await Promise.all([
    host.ready,
    openBrowserContext(),
    isNew ? {} : accountEntries(),
  ]);
  const { origin } = new URL(address);
  const page = await context.newPage();
  openPages.push(page);
  page.on("pageerror", (error) => atEnd(() => Promise.reject(error)));
  if (clock) await context.addInitScript(clock);
  if (clockFile) await context.addInitScript(setClockScript(ahead));

  // The key is traded and the shop filled on an empty page, so that the screens load once, with everything there.
  await context.request.get(address, { maxRedirects: 0 });
  await page.route(`${origin}/empty`, (route) => route.fulfill({ contentType: "text/html", body: "" }), { times: 1 });
  await page.goto(`${origin}/empty`);
  await page.addScriptTag({ url: "/bridge.js" });
  const basics = isNew ? {} : { pos_setup_complete: "true", biz_name: "Karachi Corner Store", biz_type: "grocery" };
  await store(page, { ...basics, ...accounts, ...entries });
  if (as) await signIn(page, as);
  await page.goto(origin);
  const setClock = async (ahead: number) => {
    if (!clockFile) throw new Error("This shop was opened without a clock of its own.");
    await setClockIn(clockFile, ahead);
    await context.addInitScript(setClockScript(ahead));
    await page.evaluate(setClockScript(ahead));
  };
  return { page, context, origin, folder, host: host.process, setClock };
}

async function signIn(page: Page, role: Role): Promise<void> {
  const input = { username: role, password: PASSWORD, role };
  const user = await page.evaluate((typed) => window.posDesktop?.login?.(typed), input);
  if (!user) throw new Error(`The shop has no account with the username ${role} and the tests' password.`);
}

/** A browser that knows nothing of any shop yet. */
export async function openBrowserContext(): Promise<BrowserContext> {
  browser ??= startBrowser();
  return (await browser).newContext({
    viewport: { width: 1366, height: 768 },
    locale: "en-PK",
    timezoneId: "Asia/Karachi",
  });
}

async function startBrowser(): Promise<Browser> {
  const started = await openBrowser();
  atEnd(() => started.close());
  return started;
}

/** Stores texts under their keys, as the screens do. */
export async function store(page: Page, values: Record<string, unknown>): Promise<void> {
  const entries = Object.fromEntries(
    Object.entries(values).map(([key, value]) => [key, typeof value === "string" ? value : JSON.stringify(value)]),
  );
  const answer = await page.evaluate(
    (texts) => window.posData?.requestAsync({ op: "setMany", entries: texts }),
    entries,
  );
  if (!answer?.ok) throw new Error(answer?.error ?? "The page has no store.");
}
