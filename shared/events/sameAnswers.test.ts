// @vitest-environment jsdom
import { afterAll, beforeAll, expect, test } from "vitest";
import { performEvent } from "../../frontend/core/store/performEvent";
import { openRealShop } from "../../frontend/core/testing/realShop";
import { ShopTurn } from "../../host/shopServer/commands/shopTurn";
import { MAIN_COUNTER } from "../../host/shopServer/counters/shopCounters";
import { openTestStore } from "../../host/shopServer/testStore";
import { calendarBusinessDay } from "../day/businessDay";
import type { Purchase } from "../records/purchase";
import { type Part, shopEvent } from "./event";

const TODAY = calendarBusinessDay(Date.now());
const YESTERDAY = calendarBusinessDay(Date.now() - 86_400_000);

const bill = (id: string, businessDate: string, exchange?: object) => ({
  ...{ id, businessDate, time: `${businessDate}T12:00:00`, exchange, items: [], subtotal: 0, total: 0 },
  ...{ cashier: "Ali", paymentMethod: "Cash", status: "completed" },
});
/**
 * The exchange fields come before the type and the amount, so they can add to a return but not
 * change those.
 */
const given = (id: string, originalOrderId: string, exchange: object = {}) => ({
  ...{ id, originalOrderId, ...exchange, type: "full", items: [], refundTotal: 50, time: `${TODAY}T12:00:00` },
});
const move = (id: string) => ({
  ...{ id, date: TODAY, productId: 1, type: "adjustment", qty: 1, reason: "", note: "", user: "Ali" },
});
/**
 * The party and its id are given apart, because a customer and a supplier can have the same id.
 */
const row = (id: string, party: string, partyId: string) => ({
  ...{ id, party, partyId, date: TODAY, type: "adjustment", refNo: id, documentId: id },
  ...{ description: "", debit: 10, credit: 0 },
});
const goods = (productId: number) => ({ productId, name: "Soap", sku: "", qty: 1, cost: 10 });
/**
 * The supplier's own number is 99 on each purchase, so a search that took it for the shop's number
 * would show up in the results.
 */
const purchase = (invoice: string, date = TODAY, ...items: object[]) => ({
  ...{ id: `P-${invoice}`, invoice, supplierInvoice: "99", supplierId: 5, supplier: "Madina Traders", date },
  ...{ paymentMode: "Credit", status: "Received", items, totalCost: 0 },
});
/** Sold on a bill, deleted and entered again; another phone and its movement beside it. */
const PHONES = [
  { id: 1, serial: "S-1", deletedAt: TODAY },
  { id: 2, serial: "S-1" },
  { id: 3, serial: "S-2" },
].map(({ serial, ...phone }) => ({
  ...{ productId: 1, sku: `P-${phone.id}`, barcode: "", price: 1, cost: 0, discount: 0, stock: 0, lowStockLimit: 0 },
  ...phone,
  attributes: { serial_imei: serial },
}));
const phoneOn = (productId: number) => ({ cartId: "1", productId, name: "Phone", sku: "", quantity: 1, price: 1 });
/**
 * Holds near misses beside the rows to be found: a supplier with the customer's id, a movement
 * whose id differs by one letter, and products 21 and 31 beside 3.
 */
const STORED = {
  pos_variants: PHONES,
  pos_customers: [
    { id: 5, name: "Ali", formId: "form-1" },
    { id: 6, name: "Sana", formId: "form-2" },
  ],
  pos_completed_orders: [
    bill("INV-2", TODAY, { returnId: "R-4", orderId: "INV-4", amount: 50 }),
    bill("INV-1", YESTERDAY),
    { ...bill("INV-3", YESTERDAY), items: [phoneOn(1)] },
  ],
  pos_returns: [
    given("R-1", "INV-1"),
    given("R-2", "INV-2"),
    given("R-3", "INV-3", { exchangeCredit: 50 }),
    given("R-4", "INV-4", { exchangeCredit: 50, exchangeSettled: "INV-2" }),
    given("R-5", ""),
  ],
  pos_stock_moves: [
    ...["SM-a_c-1", "SM-a_c-2", "SM-abc-1", "SM-a_c"].map((id) => ({ ...move(id), productId: 9 })),
    ...PHONES.map(({ id }) => ({ ...move(`phone-${id}`), productId: id })),
  ],
  pos_ledger_txns: [row("L-1", "customer", "5"), row("L-2", "customer", "6"), row("L-3", "supplier", "5")],
  pos_purchases: [
    purchase("PUR-0012", TODAY, goods(21), goods(3)),
    purchase("A-77", TODAY, goods(31)),
    purchase("9", YESTERDAY, goods(1), goods(4)),
    purchase("8", YESTERDAY, goods(3)),
  ],
};

/** Each way to ask for a part of a list: one that is missing here doesn't compile. */
type Way<Asked> = Asked extends Part ? Exclude<keyof Asked, "of"> : never;
/**
 * For each way, a question and the sorted ids that both sides must find. A bill's returns include
 * R-4, whose credit was spent on it, and R-3, whose credit still waits. The underscore in a_c must
 * be taken literally, or SM-abc-1 would match. INV-3 sold row 1, and row 2 has the same serial, so
 * the movements of both belong to it. The costing finds the stored purchase 9 itself, and those
 * that share product 3.
 */
const PARTS: Record<Way<Part>, readonly [asked: Part, ids: readonly string[]]> = {
  since: [{ of: "pos_completed_orders", since: TODAY }, ["INV-2"]],
  bill: [{ of: "pos_returns", bill: "INV-2" }, ["R-2", "R-3", "R-4"]],
  change: [{ of: "pos_stock_moves", change: "a_c" }, ["SM-a_c-1", "SM-a_c-2"]],
  unitsOn: [{ of: "pos_stock_moves", unitsOn: "INV-3" }, ["phone-1", "phone-2"]],
  costing: [{ of: "pos_purchases", costing: purchase("9", TODAY, goods(3)) as Purchase }, ["P-8", "P-9", "P-PUR-0012"]],
  account: [{ of: "pos_ledger_txns", account: { party: "customer", id: 5 } }, ["L-1"]],
  enteredOn: [{ of: "pos_ledger_txns", enteredOn: "form-2" }, ["L-2"]],
};

/**
 * Sorts the ids, so the test compares which rows each side finds and not the order in which it
 * reads them.
 */
const idsOf = shopEvent({
  asks: (part: Part) => ({ part }),
  plan: (_part, { part = [] }) => ({ answer: part.map(({ id }) => id).sort() }),
});
const lastNumber = shopEvent({
  asks: (_request: undefined) => ({ last: { lastNumberOf: "purchases" } }),
  plan: (_request, { last }) => ({ answer: last }),
});

let server: Awaited<ReturnType<typeof openTestStore>>;
// The server is filled once for the whole file, so rows that a test writes there must not disturb
// what a later one expects.
beforeAll(async () => {
  server = await openTestStore();
  await server.fill(STORED);
});
afterAll(() => server?.close());

/**
 * Does the work within one change of the store, as an admin at the main counter, so what it writes
 * and what it asks share the same turn.
 */
function atServer<Answer>(work: (shop: ShopTurn) => Promise<Answer>): Promise<Answer> {
  const account = { id: "1", username: "owner", isAdmin: true };
  const caller = { counter: MAIN_COUNTER, account, requestId: "request-1" };
  return server.store.change((turn) => work(new ShopTurn(turn, caller, new Date())));
}

/**
 * Stands apart because the table has one entry for each way, and bill is taken. R-5 has no bill;
 * R-3 has one, but is found too because its exchange credit still waits. That of R-4 is settled,
 * so it stays out.
 */
const WITHOUT_BILL = ["no bill", [{ of: "pos_returns", bill: "" }, ["R-3", "R-5"]]] as const;

test.each([...Object.entries(PARTS), WITHOUT_BILL])(
  "a PC and the shop server find the same by %s",
  async (_way, [part, ids]) => {
    await openRealShop(STORED);
    expect(await performEvent(idsOf, part)).toEqual(ids);
    expect(await atServer((shop) => shop.perform(idsOf, part))).toEqual(ids);
  },
);

test("of older purchases, a new one asks neither side", async () => {
  // No stored purchase has the number 13. Purchases 8 and 9 hold the same goods but are from
  // yesterday, so only today's is found, unlike the costing of the stored purchase 9 above.
  const part = { of: "pos_purchases", costing: purchase("13", TODAY, goods(3), goods(1)) as Purchase } as const;
  await openRealShop(STORED);
  expect(await performEvent(idsOf, part)).toEqual(["P-PUR-0012"]);
  expect(await atServer((shop) => shop.perform(idsOf, part))).toEqual(["P-PUR-0012"]);
});

test("both know the last number of a purchase", async () => {
  await openRealShop(STORED);
  // Comes from PUR-0012. The 77 of A-77 is higher but doesn't count, as its number has another
  // prefix.
  expect(await performEvent(lastNumber, undefined)).toBe(12);
  expect(await atServer((shop) => shop.perform(lastNumber, undefined))).toBe(12);
});

test("what a change has written itself is found like what is stored", async () => {
  const rows = [row("L-4", "customer", "5"), row("L-5", "customer", "6")];
  const [part] = PARTS.account;
  const found = atServer(async (shop) => {
    // Asked before the change is finished: L-4 must be found beside the stored L-1, and L-5 left
    // out because it belongs to another customer.
    shop.write({ pos_ledger_txns: { upsert: rows as never } });
    return shop.perform(idsOf, part);
  });
  expect(await found).toEqual(["L-1", "L-4"]);
});

test("an event that asks for what the server can't answer can't be performed there", () => {
  const wholeHistory = shopEvent({
    asks: (_request: undefined) => ({ rows: "pos_ledger_txns" }),
    plan: () => ({ answer: undefined }),
  });
  const ofEachPc = shopEvent({
    asks: (_request: undefined) => ({ held: "pos_held_orders" }),
    plan: () => ({ answer: undefined }),
  });
  // This is checked by the compiler and not by running it: were one of these calls allowed, its
  // expected error would be missing and the type check would fail. The function is never called,
  // so it needs no shop.
  const never = (shop: ShopTurn) => [
    // @ts-expect-error
    shop.perform(wholeHistory, undefined),
    // @ts-expect-error
    shop.perform(ofEachPc, undefined),
  ];
  expect(never).toBeDefined();
});
