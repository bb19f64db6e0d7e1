/*
 * Plays the life of a phone shop through the sales screen by moving the clock forward, and checks
 * along the way what the customer owes and which business date each bill carries. Days are counted
 * from START: dayOf gives the date of such a day, and goOn puts the shop's clock there and loads
 * the till afresh. The helpers then press keys and scan as a cashier would, while account and
 * datesAt read the stored records, not the screen. Each step builds on the bills of the steps
 * before it, so their order can't be changed. The second test repeats the holiday with a server
 * and a counter, whose clocks are moved together.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { calendarBusinessDay, nextBusinessDate, startOfDay } from "../shared/day/businessDay";
import { formatDate } from "../shared/day/dateText";
import { customerDue } from "../shared/events/customerAccount";
import type { LedgerEntry } from "../shared/records/ledger";
import type { SaleOrder } from "../shared/records/sale";
import type { SaleReturn } from "../shared/records/saleReturn";
import { installmentRows, summarizeInstallments } from "../shared/sale/installments";
import { scan } from "./helper/scanner";
import { finishSale, open, putInCart, sell, stored } from "./helper/screens";
import { addProduct, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const DAY = 86_400_000;
/** Tomorrow at eleven: at night the shop would count on the day before. */
const START = startOfDay(nextBusinessDate(calendarBusinessDay(Date.now()))) + 11 * 3_600_000;
/**
 * The business date of a day of the story, the same one that goOn sets the clock to. Where the
 * clocks change for summer, adding whole days of 24 hours moves the time by an hour, which from
 * eleven o'clock doesn't reach another date.
 */
const dayOf = (day: number) => calendarBusinessDay(START + day * DAY);

/**
 * Each number is the SKU, barcode and IMEI of one variant with a stock of 1, so a scan means one
 * particular phone and not just the model.
 */
const PHONES = ["356938035643801", "356938035643802", "356938035643803"] as const;
const [FIRST, SECOND, THIRD] = PHONES;
const CHARGER = "8961014001230";
const RIGHTS = ["canEditCart", "canCompleteSale", "canCreditSale", "canProcessReturn", "canPrintReceipt"];
/**
 * The tests count with these prices: 40,000 for a phone and 900 for the charger. The customer's
 * credit limit of 0 doesn't keep him from buying on credit below.
 */
const entries = {
  pos_tax_enabled: false,
  pos_cashier_perms: Object.fromEntries(RIGHTS.map((right) => [right, true])),
  pos_products: [
    { id: 1001, name: "Galaxy A15", status: "Active", attributes: {} },
    { id: 1002, name: "Charger", status: "Active", attributes: {} },
  ],
  pos_variants: [
    ...PHONES.map((imei, place) => ({
      ...{ id: place + 1, productId: 1001, sku: imei, barcode: imei, price: 40_000, cost: 35_000, discount: 0 },
      ...{ stock: 1, lowStockLimit: 0, status: "Active", attributes: { serial_imei: imei } },
    })),
    {
      ...{ id: 9, productId: 1002, sku: CHARGER, barcode: CHARGER, price: 900, cost: 500, discount: 0 },
      ...{ stock: 50, lowStockLimit: 0, status: "Active" },
    },
  ],
  pos_customers: [{ id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 }],
};

/** The shop opens on this day of the story. */
async function goOn({ page, setClock }: Shop, day: number): Promise<void> {
  // The clock is set by its distance from the real time, worked out anew for each step. The
  // minutes that the test itself has taken so far are thereby subtracted, and each step begins at
  // eleven.
  await setClock(START + day * DAY - Date.now());
  await openTill(page);
}

async function openTill(page: Page): Promise<void> {
  await page.reload();
  await open(page, "POS Sales");
  // Without this wait the first scan or key could come before the screen is there to take it.
  await page.getByRole("combobox", { name: "Search or scan a product" }).waitFor();
}

/**
 * The way is the label of the button that opens the choice of customer: "Credit" for a bill that
 * he is to owe, "Walk-in customer" to pick him for something else, such as a payment.
 */
async function chooseBilal(page: Page, way: "Walk-in customer" | "Credit"): Promise<void> {
  await page.getByRole("button", { name: way, exact: true }).press("Enter");
  await page.keyboard.type("bilal", { delay: 60 });
  await page.keyboard.press("Enter");
  await page.getByText("Bilal Khan").waitFor();
}

/** Looks for the bill of a phone by its IMEI, which the customer's box has, and opens it. */
async function findBill(page: Page, imei: string): Promise<void> {
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  await scan(page, imei);
  // The count proves that the IMEI leads to one bill. Enter before this text could open another
  // order from a list not yet narrowed down.
  await page.getByText("Showing 1–1 of 1 orders").waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  // The same number is scanned twice: the first scan finds the bill, this one marks the phone on
  // it, which sets its return quantity to 1.
  await scan(page, imei);
  await expect.poll(() => page.getByLabel("Return quantity for Galaxy A15").inputValue()).toBe("1");
}

/**
 * F12 asks only for confirmation and Enter saves the return. Escape at the end closes the message,
 * so that the till is free for the next step.
 */
async function giveBack(page: Page, imei: string): Promise<void> {
  await findBill(page, imei);
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.keyboard.press("Escape");
}

/** What Bilal owes, what of it stands in instalments, what of that is late on this day, and when the next is due. */
async function account(page: Page, day: number) {
  const [orders, ledger, returns] = await Promise.all([
    stored<SaleOrder[]>(page, "pos_completed_orders"),
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
    stored<SaleReturn[]>(page, "pos_returns"),
  ]);
  // The day decides what is late, so it must be the day the shop's clock stands at. With nothing
  // left to pay there is no next instalment, and next is undefined.
  const { remaining, overdue, nextDue } = summarizeInstallments(installmentRows(orders, ledger, returns), dayOf(day));
  return { owed: customerDue(ledger, "1"), remaining, overdue, next: nextDue?.no };
}

/**
 * The newest bill comes first, as the expected lists of dates show.
 */
const datesAt = async (page: Page) =>
  (await stored<SaleOrder[]>(page, "pos_completed_orders")).map(({ businessDate }) => businessDate);

/** Completes the first sale after a holiday. Enter alone, as a scanner types it, answers nothing. */
async function completeAfter(page: Page, lastSale: string, today: string): Promise<void> {
  const before = (await datesAt(page)).length;
  await page.keyboard.press("F12");
  // The name of the dialog contains both dates, so finding it already proves that the shop knows
  // the last day of sale and today.
  const question = page.getByRole("dialog", {
    name: `Nothing was sold since ${formatDate(lastSale)}. Is today ${formatDate(today)}?`,
  });
  await question.waitFor();
  await page.keyboard.press("Enter");
  await page.keyboard.press("F12");
  // Enter and F12 have been pressed by now. The pause gives a wrongly accepted answer time to
  // show, and then the question must still stand and the number of bills be unchanged.
  await page.waitForTimeout(750);
  expect([await question.isVisible(), (await datesAt(page)).length]).toEqual([true, before]);
  await question.getByRole("button", { name: "Yes" }).click();
  await finishSale(page);
}

test("a phone shop's year: instalments, a swap, a holiday, and a phone that comes back months later", async () => {
  const shop = await openShop({ as: "cashier", entries, isClockSet: true });
  const { page } = shop;
  await goOn(shop, 0);
  await putInCart(page, FIRST);
  await chooseBilal(page, "Credit");
  await page.getByRole("checkbox", { name: "Installments (monthly)" }).press("Space");
  await page.getByLabel("Months").fill("4");
  await page.getByLabel("Markup %").fill("10");
  await page.keyboard.press("F12");
  await finishSale(page);
  // The charger goes on a bill of its own without instalments, so that the whole debt and the part
  // in instalments differ from here on.
  await putInCart(page, CHARGER);
  await chooseBilal(page, "Credit");
  await page.keyboard.press("F12");
  await finishSale(page);
  // 40,000 with a markup of 10 % makes 44,000, or 11,000 in each of 4 months. The charger's 900 is
  // owed besides, hence 44,900.
  expect(await account(page, 0)).toEqual({ owed: 44_900, remaining: 44_000, overdue: 0, next: 1 });

  await goOn(shop, 25);
  await chooseBilal(page, "Walk-in customer");
  await page.getByLabel("Receive", { exact: true }).fill("11000");
  await page.getByRole("button", { name: "Receive", exact: true }).click();
  // The 11,000 covers exactly the first instalment: 44,900 becomes 33,900, 44,000 becomes 33,000,
  // and the second is next. It is polled because the click doesn't wait for the payment to be
  // stored.
  await expect.poll(() => account(page, 25)).toEqual({ owed: 33_900, remaining: 33_000, overdue: 0, next: 2 });

  await goOn(shop, 28);
  await findBill(page, FIRST);
  await page.getByRole("button", { name: "Return & Exchange" }).press("Enter");
  await page.getByText("Add the replacement product to the cart").waitFor();
  await scan(page, SECOND);
  await page.getByLabel(/^Cart item /).waitFor();
  await page.keyboard.press("F12");
  await finishSale(page);
  // The replacement costs the same, so the swap must leave the debt and the plan as they were. The
  // instalments now hang on the second phone, which the next step brings back.
  expect(await account(page, 28)).toEqual({ owed: 33_900, remaining: 33_000, overdue: 0, next: 2 });

  await goOn(shop, 36);
  await giveBack(page, SECOND);
  // He has paid 11,000, and owes the charger alone.
  await expect.poll(() => account(page, 36)).toEqual({ owed: -10_100, remaining: 0, overdue: 0, next: undefined });

  await goOn(shop, 76);
  await putInCart(page, THIRD);
  // The last sale is that of day 28, since the exchange made a bill. The plain return on day 36
  // made none and doesn't count as a day of selling.
  await completeAfter(page, dayOf(28), dayOf(76));
  await sell(page, CHARGER);
  // The charger was sold without the question coming up again: one answer holds for the day. Five
  // bills stand here, the exchange among them, but no returns.
  expect(await datesAt(page)).toEqual([76, 76, 28, 0, 0].map(dayOf));

  await goOn(shop, 176);
  // Before anything is sold: the customer's receipt has the date of today as well.
  const reminder = page.getByRole("status").filter({ hasText: `Is today ${formatDate(dayOf(176))}?` });
  await reminder.getByRole("button", { name: "Yes" }).click();
  await reminder.waitFor({ state: "hidden" });
  await giveBack(page, THIRD);
  const [returned] = await stored<SaleReturn[]>(page, "pos_returns");
  // The third phone was sold 100 days earlier without a customer, so its full price goes back in
  // cash, under the date just confirmed.
  expect(returned).toMatchObject({ refundTotal: 40_000, cashRefund: 40_000, businessDate: dayOf(176) });
});

test("a shop of several PCs sells on credit with the right date after its holiday", async () => {
  const url = `https://127.0.0.1:${testPort()}`;
  const [serverPc, counterPc] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false }, isClockSet: true }),
    openShop({ isNew: true, isClockSet: true }),
  ]);
  const owner = serverPc.page;
  const { page } = counterPc;
  // Both PCs must stand at the same day, or server and counter would disagree about today.
  const setClocks = (day: number) =>
    Promise.all([serverPc, counterPc].map(({ setClock }) => setClock(START + day * DAY - Date.now())));
  await setClocks(0);
  await openServer(serverPc, url);
  await addProduct(owner, "Charger", { barcode: CHARGER, price: 900, stock: 50 });
  const profile = { name: "Bilal Khan", phone: "03001234567", address: "", notes: "", status: "Active" };
  const opening = { amount: 0, side: "due", date: "" };
  await submit(owner, { kind: "profile", localId: null, expectedRevision: null, profile, opening });
  const permissions = { canCompleteSale: true, canCreditSale: true };
  await submit(owner, { kind: "cashierPolicy", expectedRevision: null, permissions });
  await openCounter(page, "Counter 1", url, owner);
  await open(page, "POS Sales");
  await sell(page, CHARGER);

  await setClocks(40);
  // The counter alone is loaded afresh. The owner's page stays open over the 40 days and must
  // still show the new bills with their dates.
  await openTill(page);
  await putInCart(page, CHARGER);
  await chooseBilal(page, "Credit");
  await completeAfter(page, dayOf(0), dayOf(40));
  await sell(page, CHARGER);
  // A bill made at the counter takes a while to appear at the other PC, so both are polled until
  // their lists agree.
  for (const pc of [owner, page]) await expect.poll(() => datesAt(pc)).toEqual([40, 40, 0].map(dayOf));
  const [entry] = await stored<LedgerEntry[]>(page, "pos_ledger_txns");
  // The customer's account must carry the confirmed day too, not just the bill.
  expect(entry).toMatchObject({ debit: 900, date: dayOf(40) });
});
