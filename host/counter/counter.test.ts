/*
 * Tests a paired counter against a test server, with a line between them that can be cut, fall
 * silent or lose the answers. Server, line, counter and cashier are made once and shared, so
 * stock, bills and the open day carry over from test to test; that is why stock is compared with a
 * `before`. Cash sales are stored at the counter first and sent from its queue, while credit
 * sales, returns, edits and day closes are commands that need the server's answer. Faults that the
 * line can't produce are made by replacing `link.ask`. The order of the tests matters: one closes
 * the day, and the last one replaces the counter.
 */
import { randomUUID } from "node:crypto";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { businessDays } from "../../shared/day/businessDays";
import { ofCounter, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import { settleExchange } from "../../shared/events/exchange";
import { stockCommand } from "../../shared/events/stockChangeCommand";
import type { Variant } from "../../shared/records/product";
import type { SaleOrder } from "../../shared/records/sale";
import { Refusal } from "../../shared/refusal";
import { editSnapshot } from "../../shared/sale/billEdits";
import { storeMethods } from "../bridge/store/storeChannel";
import { announceDoor } from "../shopServer/door/announceDoor";
import { networkAddresses } from "../shopServer/networkAddresses";
import { openTestServer, type TestServer } from "../shopServer/testServer";
import { sessionMethods } from "../signIn/session";
import { Mirror } from "./mirror";
import { NoAnswer } from "./serverConnection";
import { openTestPc, pairPc, type TestPc } from "./testCounter";
import { type Line, openLine } from "./testLine";

/**
 * Mock factories are raised above the imports, so the flag they read has to be hoisted with them.
 * It is read at each call, which lets a test hide the addresses for a moment.
 */
const network = vi.hoisted(() => ({ isHidden: false }));
vi.mock("../shopServer/networkAddresses", async (actual) => {
  const real = await actual<{ networkAddresses(): string[] }>();
  return { ...real, networkAddresses: () => (network.isHidden ? [] : real.networkAddresses()) };
});

/** Far from midnight, whenever the tests run. */
const NOON = new Date().setHours(12, 0, 0, 0);
const TODAY = calendarBusinessDay(NOON);
const HOUR = 3_600_000;
const UREA = 1;
const SHARED = "belongs to all counters";

let server: TestServer;
let line: Line;
let pc: TestPc;
let cashier: { username: string; password: string };

beforeAll(async () => {
  server = await openTestServer();
  // Server and counter begin at the same noon. The counter's clock runs on from there, while a
  // test moves the server's time by hand.
  server.time.now = NOON;
  const variant = { productId: 1001, sku: "U", barcode: "U", price: 12, cost: 9, discount: 0, lowStockLimit: 0 };
  await server.fill({
    biz_name: "Rahat Store",
    pos_cashier_perms: {
      canCompleteSale: true,
      canCreditSale: true,
      canEditCart: true,
      canProcessReturn: true,
      canDeleteCartItem: true,
    },
    pos_cashier_sidebar: { "POS Sales": true, Orders: true, "Day Close": true },
    pos_cashier_features: { "Orders:edit": true, "Orders:return": true, "Day Close:create": true },
    pos_products: [
      {
        ...{ id: 1001, name: "Urea", category: "", brand: "", description: "", image: "", status: "Active" },
        ...{ supplierId: null, taxRate: null, attributes: {} },
      },
    ],
    pos_variants: [{ ...variant, id: UREA, stock: 1_000 }],
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001", creditLimit: 5_000 }],
  });
  const owner = await server.pair("Main PC");
  const tax = { kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" } as const;
  const rights = {
    cashierSidebar: { Inventory: true, "Stock Audit": true, "Day Close": true },
    cashierFeatures: { "Inventory:edit": true, "Stock Audit:edit": true, "Day Close:create": true },
  };
  const settings = { kind: "shopSettings", expectedRevision: null, settings: rights } as const;
  // Sent one after the other and before the counter is paired, so that it finds the rights and the
  // tax policy when it joins. Credit sales read the revision of that policy.
  for (const action of [tax, settings]) {
    await owner.send({ to: "customer", request: { op: "submit", action } });
  }
  line = await openLine(Number(new URL(server.url).port));
  pc = openTestPc(undefined, clock);
  // The counter is paired with the address of the line, not with that of the server, so that
  // whatever breaks the line is felt by the counter.
  cashier = await pairPc(pc, server, "Counter 1", `https://127.0.0.1:${line.port}`);
  await signIn();
});
beforeEach(() => isBack());
// Leaves no broken line and no shifted clock to the next test, even when a test fails halfway.
afterEach(() => {
  line.mend();
  time.ahead = 0;
});
// The optional calls let the cleanup run through when beforeAll has failed before everything was
// made.
afterAll(async () => {
  line?.close();
  await pc?.stop();
  pc?.remove();
  await server?.close();
});

/**
 * The default is read at each call, after beforeAll has set the cashier.
 */
const signIn = (typed = cashier) => sessionMethods.login(pc.context, { ...typed, role: "cashier" });
const stored = (key: string) => JSON.parse(pc.database.get(key) ?? "null");
/**
 * The counter's own copy of the stock. It can differ from stockThere, the record in the server's
 * store, as long as a bill is on its way.
 */
const stockHere = () => pc.database.rows("pos_variants", [UREA])[0]?.stock;
const stockThere = () => server.store.list("pos_variants").get(String(UREA))?.record.stock;
const queue = () => pc.database.queries.counterWork.counts();
const isAway = () => expect.poll(() => pc.counter.link.isUp).toBe(false);
/**
 * An error becomes its text, which never equals the expected answer, so the poll goes on until a
 * refresh gets through and has nothing more to fetch.
 */
const isBack = () =>
  expect.poll(() => pc.ask("customer", { op: "refresh" }).catch(String), { timeout: 20_000 }).toEqual({ more: false });

/** Once the counter is at rest: only a connection that stands already can still ask something. */
async function loseAnswers(): Promise<void> {
  // Time for work that is still running to end; the refresh after it shows that the connection
  // stands.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await isBack();
  // From here a request still reaches the server and is carried out there, but the counter hears
  // nothing of it.
  line.break("lost answers");
}

let lastNumber = 0;
const time = { ahead: 0 };
const started = Date.now();
/**
 * Noon plus the time since the tests began plus the shift of a test. Five seconds after the start,
 * with `ahead` at 61,000, it says 12:01:06.
 */
const clock = () => NOON + Date.now() - started + time.ahead;

/**
 * Makes a bill of 2 pieces at 12, so 24 in all. The number comes from a count of this file, so no
 * id is used twice. The business date is the later of today and the open day. `changes` are laid
 * over the rest and nothing is computed again: other items leave the total at 24.
 */
function bill(changes: Partial<SaleOrder> = {}): SaleOrder {
  lastNumber += 1;
  const id = `${pc.database.get<string>("invoice_prefix")}${lastNumber}`;
  const line = { cartId: "1-", productId: UREA, name: "Urea", sku: "U", quantity: 2, price: 12 };
  return {
    ...{ id, cashier: cashier.username, items: [line], subtotal: 24, discount: 0, tax: 0, total: 24 },
    ...{ paymentMethod: "Cash", status: "completed", checkoutFingerprint: id },
    // The day may have been closed already.
    ...{ time: new Date(clock()).toISOString(), businessDate: [TODAY, stored("pos_business_day")].sort().at(-1) },
    ...changes,
  };
}

/**
 * Resolves when the bill is stored at the counter, whether or not the server has it. Tests that
 * need it at the server poll the queue or the stock there.
 */
async function sell(order = bill()): Promise<SaleOrder> {
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(order)], front: true } });
  return order;
}

const ids = (orders: readonly SaleOrder[]) => orders.map(({ id }) => id);
const submit = (action: object) => pc.ask("customer", { op: "submit", action });

/**
 * Asks for the status first, because the sale has to name the revision of the tax policy it was
 * priced with. The khata is written for a bill of 24: 0 before, 0 paid, 24 owed.
 */
async function sellOnCredit(order = bill()): Promise<Record<string, unknown>> {
  const { taxPolicy } = await pc.ask("customer", { op: "status" });
  const khata = { previous: 0, paid: 0, onKhata: 24, balance: 24 };
  const action = {
    ...{ kind: "credit", order: { ...order, paymentMethod: "Credit", customerId: "5", khata } },
    pricing: { policyRevision: (taxPolicy as { revision: number }).revision, taxEnabled: false, wholesale: false },
  };
  return submit(action);
}

test("a paired PC knows its shop, and its sales are at the server at once", async () => {
  expect(pc.database.get("biz_name")).toBe("Rahat Store");
  expect(stored("pos_products")).toMatchObject([{ id: 1001, externalId: "mc:1001" }]);
  expect(pc.database.get<string>("invoice_prefix")).toMatch(/^INV-\d+-$/);
  await sell();
  expect(stockHere()).toBe(998);
  await expect.poll(stockThere).toBe(998);
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await expect.poll(() => stored("pos_stock_moves")).toHaveLength(1);
  // Checked again after the move has come back from the server. The counter had taken the 2 pieces
  // off at once, 1,000 to 998, and its copy must not take them off a second time.
  expect(stockHere()).toBe(998);
});

test("without the server cash sales go on, credit says what to do, and everything arrives once", async () => {
  const before = Number(stockThere());
  line.break("silent");
  const orders = [await sell(), await sell()];
  await expect(pc.ask("customer", { op: "refresh" })).rejects.toThrow("does not answer");
  for (const method of ["customer", "purchase", "stock"] as const) {
    await expect(pc.ask(method, { op: "status" })).rejects.toThrow("does not answer. Cash sales go on");
  }
  await expect(sellOnCredit()).rejects.toThrow("does not answer");
  expect(queue().waiting).toBe(2);
  // Two bills of 2 pieces are off the counter's stock already, though the server hasn't heard of
  // them.
  expect(stockHere()).toBe(before - 4);

  // Who has signed in here before can do so now.
  await expect(signIn({ username: "stranger", password: "secret-1" })).rejects.toThrow("signed in on this PC before");
  // A wrong password gives null, as it does with a server, while a name unknown to this PC is
  // refused with a message.
  expect(await signIn({ ...cashier, password: "wrong" })).toBeNull();
  expect(await signIn()).toMatchObject({ name: cashier.username, counterId: "Counter 1" });

  line.mend();
  await expect.poll(() => queue().waiting, { timeout: 10_000 }).toBe(0);
  // Down by 4 and not by 8: sending again what got no answer doesn't count a bill twice.
  expect(stockThere()).toBe(before - 4);
  for (const { id } of orders)
    expect((await pc.ask("customer", { op: "lookup", invoiceId: id })).remoteOrder).toBeTruthy();
  expect(stockHere()).toBe(before - 4);
});

test("an article that comes partly from the godown leaves both stocks as its bill says, here at once and then everywhere", async () => {
  const DAP = 2;
  const urea = server.store.list("pos_variants").get(String(UREA))?.record;
  await server.fill({ pos_variants: [{ ...urea, id: DAP, sku: "D", barcode: "D", stock: 100, godownStock: 60 }] });
  await isBack();
  const stocks = ({ stock, godownStock }: Partial<Variant> = {}) => ({ stock, godownStock });
  const here = () => stocks(pc.database.rows("pos_variants", [DAP])[0]);
  const there = () => stocks(server.store.list("pos_variants").get(String(DAP))?.record);
  const fromShop = { cartId: "2-", productId: DAP, name: "DAP", sku: "D", quantity: 3, price: 12 };
  const items = [fromShop, { ...fromShop, cartId: "2-godown", quantity: 20, fromGodown: true }];

  line.break("cut");
  // Each round sells 3 from the shop and 20 from the godown. `stock` covers both and falls by 23,
  // from 100 to 77 to 54; `godownStock` falls by 20, from 60 to 40 to 20. The first round is sold
  // while the line is cut, the second with the line standing.
  for (const left of [
    { stock: 77, godownStock: 40 },
    { stock: 54, godownStock: 20 },
  ]) {
    await sell(bill({ items }));
    expect(here()).toEqual(left);
    line.mend();
    await isBack();
    await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
    // Fetches once more now that the queue is empty, so that the server's figures have come over
    // those the counter had worked out itself. They must agree.
    await isBack();
    expect({ here: here(), there: there() }).toEqual({ here: left, there: left });
  }
});

test("a credit sale whose answer was lost is pending, and recovered once", async () => {
  const before = Number(stockThere());
  const order = bill();
  await loseAnswers();
  await expect(sellOnCredit(order)).rejects.toThrow("not known yet");
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: { kind: "credit" } });
  // A second credit sale is held back until the first one is known, so the pending one can't be
  // lost from sight.
  await expect(sellOnCredit()).rejects.toThrow("recovered first");

  // The program ends in the middle of it, and finds it again.
  await pc.stop();
  line.mend();
  // The pending command is kept in the counter's folder, not in memory, so the restarted program
  // still has it.
  pc = openTestPc(pc.folder, clock);
  await isBack();
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: { kind: "credit" } });
  await signIn();
  // Recovering needs somebody signed in, unlike the status above. The answer is that of the first
  // sending: the stock is down by 2 only, and the ledger has a single row for the bill.
  expect(await pc.ask("customer", { op: "retry" })).toMatchObject({ order: { id: order.id, total: 24 } });
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: null });
  expect(stockThere()).toBe(before - 2);
  expect(stored("pos_ledger_txns")).toMatchObject([{ id: `${order.id}:khata:sale`, debit: 24 }]);
});

test("a payment that waits for its answer is named by who has paid, so that nobody enters it again", async () => {
  await loseAnswers();
  const payment = { amount: 500, date: TODAY, method: "cash", refNo: "", description: "" };
  await expect(submit({ kind: "receive", localId: 5, ...payment })).rejects.toThrow("not known yet");
  // The command holds only the id 5 of the customer. The status adds the name, so that the person
  // at the till sees whose payment it is.
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({
    pending: { kind: "receive", payment: { customer: "Aslam", amount: 500 } },
  });
  line.mend();
  await isBack();
  // This cashier may take none.
  await expect(pc.ask("customer", { op: "retry" })).rejects.toThrow("Your role cannot do this");
});

test("a sale that the server can't answer for a minute is given up, and counts nowhere", async () => {
  await signIn();
  const before = Number(stockThere());
  const order = bill();
  await loseAnswers();
  await expect(sellOnCredit(order)).rejects.toThrow("not known yet");
  line.break("cut");
  await isAway();
  // Within the first minute the answer may still come, so the sale can't be given up yet.
  await expect(pc.ask("customer", { op: "withdraw" })).rejects.toThrow("can be recovered");
  // A minute later, or after the clock was set back.
  for (const ahead of [-HOUR, 61_000]) {
    time.ahead = ahead;
    expect(await pc.ask("customer", { op: "status" })).toMatchObject({
      pending: { kind: "credit", canWithdraw: true },
    });
  }
  // Works while the line is cut. The counter notes the sale as withdrawn, and the note goes only
  // when the server has heard of it.
  await pc.ask("customer", { op: "withdraw" });
  // The same goods, for cash.
  await sell();
  line.mend();
  await isBack();
  await expect.poll(() => pc.database.queries.counterWork.withdrawn()).toEqual([]);
  // The server had stored the credit sale. Taking it back returns its 2 pieces, so only the 2 of
  // the cash sale are missing.
  expect(stockThere()).toBe(before - 2);
  expect(queue()).toEqual({ waiting: 0, refused: 0 });
  // The withdrawn bill isn't deleted but stays in the list as fully returned, so its number
  // remains accounted for.
  expect(pc.database.rows("pos_completed_orders", [order.id])).toMatchObject([{ status: "fully_returned" }]);
});

test("a server that can do nothing stops no counter, and what it has stored all the same is taken back", async () => {
  await signIn();
  const before = Number(stockThere());
  const { link } = pc.counter;
  // Kept before the spy replaces it, so that the mock can still reach the server.
  const ask = link.ask.bind(link);
  const fault = new Refusal("The shop server could not do this. Try again.", "FAILED");
  const fail = () =>
    vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
      // The command really goes out and is stored before the fault is thrown, so the counter hears
      // of a failure where there was a success. `withdraw` and `takeBack` fail without being sent,
      // and other requests pass.
      if (name === "command") await ask(name, body as never);
      if (name === "command" || name === "withdraw" || name === "takeBack") throw fault;
      return ask(name, body as never) as never;
    });
  fail();
  const order = bill();
  await expect(sellOnCredit(order)).rejects.toThrow("could not do this");
  // A credit sale that meets a fault isn't left pending. The counter withdraws it by itself, so
  // the next customer can be served.
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: null });
  await sell();
  vi.restoreAllMocks();
  // Starts the counter's work by hand now that requests pass again. This is what brings the
  // withdrawn sale to the server.
  pc.counter.work();
  await expect.poll(() => pc.database.queries.counterWork.withdrawn()).toEqual([]);
  await isBack();
  expect(pc.database.rows("pos_completed_orders", [order.id])).toMatchObject([{ status: "fully_returned" }]);
  expect(stockThere()).toBe(before - 2);

  // Anything else may have been stored: it waits for the answer, or until somebody gives it up.
  const { id: orderId } = await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  fail();
  const back = { orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
  // Unlike the credit sale above, a return stays pending after the same fault, for it may have
  // been stored.
  await expect(submit({ kind: "return", ...back })).rejects.toThrow("not known yet");
  time.ahead += 61_000;
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: { kind: "return", canWithdraw: true } });
  vi.restoreAllMocks();
  // The server had carried out the return at the first sending. The retry brings that answer: 1
  // piece at 12.
  expect(await pc.ask("customer", { op: "retry" })).toMatchObject({ saleReturn: { orderId, amount: 12 } });
  expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: null });
});

test("bills at which the server fails hold up no other bill and no change, and wait for a person", async () => {
  await signIn();
  line.break("cut");
  await isAway();
  const ids: string[] = [];
  for (let count = 0; count < 6; count++) ids.push((await sell()).id);
  // Three in a row, and the last one before somebody wants something else.
  const [good = "", ...bad] = [ids[4], ids[0], ids[1], ids[2], ids[5]] as string[];
  // Makes the database itself fail on these ids. It has to be added while the line is cut, since a
  // row that broke the rule already would make the ALTER fail.
  await server.store.query(`ALTER TABLE records ADD CONSTRAINT broken CHECK (id NOT IN ('${bad.join("', '")}'))`);
  line.mend();
  await isBack();
  const back = { orderId: good, quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
  // The bill returned here was sold after three that fail. The return succeeds only if the queue
  // has gone past them.
  expect(await submit({ kind: "return", ...back })).toMatchObject({ saleReturn: { orderId: good } });
  expect(queue()).toEqual({ waiting: 0, refused: bad.length });
  await isBack();
  // The four refused bills aren't in the server's stock, and after the refresh the counter doesn't
  // count them either.
  expect(stockHere()).toBe(stockThere());

  await server.store.query("ALTER TABLE records DROP CONSTRAINT broken");
  // Refused bills aren't sent again by themselves. Each one is retried by its number, now that the
  // rule is gone.
  for (const invoiceId of bad) await pc.ask("salesReview", { op: "salesRetry", invoiceId });
  expect(queue()).toEqual({ waiting: 0, refused: 0 });
});

test("no bill waits for a person because the server's disk is full, though short lines still fit on it", async () => {
  await signIn();
  // 53100 is PostgreSQL's code for a full disk. The trigger fires only on inserts into `records`,
  // so writes to other tables still succeed.
  await server.store.query(`
    CREATE FUNCTION no_room() RETURNS trigger LANGUAGE plpgsql AS
      $$ BEGIN RAISE EXCEPTION 'could not extend file' USING ERRCODE = '53100'; END $$;
    CREATE TRIGGER no_room BEFORE INSERT ON records FOR EACH ROW EXECUTE FUNCTION no_room()`);
  await sell();
  await sell();
  const back = { orderId: "INV-1", quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
  await expect(submit({ kind: "return", ...back })).rejects.toThrow("The disk of the server PC is full.");
  // A full disk says nothing against a bill, so both stay waiting instead of being refused.
  expect(queue()).toEqual({ waiting: 2, refused: 0 });
  // CASCADE drops the trigger with the function; without it PostgreSQL refuses, because the
  // trigger depends on it.
  await server.store.query("DROP FUNCTION no_room CASCADE");
  await expect.poll(queue, { timeout: 10_000 }).toEqual({ waiting: 0, refused: 0 });
});

test("what the server has carried out is no refusal, whatever fails afterwards, and holds up nothing", async () => {
  await signIn();
  const before = Number(stockThere());
  await isBack();
  const { link } = pc.counter;
  const ask = link.ask.bind(link);
  // Both an ordinary error and a lost connection are tried. Only `feed` fails, so the server has
  // answered the command and just the copying afterwards goes wrong.
  for (const fault of [new Error("broken page"), new NoAnswer(true, new Error("cut"))]) {
    const failing = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
      if (name === "feed") throw fault;
      return ask(name, body as never) as never;
    });
    const orders = [bill(), bill()];
    for (const order of orders) expect(await sellOnCredit(order)).toMatchObject({ order: { id: order.id } });
    expect(await pc.ask("customer", { op: "status" })).toMatchObject({ pending: null });
    // Whoever opens another window meanwhile sees that they are sold.
    const bills = pc.database.rows("pos_completed_orders", ids(orders));
    // With `feed` down, the bills can only have come from the answers to the commands.
    expect(bills).toHaveLength(2);
    failing.mockRestore();
    await isBack();
    // The server's version, copied later, is exactly what the counter had stored from the answer.
    expect(pc.database.rows("pos_completed_orders", ids(orders))).toEqual(bills);
  }
  // Two faults, two bills each, 2 pieces a bill: 8.
  expect(stockThere()).toBe(before - 8);
});

test("an answer that is heard again leaves a bill as it has come since", async () => {
  await signIn();
  const { order } = (await sellOnCredit(bill())) as { order: SaleOrder };
  await submit({ kind: "return", orderId: order.id, quantities: { "1-": 1 }, reason: "Torn", exchanging: false });
  const returned = pc.database.rows("pos_completed_orders", [order.id]);
  expect(returned).not.toEqual([order]);
  const { counterWork } = pc.database.queries;
  // Turns the stored bill back into what was sent, without the two fields taken out here; the
  // request id is needed to keep the command under its own number.
  const { khata: _khata, serverCreditRequestId: requestId = "", ...sent } = order;
  const { link } = pc.counter;
  const ask = vi.spyOn(link, "ask").mockImplementation(async (name) => {
    // Gives the first answer again, with the bill as it was before the return. Everything else
    // gets no answer, so no later copy can put right what a wrong write would spoil.
    if (name === "command") return { answer: { order }, revisions: { shop: 1e9, history: 1e9 } } as never;
    throw new NoAnswer(true, new Error("cut"));
  });
  const action = { kind: "credit", order: sent, pricing: { policyRevision: null } };
  const command = { to: "customer", request: { op: "submit", action } } as never;
  // Puts the command back as pending, as if its answer had never been heard, so that retry has
  // something to send.
  counterWork.keepCommand({ requestId, method: "customer", command, sentAt: clock() });
  expect(await pc.ask("customer", { op: "retry" })).toMatchObject({ order: { id: order.id } });
  ask.mockRestore();
  // The answer goes to the caller, but the stored bill keeps its return. Writing the old order
  // over it would make the returned piece count as sold again.
  expect(pc.database.rows("pos_completed_orders", [order.id])).toEqual(returned);
});

test("another window learns what is open here only once a sale that is on its way is known", async () => {
  await signIn();
  await isBack();
  let goOn = () => {};
  const slow = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  // Holds the sale at `join` until goOn is called, which gives the test a moment when it is surely
  // on its way.
  const joining = vi.spyOn(pc.counter.session, "join").mockReturnValue(slow);
  const order = bill();
  const selling = sellOnCredit(order);
  await expect.poll(() => joining.mock.calls.length).toBeGreaterThan(0);
  const status = pc.ask("customer", { op: "status" });
  // setTimeout passes its third argument to `resolve`. If the status hasn't answered after 100 ms,
  // the race therefore yields "waits".
  const first = await Promise.race([status, new Promise((resolve) => setTimeout(resolve, 100, "waits"))]);
  goOn();
  await selling;
  joining.mockRestore();
  // The status answers only after the sale has ended, and then with nothing pending. Answering
  // earlier, it would have shown a sale as open that was about to succeed.
  expect([first, await status]).toEqual(["waits", expect.objectContaining({ pending: null })]);
  expect(pc.database.rows("pos_completed_orders", [order.id])).toHaveLength(1);
});

test("a change that never went out leaves nothing to recover", async () => {
  await signIn();
  const { link } = pc.counter;
  const ask = link.ask.bind(link);
  const failing = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    if (name === "done") throw new NoAnswer(true, new Error("cut"));
    return ask(name, body as never) as never;
  });
  // A cash bill is made first, so that there is something to send before the credit sale. As
  // `done` fails, the command itself never leaves.
  await sell();
  // The code is the plain NO_ANSWER and not the message that the result isn't known yet, since the
  // server can't have stored anything.
  await expect(sellOnCredit()).rejects.toMatchObject({ code: "NO_ANSWER" });
  failing.mockRestore();
  await isBack();
});

test("a form whose change has met a fault of the server is saved by the next press", async () => {
  await signIn();
  const before = Number(stockThere());
  const line = { productId: UREA, expectedStock: before, quantity: 5, reason: "Stock added" };
  // The request id is fixed, as with a form that stays open, so each press sends the same command.
  const command = stockCommand(
    { requestId: "form-1", type: "adjustment" },
    [line],
    pc.database.rows("pos_variants", [UREA]),
  );
  const add = () => pc.ask("stock", { op: "submit", command, auditId: null });
  const { link } = pc.counter;
  const ask = link.ask.bind(link);
  const failing = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    // Thrown without calling the real `ask`, so this first press leaves nothing at the server.
    if (name === "command") throw new Refusal("The shop server could not do this. Try again.", "FAILED");
    return ask(name, body as never) as never;
  });
  await expect(add()).rejects.toThrow("Try again");
  failing.mockRestore();
  expect(await add()).toMatchObject({ requestId: "form-1" });
  // The third press gets the answer of the second, even though its expected stock is out of date
  // by now. The stock rises by 5, not by 10.
  expect(await add()).toMatchObject({ requestId: "form-1" });
  expect(stockThere()).toBe(before + 5);
});

test("a stock audit reaches the server with the counts that stand beside it here", async () => {
  await signIn();
  const before = Number(stockThere());
  const entry = { productId: UREA, systemStock: before, physicalCount: before - 1 };
  const begun = { id: "a-1", ref: "SA-1", name: "June", status: "draft", entries: {}, log: [] };
  const count = { id: `a-1:${UREA}`, auditId: "a-1", entry, saved: true };
  const upsert = (record: object) => ({ upsert: [JSON.stringify(record)] });
  // Both records are stored only at the counter: the audit with no entries, and the count in a
  // list of its own.
  await pc.patch({ pos_stock_audits: upsert(begun), pos_unsaved_counts: upsert(count) });
  // For an audit the quantity is the number counted, not the difference. The stock becomes `before
  // - 1`.
  const line = { productId: UREA, expectedStock: before, quantity: before - 1, reason: "Stock audit SA-1" };
  const variants = pc.database.rows("pos_variants", [UREA]);
  const command = stockCommand({ requestId: randomUUID(), type: "audit", reference: "SA-1" }, [line], variants);
  await pc.ask("stock", { op: "submit", command, auditId: "a-1" });
  expect(stockThere()).toBe(before - 1);
  // The audit was sent with empty entries, so the entry can only come from the count that lay
  // beside it.
  expect(stored("pos_stock_audits")).toMatchObject([{ status: "completed", entries: { [UREA]: entry } }]);
});

test("whether goods were counted since they were sold isn't asked of the till's clock", async () => {
  const MINUTE = 60_000;
  // Fills in a finished audit at the server, begun an hour before `at`.
  const count = (id: string, at: number) => {
    const [createdAt, completedAt] = [at - HOUR, at].map((moment) => new Date(moment).toISOString());
    const entries = { [UREA]: { physicalCount: 1_000 } };
    return server.fill({ pos_stock_audits: [{ id, status: "completed", createdAt, completedAt, entries }] });
  };
  // Waits until the server has the bill, and then reads what was noted about it.
  const noted = async ({ id }: SaleOrder) => {
    await expect.poll(() => queue().waiting, { timeout: 10_000 }).toBe(0);
    return JSON.stringify(await server.store.query("SELECT anomalies FROM reviews WHERE invoice = $1", [id]));
  };
  // The till says 11:51 for a sale made at noon, and the count ended at 11:58. By the till's clock
  // the count would come after the sale; in truth it came before, so nothing may be noted.
  time.ahead = -9 * MINUTE;
  await count("SA-1", NOON - 2 * MINUTE);
  expect(await noted(await sell())).not.toContain("counted_since");

  // Now the till says 12:09 for a sale made at noon without the server. The goods are counted at
  // 12:02, and the bill is sent at 12:05, when the till says 12:14. Sold five minutes ago by the
  // till's own reckoning means 12:00 at the server, before the count, so it is noted.
  time.ahead = 9 * MINUTE;
  line.break("cut");
  const before = await sell();
  await count("SA-2", NOON + 2 * MINUTE);
  server.time.now += 5 * MINUTE;
  time.ahead += 5 * MINUTE;
  line.mend();
  expect(await noted(before)).toContain("counted_since");
  // The server is shared, so its time goes back to noon for the tests that follow.
  server.time.now = NOON;
});

test("what an earlier version could not cancel is taken back, and leaves the review of this PC", async () => {
  const { order } = (await sellOnCredit()) as { order: SaleOrder };
  const { queue: keep, refuse } = pc.database.queries.counterWork;
  // Builds the state by hand: the server has the credit sale already, and here it stands as a
  // refused bill with the code WITHDRAWN. `work` must recognise it by that code.
  keep(order.id, { kind: "sale", order });
  refuse(order.id, "Your role cannot do this at the counter.", "WITHDRAWN");
  pc.counter.work();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  await isBack();
  expect(pc.database.rows("pos_completed_orders", [order.id])).toMatchObject([{ status: "fully_returned" }]);
});

test("a counter changes nothing by itself that belongs to all", async () => {
  const [variant] = pc.database.rows("pos_variants", [UREA]);
  const upsert = (record: unknown) => ({ upsert: [JSON.stringify(record)] });
  await expect(pc.patch({ pos_variants: upsert({ ...variant, price: 1 }) })).rejects.toThrow(SHARED);
  await expect(pc.patch({ pos_ledger_txns: upsert({ id: "x", party: "customer" }) })).rejects.toThrow(SHARED);
  const set = (key: string, value: string) => storeMethods.requestAsync(pc.context, { op: "set", key, value });
  // Setting a whole list through the store channel is answered with `ok: false`, where the patch
  // above throws.
  expect(await set("pos_products", "[]")).toMatchObject({ ok: false });
  expect(await set("biz_name", "Mine")).toMatchObject({ ok: false });

  // A sale takes its goods from the stock as it is, whatever the screen has seen, and no price comes with it.
  const before = Number(stockHere());
  const order = bill();
  await pc.patch({
    pos_completed_orders: { ...upsert(order), front: true },
    pos_variants: upsert({ ...variant, price: 1, stock: 3 }),
  });
  // In a patch with a sale the article's record is accepted but not believed: price 1 and stock 3
  // are dropped, and only the 2 pieces sold are taken off.
  expect(pc.database.rows("pos_variants", [UREA])).toMatchObject([{ price: 12, stock: before - 2 }]);

  const reminder = { at: "2026-01-01T10:00:00.000Z", balance: 24, phone: "", confirmation: "user" };
  // Of a customer's record only the reminder is taken over. The old name that comes with it
  // changes nothing.
  await pc.patch({ pos_customers: upsert({ id: 5, name: "Old name", lastReminderSent: reminder }) });
  expect(pc.database.rows("pos_customers", [5])).toMatchObject([{ name: "Aslam", lastReminderSent: reminder }]);
});

test("what an exchange leaves for somebody who was deleted brings him back into the list, here and at the server", async () => {
  const aslam = () => server.store.list("pos_customers").get("5")?.record;
  const sold = bill();
  await sellOnCredit(sold);
  // Returned with `exchanging`, so the value stays open in the return until the exchange is
  // settled.
  await submit({ kind: "return", orderId: sold.id, quantities: { "1-": 2 }, reason: "Torn", exchanging: true });
  await server.fill({ pos_customers: [{ ...aslam(), deletedAt: new Date(NOON).toISOString() }] });
  await isBack();

  const [exchanged] = stored("pos_returns");
  const dropped = settleExchange({ exchanged }, 0, { now: new Date(clock()), day: TODAY });
  const listed = { pos_customers: { upsert: [JSON.stringify({ id: 5, name: "Old name" })] } };
  // The customer's record alone is refused. Only with the settled return and its ledger rows, as
  // in the next patch, may it bring him back.
  await expect(pc.patch(listed)).rejects.toThrow(SHARED);
  await pc.patch({
    ...listed,
    pos_returns: { upsert: [JSON.stringify(dropped.record)] },
    pos_ledger_txns: { upsert: dropped.ledger.map((row) => JSON.stringify(row)) },
  });
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  expect(aslam()).not.toHaveProperty("deletedAt");
  const [here] = pc.database.rows("pos_customers", [5]);
  // He is back without `deletedAt`, but under the server's name and not the one the patch carried.
  expect([here?.name, here?.deletedAt]).toEqual(["Aslam", undefined]);
});

test("a wrong clock stops no cash sale, and credit says what is wrong with it", async () => {
  await signIn();
  // From noon, one hour either way stays on the same date, while 24 hours lead to another one.
  // Both kinds of wrong clock are covered.
  for (const hours of [-24, -1, 1, 24]) {
    time.ahead = hours * HOUR;
    const before = Number(stockThere());
    const day = { openDay: stored("pos_business_day"), closes: stored("pos_day_closes") ?? [] };
    const { today: businessDate } = businessDays(day, clock());
    await sell(bill({ businessDate }));
    const onCredit = sellOnCredit(bill({ businessDate }));
    // Credit goes through as long as both clocks agree on the day. Otherwise the message names
    // both dates, since the server can't tell which of them is wrong.
    if (businessDate === TODAY) await onCredit;
    else await expect(onCredit).rejects.toThrow(/here it is .+, there .+\. Set the one that is wrong/);
    expect(queue()).toEqual({ waiting: 0, refused: 0 });
    // Cash and credit take 2 pieces each, so 4 are gone when the day agrees and 2 when only the
    // cash sale went through.
    expect(stockThere()).toBe(before - (businessDate === TODAY ? 4 : 2));
  }
});

test("what was sold here is edited, given back and counted as these screens know it", async () => {
  const [edited, returned] = [await sell(), await sell()];
  const line = edited.items[0] as SaleOrder["items"][number];
  // As a screen reads them, with everything that the copy has added.
  const [kept] = pc.database.rows("pos_completed_orders", [edited.id]) as [SaleOrder];
  // An edit says in `expected` how the bill looked to the person who made it. It is built from the
  // stored record, so fields added by the copy must not count as a difference. One piece fewer
  // makes 24 into 12.
  const request = {
    ...{ id: randomUUID(), expected: editSnapshot(kept, []), items: [{ ...line, quantity: 1 }] },
    ...{ reason: "One less", user: "", time: new Date(clock()).toISOString() },
  };
  await submit({ kind: "billEdit", orderId: edited.id, request });
  expect(pc.database.rows("pos_completed_orders", [edited.id])).toMatchObject([{ total: 12 }]);
  await submit({ kind: "return", orderId: returned.id, quantities: { "1-": 1 }, reason: "Torn", exchanging: false });
  expect(stored("pos_returns")[0]).toMatchObject({ originalOrderId: returned.id, cashRefund: 12 });

  const period = { openDate: stored("pos_business_day"), today: TODAY, from: 0 };
  const all = {
    ...{ sales: withTimes(stored("pos_completed_orders")), returns: withTimes(stored("pos_returns")) },
    ...{ cash: stored("pos_cash_txns") ?? [], expenses: stored("pos_expenses") ?? [] },
  };
  // The totals are worked out from the counter's own copy, with 100 in the till at the opening,
  // and sent with the close. Counting exactly what is expected gives a difference of 0.
  const totals = periodTotals(period, 100, ofCounter(all as never, "Counter 1"));
  const { dayClose } = await submit({ kind: "dayClose", date: TODAY, opening: 100, counted: totals.expected, totals });
  expect(dayClose).toMatchObject({ difference: 0, totals: { expected: totals.expected } });
  // The open day now lies after today. Later tests go on from here, which is why `bill` takes the
  // later of the two days.
  expect(stored("pos_business_day") > TODAY).toBe(true);
});

test("bill numbers go on behind what is still on its way to the server, and behind what it has of this counter", () => {
  const { counter, database } = pc;
  const { state } = counter;
  if (!state) throw new Error("The server has said nothing of this counter.");
  // The next number is the larger of the counter's own and the server's last plus one. With 497 at
  // the server, 498 and 499 may still be on their way, so 500 stays; with 500 it becomes 501, and
  // with 1,500 it becomes 1,501.
  for (const [next, lastInvoice, after] of [
    [500, 497, 500],
    [500, 500, 501],
    [500, 1_500, 1_501],
  ] as const) {
    database.set("pos_invoice_counter", String(next));
    counter.keepState({ ...state, lastInvoice });
    expect(stored("pos_invoice_counter")).toBe(after);
  }
});

test("a restored backup is replaced by the shared shop, and no number is given twice", async () => {
  const number = stored("pos_invoice_counter");
  // The user in the session is made an administrator directly, without signing in.
  pc.context.session.user = { ...(pc.context.session.user as never as object), role: "admin" } as never;
  // The backup would set the counter back to 1 and take the prefix of this PC away. Either would
  // lead to numbers that were given before.
  const entries = { pos_customers: '[{"id":9,"name":"Somebody"}]', pos_invoice_counter: "1", invoice_prefix: "INV-" };
  expect(await storeMethods.requestAsync(pc.context, { op: "restore", entries })).toMatchObject({ ok: true });
  expect(stored("pos_invoice_counter")).toBeGreaterThanOrEqual(number);
  expect(pc.database.get<string>("invoice_prefix")).toMatch(/^INV-\d+-$/);
  // The customer from the backup disappears as the shop is copied anew from the server, which
  // takes a moment.
  await expect.poll(() => stored("pos_customers")).toMatchObject([{ id: 5, name: "Aslam" }]);
  await expect.poll(() => stored("pos_completed_orders").length).toBeGreaterThan(0);
});

test("a blocked cashier is signed out; what she has sold without the server is taken", async () => {
  await signIn();
  const { id } = (await server.shop.people.list()).find(({ username }) => username === cashier.username) ?? { id: "" };
  const change = { userId: id, password: null, counterId: null };
  line.break("cut");
  await isAway();
  // She signs in without the server, so the counter can't know that the account is blocked a
  // moment later.
  await signIn();
  await server.shop.people.update({ ...change, enabled: false });
  const order = await sell();
  line.mend();
  await expect.poll(() => sessionMethods.currentSession(pc.context), { timeout: 10_000 }).toBeNull();
  // The goods are gone, so the bill is taken all the same. The review notes that the cashier was
  // blocked.
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  const reviews = await server.store.query("SELECT anomalies FROM reviews WHERE invoice = $1", [order.id]);
  expect(JSON.stringify(reviews)).toContain("cashier_blocked");
  await expect(signIn()).rejects.toThrow("blocked");
  line.break("cut");
  await isAway();
  // Having heard that she is blocked, the PC no longer lets her in without the server either.
  // Cutting the line isn't a way round it.
  await expect(signIn()).rejects.toThrow("signed in on this PC before");
  await server.shop.people.update({ ...change, enabled: true });
  line.mend();
  await vi.waitFor(signIn, { timeout: 10_000 });
  // Changes nothing about `enabled`, yet the session ends: a change to the account by itself calls
  // for a new sign-in, and the screen is told why.
  await server.shop.people.update({ ...change, enabled: true });
  const reason = "The shop administrator has changed this account. Sign in again.";
  await expect.poll(() => pc.pushed, { timeout: 10_000 }).toContainEqual(["posCounter.onSessionChanged", reason]);
});

test.skipIf(networkAddresses().length === 0)("a server with another address is found again", async () => {
  const { port } = new URL(server.url);
  // A certificate from a file names the address that the server had when somebody made it.
  network.isHidden = true;
  await server.certificates.generate("127.0.0.1");
  network.isHidden = false;
  server.door.renew(server.certificates.forServer());
  line.break("cut");
  // The line stays cut, so the announcement is the only way for the counter to find the server.
  const stopAnnouncing = announceDoor(Number(port), pc.context.log);
  await isBack();
  expect(pc.counter.pairing.kept.server?.url).toBe(`https://${networkAddresses()[0]}:${port}`);
  stopAnnouncing();
  // Back to the line that the next test breaks.
  pc.counter.pairing.change({
    server: { url: `https://127.0.0.1:${line.port}`, authority: server.certificates.authority() },
  });
  line.mend();
  // The link already stands at the address that was found, so it is opened anew to use the one
  // just stored.
  pc.counter.link.reopen();
});

test("a replaced PC hands its sales over, and can be paired anew", async () => {
  await signIn();
  const { id: orderId } = await sell();
  await expect.poll(queue).toEqual({ waiting: 0, refused: 0 });
  const before = Number(stockThere());
  // The server has stored this return, which counts, but the replaced PC can't copy it any more.
  await loseAnswers();
  const back = { orderId, quantities: { "1-": 1 }, reason: "Torn", exchanging: false };
  await expect(submit({ kind: "return", ...back })).rejects.toThrow("not known yet");
  line.break("cut");
  await isAway();
  time.ahead = 61_000;
  // Given up here while the line is cut, although the server has carried it out.
  await pc.ask("customer", { op: "withdraw" });
  const order = await sell();
  await server.shop.counters.replace("Counter 1");
  const next = openTestPc(undefined, clock);
  // The new PC is paired without the address of the line, so the cut doesn't touch it.
  await pairPc(next, server, "Counter 1");
  line.mend();
  await expect.poll(() => queue().waiting, { timeout: 10_000 }).toBe(0);
  await expect.poll(() => pc.database.queries.counterWork.withdrawn()).toEqual([]);
  // The return counts and puts 1 piece back, and the sale made without the server takes 2. The
  // replaced PC could still hand that bill over, and the review notes it.
  expect(stockThere()).toBe(before + 1 - 2);
  const reviews = await server.store.query("SELECT anomalies FROM reviews WHERE invoice = $1", [order.id]);
  expect(JSON.stringify(reviews)).toContain("counter_replaced");
  await expect.poll(() => sessionMethods.currentSession(pc.context)).toBeNull();
  await expect(signIn()).rejects.toThrow("taken the place");

  await pc.stop();
  // Killed as it leaves the shop, it does that with its next start.
  vi.spyOn(Mirror.prototype, "forget").mockImplementationOnce(() => {
    throw new Error("killed");
  });
  expect(() => openTestPc(pc.folder, clock)).toThrow("killed");
  pc = openTestPc(pc.folder, clock);
  // It still trusts the server it knew, and only its place as a counter is gone. It can be paired
  // again under another name.
  expect(await pc.pairing("status", {})).toMatchObject({ trusted: true });
  // By this its screen knows to offer the search for another address.
  line.break("cut");
  await expect(pc.pairing("available", {})).rejects.toMatchObject({ code: "NO_ANSWER" });
  line.mend();
  await pairPc(pc, server, "Counter 3");
  expect(stored("pos_customers")).toMatchObject([{ id: 5 }]);

  // Somebody works on it at that moment.
  await sessionMethods.login(next.context, { ...cashier, role: "cashier" });
  expect(await sessionMethods.currentSession(next.context)).toBeTruthy();
  await server.shop.counters.replace("Counter 1");
  const third = openTestPc(undefined, clock);
  await pairPc(third, server, "Counter 1");
  // The test does nothing on this PC after it is replaced, so the session has to end without
  // anybody pressing a key there.
  await expect.poll(() => sessionMethods.currentSession(next.context), { timeout: 5_000 }).toBeNull();
  await third.stop();
  third.remove();
  await next.stop();
  next.remove();
});
