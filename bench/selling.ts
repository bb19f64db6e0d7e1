/*
 * Plays a cashier with the keyboard in one open window and times four things in turn: scans,
 * letters in the product search, letters in the customer search, and completed sales. Each answer
 * is timed on its own and collected in a list, which is reported with its limits when its part is
 * over. The parts share the window, so the sales at the end come after the lines that the scans
 * put in the cart.
 */
import { answer, goTo, openWindow, reportAnswers } from "./window";

const SCANS = 40;
const SALES = 15;
const SEARCHES = ["rice", "golden leaf tea", "sku-77"];

/** A name, and a phone number as Excel leaves it. */
const CUSTOMERS = ["khan 17", "3000000017"];

const FRAME = 16;
/**
 * Item 400 has the barcode 8964000000400.
 */
const barcode = (id: number) => String(8_964_000_000_000 + id);

/** What a cashier waits for on the sale screen, with real keys in a shop of full size. */
export async function measureSelling(folder: string): Promise<void> {
  const { page, close } = await openWindow(folder);
  await goTo(page, "/pos", "Search or scan barcode...");

  const scans: number[] = [];
  for (let scan = 1; scan <= SCANS; scan += 1) {
    // Items 400, 800 and so on up to 16,000, so each scan brings a new line to wait for. The dash
    // in the selector keeps item 400 from matching the line of item 4,000.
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

  const people: number[] = [];
  for (const search of CUSTOMERS) {
    await page.getByRole("button", { name: "Walk-in customer" }).click();
    for (const letter of search) people.push(await answer(page, letter));
    await page.keyboard.press("Escape");
  }
  reportAnswers("Letter to the customers it finds", people, 50, 50);

  const sales: number[] = [];
  for (let sale = 1; sale <= SALES; sale += 1) {
    // This pause and the one before F12 lie outside the measured time.
    await page.waitForTimeout(700);
    // Sale 1 takes items 3,001, 5,001 and 7,001, sale 2 the ones after them, so no item comes back
    // in a later sale.
    for (const item of [3_000, 5_000, 7_000]) {
      await page.keyboard.type(barcode(item + sale));
      await page.keyboard.press("Enter");
    }
    await page.waitForTimeout(300);
    sales.push(await answer(page, "F12", '[aria-label="Sale invoice"]'));
    await page.keyboard.press("Enter");
  }
  reportAnswers("Complete Sale to the receipt", sales, 150, 300);
  await close();
}
