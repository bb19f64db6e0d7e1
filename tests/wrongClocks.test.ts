/*
 * Runs shops whose PCs disagree about the time and proves that no cash is lost or counted twice in
 * the day closes. The first test joins a server PC and a counter through openPcs and shifts their
 * clocks apart; the second sets back the clock of a single PC. Sales go through the screens, and
 * closesAt and datesAt then read what was stored. Every closeDay must name just the soaps sold
 * since the close before it, so the sales and closes depend on their order.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { calendarBusinessDay, nextBusinessDate } from "../shared/day/businessDay";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { SaleOrder } from "../shared/records/sale";
import { answerStop, finishSale, open, press, putInCart, sell, stored } from "./helper/screens";
import { addProduct, ask, openCounter, openServer, serverProcess, submit } from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const SOAP = { barcode: "8961014001230", price: 140, stock: 500 };

/**
 * Newest first: closeDay finds the close it has just made at the front.
 */
const closesAt = (page: Page) => stored<DayCloseRecord[]>(page, "pos_day_closes");
/**
 * Newest first as well, so the first date is that of the latest bill.
 */
const datesAt = async (page: Page) =>
  (await stored<SaleOrder[]>(page, "pos_completed_orders")).map(({ businessDate }) => businessDate);

/** Counts the drawer, which must hold the cash of so many soaps less those that came back, and closes the day. */
async function closeDay(page: Page, soaps: number, back = 0): Promise<void> {
  // Taken before the close, so that exactly one more can be demanded afterwards.
  const before = await closesAt(page);
  await open(page, "Day Close");
  const cashIn = page.getByText("Cash in", { exact: true }).locator("..");
  // Waits until the screen has counted every bill. The sum may stand there more than once, and
  // waiting for several matches at once would fail.
  await cashIn
    .getByText(`Rs. ${soaps * SOAP.price}`)
    .first()
    .waitFor();
  // Returned soaps lower the count but not the cash in: one sold and one back show Rs. 140 in and
  // 0 counted.
  await page.getByLabel("Counted cash").fill(String((soaps - back) * SOAP.price));
  await press(page, "Close day");
  // Asks and acts in one: each poll answers the question if it has appeared, then counts the
  // closes. The question doesn't come every time, so waiting for it would hang.
  const isClosed = async () => {
    // A date that begins tomorrow, or today along with yesterday, is closed once that was asked.
    const anyway = page.getByRole("button", { name: "Close anyway" });
    if (await anyway.isVisible()) await anyway.click();
    return (await closesAt(page)).length;
  };
  await expect.poll(isClosed).toBe(before.length + 1);
  expect((await closesAt(page))[0]).toMatchObject({
    ...{ difference: 0, totals: { cashSales: soaps * SOAP.price, refunds: back * SOAP.price } },
  });
}

/** Somebody comes back to the window: so it looks at the clocks now, and not within half a minute. */
const comeBack = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event("focus")));

/** Opens a shop with its server PC and one counter, each with a clock of its own. */
async function openPcs(): Promise<{ serverPc: Shop; counterPc: Shop }> {
  // A port of its own for each run, shared by the server and the counter that joins it.
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, counterPc] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false }, isClockSet: true }),
    openShop({ isNew: true, isClockSet: true }),
  ]);
  const owner = serverPc.page;
  // The server has to run and know the soap and the rights before the counter joins.
  await openServer(serverPc, url);
  await addProduct(owner, "Lux Soap", SOAP);
  const cashierSidebar = { "POS Sales": true, Orders: true, "Day Close": true };
  const cashierFeatures = { "Orders:return": true, "Day Close:create": true };
  const settings = { cashierSidebar, cashierFeatures };
  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings });
  const permissions = { canCompleteSale: true, canProcessReturn: true };
  await submit(owner, { kind: "cashierPolicy", expectedRevision: null, permissions });
  await openCounter(counterPc.page, "Counter 1", url, owner);
  return { serverPc, counterPc };
}

test("all cash lies in the right close while a counter is a day ahead, and then while the server is in 2020", async () => {
  const { serverPc, counterPc } = await openPcs();
  const { page } = counterPc;
  const warning = page.getByRole("alert").filter({ hasText: "Set the one that is wrong." });
  // Read while both clocks are right, as the date to expect once they differ.
  const today = await stored<string>(page, "pos_business_day");

  // The shift is measured from the real time, not from the last setting: 0 puts the clock right
  // again.
  await counterPc.setClock(DAY);
  await comeBack(page);
  await warning.getByText(/^This PC says .+, the shop server .+\. Set the one/).waitFor();
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  await sell(page, SOAP.barcode);
  // Both PCs must hold both bills under the server's date, although the counter's clock says
  // tomorrow.
  for (const pc of [serverPc, counterPc]) await expect.poll(() => datesAt(pc.page)).toEqual([today, today]);
  // Nobody is asked to close a day that isn't over.
  expect(await page.getByText("is pending").count()).toBe(0);
  await closeDay(page, 2);

  await counterPc.setClock(0);
  await comeBack(page);
  await warning.waitFor({ state: "hidden" });
  await open(page, "POS Sales");
  // The newest bill is from tomorrow, and nobody is asked whether this clock is right.
  await sell(page, SOAP.barcode);
  // Only the one soap sold since the last close, even though both closes bear the same date.
  await closeDay(page, 1);
  expect((await closesAt(page)).map(({ date }) => date)).toEqual([today, today]);

  const ahead = 5 * DAY;
  await counterPc.setClock(ahead);
  await serverPc.setClock(ahead);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  const inFiveDays = calendarBusinessDay(Date.now() + ahead);
  // Wait until the server has this bill, as its clock is about to jump and its process to be
  // ended.
  await expect.poll(async () => (await datesAt(serverPc.page))[0]).toBe(inFiveDays);
  // The difference is negative and takes the server back to noon on the first day of 2020.
  await serverPc.setClock(Date.parse("2020-01-01T12:00:00+05:00") - Date.now());
  // As after a night without a battery, the server begins with that time.
  process.kill(serverProcess(serverPc));
  // Six days from now, one day after the last bill. The next bill must get that date and not one
  // from 2020.
  await counterPc.setClock(ahead + DAY);
  await sell(page, SOAP.barcode);
  // The counter has sent everything once nothing is pending; only then can both PCs agree.
  await expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);
  for (const pc of [serverPc, counterPc]) {
    await expect
      .poll(async () => (await datesAt(pc.page)).slice(0, 2))
      .toEqual([nextBusinessDate(inFiveDays), inFiveDays]);
  }
  // Two bills of two dates lie in one drawer, so one close takes both: Rs. 280.
  await closeDay(page, 2);

  // The counter stays a day behind: what the server has dated lies in the same drawer.
  for (const pc of [serverPc, counterPc]) await pc.setClock(10 * DAY);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  await expect.poll(async () => (await datesAt(page))[0]).toBe(calendarBusinessDay(Date.now() + 10 * DAY));
  // The server goes a day further while the counter stays, so the return gets a later date than
  // the counter's own.
  await serverPc.setClock(11 * DAY);
  const [bill] = await stored<SaleOrder[]>(page, "pos_completed_orders");
  // Pieces to take back, by the cart line of the newest bill.
  const quantities = { [bill?.items[0]?.cartId ?? ""]: 1 };
  await submit(page, { kind: "return", orderId: bill?.id, quantities, reason: "Torn", exchanging: false });
  await comeBack(page);
  await warning.waitFor();
  // The soap and its refund cancel out, so the drawer must be counted as empty.
  await closeDay(page, 1, 1);
});

test("a clock that is set back stops neither the next customers nor the next day closes", async () => {
  const soap = { id: 1, productId: 1001, sku: "8961014001230", barcode: SOAP.barcode, price: SOAP.price, stock: 50 };
  const product = { id: 1001, name: "Lux Soap", category: "", brand: "", description: "", image: "", status: "Active" };
  const entries = { pos_products: [product], pos_variants: [{ ...soap, cost: 100 }], pos_tax_enabled: false };
  const { page, setClock } = await openShop({ as: "admin", entries, isClockSet: true });
  // For the first sale after the clock went back: F12 meets a question about the date, and a
  // second F12 goes on with the sale.
  const sellAnyway = async () => {
    await putInCart(page, SOAP.barcode);
    await page.keyboard.press("F12");
    await answerStop(page, "This PC's date looks wrong", "F12");
    await finishSale(page);
  };
  await press(page, /^Remind me/);
  await open(page, "POS Sales");
  await sell(page, SOAP.barcode);
  await setClock(-3 * HOUR);
  await sellAnyway();
  // Asked once is enough: this sale goes through without the question.
  await sell(page, SOAP.barcode);
  // One soap from before the change and two from after it.
  await closeDay(page, 3);
  await setClock(-6 * HOUR);
  await open(page, "POS Sales");
  // Set back further, the clock raises no question this time.
  await sell(page, SOAP.barcode);
  await sell(page, SOAP.barcode);
  await closeDay(page, 2);
  const times = (await closesAt(page)).map(({ closedAt }) => Date.parse(closedAt));
  // The second close was made with the clock three hours behind the first, yet it may not bear an
  // earlier time. The list is copied because sorting changes it in place, and it would then be
  // compared with itself.
  expect(times).toEqual([...times].sort((a, b) => b - a));
});
