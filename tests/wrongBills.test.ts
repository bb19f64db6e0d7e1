/*
 * Drives one shop in a browser through everyday mistakes, such as a bill on the wrong account, a
 * zero too many and a customer deleted too early, and proves that cash, debts and stock still add
 * up. Helpers like sell, takeBack and adjust work the screens by keyboard and label, while figures
 * reads the stored records and check compares them with a running expectation. The page and that
 * expectation are shared by all of them. Each step builds on the one before, so bill numbers and
 * balances hold only in the order written.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openPeriod, periodTotals } from "../shared/day/openPeriod";
import { withTimes } from "../shared/day/recordTime";
import { customerDue } from "../shared/events/customerAccount";
import type { CashEntry } from "../shared/records/cash";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import type { SaleReturn } from "../shared/records/saleReturn";
import { scan } from "./helper/scanner";
import { finishSale, open, press, stored } from "./helper/screens";
import { openShop } from "./helper/shop";

/**
 * At these prices 20 pieces make a bill of 2,000, and the 100 pieces in stock at the start are
 * worth 6,000 at cost.
 */
const SOAP = { name: "Soap", barcode: "8961014001230", price: 100, cost: 60 };
/** Of a customer who was entered twice: what he owed was moved to the other one. */
const OLD_BILL = {
  ...{ id: "A-7", cashier: "Sana", subtotal: 600, discount: 0, tax: 0, total: 600, paymentMethod: "Credit" },
  ...{ customerId: "3", khata: { paid: 0, onKhata: 600, balance: 600 }, status: "completed" },
  ...{ time: "2026-02-02T12:00:00+05:00", businessDate: "2026-02-02" },
  items: [{ cartId: "1-", productId: 1, name: SOAP.name, sku: SOAP.barcode, quantity: 6, price: SOAP.price }],
};
/**
 * Spread first into a ledger line, so that the line overrides only the side it fills and, for the
 * sale, the type.
 */
const moved = { date: "2026-02-03", refNo: "", description: "", debit: 0, credit: 0, type: "adjustment" };
/**
 * The third customer's debit and credit of 600 cancel out, and the second owes the 600 instead.
 * The old bill still names the third, which is why its return at the end lands on his account and
 * not on the second's.
 */
const entries = {
  pos_tax_enabled: false,
  pos_products: [{ id: 1001, name: SOAP.name, status: "Active", attributes: {} }],
  pos_variants: [
    { id: 1, productId: 1001, sku: SOAP.barcode, ...SOAP, discount: 0, stock: 100, lowStockLimit: 0, status: "Active" },
  ],
  pos_customers: ["Bilal", "Zubair", "Zubair Khan"].map((name, place) => ({
    ...{ id: place + 1, name, phone: `0300123456${place}`, status: "Active", creditLimit: 0 },
  })),
  pos_completed_orders: [OLD_BILL],
  pos_ledger_txns: [
    { ...moved, id: "A-7:khata:sale", party: "customer", partyId: "3", type: "sale", debit: 600 },
    { ...moved, id: "from", party: "customer", partyId: "3", credit: 600 },
    { ...moved, id: "to", party: "customer", partyId: "2", debit: 600 },
  ],
};

let page: Page;

/** What is worked out by hand: the cash of the open day, what each customer owes, and the soap with its value. */
interface Figures {
  /**
   * Cash since the last close, not of a calendar date: it drops to 0 as soon as the day is closed.
   */
  drawer: number;
  /**
   * Above zero the customer owes the shop, below zero he has an advance.
   */
  bilal: number;
  zubair: number;
  doubled: number;
  pieces: number;
}
/**
 * Grows with each check, so a step left out or moved shifts every later figure.
 */
let expected: Figures;

/**
 * Works the figures out from stored records with the shared rules, not from what a screen shows.
 * It has no arguments, so that check can poll it.
 */
async function figures() {
  const [closes, sales, returns, cash, ledger, variants, date] = await Promise.all([
    stored<DayCloseRecord[]>(page, "pos_day_closes"),
    stored<SaleOrder[]>(page, "pos_completed_orders"),
    stored<SaleReturn[]>(page, "pos_returns"),
    stored<CashEntry[]>(page, "pos_cash_txns"),
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
    stored<Variant[]>(page, "pos_variants"),
    stored<string>(page, "pos_business_day"),
  ]);
  const period = openPeriod({ open: date, today: date }, closes);
  const records = { sales: withTimes(sales), returns: withTimes(returns), cash, expenses: [] };
  return {
    drawer: periodTotals(period, 0, records).expected,
    bilal: customerDue(ledger, "1"),
    zubair: customerDue(ledger, "2"),
    doubled: customerDue(ledger, "3"),
    pieces: variants[0]?.stock,
    value: (variants[0]?.stock ?? 0) * (variants[0]?.cost ?? 0),
  };
}

/** Only what is named has changed. */
async function check(changed: Partial<Figures>): Promise<void> {
  // The expectation moves on before the comparison, and the next check starts from it.
  expected = { ...expected, ...changed };
  // Polled because a press returns before its records are stored. The whole object is compared, so
  // a figure that moved without being named fails too. The value follows from the pieces: 80
  // pieces must be worth 4,800.
  await expect.poll(figures).toEqual({ ...expected, value: expected.pieces * SOAP.cost });
}

/**
 * Without an account it is a plain cash sale. With one, the paid part goes to the drawer and the
 * rest to the customer; an empty paid puts the whole bill on account.
 */
async function sell(pieces: number, account?: { customer: string; paid: string }): Promise<void> {
  await open(page, "POS Sales");
  // The typing goes to the page and not to a chosen field, so the screen has to be ready first.
  await page.getByText("Cart is empty").waitFor();
  await page.keyboard.type(`${pieces}*${SOAP.barcode}`);
  await page.keyboard.press("Enter");
  await page.getByLabel(/^Cart item /).waitFor();
  if (account) {
    await press(page, /^Walk-in customer/);
    await page.keyboard.type(account.customer);
    await page.keyboard.press("Enter");
    await page.getByRole("checkbox", { name: "Credit (on account)" }).check();
    await page.getByLabel("Paid now (cash)").fill(account.paid);
  }
  await page.keyboard.press("F12");
  await finishSale(page);
}

/**
 * Undoes a bill as if it had never happened: no money came in and the goods are back, so drawer,
 * debt and stock all return. The awaited text holds the 500 paid, so this fits only a bill with
 * that payment.
 */
async function cancelNeverPaid(invoice: string): Promise<void> {
  await open(page, "Orders");
  await press(page, "Cancel bills");
  await page.getByRole("checkbox", { name: `Select ${invoice}` }).check();
  await press(page, "Review Selected");
  await page.getByText("Rs. 500 was entered as paid. If the bill was a mistake").waitFor();
  await page.getByLabel("Payment status", { exact: true }).selectOption("Payment not received");
  await page.getByRole("checkbox", { name: /^Goods are back with me/ }).check();
  await press(page, "Confirm selected bills");
  await press(page, /^Done/);
}

/**
 * Each dialog is awaited before the next key, since a key pressed too soon would go to the dialog
 * before it.
 */
async function takeBack(invoice: string, pieces: number): Promise<void> {
  await open(page, "POS Sales");
  await page.getByText("Cart is empty").waitFor();
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  await scan(page, invoice);
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await page.keyboard.type(String(pieces));
  await page.keyboard.press("F12");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.keyboard.press("Escape");
}

/**
 * Sets the new quantity, not the difference: 3 turns a bill of 30 pieces into one of 3.
 */
async function editBill(invoice: string, pieces: number): Promise<void> {
  await open(page, "Orders");
  await press(page, new RegExp(`^${invoice}`));
  await press(page, "Edit Bill");
  await page.getByLabel("Quantity of Soap", { exact: true }).fill(String(pieces));
  await page.keyboard.press("F12");
  await page.getByText("Updated payable").last().waitFor();
  // Nobody has read it sooner: such a press counts for nothing.
  await page.waitForTimeout(750);
  await press(page, "Confirm & save bill");
  await finishSale(page);
}

async function receive(customer: string, amount: number, date?: string): Promise<void> {
  await open(page, "Customers");
  // Exact, because the second customer's name is also the beginning of the third's.
  await page.getByLabel(`Receive Payment from ${customer}`, { exact: true }).click();
  await page.getByLabel("Amount received (Rs.)").fill(String(amount));
  if (date) await page.getByLabel("Payment date").fill(date);
  await press(page, "Save Payment");
}

/**
 * Goes on from the Customers screen that receive leaves open. The old amount is given as the
 * button shows it, with its comma, and the new one as a number. A payment entered for another date
 * is looked up under that date.
 */
async function correctPayment(from: string, to: number, date?: string): Promise<void> {
  await page.getByRole("tab", { name: "Collection" }).click();
  if (date) await page.getByLabel("Collection date").fill(date);
  await press(page, new RegExp(`^Edit Rs. ${from}`));
  await page.getByLabel("Edit amount").fill(String(to));
  await press(page, "Save");
}

/**
 * The side is the name of a button: Debit raises what the customer owes and Credit lowers it.
 */
async function adjust(customer: string, side: string, amount: number): Promise<void> {
  await open(page, "Customers");
  await page.getByLabel(`Ledger of ${customer}`, { exact: true }).click();
  await press(page, "Add Transaction");
  await page.getByLabel("Type", { exact: true }).selectOption("adjustment");
  await page.getByLabel("Description").fill("Paid for the other one");
  await page.getByLabel("Amount (Rs.)").fill(String(amount));
  await press(page, side);
  await press(page, "Save Transaction");
}

async function closeDay(cash: number): Promise<void> {
  await open(page, "Day Close");
  await page.getByLabel("Counted cash").fill(String(cash));
  await press(page, "Close day");
  await page.getByRole("row", { name: /Amina Khan/ }).waitFor();
  // Matches a list of exactly one close, so this helper serves only for the first close of a shop.
  expect(await stored(page, "pos_day_closes")).toMatchObject([{ difference: 0 }]);
}

async function setRightOnTheSameDay(): Promise<void> {
  await check({});
  // Soap for Zubair goes on Bilal's account.
  await sell(20, { customer: "bilal", paid: "500" });
  // Of 2,000, 500 was paid in cash and 1,500 stays on the account.
  await check({ drawer: 500, bilal: 1_500, pieces: 80 });
  await cancelNeverPaid("INV-1");
  await check({ drawer: 0, bilal: 0, pieces: 100 });
  await sell(20, { customer: "zubair", paid: "500" });
  // The 1,500 left unpaid comes on top of the 600 from the old bill.
  await check({ drawer: 500, zubair: 2_100, pieces: 80 });

  // A zero too many, twice.
  await sell(30);
  await check({ drawer: 3_500, pieces: 50 });
  await editBill("INV-3", 3);
  // 27 pieces fewer take 2,700 from the drawer and put 27 back into stock.
  await check({ drawer: 800, pieces: 77 });

  await receive("Zubair", 10_000);
  await check({ drawer: 10_800, zubair: -7_900 });
  await correctPayment("10,000", 1_000);
  // The correction replaces the payment: 2,100 less 1,000 leaves 1,100, and the drawer holds 800
  // and 1,000.
  await check({ drawer: 1_800, zubair: 1_100 });
}

async function setRightAfterTheClose(): Promise<void> {
  await closeDay(1_800);
  await check({ drawer: 0 });

  // Money of yesterday is entered today.
  await receive("Zubair", 10_000, "2026-03-14");
  // Though dated the day before, the money counts in the open drawer, as the earlier close is
  // already counted.
  await check({ drawer: 10_000, zubair: -8_900 });
  await correctPayment("10,000", 1_000, "2026-03-14");
  await check({ drawer: 1_000, zubair: 100 });

  // It was Bilal's soap after all. His 500 were counted yesterday, on Zubair's account.
  await takeBack("INV-2", 20);
  // The full 2,000 is credited to the account, from 100 to -1,900. No cash is handed out, so the
  // drawer stays at 1,000.
  await check({ zubair: -1_900, pieces: 97 });
  await sell(20, { customer: "bilal", paid: "" });
  await check({ bilal: 2_000, pieces: 77 });
  await adjust("Zubair", "Debit", 500);
  await adjust("Bilal", "Credit", 500);
  // The two adjustments move the 500 between the accounts without touching the drawer, where it
  // was counted before the close.
  await check({ bilal: 1_500, zubair: -1_400 });

  await takeBack("INV-3", 1);
  // This bill was paid in cash, so its piece is refunded from today's drawer although it was sold
  // before the close.
  await check({ drawer: 900, pieces: 78 });

  await open(page, "Customers");
  await press(page, "Delete Zubair Khan");
  await press(page, "Confirm deletion");
  // The deletion must be through before the return, which is meant to meet a customer who is gone.
  await page.getByRole("row", { name: "Zubair Khan" }).waitFor({ state: "detached" });
  await takeBack("A-7", 6);
  await page.getByText("Zubair Khan was deleted and is in the list again, with Rs. 600 advance.").waitFor();
  // The return brings the deleted customer back: his balance of 0 becomes an advance of 600, and
  // the second customer's stays as it was.
  await check({ doubled: -600, pieces: 84 });
  await page.getByText("Cart is empty").waitFor();
  await press(page, /^Walk-in customer/);
  await page.keyboard.type("zubair khan");
  await page.keyboard.press("Enter");
  await page.getByText("Rs. 600 advance", { exact: true }).waitFor();
}

test("mistakes with bills and payments are set right on their day and after the close, and everything adds up", async () => {
  // The brackets around the assignment are needed, as a statement that begins with a brace would
  // be read as a block.
  ({ page } = await openShop({ as: "admin", entries, now: "2026-03-14T20:00:00+05:00" }));
  expected = { drawer: 0, bilal: 0, zubair: 600, doubled: 0, pieces: 100 };
  await press(page, "Remind me at next sign-in");
  await setRightOnTheSameDay();
  await setRightAfterTheClose();
});
