/*
 * Plays a shop that moves to a new PC and keeps the old one as a till. The old PC sells until the
 * afternoon once for all tests, with a backup made at noon, so the backup lacks what came later.
 * Each test then opens a new server from that backup and a copy of the old PC, joins the two,
 * enters by hand what the join has named, and compares. The measure is a record kept by the test
 * itself: each helper that sells, pays or counts also writes into it what must follow. It must
 * therefore be changed together with the steps in the browser.
 */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { calendarBusinessDay, startOfDay } from "../shared/day/businessDay";
import { customerDue } from "../shared/events/customerAccount";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import type { SaleOrder } from "../shared/records/sale";
import { stopHost, temporaryFolder } from "./helper/host";
import { restoreOnFirstPage } from "./helper/newShop";
import { scan } from "./helper/scanner";
import { billNumbers, open, press, sell, signOut, stored } from "./helper/screens";
import {
  addCounter,
  addProduct,
  allowCashiers,
  approvePc,
  ask,
  isCaughtUp,
  openServer,
  signInNew,
  submit,
} from "./helper/sharedShop";
import { openShop, type Shop, store } from "./helper/shop";

const HOUR = 3_600_000;
/** Tomorrow at ten: at night the shop would count on the day before. */
const OPENS = startOfDay(calendarBusinessDay(Date.now() + 24 * HOUR)) + 10 * HOUR;
/**
 * How far a PC's clock must run ahead of the real one to stand at the given hours after opening.
 * It is worked out anew at each call, because real time goes on meanwhile.
 */
const after = (hours: number) => OPENS + hours * HOUR - Date.now();

const SOAP = { id: 1, name: "Lux Soap", barcode: "8961014001230", price: 140, cost: 110, stock: 50 };
const TEA = { id: 2, name: "Tapal Tea", barcode: "8961014001247", price: 100, cost: 80, stock: 50 };
const RICE = { id: 3, name: "Basmati Rice", barcode: "8961014001254", price: 390, cost: 300, stock: 20 };
/**
 * The soap's price after the backup. The new server still has 140, and joining has to point that
 * out.
 */
const RAISED = 150;
const BILAL = { id: 1, name: "Bilal Khan", phone: "03001234567", status: "Active", creditLimit: 0 };
/**
 * Added after the backup, so the new server doesn't know her.
 */
const FARIDA = { ...BILAL, id: 2, name: "Farida Bano", phone: "03007654321" };
const MADINA = { id: 7, name: "Madina Traders", phone: "", status: "Active" };
const TILL = "Till 1";

/**
 * A product and its pack are two entries: soap is product 1001 and pack 1, which names 1001 as its
 * product.
 */
const headerOf = ({ id, name }: typeof SOAP) => ({ id: 1_000 + id, name, status: "Active", attributes: {} });
const packOf = ({ id, name: _, ...pack }: typeof SOAP) => ({
  ...{ id, productId: 1_000 + id, sku: pack.barcode, discount: 0, lowStockLimit: 0, status: "Active", ...pack },
});

/** What the owner has written down by hand. */
interface Books {
  /** The cash in the old PC's drawer since it was last counted, and in the new one's. */
  drawers: { old: number; next: number };
  /**
   * In the order of sale, whichever PC sold. The last one is the bill that a return looks up.
   */
  bills: string[];
  /**
   * The stock by barcode, since a product entered again on another PC may get another id there.
   */
  pieces: Record<string, number>;
  owed: number;
  /** Bilal's payment, and the delivery: their money has moved since the last count. */
  isPaymentUncounted: boolean;
}
type Drawer = keyof Books["drawers"];

/** Without those that come from another PC at any moment. */
const ownBills = async (page: Page) =>
  (await stored<SaleOrder[]>(page, "pos_completed_orders")).filter(({ mirrored }) => !mirrored).map(({ id }) => id);

/** Sells one piece for cash. */
async function sellAt(books: Books, drawer: Drawer, page: Page, { barcode, price } = TEA): Promise<void> {
  // The number of the new bill isn't known beforehand. It is found as the one that wasn't there
  // before the sale.
  const before = await ownBills(page);
  await open(page, "POS Sales");
  await sell(page, barcode);
  const [bill = ""] = (await ownBills(page)).filter((id) => !before.includes(id));
  // Two PCs that give out numbers on their own must never use the same one.
  expect(books.bills).not.toContain(bill);
  books.bills.push(bill);
  books.pieces[barcode] = (books.pieces[barcode] ?? 0) - 1;
  books.drawers[drawer] += price;
}

/** The customer of the last bill brings his soap back. */
async function takeSoapBack(books: Books, page: Page): Promise<void> {
  await page.keyboard.press("F11");
  await page.getByRole("dialog", { name: "Return an item" }).waitFor();
  await scan(page, books.bills.at(-1) ?? "");
  await page.getByRole("dialog", { name: "Return order" }).waitFor();
  await scan(page, SOAP.barcode);
  await press(page, "Review return");
  await page.getByRole("dialog", { name: "Confirm return" }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("dialog", { name: "Return saved" }).waitFor();
  await page.keyboard.press("Escape");
  // Pays back the price from before the rise, so this may follow only a soap sold at 140.
  books.drawers.old -= SOAP.price;
  books.pieces[SOAP.barcode] = (books.pieces[SOAP.barcode] ?? 0) + 1;
}

const OWED = 1_000;
const PAID = 300;
const DELIVERED = 2;

/** Bilal pays a part, and two soaps are delivered and paid. */
async function payAndBuy(books: Books, { page, origin }: Shop): Promise<void> {
  await open(page, "Customers");
  await page.getByLabel(`Receive Payment from ${BILAL.name}`, { exact: true }).click();
  await page.getByLabel("Amount received (Rs.)").fill(String(PAID));
  await press(page, "Save Payment");
  // Also makes sure that the payment is stored before the page is left for another address.
  await expect.poll(() => dueOf(page)).toBe(books.owed - PAID);
  await page.goto(`${origin}/purchases/new`);
  await page.getByRole("combobox", { name: "Supplier" }).focus();
  await page.keyboard.type("mad", { delay: 60 });
  await page.keyboard.press("Enter");
  await scan(page, SOAP.barcode);
  await page.keyboard.type(String(DELIVERED), { delay: 60 });
  await page.keyboard.press("F12");
  await page.keyboard.press("F12");
  await page.getByRole("table", { name: "Purchases" }).waitFor();
  // Taking in 300 and paying 2 × 110 for the soap leaves 80 more in the drawer.
  books.drawers.old += PAID - DELIVERED * SOAP.cost;
  books.pieces[SOAP.barcode] = (books.pieces[SOAP.barcode] ?? 0) + DELIVERED;
  books.owed -= PAID;
  books.isPaymentUncounted = true;
}

/**
 * The ledger keeps the customer's id as text, so the number has to be turned into text to be
 * found.
 */
const dueOf = async (page: Page) => customerDue(await stored<LedgerEntry[]>(page, "pos_ledger_txns"), String(BILAL.id));

/** Counts a drawer, in which lies what the books say, and takes everything out. */
async function count(books: Books, drawer: Drawer, page: Page): Promise<void> {
  await open(page, "Day Close");
  // The step up leads to the element that holds both the label and its amount.
  const expected = page.getByText("Expected cash", { exact: true }).locator("..");
  const cash = books.drawers[drawer];
  await expect
    .poll(() => expected.innerText(), { message: `the ${drawer} PC's drawer` })
    .toContain(`Rs. ${cash.toLocaleString("en")}`);
  // The number of closes so far. Waiting for one more makes sure that the close read next is the
  // new one, which stands first.
  const closes = (await stored(page, "pos_day_closes")).length;
  await page.getByLabel("Counted cash").fill(String(cash));
  await press(page, "Close day");
  await expect.poll(() => stored(page, "pos_day_closes")).toHaveLength(closes + 1);
  const [close] = await stored<DayCloseRecord[]>(page, "pos_day_closes");
  expect(close).toMatchObject({ difference: 0, totals: { expected: cash } });
  books.drawers[drawer] = 0;
  // The payment and the delivery went through the old PC's drawer, so only a count of that one
  // settles them.
  if (drawer === "old") books.isPaymentUncounted = false;
}

const goOn = async ({ page, setClock }: Shop, hours: number) => {
  // The clock is set before the reload, so that the page starts with the new time.
  await setClock(after(hours));
  await page.reload();
};

interface OldPc {
  /** Its data. */
  folder: string;
  backups: string;
  backup: string;
  books: Books;
}

/**
 * Shared by all tests of this file, since the afternoon takes many steps. Nobody may change what
 * it holds; each test works on copies.
 */
let oldPc: Promise<OldPc> | undefined;

/** The old PC as it is in the afternoon, with a backup of noon. */
async function sellUntilAfternoon(): Promise<OldPc> {
  const backups = await temporaryFolder();
  const pieces = { [SOAP.barcode]: SOAP.stock, [TEA.barcode]: TEA.stock };
  const books: Books = { drawers: { old: 0, next: 0 }, bills: [], pieces, owed: OWED, isPaymentUncounted: false };
  const entries = {
    ...{ pos_tax_enabled: false, backup_path: backups, biz_owner: "Amina Khan" },
    pos_products: [headerOf(SOAP), headerOf(TEA)],
    pos_variants: [packOf(SOAP), packOf(TEA)],
    pos_customers: [BILAL],
    pos_ledger_txns: [
      {
        id: "L",
        party: "customer",
        partyId: String(BILAL.id),
        type: "opening",
        date: "2026-01-02",
        debit: OWED,
        credit: 0,
      },
    ],
    pos_suppliers: [MADINA],
  };
  // Starts at ten on the day before, so that the old PC has already closed one day when the main
  // day begins.
  const shop = await openShop({ as: "admin", entries, isClockSet: true, ahead: after(-24) });
  const { page, folder } = shop;
  await press(page, /^Remind me/);
  await sellAt(books, "old", page);
  // Empties the drawer, so the next day starts from zero.
  await count(books, "old", page);

  await goOn(shop, 0);
  await sellAt(books, "old", page);
  await sellAt(books, "old", page, SOAP);
  await takeSoapBack(books, page);
  const date = calendarBusinessDay(OPENS);
  // Written straight into the store, as only their effect on the drawer matters here: 1,000 put in
  // and 30 spent.
  await store(page, {
    pos_expenses: [{ id: "e", date, category: "Tea", description: "", amount: 30, paymentMethod: "cash" }],
    pos_cash_txns: [{ id: "c", date, direction: "in", head: "Owner", amount: 1_000, method: "cash" }],
  });
  books.drawers.old += 1_000 - 30;
  // Two hours after ten, so the backup is of noon. What follows is known to the old PC alone.
  await shop.setClock(after(2));
  const made = await page.evaluate(
    (target) => window.posDesktop?.runBackup?.({ folder: target, encrypt: false, keepCount: "3" }),
    backups,
  );

  await goOn(shop, 3);
  const [soap, tea] = await stored<Variant[]>(page, "pos_variants");
  // Three things the backup can't have: a new product, a new customer and the soap's new price.
  await store(page, {
    pos_products: [...(await stored(page, "pos_products")), headerOf(RICE)],
    pos_variants: [{ ...soap, price: RAISED }, tea, packOf(RICE)],
    pos_customers: [...(await stored(page, "pos_customers")), FARIDA],
  });
  // The stock before its first sale; the sale below brings it to 19.
  books.pieces[RICE.barcode] = RICE.stock;
  // The entries were changed behind the page's back, so it is loaded anew before it sells by them.
  await page.reload();
  await sellAt(books, "old", page, { ...SOAP, price: RAISED });
  await sellAt(books, "old", page, RICE);
  await payAndBuy(books, shop);
  // The folder is copied for each test, so nothing may write to it any more. By now the drawer
  // holds 1,690: 100 for tea, 970 from cash put in and spent, 150 for soap, 390 for rice and 80
  // from the payment and the delivery.
  await stopHost(shop.host);
  return { folder, backups, backup: String(made?.ok && made.path), books };
}

/**
 * The backup is either read into a shop that is already set up, or restored on the first page of a
 * new PC.
 */
type Road = "import" | "restore";

/** The owner's new PC becomes the shop's server, with what the backup has. */
async function openNewServer(road: Road, url: string, old: OldPc): Promise<Shop> {
  // This file holds the path to be chosen: the backup itself for an import, the folder around it
  // for a restore.
  const dialogs = join(await temporaryFolder(), "answer");
  const clock = { isClockSet: true, ahead: after(4) };
  if (road === "import") {
    await writeFile(dialogs, old.backup);
    const next = await openShop({ as: "admin", entries: { backup_path: old.backups }, dialogs, ...clock });
    await openServer(next, url, "kept-apart", "backup");
    return next;
  }
  await writeFile(dialogs, old.backups);
  const next = await openShop({ isNew: true, dialogs, ...clock });
  await restoreOnFirstPage(next.page);
  await openServer(next, url, "kept-apart", "this PC");
  return next;
}

/** The old PC becomes a till of the new one's shop. Answers what it asks before. */
async function joinShop(page: Page, url: string, owner: Page): Promise<string> {
  await allowCashiers(owner, {
    pages: ["POS Sales", "Customers", "Purchases", "Day Close"],
    actions: ["Customers:create", "Customers:account", "Purchases:create", "Day Close:create"],
    rights: ["canEditCart", "canCompleteSale", "canReceivePayment"],
  });
  const cashier = await addCounter(owner, TILL);
  await approvePc(page, TILL, url, owner);
  // The question comes as a refusal, and its text is the message of the error. If nothing is
  // asked, the plain answer is returned as text instead, and the test finds none of the names in
  // it.
  const begun = ask(page, "pairing", { op: "begin", counterId: TILL });
  const question = await begun.then(String, (asked: Error) => asked.message);
  // Confirms the question that was just asked, so it can't come first.
  expect(await ask(page, "pairing", { op: "check", confirmed: true })).toEqual({ phase: "complete" });
  await signOut(page);
  await signInNew(page, cashier);
  await open(page, "POS Sales");
  // What the old PC sold on its own has to reach the server before anything is compared.
  await expect.poll(async () => (await ask(page, "syncStatus", {})).pending).toBe(0);
  return question;
}

/** The owner enters again what the till has named. What was counted before has moved no cash since. */
async function enterAgain(books: Books, till: Page, owner: Page): Promise<void> {
  // Read from the record, which already contains the payment and the delivery. Nothing is added to
  // it here, or both would count twice.
  const { isPaymentUncounted } = books;
  // Her id belongs to the old PC's data, so the profile is sent without it.
  const { id: _id, ...profile } = FARIDA;
  const opening = { amount: 0, side: "due", date: "" };
  await submit(till, { kind: "profile", localId: null, expectedRevision: null, profile, opening });
  // Enters the 19 pieces that are left and not the 20 of the beginning, because the bill for the
  // sold one arrives by itself.
  await addProduct(owner, RICE.name, { ...RICE, stock: books.pieces[RICE.barcode] });
  // Asks the till for the day, because its clock runs ahead of the one the tests run on.
  const date = calendarBusinessDay(await till.evaluate(() => Date.now()));
  const payment = { localId: BILAL.id, amount: PAID, date, refNo: "", description: "" };
  // If the drawer wasn't counted since, the payment goes through the till as cash and is expected
  // there at the next count. After a count that money is gone, so the owner only lowers the debt.
  if (isPaymentUncounted) await submit(till, { kind: "receive", method: "cash", ...payment });
  else await submit(owner, { kind: "entry", type: "receipt", side: "credit", ...payment });
  const line = { productId: SOAP.id, name: SOAP.name, sku: SOAP.barcode, qty: DELIVERED, cost: SOAP.cost };
  // Follows the same rule: paid in cash, the delivery takes 2 × 110 = 220 out of the till's
  // drawer; after a count it is entered on credit and moves no cash.
  await ask(till, "purchase", {
    op: "submit",
    operation: "save",
    purchase: {
      ...{ id: crypto.randomUUID(), invoice: "2", supplierInvoice: "", date, status: "Received", items: [line] },
      ...{ supplierId: MADINA.id, supplier: MADINA.name, paymentMode: isPaymentUncounted ? "Cash" : "Credit" },
      totalCost: DELIVERED * SOAP.cost,
    },
  });
}

/** Every PC has what stands in the owner's books. */
async function compareBooks(books: Books, pages: readonly Page[]): Promise<void> {
  for (const page of pages) {
    await isCaughtUp(page);
    // Sorts a copy, since the record has to stay in the order of sale.
    await expect.poll(() => billNumbers(page)).toEqual([...books.bills].sort());
    const packs = await stored<Variant[]>(page, "pos_variants");
    const pieces = Object.fromEntries(packs.map(({ barcode, stock }) => [barcode, stock]));
    expect({ pieces, owed: await dueOf(page) }).toEqual({ pieces: books.pieces, owed: books.owed });
    // Packs with the same barcode would fall together in the object above, so a product that came
    // over twice shows only in their number.
    expect(packs).toHaveLength(3);
  }
}

// Two roads times three moments of joining make six tests, each with its own pair of PCs.
test.each(
  (["import", "restore"] as const).flatMap((road) =>
    (["the same day", "after a count", "the next day"] as const).map((joined) => [road, joined] as const),
  ),
)("a shop's old PC goes on as a till of its new server PC: by %s, joined %s", async (road, joined) => {
  // The first test to arrive starts the afternoon and the others wait for the same promise.
  oldPc ??= sellUntilAfternoon();
  // A failed attempt is forgotten, so that the next test tries again instead of failing with the
  // same error.
  const old = await oldPc.catch((error) => {
    oldPc = undefined;
    throw error;
  });
  // Each test goes on selling, so it needs a record of its own; the shared one must stay as it was
  // in the afternoon.
  const books = structuredClone(old.books);
  const url = `https://127.0.0.1:${testPort()}`;
  // Both PCs stand at four hours after opening, one later than the last sales on the old one.
  const [next, till] = await Promise.all([
    openNewServer(road, url, old),
    openShop({ as: "admin", isNew: true, copyOf: old.folder, isClockSet: true, ahead: after(4) }),
  ]);
  await press(till.page, /^Remind me/);
  // The two PCs don't know each other yet, and still their bills must get different numbers. The
  // new PC's drawer is expected to hold this sale alone, not the morning's cash from the backup.
  await sellAt(books, "next", next.page);
  if (joined === "after a count") await count(books, "old", till.page);
  // Here nobody counts in between, so the old drawer carries its cash over and the payment still
  // has to be entered as cash.
  if (joined === "the next day") for (const pc of [next, till]) await goOn(pc, 24);
  // Sold before joining, so this bill exists only on the old PC and has to come over with the
  // join.
  await sellAt(books, "old", till.page);

  const question = await joinShop(till.page, url, next.page);
  expect(question).toContain(`“${RICE.name}”`);
  expect(question).toContain(`“${FARIDA.name}”`);
  expect(question).toContain(`“${SOAP.name}” has another price there`);
  await enterAgain(books, till.page, next.page);
  await compareBooks(books, [next.page, till.page]);
  // Sells on both sides once more, now that they are one shop. Each sale has to show up on the
  // other PC too.
  await sellAt(books, "old", till.page);
  await sellAt(books, "next", next.page);
  // The new drawer holds its two teas, 200. The old one holds 1,690 + 200 = 1,890, or only 200 if
  // it was counted before the join.
  for (const [drawer, { page }] of [["old", till] as const, ["next", next] as const]) {
    await isCaughtUp(page);
    await count(books, drawer, page);
  }
  // Closing the drawers must not have changed a bill, a stock or what is owed.
  await compareBooks(books, [next.page, till.page]);
  // The next road begins on a PC that has nothing else to do.
  await Promise.all([next, till].map((pc) => pc.context.close().then(() => stopHost(pc.host))));
});
