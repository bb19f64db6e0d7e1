/*
 * Takes a server PC and one counter through purchases that were booked wrongly, and compares
 * drawers, debt to the supplier, stock and cost with figures worked out by hand. `expected`
 * carries those figures from one step to the next, and `check` merges in what a step changes
 * before it asks both PCs. The stages therefore build on each other and must run in the order of
 * the test at the end. Purchases are also addressed by number, in the order they were entered, so
 * an extra one in between would shift the later ones.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { testPort } from "../host/shopServer/testPort";
import { ofCounter, openPeriod, periodTotals } from "../shared/day/openPeriod";
import { withTimes } from "../shared/day/recordTime";
import type { CashEntry } from "../shared/records/cash";
import type { DayCloseRecord } from "../shared/records/dayClose";
import type { LedgerEntry } from "../shared/records/ledger";
import type { Variant } from "../shared/records/product";
import type { Purchase } from "../shared/records/purchase";
import type { SaleOrder } from "../shared/records/sale";
import { open, press, sell, stored } from "./helper/screens";
import { addProduct, ask, cutNetwork, openCounter, openServer, submit } from "./helper/sharedShop";
import { openShop, type Shop } from "./helper/shop";

const GOODS = {
  soap: { name: "Soap", barcode: "8961014001230", price: 100, stock: 10 },
  rice: { name: "Rice", barcode: "8961014001247", price: 8_000, stock: 10 },
  tea: { name: "Tea", barcode: "8961014001254", price: 50, stock: 2 },
};
type Article = keyof typeof GOODS;
const TILL = "Counter 1";
/**
 * Both drawers are reckoned from this sum. It covers the 58,000 that the till pays out in cash, so
 * what is expected there stays above zero.
 */
const FLOAT = 100_000;

let serverPc: Shop;
let owner: Page;
let till: Page;

/** Opens a shop with its server PC and one counter, whose cashier also buys and counts. */
async function openPcs(): Promise<void> {
  const url = `https://127.0.0.1:${testPort()}`;
  [serverPc, { page: till }] = await Promise.all([
    openShop({ as: "admin", entries: { pos_tax_enabled: false } }),
    openShop({ isNew: true }),
  ]);
  owner = serverPc.page;
  await openServer(serverPc, url);
  for (const { name, ...product } of Object.values(GOODS)) await addProduct(owner, name, product);
  const profile = { name: "Madina Traders", phone: "", status: "Active" };
  const action = { kind: "profile", localId: null, expectedRevision: null, profile };
  await ask(owner, "purchase", { op: "supplier", action });
  const cashierSidebar = { "POS Sales": true, Purchases: true, "Day Close": true, "Stock Audit": true };
  await submit(owner, { kind: "shopSettings", expectedRevision: null, settings: { cashierSidebar } });
  await openCounter(till, TILL, url, owner);
  await open(till, "POS Sales");
}

/** A PC's open day, and what its drawer should hold. */
async function dayAt(page: Page) {
  const [closes, sales, cash, date] = await Promise.all([
    stored<DayCloseRecord[]>(page, "pos_day_closes"),
    stored<SaleOrder[]>(page, "pos_completed_orders"),
    stored<CashEntry[]>(page, "pos_cash_txns"),
    stored<string>(page, "pos_business_day"),
  ]);
  // Returns and expenses can stay empty because no step here takes goods back from a customer or
  // books an expense. A step that did would have to be read in here, or the drawers would be
  // reckoned wrongly.
  const records = { sales: withTimes(sales), returns: [], cash, expenses: [] };
  const period = openPeriod({ open: date, today: date }, closes);
  return { date, totals: periodTotals(period, FLOAT, ofCounter(records, page === owner ? "Main PC" : TILL)) };
}

/**
 * Counts exactly what the drawer should hold, so the close itself brings in neither a shortage nor
 * a surplus.
 */
async function closeDay(page: Page): Promise<void> {
  const { date, totals } = await dayAt(page);
  const counted = totals.expected;
  await submit(page, { kind: "dayClose", date, opening: FLOAT, counted, totals, takesOffCounted: true });
}

/** What is worked out by hand; the drawers less what they had in the morning. */
interface Figures extends Record<Article, readonly [pieces: number, cost: number]> {
  drawers: { owner: number; till: number };
  /** To the supplier. */
  owed: number;
}
/**
 * The costs at the start are four fifths of the prices in `GOODS`: 100 gives 80, 8,000 gives 6,400
 * and 50 gives 40.
 */
let expected: Figures = {
  ...{ drawers: { owner: 0, till: 0 }, owed: 0 },
  ...{ soap: [10, 80], rice: [10, 6_400], tea: [2, 40] },
};

async function figuresAt(page: Page): Promise<Omit<Figures, "drawers">> {
  const [ledger, variants] = await Promise.all([
    stored<LedgerEntry[]>(page, "pos_ledger_txns"),
    stored<Variant[]>(page, "pos_variants"),
  ]);
  const goods = (article: Article) => {
    // A variant that isn't there reads as no pieces at no cost, so the polling in `check` compares
    // again instead of breaking off.
    const { stock = 0, cost = 0 } = variants.find(({ barcode }) => barcode === GOODS[article].barcode) ?? {};
    return [stock, cost] as const;
  };
  // A credit raises what the shop owes and a debit lowers it: the return of 600 below takes 59,100
  // down to 58,500.
  const owed = ledger.reduce((sum, { credit, debit }) => sum + credit - debit, 0);
  return { owed, soap: goods("soap"), rice: goods("rice"), tea: goods("tea") };
}

/** Only what is named has changed, and both PCs know it. */
async function check(changed: Partial<Figures>): Promise<void> {
  // The merge goes one level deep. `{ owed: 600 }` leaves the goods as they were, but whoever
  // names `drawers` must give both of them.
  expected = { ...expected, ...changed };
  const { drawers, ...shop } = expected;
  const inDrawer = async (page: Page) => (await dayAt(page)).totals.expected - FLOAT;
  // It polls because a change made on one PC reaches the other a little later. Stock, cost and
  // debt must be the same on both, while each drawer has its own figure.
  await expect
    .poll(async () => ({
      drawers: { owner: await inDrawer(owner), till: await inDrawer(till) },
      shop: [await figuresAt(owner), await figuresAt(till)],
    }))
    .toEqual({ drawers, shop: [shop, shop] });
}

type Bought = Pick<Purchase, "paymentMode"> & { qty: number; cost: number; date?: string };

/** Enters a purchase as its form does. */
async function buy(page: Page, article: Article, { paymentMode, date, ...line }: Bought): Promise<void> {
  const { name, barcode } = GOODS[article];
  const variants = await stored<Variant[]>(page, "pos_variants");
  const [supplier] = await stored<{ id: number }[]>(page, "pos_suppliers");
  // Despite its name, `productId` takes the id of the variant, which is found by its barcode.
  const productId = variants.find((variant) => variant.barcode === barcode)?.id ?? null;
  // The total goes in as 0 and the amounts come from the lines: ten at 5,800 are expected to take
  // 58,000 out of the drawer.
  const purchase: Purchase = {
    ...{ id: crypto.randomUUID(), supplierId: supplier?.id ?? 0, supplier: "Madina Traders", invoice: "1" },
    ...{ supplierInvoice: "", date: date ?? (await dayAt(page)).date, paymentMode, status: "Received", totalCost: 0 },
    items: [{ productId, name, sku: barcode, ...line }],
  };
  await ask(page, "purchase", { op: "submit", purchase, operation: "save" });
}

/** Opens a purchase on the owner's screen, to correct it. */
async function edit(number: number): Promise<void> {
  await press(owner, `View details of purchase ${number}`);
  await press(owner, "Edit purchase");
}

/**
 * Closing the details brings the list back, where the next `edit` looks for its button.
 */
async function save(): Promise<void> {
  await owner.keyboard.press("F12");
  await press(owner, "Close details");
}

async function setRightOnTheSameDay(): Promise<void> {
  await check({});
  await buy(owner, "soap", { qty: 10, cost: 60, paymentMode: "Credit" });
  // The cost is that of the latest purchase and no average: 10 pieces at 80 and 10 at 60 give 20
  // at 60.
  await check({ owed: 600, soap: [20, 60] });

  // Ten bags of rice are booked on soap, and as paid in cash.
  await buy(till, "soap", { qty: 10, cost: 5_800, paymentMode: "Cash" });
  await check({ drawers: { owner: 0, till: -58_000 }, soap: [30, 5_800] });
  await open(owner, "Purchases");
  await press(owner, "All Time");
  await edit(2);
  await owner.getByRole("combobox", { name: "Item name" }).first().fill("Rice");
  await owner.keyboard.press("Enter");
  await owner.getByLabel("Price, row 1").fill("5800");
  await save();
  // With the wrong line gone from soap, its cost falls back to that of purchase 1.
  await owner.getByText("Soap costs Rs. 60 again.").waitFor();
  // The drawers aren't named, so the till must still lack 58,000: the goods are right now, but the
  // payment is still cash.
  await check({ soap: [20, 60], rice: [20, 5_800] });
  await edit(2);
  await owner.getByLabel("Payment Mode").selectOption("Credit");
  // `count` doesn't wait, so this has to be asked while the form is open. The day isn't closed
  // yet, and the change simply goes into its own drawer.
  expect(await owner.getByText("drawer will expect").count()).toBe(0);
  await save();
  // The 58,000 moves from the till to the debt, which had been 600.
  await check({ drawers: { owner: 0, till: 0 }, owed: 58_600 });
}

async function setRightAfterTheClose(): Promise<void> {
  await buy(till, "soap", { qty: 5, cost: 70, paymentMode: "Cash" });
  await check({ drawers: { owner: 0, till: -350 }, soap: [25, 70] });
  for (const page of [owner, till]) await closeDay(page);
  await check({ drawers: { owner: 0, till: 0 } });

  await edit(3);
  await owner.getByLabel("Payment Mode").selectOption("Credit");
  await owner
    .getByText("Today's drawer will expect Rs. 350 more. If no money came back, enter it as Cash Out in the Cash Book.")
    .waitFor();
  await save();
  // The till's day is closed and keeps its 350 as paid. The money turns up in the drawer of the PC
  // that made the correction, and the debt rises from 58,600 by the same 350.
  await check({ drawers: { owner: 350, till: 0 }, owed: 58_950 });
  const { date } = await dayAt(owner);
  const data = { date, direction: "out", head: "Miscellaneous", amount: 350, method: "cash" };
  // No money really came back, so a cash entry takes the 350 out of the owner's drawer again.
  await submit(owner, { kind: "office", entity: "cash", id: null, expectedRevision: null, voided: false, data });
  await check({ drawers: { owner: 0, till: 0 } });

  // One of last month was forgotten, and the one of yesterday was a mistake altogether.
  await buy(owner, "soap", { qty: 10, cost: 50, paymentMode: "Credit", date: "2026-03-03" });
  // Ten more pieces and 500 more debt, but the cost stays at 70, because purchase 3 has the later
  // date.
  await check({ owed: 59_450, soap: [35, 70] });
  await press(owner, "Delete purchase 3");
  await press(owner, "Confirm deletion");
  // Without purchase 3 the cost goes to the 60 of purchase 1 and not to the 50 entered last: the
  // date of a purchase decides, not the order of entry.
  await check({ owed: 59_100, soap: [30, 60] });

  // What goes back leaves today, whenever it came.
  await press(owner, "View details of purchase 1");
  await press(owner, "Return purchase");
  await press(owner, "Confirm");
  await check({ owed: 58_500, soap: [20, 60] });
  // The ledger entry has to bear today's date, with 10 pieces at 60 as its debit.
  const returned = (await stored<LedgerEntry[]>(owner, "pos_ledger_txns")).filter(({ type }) => type === "return");
  expect(returned).toMatchObject([{ date, debit: 600 }]);
}

/** Two tills without their line sell more than there is; some of it is bought late, and the rest is found by counting. */
async function sellBelowZero(): Promise<void> {
  for (const page of [owner, till]) await open(page, "POS Sales");
  // Both sale screens are open before the line is cut, so the tills sell from what they already
  // have.
  const mendNetwork = cutNetwork(serverPc);
  for (const page of [owner, till, owner, till]) await sell(page, GOODS.tea.barcode);
  mendNetwork();
  // Four pieces are sold out of two, which leaves -2. Each till took two at 50, so each drawer
  // gains 100.
  await check({ drawers: { owner: 100, till: 100 }, tea: [-2, 40] });
  await buy(owner, "tea", { qty: 1, cost: 45, paymentMode: "Credit" });
  // The late piece brings the stock from -2 to -1, and its 45 becomes the cost.
  await check({ owed: 58_545, tea: [-1, 45] });

  await open(till, "Stock Audit");
  await press(till, "New Audit");
  await till.keyboard.type("Tea");
  await press(till, "Start counting");
  await till.getByLabel("Shop count: Tea", { exact: true }).fill("5");
  await press(till, "Review & Complete");
  await press(till, "Complete Anyway");
  await press(till, "Apply Stock Adjustment");
  // The count replaces the stock and isn't added to it: -1 becomes 5, not 4. The cost stays as it
  // was.
  await check({ tea: [5, 45] });
}

test("mistakes with purchases are set right on their day and after the close, and everything adds up", async () => {
  await openPcs();
  await setRightOnTheSameDay();
  await setRightAfterTheClose();
  await sellBelowZero();
});
