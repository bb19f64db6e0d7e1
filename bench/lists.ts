/*
 * Times the lists of the back office in a real window: letters typed into three searches, the
 * opening of a long account, and the finding of old bills by number, by scan and by a word.
 * lengthenAccount writes its rows into the database before the window opens. The steps then share
 * one page and run in a fixed order. In Sales History each sum read is handed to the next wait,
 * which ends when another one is shown.
 */
import type { Page } from "playwright-core";
import { openShopDatabase } from "../host/database/open";
import { accountRow, BILL_OF_OLD_PHONE, bill, LARGE, NOW, OLD_IMEI } from "./madeUpShop";
import { median, reportLimit } from "./measure";
import { answer, goTo, openWindow, reportAnswers } from "./window";

const CUSTOMER_SEARCH = "Search by name, phone, or ID — Enter: Receive Payment";
const LISTS = [
  ["Products", "/products", "Product name or scan barcode", "golden leaf tea"],
  ["Inventory", "/inventory", "Search by product name, barcode...", "golden leaf tea"],
  ["Customers", "/customers", CUSTOMER_SEARCH, "khan 17"],
] as const;
const OPENINGS = 5;
const LONG_ACCOUNT = 5_000;
/**
 * Of 330,000 bills this one lies 329,000 before the last, which at 300 a day is about 1,097 days.
 */
const OLD_BILL = "INV-0001000";

/** The lists of the back office with real keys, a long account and an old bill, in a shop of full size. */
export async function measureLists(folder: string): Promise<void> {
  lengthenAccount(folder);
  const { page, close } = await openWindow(folder);
  for (const [name, path, field, search] of LISTS) {
    await goTo(page, path, field);
    const letters: number[] = [];
    for (const letter of search) letters.push(await answer(page, letter));
    reportAnswers(`${name}: letter to what it finds`, letters, 50, 50);
  }

  const accounts: number[] = [];
  for (let opening = 0; opening < OPENINGS; opening += 1) {
    await goTo(page, "/customers", CUSTOMER_SEARCH);
    // The phone of customer 1, whose account was lengthened: 0300 and the id written with seven
    // digits.
    await page.keyboard.type("03000000001");
    await page.getByRole("link", { name: "Ledger" }).first().focus();
    accounts.push(await answer(page, "Enter", '[data-shortcut-action="customers.payment"]'));
  }
  reportLimit(`An account of ${LONG_ACCOUNT} rows opens`, median(accounts), 200, "ms");

  await goTo(page, "/pos/orders", "Search by Invoice ID, product name or barcode...");
  await page.getByRole("button", { name: "All Time" }).click();
  await page.getByPlaceholder("Search by Invoice ID, product name or barcode...").click();
  // All but the last character is typed before the clock starts, so that the time runs from the
  // key that completes the number.
  await page.keyboard.type(OLD_BILL.slice(0, -1));
  const start = performance.now();
  await page.keyboard.type(OLD_BILL.slice(-1));
  await page.getByText(OLD_BILL).first().waitFor();
  reportLimit("A bill of three years ago is found", performance.now() - start, 1_000, "ms");

  await goTo(page, "/pos", "Search or scan barcode...");
  await page.keyboard.press("F11");
  const finder = page.getByRole("dialog", { name: "Return an item" });
  // The dialog must show its bills before the scan, or their loading would be timed as well. The
  // digits aren't timed either, only what follows Enter.
  await finder.getByRole("button", { name: /^INV-/ }).first().waitFor();
  await page.keyboard.type(OLD_IMEI);
  const scanned = performance.now();
  await page.keyboard.press("Enter");
  await finder.getByText(BILL_OF_OLD_PHONE).waitFor();
  reportLimit("A phone's bill of three years ago, scanned", performance.now() - scanned, 1_000, "ms");

  await goTo(page, "/sales-history", "Search invoice or product…");
  const ofToday = await newTotals(page, "");
  await page.getByRole("button", { name: "All Time" }).click();
  await page.getByPlaceholder("Search invoice or product…").click();
  // The sum of today is handed over, so that it isn't taken for that of all time while it is still
  // on the screen.
  const ofAll = await newTotals(page, ofToday);
  const typed = performance.now();
  await page.keyboard.insertText("rice");
  await newTotals(page, ofAll);
  await page.getByText(/^Showing 1–50 of /).waitFor();
  reportLimit("“rice” among all sales of three years", performance.now() - typed, 1_000, "ms");
  await close();
}

/** The sums of Sales History, once they are there and other ones than before. */
async function newTotals(page: Page, before: string): Promise<string> {
  // A missing element counts as “…”, so the wait goes on until there is a finished text, which is
  // itself the result. Sums equal to the old ones would keep it waiting until it times out, so
  // each step has to change them.
  const totals = await page.waitForFunction((old) => {
    const shown = document.querySelector("[aria-label=Totals]")?.textContent ?? "…";
    return !shown.includes("…") && shown !== old && shown;
  }, before);
  return String(await totals.jsonValue());
}

/** Gives the first customer the account of a dealer who buys every day. */
function lengthenAccount(folder: string): void {
  const shop = openShopDatabase(folder, { clock: () => NOW });
  const rows = Array.from({ length: LONG_ACCOUNT }, (_, place) => {
    // Numbers that are multiples of ten give sales on credit, each an hour older than the one
    // before: 5,000 of them reach back some 208 days.
    const { sale } = bill(10 * place, NOW - place * 3_600_000, LARGE);
    // An id of its own keeps the row from replacing the one this bill already has, and
    // JSON.stringify leaves the undefined documentId out.
    return JSON.stringify({ ...accountRow(sale, "1"), id: `long-${place}`, documentId: undefined });
  });
  shop.patch({ pos_ledger_txns: { upsert: rows, front: true } });
  shop.close();
}
