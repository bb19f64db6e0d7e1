/*
 * Plays through what becomes of a counter's records when its server is replaced by one that has an
 * older copy of the shop. PCs sell against `lost`, a copy of it is brought into `restored`, and
 * the PCs are pointed there. Each bill, payment, return and day close must then be at the new
 * server, wait for a person, or be told as kept apart with a backup on the PC. The tests share
 * both servers and run in order: the later ones work on the shop that the first one restored, and
 * count on the door of `lost` being closed.
 */
import { randomUUID } from "node:crypto";
import { existsSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { ofCounter, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import { settleExchange } from "../../shared/events/exchange";
import type { SaleOrder } from "../../shared/records/sale";
import { keyRule, STORED_KEYS } from "../../shared/records/storageKeys";
import { editSnapshot } from "../../shared/sale/billEdits";
import type { KeptApart } from "../../shared/shopServer/restoredShop";
import { shopPcMethods } from "../bridge/shopPcMethods";
import { temporaryFolder } from "../database/testShop";
import { markRestored } from "../shopServer/copies/nameShop";
import { copyShop, restoreShop } from "../shopServer/copies/shopCopy";
import { openTestServer, TEST_PASSWORD, type TestServer } from "../shopServer/testServer";
import { sessionMethods } from "../signIn/session";
import { openTestPc, pairPc, type TestPc } from "./testCounter";

vi.mock("../backup/runTask", () => import("../backup/testTasks"));

/**
 * The clock starts at noon of today and runs on from there, so that a run near midnight doesn't
 * get bills on two calendar days. TODAY is taken from the same noon and so agrees with it.
 */
const NOON = new Date().setHours(12, 0, 0, 0);
const TODAY = calendarBusinessDay(NOON);
const started = Date.now();
const clock = () => NOON + Date.now() - started;

/**
 * Ids of variants, which the lines of a bill carry as `productId`. Number 2 is Zinc in the lost
 * shop and Salt in the restored one, and the first test turns on that clash.
 */
const UREA = 1;
const SINCE = 2;

let lost: TestServer;
let restored: TestServer;
// Only `lost` is filled here. `restored` stays without a shop of its own until the first test
// brings the copy in, and has the cashier's rights from there.
beforeAll(async () => {
  [lost, restored] = await Promise.all([openTestServer(), openTestServer()]);
  for (const server of [lost, restored]) server.time.now = NOON;
  const rights = Object.fromEntries(
    ["canCompleteSale", "canCreditSale", "canProcessReturn", "canReceivePayment", "canEditCart"].map((name) => [
      name,
      true,
    ]),
  );
  await lost.fill({
    pos_cashier_perms: rights,
    pos_cashier_sidebar: { "POS Sales": true, Orders: true, Customers: true, "Day Close": true },
    pos_cashier_features: {
      "Orders:return": true,
      "Orders:edit": true,
      "Customers:account": true,
      "Day Close:create": true,
    },
    pos_products: [{ id: 1001, name: "Urea", status: "Active" }],
    pos_variants: [{ ...pack(UREA, "U"), productId: 1001, stock: 1_000 }],
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001", creditLimit: 5_000 }],
  });
  const owner = await lost.pair("Main PC");
  // The first policy, hence no expected revision. The credit bill of the first test has to name
  // the revision that comes of this.
  const tax = { kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" } as const;
  await owner.send({ to: "customer", request: { op: "submit", action: tax } });
});
afterAll(() => Promise.all([lost?.close(), restored?.close()]));

const pack = (id: number, barcode: string) => ({
  ...{ id, sku: barcode, barcode, price: 12, cost: 9, discount: 0, lowStockLimit: 0 },
});

const stored = (pc: TestPc, key: string) => JSON.parse(pc.database.get(key) ?? "null");
const billsOf = (pc: TestPc) => (stored(pc, "pos_completed_orders") as SaleOrder[]).map(({ id }) => id).sort();
/**
 * A refresh that fails becomes a string, which can't equal the expected answer, so the poll asks
 * again until the server is reached and has nothing more to give.
 */
const caughtUp = (pc: TestPc) =>
  expect.poll(() => pc.ask("customer", { op: "refresh" }).catch(String), { timeout: 20_000 }).toEqual({ more: false });

/**
 * Each PC gets a backup folder of its own, because the tests look into it to see what was saved
 * before records were taken away.
 */
function openPc(): TestPc & { backups: string } {
  const pc = openTestPc(undefined, clock);
  const backups = temporaryFolder();
  pc.database.set("backup_path", backups);
  return Object.assign(pc, { backups });
}

/**
 * Takes the next number of the PC's own series and moves the counter on before the bill is stored:
 * with the counter at 7 the id is the prefix and 7, and 8 is kept. The line is 2 at 12, which
 * makes the 24 of the total. `changes` come last and win, but nothing is added up again, so other
 * items must come to 24 too.
 */
function bill(pc: TestPc, changes: Partial<SaleOrder> = {}): SaleOrder {
  const number = Number(pc.database.get("pos_invoice_counter") ?? 1);
  pc.database.set("pos_invoice_counter", String(number + 1));
  const id = `${pc.database.get<string>("invoice_prefix")}${number}`;
  const line = { cartId: "1-", productId: UREA, name: "Urea", sku: "U", barcode: "U", quantity: 2, price: 12 };
  return {
    ...{ id, cashier: "cashier", items: [line], subtotal: 24, discount: 0, tax: 0, total: 24 },
    ...{ paymentMethod: "Cash", status: "completed", checkoutFingerprint: id },
    ...{ time: new Date(clock()).toISOString(), businessDate: stored(pc, "pos_business_day") ?? TODAY },
    ...changes,
  };
}

/**
 * Stores a cash bill in the PC's own database, which works without a server. What goes through
 * `submit` is asked of the server instead, so the first test does all of that before it closes the
 * door.
 */
async function sell(pc: TestPc, changes: Partial<SaleOrder> = {}): Promise<SaleOrder> {
  const order = bill(pc, changes);
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(order)], front: true } });
  return order;
}

const submit = (pc: TestPc, action: object) => pc.ask("customer", { op: "submit", action });

/**
 * Adds up the day from the PC's own records, as far as they belong to this counter, on an opening
 * cash of 100. The counted cash is set to the expected, so the close has no difference to explain.
 */
async function closeDay(pc: TestPc, counterId: string) {
  const all = {
    ...{ sales: withTimes(stored(pc, "pos_completed_orders")), returns: withTimes(stored(pc, "pos_returns") ?? []) },
    ...{ cash: stored(pc, "pos_cash_txns") ?? [], expenses: stored(pc, "pos_expenses") ?? [] },
  };
  const period = { openDate: stored(pc, "pos_business_day"), today: TODAY, from: 0 };
  const totals = periodTotals(period, 100, ofCounter(all as never, counterId));
  const { dayClose } = await submit(pc, {
    ...{ kind: "dayClose", date: TODAY, opening: 100, counted: totals.expected, totals },
  });
  return dayClose as { id: string; totals: object };
}

/** Makes a PC the counter, with its cashier signed in. */
async function begin(pc: TestPc, server: TestServer, counterId: string) {
  // The cashier is handed back because the first test signs in with it a second time.
  const cashier = await pairPc(pc, server, counterId);
  await sessionMethods.login(pc.context, { ...cashier, role: "cashier" });
  return cashier;
}

/** The server PC broke, and another one has the shop's copy now. */
function moveTo(pc: TestPc, server: TestServer): void {
  // Changes where the counter looks, without pairing it again. Whether it is known there depends
  // on the copy: a counter that was paired before the copy was made is in it, a later one isn't.
  // The link is reopened after the change, so that it connects to the new address.
  pc.counter.pairing.change({ server: { url: server.url, authority: server.certificates.authority() } });
  pc.counter.link.reopen();
}

const keptApart = async (pc: TestPc) =>
  (await pc.ask("salesReview", { op: "salesConflicts" })).keptApart as KeptApart[];

test("nothing is lost that a restored copy lacks", async () => {
  // `known` is paired before the copy is made and `late` after it, so the restored server knows
  // the first and has never heard of the second.
  const [known, late] = [openPc(), openPc()];
  const cashier = await begin(known, lost, "Counter 1");
  const before = await sell(known);
  await caughtUp(known);
  const file = join(temporaryFolder(), "shop.kvrodb");
  await copyShop(lost.store, file, "kept-apart");

  // Since the copy: a new counter and a new product, bills, a payment, a return and a day close.
  await begin(late, lost, "Counter 2");
  await lost.fill({
    pos_products: [{ id: 1002, name: "Zinc", status: "Active" }],
    pos_variants: [{ ...pack(SINCE, "Z"), productId: 1002, stock: 50 }],
  });
  await caughtUp(known);
  // From here on each record stands for one case: `safe` can simply be entered again, `changed`
  // has an article whose number will mean something else, and `givenBack` has a return that the
  // copy lacks.
  const safe = await sell(known);
  const [line] = safe.items;
  const zinc = { ...line, productId: SINCE, name: "Zinc", sku: "Z", barcode: "Z" } as SaleOrder["items"][number];
  const changed = await sell(known, { items: [zinc] });
  const givenBack = await sell(known);
  await submit(known, {
    ...{ kind: "return", orderId: givenBack.id, quantities: { "1-": 1 }, reason: "Torn", exchanging: false },
  });
  // The copy has this bill as it was.
  const [sold] = known.database.rows("pos_completed_orders", [before.id]) as [SaleOrder];
  // One more of the article makes 3 at 12, so 36 instead of 24. The copy still has the bill with
  // 24, and the change must turn up as 3,600 paisa among what is kept apart.
  const dearer = { ...sold.items[0], quantity: 3 };
  const request = {
    ...{ id: randomUUID(), expected: editSnapshot(sold, []), items: [dearer], reason: "One more" },
    ...{ user: "", time: new Date(clock()).toISOString() },
  };
  await submit(known, { kind: "billEdit", orderId: before.id, request });
  const payment = { localId: 5, amount: 500, date: TODAY, method: "cash", refNo: "", description: "" };
  await submit(known, { kind: "receive", ...payment });
  const { taxPolicy } = await known.ask("customer", { op: "status" });
  const khata = { previous: 0, paid: 0, onKhata: 24, balance: 24 };
  const credit = bill(known, { paymentMethod: "Credit", customerId: "5", customerName: "Aslam", khata });
  const pricing = { policyRevision: (taxPolicy as { revision: number }).revision, taxEnabled: false, wholesale: false };
  await submit(known, { kind: "credit", order: credit, pricing });
  const close = await closeDay(known, "Counter 1");
  const ofLate = await sell(late);
  // The order matters: the bill of `late` has to be at the server before `known` fetches, since
  // the backup of `known` is expected to hold it later.
  await caughtUp(late);
  await caughtUp(known);
  const lastPrefix = late.database.get<string>("invoice_prefix");

  // An exchange credit is paid back while the server is broken already.
  const exchanged = await sell(known);
  // The return still needs the server, so it is submitted before the door closes. Only the paying
  // back and the two bills after it are done with no server there, and so wait on the PC.
  const back = { kind: "return", orderId: exchanged.id, quantities: { "1-": 2 }, reason: "Torn", exchanging: true };
  const { returnId } = (await submit(known, back)).saleReturn as { returnId: string };
  await lost.door.close();
  const [toPayBack] = known.database.rows("pos_returns", [returnId]);
  const when = { now: new Date(clock()), day: stored(known, "pos_business_day") };
  const { record: paidBack } = settleExchange({ exchanged: toPayBack }, 0, when);
  await known.patch({ pos_returns: { upsert: [JSON.stringify(paidBack)] } });
  const waiting = [await sell(known), await sell(known, { items: [zinc] })];
  // Paired before the copy comes in. The same connection is used afterwards to see how the
  // restored shop goes on numbering.
  const main = await restored.pair("Main PC");
  await restoreShop(restored.store, file, "kept-apart", new AbortController().signal);
  restored.shop.forget();
  // It goes on with the shop's oldest series, of which nobody knows how far it has come.
  expect(await main.ask("counterState", { history: "" })).toMatchObject({
    invoicePrefix: "",
    lastInvoice: expect.any(Number),
  });
  expect((await main.ask("counterState", { history: "" })).lastInvoice).toBeGreaterThanOrEqual(1_000);
  // The number that Zinc had is another article's now.
  await restored.fill({
    pos_products: [{ id: 1002, name: "Salt", status: "Active" }],
    pos_variants: [{ ...pack(SINCE, "S"), productId: 1002, stock: 50 }],
  });
  // Emptied so that the check on what the screens were told sees only what was pushed since the
  // move.
  known.pushed.length = 0;
  moveTo(known, restored);
  // The one that stays refused is `changed`, which is tried again further down. The bill with the
  // same article in `waiting` is taken, as no server had ever entered it.
  await expect
    .poll(() => known.database.queries.counterWork.counts(), { timeout: 20_000 })
    .toEqual({
      ...{ waiting: 0, refused: 1 },
    });
  await caughtUp(known);
  // Until the screens hear that the payment is gone, they count it in the drawer, and twice once it was entered again.
  expect(stored(known, "pos_cash_txns")).toEqual([]);
  expect(JSON.stringify(known.pushed)).toContain("pos_cash_txns");

  // Reads a record straight from the server's table, along with the counter that made it. A row
  // without data counts as not there, and then the answer is undefined.
  const there = async (id: string) => {
    const [row] = await restored.store.query<{ data: string; counter: string }>(
      "SELECT data, counter FROM records WHERE id = $1 AND data IS NOT NULL",
      [id],
    );
    return row && { ...JSON.parse(row.data), madeAt: row.counter };
  };
  expect(await there(safe.id)).toMatchObject({ businessDate: TODAY, madeAt: "Counter 1" });
  // Bought, sold and never counted: the money is in the drawer. No salt has left the shop.
  for (const { id } of waiting) expect(await there(id)).toMatchObject({ total: 24 });
  expect(restored.store.list("pos_variants").get(String(SINCE))?.record.stock).toBe(50);
  for (const { id } of [changed, givenBack, credit]) expect(await there(id)).toBeUndefined();
  // The day stays closed, with the cash that was counted.
  expect(await there(close.id)).toMatchObject({ totals: close.totals, madeAt: "Counter 1" });
  expect(stored(known, "pos_business_day") > TODAY).toBe(true);
  expect(stored(known, "pos_day_closes")).toMatchObject([{ id: close.id }]);

  await sessionMethods.login(known.context, { ...cashier, role: "cashier" });
  // The counter tells what only its backup has, and so does the administrator's review.
  const [kept] = (await keptApart(known)) as [KeptApart];
  // Amounts are in paisa: the bill of 24 is 2,400, the return of one of its two pieces 1,200, and
  // the payment of 500 is 50,000. A return is listed under the number of its bill, so `givenBack`
  // appears twice. The order is left open.
  expect(kept.records.map(({ number, totalPaisa }) => [number, totalPaisa])).toEqual(
    expect.arrayContaining([
      [givenBack.id, 2_400],
      [credit.id, 2_400],
      [givenBack.id, 1_200],
      [exchanged.id, 2_400],
      [before.id, 3_600],
      [expect.stringContaining("RCV-"), 50_000],
    ]),
  );
  expect(stored(known, "pos_returns")).toEqual([]);
  expect(kept.backup.startsWith(known.backups)).toBe(true);
  const saved = readFileSync(kept.backup, "utf8");
  // The backup has the bill of the other counter as well, and also those that were entered again
  // without trouble: it is the whole state from before the move, not just what was kept apart.
  for (const { id } of [before, safe, changed, givenBack, credit, ofLate]) expect(saved).toContain(id);

  // A person has looked at the bill with the article that is gone.
  await known.ask("salesReview", { op: "salesRetry", invoiceId: changed.id });
  // The day of the bill is closed by now, yet it keeps its date, because it was sold and counted
  // on that day.
  expect(await there(changed.id)).toMatchObject({ total: 24, businessDate: TODAY });
  expect(known.database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });

  // The restored shop doesn't know the other counter: it sells on for cash until it is connected again, and loses as little.
  moveTo(late, restored);
  await expect.poll(() => late.database.queries.counterWork.note("lost"), { timeout: 20_000 }).toBe("UNKNOWN_COUNTER");
  await late.stop();
  // Started again from the same folder, as after a night: the note that the server doesn't know
  // it, and its bills, have to outlast the restart.
  const again = Object.assign(openTestPc(late.folder, clock), { backups: late.backups });
  expect(billsOf(again)).toContain(ofLate.id);
  const ofForgotten = { username: "cashier counter 2", password: TEST_PASSWORD, role: "cashier" };
  // No server can vouch for this cashier now: the old one has its door closed, and the new one
  // doesn't know the counter. So the sign-in has to work from what the PC itself keeps.
  expect(await sessionMethods.login(again.context, ofForgotten)).toBeTruthy();
  const sinceForgotten = await sell(again);
  await begin(again, restored, "Counter 2");
  await caughtUp(again);
  // One bill was made before the counter was forgotten and one after. Both must arrive once it is
  // paired again, under the place that it has then.
  for (const { id } of [ofLate, sinceForgotten]) {
    await expect.poll(() => there(id)).toMatchObject({ total: 24, madeAt: "Counter 2" });
  }
  // The restored shop can't tell how far the old series went. With another prefix, no new number
  // can meet one that is already on a bill.
  expect(again.database.get<string>("invoice_prefix")).not.toBe(lastPrefix);
  expect(readdirSync(again.backups)).toHaveLength(1);

  const { token } = await main.ask("signIn", { username: "owner", password: TEST_PASSWORD });
  const admin = restored.connect({ ...main.known, session: token });
  const review = await admin.ask("reviews", {});
  const told = review.keptApart.flatMap(({ records }) => records.map(({ number }) => number));
  expect(told).toContain(credit.id);
  expect(told).not.toContain(ofLate.id);
  expect(new Set(told.filter((number) => number === credit.id)).size).toBe(1);
  // A list that was kept apart is ticked off by the path of its backup, which goes into the field
  // that otherwise names a bill.
  for (const { counterId, backup } of review.keptApart) {
    await admin.ask("reviewed", { counterId, invoiceId: backup });
  }
  expect((await admin.ask("reviews", {})).keptApart).toEqual([]);
  // No cashier enters it a second time.
  expect(await keptApart(known)).toEqual([]);
  // Nor after the shop has come back somewhere else, which may not know that.
  expect(known.database.queries.counterWork.note("keptApart")).toEqual([]);

  // What was paid to the shop's people comes from the server PC, and from no other.
  const staff = [{ list: "pos_salary_records" as const, record: { id: "salary-1", paidAmount: 900 } }];
  const salaries = {
    closes: [],
    staff,
    keptApart: { backup: "-", savedAt: new Date(clock()).toISOString(), records: [] },
  };
  // The call succeeds for a counter too, but its staff records aren't stored. That is why the
  // table is looked at after each of the two calls.
  await known.counter.link.ask("handOver", salaries);
  expect(await there("salary-1")).toBeUndefined();
  await main.ask("handOver", salaries);
  expect(await there("salary-1")).toMatchObject({ paidAmount: 900, madeAt: "Main PC" });

  // Everybody knows the same bills again.
  await caughtUp(known);
  await caughtUp(again);
  expect(billsOf(again)).toEqual(billsOf(known));
  for (const pc of [known, again]) {
    await pc.stop();
    pc.remove();
  }
}, 120_000);

test("a PC that was off while its shop came back, and whose place another one took, hands over what only it has", async () => {
  const off = openPc();
  await begin(off, restored, "Counter 8");
  const sold = await sell(off);
  // The bill must have reached the server before the PC stops. Otherwise it would come back as one
  // that was never sent, and show nothing about a bill that the shop had and lost.
  await expect.poll(() => off.database.queries.counterWork.counts().waiting).toBe(0);
  await caughtUp(off);
  await off.stop();
  // From a copy that doesn't have this bill.
  await restored.store.bringIn(async (turn, rows) => {
    await turn.query("DELETE FROM records WHERE id = $1", [sold.id]);
    await markRestored(turn, rows, {});
  });
  restored.shop.forget();
  const next = openPc();
  await restored.shop.counters.replace("Counter 8");
  await begin(next, restored, "Counter 8");
  expect(billsOf(next)).not.toContain(sold.id);

  // Starting the PC is all that is done here. It has lost its place to `next` and still has to
  // hand the bill over by itself, which shows when the bill turns up at `next`.
  const back = openTestPc(off.folder, clock);
  await expect.poll(() => billsOf(next), { timeout: 20_000 }).toContain(sold.id);
  await expect.poll(() => back.database.queries.counterWork.counts().waiting).toBe(0);
  await back.stop();
  // Its shop has everything now, so it can be used for something else.
  const free = openTestPc(off.folder, clock);
  expect(free.counter.isPaired).toBe(false);
  // `off`, `back` and `free` are the same folder opened one after another, so removing the last
  // one clears up for all three.
  for (const each of [free, next]) {
    await each.stop();
    each.remove();
  }
}, 60_000);

test("a counter of an older version waits for its update, and loses nothing by it", async () => {
  const older = await restored.pair("Counter 6");
  // Both requests are refused for what they don't say. The first test got an answer to
  // `counterState` because it sent a `history` along.
  for (const asked of [older.ask("counterState", {}), older.ask("feed", { part: "shop", after: 0 })]) {
    await expect(asked).rejects.toThrow("Update Kavro POS on this PC");
  }

  const pc = openPc();
  await begin(pc, restored, "Counter 7");
  const sold = await sell(pc);
  await expect.poll(() => pc.database.queries.counterWork.counts().waiting).toBe(0);
  await caughtUp(pc);
  // Nobody answers there since the first test, so the counter notices nothing while its notes and
  // the server's records are changed.
  moveTo(pc, lost);
  // As that version leaves a counter whose server has come back without the bill.
  pc.counter.mirror.forget();
  // Without this note the PC no longer has an origin to hold against what the server says about
  // its shop, and the bill must come back all the same.
  pc.database.queries.counterWork.dropNote("origin");
  await restored.store.query("DELETE FROM records WHERE id = $1", [sold.id]);
  moveTo(pc, restored);
  const there = () => restored.store.query("SELECT id FROM records WHERE id = $1", [sold.id]);
  await expect.poll(there, { timeout: 20_000 }).toHaveLength(1);
  await caughtUp(pc);
  expect(billsOf(pc)).toContain(sold.id);
  await pc.stop();
  pc.remove();
}, 60_000);

test("a PC that leaves its shop takes nothing along, and first saves everything", async () => {
  const pc = openPc();
  await begin(pc, restored, "Counter 9");
  await caughtUp(pc);
  // A server that knows this PC again, after a wrong copy, has not lost it.
  const { note, keepNote } = pc.database.queries.counterWork;
  keepNote("lost", "UNKNOWN_COUNTER");
  await caughtUp(pc);
  expect(note("lost")).toBeUndefined();
  const sold = await sell(pc);
  await expect.poll(() => pc.database.queries.counterWork.counts().waiting).toBe(0);
  const next = openPc();
  await restored.shop.counters.replace("Counter 9");
  await pairPc(next, restored, "Counter 9");
  // This PC is running when its place is taken, unlike the one that was off, so it learns of it
  // from the server and notes the reason.
  await expect.poll(() => pc.database.queries.counterWork.note("lost")).toBe("COUNTER_REPLACED");
  await pc.stop();

  const free = openTestPc(pc.folder, clock);
  expect(billsOf(free)).toContain(sold.id);
  // Something that the shop never got keeps the PC with it.
  const { queue, keepCommand, pending } = free.database.queries.counterWork;
  queue("INV-X", { kind: "sale", order: sold });
  const choose = (role: "single" | "counter") => shopPcMethods.setupRole(free.context, { op: "choose", role });
  // So an earlier version has left a counter that its restored server didn't know.
  free.database.queries.counterWork.keepNote("forgotten", true);
  // Both obstacles are there at once, and the forgotten counter is named first. The unsent sale is
  // told only when that note is gone.
  await expect(choose("single")).rejects.toThrow("the only copy of its latest bills");
  free.database.queries.counterWork.dropNote("forgotten");
  await expect(choose("single")).rejects.toThrow("1 sale of this PC has not reached");
  free.database.queries.counterWork.taken("INV-X");
  // Choosing to be a counter again takes nothing away. The bills go only when the PC is to stand
  // alone.
  expect(await choose("counter")).toEqual({ role: "counter" });
  expect(billsOf(free)).toContain(sold.id);

  // The shop has never said what became of this one.
  const command = { to: "purchase", request: { op: "supplier", action: { kind: "archive", localId: 1 } } } as never;
  // An unanswered command doesn't hold the PC back as an unsent sale does, but it mustn't stay
  // behind either, or it could be sent on in a later pairing.
  keepCommand({ method: "purchase", requestId: "unanswered", command, sentAt: 0 });
  // Gives two more of the shop's keys a value, so that the check below has something to find if
  // they were passed over.
  free.database.setMany({ pos_purchase_invoice_counter: "41", pos_agri_schemes: '[{"id":"s"}]' });
  expect(await choose("single")).toEqual({ role: "single" });
  expect(pending()).toEqual([]);
  // Goes by the rules of all stored keys instead of a list written here, so a new key that is
  // shared is checked as well. An empty list and no value both count as cleared.
  const ofTheShop = Object.keys(STORED_KEYS).filter((key) => keyRule(key).shared !== "own");
  const left = ofTheShop.filter((key) => !["[]", null].includes(free.database.get<string>(key)));
  expect(left).toEqual([]);
  expect(free.database.get<string>("invoice_prefix")).toBeNull();
  expect(free.database.get("pos_invoice_counter")).toBeNull();
  const [folder = ""] = readdirSync(pc.backups);
  const [file = ""] = readdirSync(join(pc.backups, folder)).filter((name) => name.endsWith(".json"));
  expect(existsSync(join(pc.backups, folder, file))).toBe(true);
  // The bill is gone from the database by now, so it can only be in this file if the backup was
  // written before the clearing.
  expect(readFileSync(join(pc.backups, folder, file), "utf8")).toContain(sold.id);
  for (const each of [free, next]) {
    await each.stop();
    each.remove();
  }
}, 60_000);
