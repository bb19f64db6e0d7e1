/*
 * Checks that a credit sale whose answer was lost can be taken back as if it had never been:
 * stock, customer account, expected cash and the administrator's list are compared afterwards. The
 * tests share one server and two counters, so the server is emptied, set to noon and filled again
 * before each of them. A sale is sent under a request id that the test keeps, and that same id is
 * later used to take it back. Results are read from the server's own store, not from what the
 * counter was told. Returns, exchanges and cancellations are covered where they touch the same
 * figures.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { localDay, nextBusinessDate } from "../../../shared/day/businessDay";
import { dayCloseTotals } from "../../../shared/day/dayCloseTotals";
import { customerDue } from "../../../shared/events/customerAccount";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { buildInstallmentPlan } from "../../../shared/sale/installments";
import type { SentCommand, ShopAction } from "../../../shared/shopServer/commandSchema";
import { openTestServer, type TestCounter, type TestServer } from "../testServer";

/**
 * Noon is far from both ends of the day, so neither the test's running time nor a clock change
 * moves it to another date.
 */
const NOON = new Date().setHours(12, 0, 0, 0);
const TODAY = localDay(NOON);
const TIME = new Date(NOON).toISOString();
/**
 * Its productId is the id of the variant below, not of the product 1001. The cartId is the key
 * under which returns name their quantities.
 */
const cloth: CartLine = { cartId: "1-", productId: 1, name: "Cloth", sku: "C", quantity: 2, price: 500 };
/**
 * A sale of the cloth takes 2 of these 10, which is why the tests look for 8 after it and for 10
 * once it is undone.
 */
const variant = { id: 1, productId: 1001, sku: "C", barcode: "C", price: 500, cost: 300, discount: 0, stock: 10 };
/** Goods for 400 came back this morning, to be exchanged. */
const exchanged = {
  ...{ id: "RTN-1", originalOrderId: "INV-0", type: "full", items: [cloth], refundTotal: 400, exchangeCredit: 400 },
  ...{ cashRefund: 0, time: TIME, businessDate: TODAY },
} as SaleReturn;

let server: TestServer;
let main: TestCounter;
/** Its cashier may sell on credit and take goods back, as cashiers usually may, but cancel nothing. */
let till: TestCounter;

beforeAll(async () => {
  server = await openTestServer();
  main = await server.pair("Main PC");
  till = await server.pair("Till");
});
// The order matters: the store is emptied first, and the tax policy and the return for 400 are put
// in after the basic lists.
beforeEach(async () => {
  await server.empty();
  server.time.now = NOON;
  await server.fill({
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001" }],
    pos_products: [{ id: 1001, name: "Cloth", status: "Active" }],
    pos_variants: [variant],
    pos_cashier_perms: { canCompleteSale: true, canCreditSale: true, canReceivePayment: true, canProcessReturn: true },
    pos_cashier_sidebar: { "POS Sales": true, Orders: true, Customers: true, "Day Close": true },
    pos_cashier_features: { "Orders:return": true, "Customers:account": true, "Day Close:create": true },
  });
  await main.send(shop({ kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" }));
  // Put straight into the store as the till's own, so no test has to make the earlier sale INV-0.
  await server.store.change(async (turn) => turn.put("pos_returns", exchanged as never, { counter: "Till" }));
});
afterAll(() => server?.close());

const shop = (action: ShopAction) => ({ to: "customer", request: { op: "submit", action } }) as SentCommand;
const stored = <Record>(list: string) =>
  server.store.change(async (turn) => (await turn.records(list)) as unknown as Record[]);
const stock = () => server.store.list("pos_variants").get("1")?.record.stock;
/**
 * Above zero the customer owes the shop, below zero the shop owes the customer: a payment of 30
 * without any sale gives -30.
 */
const owes = async () => customerDue(await stored<LedgerEntry>("pos_ledger_txns"), "5");
const reviewed = async () => (await main.ask("reviews", {})).sales;

/**
 * What isn't paid in cash goes on the account: 300.5 paid leaves 699.5. The changes are laid over
 * last and replace whole fields; nothing is worked out again from them. The fingerprint is the
 * invoice id, so two bills for the same goods still differ.
 */
function bill(id: string, paid = 0, changes: Partial<SaleOrder> = {}): SaleOrder {
  return {
    ...{ id, cashier: "cashier till", items: [cloth], subtotal: 1_000, discount: 0, tax: 0, total: 1_000 },
    ...{ paymentMethod: "Credit", status: "completed", time: TIME, businessDate: TODAY, checkoutFingerprint: id },
    ...{ customerId: "5", khata: { previous: 0, paid, onKhata: 1_000 - paid, balance: 1_000 - paid } },
    ...{ payments: { cash: paid, card: 0, bank: 0, easypaisa: 0 }, ...changes },
  };
}

/** A sale on credit that has arrived, and whose answer was lost. */
async function sellOnCredit(order: SaleOrder): Promise<string> {
  // Only the id is kept and the answer is dropped, which leaves the test knowing as much as a
  // counter that got no reply.
  const requestId = randomUUID();
  await till.send(await onCredit(order), requestId);
  return requestId;
}

async function onCredit(order: SaleOrder): Promise<SentCommand> {
  // The revision is asked for with each sale, because every test starts with a newly stored tax
  // policy.
  const { taxPolicy } = await till.ask("counterState", {});
  const pricing = { policyRevision: taxPolicy?.revision ?? 0, taxEnabled: false, wholesale: false };
  return shop({ kind: "credit", order, pricing });
}

/**
 * Worked out from the stored orders and returns of TODAY alone; the other inputs are 0 or empty.
 */
const expectedCash = async () => {
  const [orders, returns] = [await stored<SaleOrder>("pos_completed_orders"), await stored<SaleReturn>("pos_returns")];
  return dayCloseTotals(TODAY, 0, orders, [], [], returns).expected;
};

// Each row gives a name, the cash paid at the counter and what differs from the plain bill. The
// two exchanges use up the return that beforeEach has stored, and the last one has a credit of 400
// against goods for 300.
test.each<[string, number, Partial<SaleOrder>]>([
  ["all of it on the account", 0, {}],
  ["an advance", 300.5, {}],
  ["instalments", 200, { installment: buildInstallmentPlan(1_000, 200, 3, 10) }],
  ["an exchange credit", 100, { exchange: { returnId: "RTN-1", orderId: "INV-0", amount: 400 } }],
  ["more credit than goods", 0, { exchange: { returnId: "RTN-1", orderId: "INV-0", amount: 400 }, total: 300 }],
])("nothing is left of a withdrawn sale with %s, whatever the cashier may do", async (_name, paid, changes) => {
  const requestId = await sellOnCredit(bill("INV-1", paid, changes));
  // Proves that the sale did arrive; otherwise the figures after taking it back would be right
  // without any undoing.
  expect(stock()).toBe(8);
  // She may have gone home by now.
  const { registrationId, secret } = till.known;
  // A fresh connection with the till's registration, so the sale can be taken back without
  // anything that the first connection holds.
  const counter = server.connect({ registrationId, secret });
  // The answer can be lost once more.
  for (const _ of [1, 2]) expect((await counter.ask("takeBack", { requestId })).answer).toBeUndefined();
  // Though it was asked twice, the sale is undone once: a second undoing would bring the stock to
  // 12. The order stays on record as fully returned instead of disappearing.
  expect([stock(), await owes(), await expectedCash()]).toEqual([10, 0, 0]);
  expect(await stored("pos_completed_orders")).toMatchObject([{ status: "fully_returned" }]);
  expect(await reviewed()).toEqual([]);

  // The same goods for cash, with the same exchange credit: no PC has anything to say to that.
  const sold = bill("INV-2", 0, { ...changes, paymentMethod: "Cash", khata: undefined, payments: undefined });
  // A sale for cash has no instalments, so the plan of that row is left out.
  const { installment: _plan, ...order } = sold;
  await counter.ask("done", { items: [{ kind: "sale", order }] });
  const { total, exchange } = sold;
  // With the exchange, goods for 1,000 bring 600 in cash, and goods for 300 give -100, the part of
  // the credit that is paid out. That the sale raises no review shows that withdrawing INV-1 has
  // set the credit free again.
  expect([stock(), await owes(), await expectedCash()]).toEqual([8, 0, total - (exchange?.amount ?? 0)]);
  expect(await reviewed()).toEqual([]);
});

test("swapped goods keep the markup of their instalments, also through a withdrawn sale, until they are paid back", async () => {
  // Brings back both pieces of a bill for an exchange. The answer names the return and its order,
  // which is what the next bill takes as its exchange.
  const swap = async (orderId: string) => {
    const back = { orderId, quantities: { "1-": 2 }, reason: "Other colour" };
    const { saleReturn } = await till.send(shop({ kind: "return", ...back, exchanging: true }));
    return saleReturn ?? expect.fail("Nothing came back.");
  };
  // The return from beforeEach would be a second credit beside those that this test makes.
  await server.store.change(async (turn) => turn.remove("pos_returns", "RTN-1", "Till"));
  await sellOnCredit(bill("INV-1", 200, { installment: buildInstallmentPlan(1_000, 200, 3, 10) }));
  const exchange = await swap("INV-1");
  // 1,000 less the advance of 200 leaves 800, and 10 percent on that makes 880. Bringing the goods
  // back for an exchange doesn't lower it.
  expect(await owes()).toBe(880);

  // This bill uses the credit and is withdrawn, so the credit must be there again for the cash
  // bill INV-3 below.
  const requestId = await sellOnCredit(bill("INV-2", 0, { exchange }));
  await till.ask("takeBack", { requestId });
  expect(await owes()).toBe(880);

  const forCash = { paymentMethod: "Cash", khata: undefined, payments: undefined, customerId: undefined };
  await till.ask("done", { items: [{ kind: "sale", order: bill("INV-3", 0, { ...forCash, exchange }) }] });
  const { returnId, orderId } = await swap("INV-3");
  expect(await owes()).toBe(880);
  const paidBack = { kind: "paidBack", returnId, orderId, at: TIME, businessDate: TODAY } as const;
  // The repayment is reported twice, as after a lost answer, and may count only once.
  for (const _ of [1, 2]) await till.ask("done", { items: [paidBack] });
  // From 880 the goods of 1,000 and the markup of 80 are taken off. What remains is the advance of
  // 200 that the customer once paid.
  expect(await owes()).toBe(-200);
  expect(await reviewed()).toEqual([]);
});

test("a credit bill that was a mistake is cancelled with the cash that never came", async () => {
  await server.fill({
    pos_cashier_perms: { canCompleteSale: true, canCreditSale: true, canProcessReturn: true, canCancelOrders: true },
  });
  await sellOnCredit(bill("INV-1", 200, { installment: buildInstallmentPlan(1_000, 200, 3, 10) }));
  const cancelled = { orderId: "INV-1", quantities: { "1-": 2 }, reason: "Wrong customer", exchanging: false };
  // Marked as uncollected, the advance of 200 is neither expected in the drawer nor owed to the
  // customer afterwards.
  await till.send(shop({ kind: "return", ...cancelled, uncollected: true, orderCancellation: true }));
  expect([stock(), await owes(), await expectedCash()]).toEqual([10, 0, 0]);
});

test("goods of a pack that was deleted since go to the row that it was entered on again, or into no stock", async () => {
  // Two sales, of which only the first is withdrawn; the second stays for the return further down.
  const [withdrawn] = [await sellOnCredit(bill("INV-1")), await sellOnCredit(bill("INV-2"))];
  const deleted = { ...variant, stock: 0, deletedAt: TIME };
  // The new row is another pack of the same product with a stock of 10, while the old one is
  // marked as deleted and empty.
  await server.fill({ pos_variants: [deleted, { ...variant, id: 2, barcode: "D", sku: "D" }] });
  await till.ask("takeBack", { requestId: withdrawn });
  const again = server.store.list("pos_variants").get("2")?.record;
  // The 2 pieces of INV-1 go to the new row, 10 + 2, and the old one stays at 0. The 1,000 still
  // owed are those of INV-2.
  expect([stock(), again?.stock, await owes()]).toEqual([0, 12, 1_000]);

  // Now both rows are deleted, so no row is left that could take the goods. The account is still
  // settled, and the return lists the pieces as unstocked.
  await server.fill({ pos_variants: [deleted, { ...again, deletedAt: TIME }] });
  const back = { orderId: "INV-2", quantities: { "1-": 2 }, reason: "Torn", exchanging: false };
  await till.send(shop({ kind: "return", ...back }));
  expect([stock(), await owes()]).toEqual([0, 0]);
  expect(await stored<SaleReturn>("pos_returns")).toContainEqual(
    expect.objectContaining({ originalOrderId: "INV-2", unstocked: [{ name: "Cloth", qty: 2 }] }),
  );
});

test("the same question after a fault of the server cancels nothing", async () => {
  const requestId = await sellOnCredit(bill("INV-1"));
  // Unlike takeBack, this question leaves a sale that has arrived as it is and answers with it.
  expect(await till.ask("withdraw", { requestId })).toMatchObject({
    withdrawn: false,
    answer: { order: { id: "INV-1" } },
  });
  expect([stock(), await owes()]).toEqual([8, 1_000]);
});

test("a withdrawn sale that comes later is refused, and what is no sale counts if it has arrived", async () => {
  const requestId = randomUUID();
  // Nothing has arrived under this id yet, but the server remembers it: the sale that comes with
  // it afterwards is refused.
  expect((await till.ask("takeBack", { requestId })).answer).toBeUndefined();
  const late = till.send(await onCredit(bill("INV-1")), requestId);
  await expect(late).rejects.toMatchObject({ code: "WITHDRAWN" });

  const money = { amount: 30, date: TODAY, refNo: "", description: "", method: "cash" as const };
  const answer = await till.send(shop({ kind: "receive", localId: 5, ...money }), "payment");
  // A payment isn't undone by taking it back. The counter gets the answer that it missed, and the
  // 30 stay on the account.
  expect((await till.ask("takeBack", { requestId: "payment" })).answer).toEqual(answer);
  expect(await owes()).toBe(-30);
});

test("what can't be cancelled any more still counts, and the administrator gets to see it once", async () => {
  const partly = await sellOnCredit(bill("INV-1"));
  const back = { exchanging: false, reason: "Torn", quantities: { "1-": 1 } };
  await till.send(shop({ kind: "return", orderId: "INV-1", ...back }));
  const closed = await sellOnCredit(bill("INV-2"));
  // The original price of 450 differs from the 500 in stock, so this sale is up for review before
  // anyone takes it back.
  const ofOther = await sellOnCredit(bill("INV-3", 0, { items: [{ ...cloth, originalPrice: 450 }] }));
  // The main PC asks about a sale that the till made, and the sale goes on counting.
  await main.ask("takeBack", { requestId: ofOther });
  // Moves the shop on to the next business date, which closes the day of these sales.
  await server.store.change(async (turn) =>
    turn.setValue("pos_business_day", JSON.stringify(nextBusinessDate(TODAY)), "Till"),
  );
  // The closed sale is asked about twice, yet the list below has it once.
  for (const requestId of [partly, closed, closed]) {
    expect((await till.ask("takeBack", { requestId })).answer).toMatchObject({ order: { status: "completed" } });
  }
  // Three sales took 6 of 10 and one piece came back: 5. Of 3,000 on the account, that piece took
  // off 500.
  expect([stock(), await owes()]).toEqual([5, 2_500]);
  const anomalies = [{ type: "withdrawn" }];
  expect((await reviewed()).map(({ invoiceId, anomalies }) => ({ invoiceId, anomalies }))).toEqual([
    { invoiceId: "INV-3", anomalies: [expect.objectContaining({ type: "price_differs" }), ...anomalies] },
    { invoiceId: "INV-1", anomalies },
    { invoiceId: "INV-2", anomalies },
  ]);
});

test("a sale of yesterday whose day is still open is undone on that day", async () => {
  const requestId = await sellOnCredit(bill("INV-1"));
  // The clock is one day on, but the business day hasn't been closed. The return is therefore
  // dated TODAY, like the sale, and not by the clock.
  server.time.now = NOON + 86_400_000;
  await till.ask("takeBack", { requestId });
  expect(await owes()).toBe(0);
  expect(await stored("pos_returns")).toContainEqual(
    expect.objectContaining({ originalOrderId: "INV-1", businessDate: TODAY, returnedBy: "cashier till" }),
  );
});
