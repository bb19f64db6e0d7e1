/*
 * Measures a stock audit of every article: the saving of single counts, the report as a PDF, the
 * completion, and sales made while an audit completes. addAudit writes a draft audit with all its
 * counts straight into the shop's database and closes it again before a window opens on the same
 * folder. June is worked through on the screen with keys and clicks. July and August are completed
 * by a function inside the bench page, which gives back the time of the whole and of each sale
 * made meanwhile.
 */
import type { Page } from "playwright-core";
import { openShopDatabase } from "../host/database/open";
import { createPageRenderer } from "../host/desktop/pagesToPaper";
import { newEntry, withCount } from "../shared/events/stockAuditEntries";
import type { Variant } from "../shared/records/product";
import type { AuditCount, StockAuditSession } from "../shared/records/stock";
import { NOW } from "./madeUpShop";
import { median, reportLimit } from "./measure";
import { openBenchPage } from "./screens";
import { answer, openWindow } from "./window";

const COUNTS = 15;
/** Of so many goods one isn't there any more. At a shop's first audit, all that is recorded can be wrong. */
const USUAL = 10;
/**
 * Every id divided by 1 leaves no remainder, so each article is found one short; with USUAL only
 * ids such as 10, 20 and 30 are.
 */
const FIRST = 1;
const SAVED = 'button[data-shortcut-action="form.save"]:disabled';
const LIST = '[aria-label="Stock audits"]';

/** An audit of all goods of a large shop: its counts, its report on paper, and its end while somebody sells. */
export async function measureAudits(folder: string): Promise<void> {
  addAudit(folder, "June", USUAL);
  const { page, close } = await openWindow(folder);
  await page.goto(new URL("/inventory/stock-audit", page.url()).href);
  const row = page.getByRole("row", { name: "June" });
  await row.getByRole("button", { name: "Resume" }).click();
  await page.locator(".count-box").first().waitFor();
  // Lists are read between the first keys.
  await page.waitForTimeout(2_000);
  const saves: number[] = [];
  for (let count = 0; count < COUNTS; count += 1) {
    await page.locator(".count-box").nth(count).fill("499");
    // Enter presses whatever has the focus, so Save must have it first.
    await page.getByRole("button", { name: "Save", exact: true }).focus();
    saves.push(await answer(page, "Enter", SAVED));
  }
  reportLimit("A count of 20,000 is saved", median(saves), 100, "ms", `slowest ${Math.max(...saves).toFixed(0)}`);
  reportLimit("  the report becomes a PDF", (await timeOfReport(page)) / 1_000, 60, "s");

  await page.getByRole("button", { name: "Review & Complete" }).click();
  await page.getByRole("button", { name: "Apply Stock Adjustment" }).focus();
  reportLimit("  the audit is completed", (await answer(page, "Enter", LIST)) / 1_000, 3, "s");
  await close();

  await sellMeanwhile(folder, "July", USUAL, "a sale meanwhile is saved");
  await sellMeanwhile(folder, "August", FIRST, "and where every article differs");
}

async function sellMeanwhile(folder: string, id: string, oneShortOf: number, what: string): Promise<void> {
  addAudit(folder, id, oneShortOf);
  const { page, close } = await openBenchPage(folder);
  // Whoever has counted everything has all lists at hand.
  await page.waitForTimeout(2_000);
  // The slowest sale is held against the limit; the time of the whole audit is only told beside
  // it.
  const { whole, sales } = await page.evaluate((audit) => window.completeAudit(audit), id);
  reportLimit(`  ${what}`, Math.max(...sales), 1_000, "ms", `the audit took ${(whole / 1_000).toFixed(1)} s`);
  await close();
}

/** An audit that has counted everything, and is still to be completed. */
function addAudit(folder: string, id: string, oneShortOf: number): void {
  const shop = openShopDatabase(folder, { clock: () => NOW });
  const variants = JSON.parse(shop.get("pos_variants") ?? "[]") as Variant[];
  const audit: StockAuditSession = {
    ...{ id, name: id, ref: `SA-${id}`, store: "", notes: "", auditType: "standard", countMethod: "scanner" },
    ...{ scope: "shop", status: "draft", createdBy: "Amina Khan", createdAt: new Date(NOW).toISOString(), log: [] },
    entries: Object.fromEntries(variants.map((variant) => [variant.id, newEntry(variant)])),
  };
  const counts = variants.map((variant): AuditCount => {
    // The comparison becomes 1 or 0: with a stock of 500 and oneShortOf at 10, 499 pieces of
    // article 20 are found and 500 of article 21.
    const found = variant.stock - Number(variant.id % oneShortOf === 0);
    const entry = withCount("shop", newEntry(variant), variant, "shop", found);
    return { id: `${id}:${variant.id}`, auditId: id, entry, saved: true };
  });
  // The entries inside the audit are blank ones. What was found lies in pos_unsaved_counts, tied
  // to the audit by auditId, so both have to go in.
  shop.patch({
    pos_stock_audits: { upsert: [JSON.stringify(audit)] },
    pos_unsaved_counts: { upsert: counts.map((count) => JSON.stringify(count)) },
  });
  shop.close();
}

async function timeOfReport(page: Page): Promise<number> {
  // Not awaited here, for it resolves only once the page prints. The page's print function has to
  // be replaced before the click on Print, or the report would go to the real one and html would
  // never arrive.
  const html = page.evaluate(
    () =>
      new Promise<string>((printed) => {
        const desktop = window.posDesktop as { openPrintWindow(html: string): Promise<boolean> };
        desktop.openPrintWindow = async (html) => {
          printed(html);
          return true;
        };
      }),
  );
  await page.getByRole("button", { name: "Print", exact: true }).click();
  const pages = createPageRenderer();
  const report = await html;
  // The clock starts after the report has arrived, so the time the screen needs to build it
  // doesn't count.
  const start = performance.now();
  await pages.toPdf(report);
  const time = performance.now() - start;
  await pages.close();
  return time;
}
