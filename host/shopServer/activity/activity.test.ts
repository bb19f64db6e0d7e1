/*
 * Checks what the shared activity log records and how a server PC's store copies it. The tests
 * share one server, its two counters and its growing log, so the first three each open a fresh
 * store and copy what is there already, before they look at what comes next. The second server
 * takes the shop that is restored from a copy. The last test shifts the log's rows in time and
 * lets them be deleted, so it belongs at the end.
 */
import { randomUUID } from "node:crypto";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { localDay } from "../../../shared/day/businessDay";
import type { ActivityEntry } from "../../../shared/records/activity";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import type { SentCommand, ShopAction } from "../../../shared/shopServer/commandSchema";
import type { CounterState } from "../../../shared/shopServer/operations";
import { openTestShop } from "../../access/testShop";
import { copyActivity } from "../../counter/copyActivity";
import { temporaryFolder } from "../../database/testShop";
import { copyShop, restoreShop } from "../copies/shopCopy";
import { openTestServer, type TestCounter, type TestServer } from "../testServer";
import { removeOldActivity } from "./keptActivity";

const DAY = 24 * 60 * 60 * 1000;
/**
 * A fixed hour for the clocks of servers and stores: a bill made three hours earlier still falls
 * on the same day.
 */
const NOON = new Date().setHours(12, 0, 0, 0);
const TODAY = localDay(NOON);
const PASSWORD = "kept-apart";
const cloth: CartLine = { cartId: "1-", productId: 1, name: "Cloth", sku: "C", quantity: 2, price: 500 };

let server: TestServer;
let restored: TestServer;
let main: TestCounter;
let till: TestCounter;
beforeAll(async () => {
  [server, restored] = await Promise.all([openTestServer(), openTestServer()]);
  for (const { time } of [server, restored]) time.now = NOON;
  main = await server.pair("Main PC");
  till = await server.pair("Till");
  await server.fill({
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001" }],
    pos_products: [{ id: 1001, name: "Cloth", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1001, sku: "C", barcode: "C", price: 500, cost: 300, discount: 0, stock: 90 }],
    pos_cashier_perms: { canCompleteSale: true, canCreditSale: true, canReceivePayment: true },
    pos_cashier_sidebar: { "POS Sales": true, Customers: true },
    pos_cashier_features: { "Customers:account": true, "Customers:create": true },
  });
  await main.send(shop({ kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" }));
});
// When beforeAll fails early, the servers are undefined; the optional calls keep that first error
// from being joined by another one here.
afterAll(() => Promise.all([server?.close(), restored?.close()]));

/**
 * The cast lets a test send actions that the types would not accept, such as the bare object of an
 * office expense.
 */
const shop = (action: ShopAction | object) =>
  ({ to: "customer", request: { op: "submit", action } }) as unknown as SentCommand;
const profile = { name: "Bilal", phone: "0300" };
const newCustomer = shop({
  ...{ kind: "profile", localId: null, expectedRevision: null, profile },
  opening: { amount: 0, side: "due", date: "" },
});

/**
 * A cash bill of 2 × 500 = 1,000. The changes are spread last and so win, but a changed time
 * leaves businessDate at today unless that is given too.
 */
function bill(id: string, changes: Partial<SaleOrder> = {}): SaleOrder {
  return {
    ...{ id, cashier: "Cashier Till", items: [cloth], subtotal: 1_000, discount: 0, tax: 0, total: 1_000 },
    ...{ paymentMethod: "Cash", status: "completed", time: new Date(NOON).toISOString(), businessDate: TODAY },
    ...{ checkoutFingerprint: id, ...changes },
  };
}

/** The server PC's own store, which asks a server for the log as its host does. */
async function openServerPc() {
  const { context, time } = await openTestShop();
  time.now = NOON;
  const { database } = context;
  database.queries.counterWork.keepNote("state", { isServer: true } as CounterState);
  const log = () => JSON.parse(database.get("pos_activity_log") ?? "[]") as ActivityEntry[];
  return {
    database,
    time,
    log,
    /** What has come since the last time. */
    async copy(counter: TestCounter): Promise<ActivityEntry[]> {
      // Entries are told apart by id, so one that arrives again under an id the store already has
      // does not count as new.
      const before = new Set(log().map(({ id }) => id));
      // The server hands out at most 500 entries a page, so one call need not be enough.
      while (await copyActivity(context, counter));
      return log().filter(({ id }) => !before.has(id));
    },
  };
}

const told = (entries: readonly ActivityEntry[]) =>
  entries.map(({ userName, counter, entity, action }) => [userName, counter, entity, action].join(" "));

test("the server PC alone reads who did what at which counter, each change once", async () => {
  const pc = await openServerPc();
  await pc.copy(main);
  await expect(till.ask("activity", { after: 0 })).rejects.toThrow("on the server PC alone");

  const requestId = randomUUID();
  await till.send(newCustomer, requestId);
  // The same request id stands for the same command sent again: the list below has the customer
  // once.
  await till.send(newCustomer, requestId);
  // A refused command must leave no trace. The cash entry expected below is that of the receipt,
  // not of this expense.
  const expense = { kind: "office", entity: "cash", id: null, expectedRevision: null, voided: true, data: {} };
  await expect(till.send(shop(expense))).rejects.toThrow("Only the shop administrator");
  const money = { amount: 30, date: TODAY, refNo: "", description: "Cash" };
  await till.send(shop({ kind: "receive", localId: 5, method: "cash", ...money }));
  const entries = await pc.copy(main);
  expect(told(entries)).toEqual([
    "cashier till Till pos_customers created",
    "cashier till Till pos_ledger_txns created",
    "cashier till Till pos_cash_txns created",
  ]);
  expect(entries[0]).toMatchObject({ userRole: "cashier", metadata: { oldValue: null, newValue: profile } });
  const [receipt] = await server.store.change((turn) => turn.records("pos_ledger_txns", { party: "customer:5" }));
  // The receipt was written as a ledger row and a cash row, so cancelling it is told as two
  // deletions.
  await till.send(shop({ kind: "cancelReceipt", receiptId: receipt?.id, expectedRevision: 2 }));
  expect(told(await pc.copy(main))).toEqual([
    "cashier till Till pos_ledger_txns deleted",
    "cashier till Till pos_cash_txns deleted",
  ]);
  // Nothing has changed since the last copy, so reading again from the place reached brings
  // nothing.
  expect(await pc.copy(main)).toEqual([]);
});

test("a bill speaks for its rows, and stands at its own time under its cashier", async () => {
  const pc = await openServerPc();
  await pc.copy(main);
  const time = new Date(NOON - 3 * 60 * 60 * 1000).toISOString();
  const late = bill("T-1", { time });
  // Handed over twice, as a counter may do when it got no answer. One entry is expected, and none
  // for other rows that the sale touches.
  for (let times = 0; times < 2; times += 1) await till.ask("done", { items: [{ kind: "sale", order: late }] });
  const [sold, ...others] = await pc.copy(main);
  expect(others).toEqual([]);
  // The entry bears the bill's own time, three hours before the server's noon, and not the time at
  // which it was handed over.
  expect(sold).toMatchObject({ userName: "cashier till", counter: "Till", entityId: "T-1", createdAt: time });

  // This PC has logged its own cash sale when it was made.
  const own = bill("M-1", { cashier: "owner", discount: 5 });
  pc.database.patch({ pos_completed_orders: { upsert: [JSON.stringify(own)] } });
  // activityPage marks an entry as isOwn when the asking counter had done the work itself. This
  // store holds its own entry for M-1 already, so a second one would show the sale twice.
  await main.ask("done", { items: [{ kind: "sale", order: own }] });
  expect(await pc.copy(main)).toEqual([]);
  // A store that never logged M-1 does get it from the server, so the sale is left out above only
  // where it is known.
  expect(told(await (await openServerPc()).copy(main))).toContain("owner Main PC pos_completed_orders created");

  const requestId = randomUUID();
  // The revision is asked for instead of written down, so the bill names the tax policy that is in
  // force after beforeAll.
  const { taxPolicy } = await till.ask("counterState", {});
  const pricing = { policyRevision: taxPolicy?.revision ?? 0, taxEnabled: false, wholesale: false };
  const khata = { previous: 0, paid: 0, onKhata: 1_000, balance: 1_000 };
  const order = bill("T-2", { time, paymentMethod: "Credit", customerId: "5", khata });
  await till.send(shop({ kind: "credit", order, pricing }), requestId);
  // The bill is withdrawn by the id of the request that brought it, which is why that id is kept
  // above. The log keeps both sides: the sale, then its voiding and the return.
  await till.ask("takeBack", { requestId });
  const withdrawn = await pc.copy(main);
  expect(told(withdrawn)).toEqual([
    "cashier till Till pos_completed_orders created",
    "cashier till Till pos_completed_orders sale-voided-or-returned",
    "cashier till Till pos_returns created",
  ]);
  // The withdrawal's entries also carry the bill's time, although it was taken back later.
  expect(withdrawn.every(({ createdAt }) => createdAt === time)).toBe(true);

  const credit = { id: "RTN-1", originalOrderId: "T-1", type: "full", items: [cloth], refundTotal: 400 };
  // The whole refund of 400 is exchange credit and no cash has been paid, which leaves something
  // for paidBack to settle.
  await server.fill({ pos_returns: [{ ...credit, exchangeCredit: 400, cashRefund: 0, time, businessDate: TODAY }] });
  const paid = { kind: "paidBack" as const, returnId: "RTN-1", orderId: "T-1", at: time, businessDate: TODAY };
  await till.ask("done", { items: [{ ...paid, cashier: "cashier till" }] });
  const [paidBack] = await pc.copy(main);
  expect(paidBack).toMatchObject({ userName: "cashier till", counter: "Till", entityId: "RTN-1", createdAt: time });
});

test("a shop that comes back from a copy is one entry, and what is handed over again none", async () => {
  const pc = await openServerPc();
  await pc.copy(main);
  const file = join(temporaryFolder(), "shop.kvrodb");
  // The copy is made before T-9 is sold, so the restored shop does not know that bill, while this
  // PC's log does.
  await copyShop(server.store, file, PASSWORD);
  const order = bill("T-9");
  await till.ask("done", { items: [{ kind: "sale", order }] });
  expect(await pc.copy(main)).toHaveLength(1);

  const owner = { userId: "a", userName: "Ayesha", userRole: "admin" };
  await restoreShop(restored.store, file, PASSWORD, new AbortController().signal, owner);
  restored.shop.forget();
  // The array waits for the first pairing before it starts the second, so the main counter is
  // there before the till.
  const [newMain, newTill] = [await restored.pair("Main PC"), await restored.pair("Till 2")];
  const history = (await newTill.ask("counterState", { history: "" })).restored;
  // The restored server writes T-9 as a new record, but for bills the entry's id is made with an
  // empty cause. It comes out the same as on the first server, and this PC recognises it.
  await newTill.ask("done", { items: [{ kind: "sale", order }], history });
  // A customer is not among the lists with an empty cause, so the new request id gives this entry
  // an id of its own.
  await newTill.ask("command", { requestId: randomUUID(), command: newCustomer, history });
  expect(told(await pc.copy(newMain))).toEqual([
    "Ayesha Main PC backup restore",
    "cashier till 2 Till 2 pos_customers created",
  ]);
});

test("entries of many late days end none of this PC's own, and old ones end by the days that were worked on", async () => {
  const pc = await openServerPc();
  const own = pc.log().length;
  // Day 0 is today's noon and day 69 the oldest, so these entries lie on more days than the 60
  // that are kept.
  const days = Array.from({ length: 70 }, (_, day) =>
    bill(`L-${day}`, { time: new Date(NOON - day * DAY).toISOString() }),
  );
  await till.ask("done", { items: days.map((order) => ({ kind: "sale" as const, order })) });
  await pc.copy(main);
  const all = pc.log().length;
  pc.database.queries.activityLog.removeOld();
  expect(pc.log().length).toBe(all);
  // At least, not exactly: the copy also brings what the earlier tests left in the server's log.
  expect(all).toBeGreaterThanOrEqual(own + 70);

  const count = async () => Number((await server.store.query("SELECT count(*) FROM activity"))[0]?.count);
  const before = await count();
  await removeOldActivity(server.store);
  // The bills' times span 70 days, but old entries are found by taken_at, the day they reached the
  // server. All of them came just now, so none goes.
  expect(await count()).toBe(before);
  // A year ahead for a morning, then 60 more days of work.
  await server.store.query("UPDATE activity SET taken_at = taken_at + interval '400 days'");
  // Each round adds one entry on one more day. Before the last round there are 60 different days,
  // counting the one far ahead, and nothing has been deleted yet.
  for (let day = 0; day < 60; day += 1) {
    expect(await count()).toBe(before + day);
    await server.store.query(
      "INSERT INTO activity (id, done, entry, taken_at) VALUES ($1, false, '{}', now() + $2 * interval '1 day')",
      [`day ${day}`, day],
    );
    await removeOldActivity(server.store);
  }
  // The last round makes 61 days. They are ranked by their highest entry number, not by date, so
  // the day 400 days ahead counts as the oldest and goes with all its rows. Ranked by date, it
  // would stay and push out a real working day.
  expect(await count()).toBe(60);
});
