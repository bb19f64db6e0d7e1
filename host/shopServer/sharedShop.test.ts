/*
 * Checks the rules of a shop that several counters share, by letting paired counters talk to one
 * test server. Sales go in with "done" and other changes as commands; the results are read from
 * the answers, the feed, the reviews and the store itself. All tests use the same server and run
 * in order, so stock, stock counts, the clock and used bill numbers carry over from one to the
 * next. Near the end "Main PC" is paired again, after which `main` is refused.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { bagLimitProblem } from "../../shared/agri/bagLimit";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { dayCloseTotals } from "../../shared/day/dayCloseTotals";
import type { SaleOrder } from "../../shared/records/sale";
import { readSetting } from "../../shared/settings/settingOf";
import type { SentCommand, ShopAction } from "../../shared/shopServer/commandSchema";
import { openTestServer, type TestCounter, type TestServer } from "./testServer";

let server: TestServer;
let main: TestCounter;
let first: TestCounter;
let second: TestCounter;

/**
 * The cast spares each test the exact type of its action; whether the action is valid is left to
 * the server.
 */
const customer = (action: ShopAction): SentCommand =>
  ({ to: "customer", request: { op: "submit", action } }) as SentCommand;
/**
 * Bills name this pack by its id 1 as their `productId`; 1001 is the product that the pack belongs
 * to.
 */
const urea = { id: 1, productId: 1001, sku: "U", barcode: "U", price: 12, cost: 9, discount: 0, lowStockLimit: 0 };

beforeAll(async () => {
  server = await openTestServer();
  await server.fill({
    pos_products: [
      {
        ...{ id: 1001, name: "Urea", category: "", brand: "", description: "", image: "", status: "Active" },
        ...{ supplierId: null, taxRate: null, attributes: {} },
      },
    ],
    pos_variants: [{ ...urea, stock: 1_000 }],
    pos_customers: [{ id: 5, name: "Aslam", phone: "", customerCode: "C001", creditLimit: 500 }],
    pos_suppliers: [{ id: 7, name: "Engro", phone: "" }],
  });
  // Paired one after another, because the order decides the prefix of the bill numbers: Counter 1
  // writes INV-2- and Counter 2 INV-3-.
  [main, first, second] = [
    await server.pair("Main PC"),
    await server.pair("Counter 1"),
    await server.pair("Counter 2"),
  ];
});
afterAll(() => server?.close());

const today = () => calendarBusinessDay(server.time.now);
/**
 * Read from the server's store and not from a counter, so it shows what was really booked.
 */
const stock = () => server.store.list("pos_variants").get("1")?.record.stock;

/**
 * A cash sale of 2 × 12 = 24 at the server's present time. The fingerprint equals the id, so the
 * same bill sent twice counts as the same sale. `changes` come last and replace any of it.
 */
function bill(id: string, changes: Partial<SaleOrder> = {}): SaleOrder {
  const line = { cartId: "1-", productId: 1, name: "Urea", sku: "U", quantity: 2, price: 12 };
  return {
    ...{ id, cashier: "cashier counter 1", items: [line], subtotal: 24, discount: 0, tax: 0, total: 24 },
    ...{ paymentMethod: "Cash", status: "completed", checkoutFingerprint: id },
    ...{ time: new Date(server.time.now).toISOString(), businessDate: today() },
    ...changes,
  };
}

test("a sale is taken once, and every counter hears of it", async () => {
  const before = Number(stock());
  const order = bill("INV-2-1");
  const sale = { items: [{ kind: "sale" as const, order }] };
  // Sent twice at once, as after a lost answer. Both are told that it went well, yet the stock
  // falls by 2 and not by 4.
  const both = await Promise.all([first.ask("done", sale), first.ask("done", sale)]);
  expect(both.map(({ results }) => results)).toEqual([[{ id: order.id, ok: true }], [{ id: order.id, ok: true }]]);
  expect(stock()).toBe(before - 2);

  // The same number with another fingerprint is another sale. It is turned down even from another
  // counter, instead of passing for a repetition.
  const other = { items: [{ kind: "sale" as const, order: { ...order, checkoutFingerprint: "x" } }] };
  expect((await second.ask("done", other)).results).toMatchObject([{ ok: false, code: "REQUEST_CONFLICT" }]);

  const { rows } = await second.ask("feed", { part: "history", after: 0 });
  const found = rows.find(({ key }) => key === "pos_completed_orders");
  // The bill was sent without a `counterId`: the server adds the counter that sent it.
  expect(JSON.parse(found?.data ?? "")).toMatchObject({ id: order.id, counterId: "Counter 1", mirrored: true });
  expect((await first.ask("counterState", {})).lastInvoice).toBe(1);
});

test("a till can't write off what a customer owes, with a bill that it has made by itself", async () => {
  // Claims 120,000 paid on a bill of 24, which would lower the customer's debt by as much.
  const forged = bill("INV-2-7", {
    customerId: "5",
    khata: { previous: 0, paid: 120_000, onKhata: -120_000, balance: 0 },
  });
  // The refusal stands in the result of the single item; the request as a whole doesn't fail.
  const { results } = await first.ask("done", { items: [{ kind: "sale", order: forged }] });
  expect(results).toMatchObject([{ ok: false, error: expect.stringContaining("on credit") }]);
});

test("the review names all that is wrong with a sale from before the shop came back from a copy", async () => {
  // Has the id of the Urea pack but another name and SKU, so a matching id alone doesn't make the
  // item known.
  const zinc = { cartId: "1-", productId: 1, name: "Zinc", sku: "Z", quantity: 2, price: 12 };
  // Names a return that the server has never got, which the review has to report as lost.
  const order = bill("INV-2-8", { items: [zinc], exchange: { returnId: "RTN-1", orderId: "INV-2-7", amount: 10 } });
  // Another counter has told that it is missing, so it was entered again.
  const told = { list: "pos_completed_orders" as const, id: order.id, number: order.id, party: "", totalPaisa: 2_400 };
  // Carries the id of the bill that Counter 1 sends only afterwards. That is how the server can
  // tell that it was entered again.
  const kept = { backup: "-", savedAt: new Date().toISOString(), records: [{ ...told, date: today() }] };
  await second.ask("handOver", { closes: [], keptApart: kept });
  // The entry is looked through before the sale arrives, and the review must still know of it.
  // What was handed over goes by the name of its copy here, in place of a bill number.
  await main.ask("reviewed", { counterId: "Counter 2", invoiceId: kept.backup });
  await first.ask("done", { items: [{ kind: "sale", order, outlived: "waiting" }] });
  const { sales } = await main.ask("reviews", {});
  expect(sales.find(({ invoiceId }) => invoiceId === order.id)?.anomalies).toEqual([
    { type: "unknown_item", line: 1, name: "Zinc" },
    { type: "return_lost" },
    { type: "entered_again" },
  ]);
  // The return is entered again, and pays its 10 back in cash: so much less lies in the drawer than the bill brings in.
  const { rows } = await first.ask("feed", { part: "history", after: 0 });
  const taken = JSON.parse(rows.find(({ id }) => id === order.id)?.data ?? "");
  // The full 24 and not 14: the return takes off its 10 when it is entered again, and would
  // otherwise count twice.
  expect(dayCloseTotals(today(), 0, [taken], [], [], []).expected).toBe(24);

  // A PC that isn't let in learns nothing of the copy. Its sale is told by the shop that it has copied.
  await server.shop.counters.setBlocked("Counter 2", true);
  // Measured before the blocked counter sends. Its request isn't thrown back, but it must not move
  // the stock.
  const before = stock();
  const late = bill("INV-3-8", { items: [zinc] });
  await second.ask("done", { items: [{ kind: "sale", order: late }], history: "an earlier copy" });
  await server.shop.counters.setBlocked("Counter 2", false);
  expect(stock()).toBe(before);
});

test("a bill is compared with the counts since its date, where the counter's clock begins anew with each start", async () => {
  const now = server.time.now;
  /** Of two days. */
  const count = (id: string, end: number) => {
    // The count begins 86,400,000 ms, one day, before it ends.
    const [createdAt, completedAt] = [end - 86_400_000, end].map((time) => new Date(time).toISOString());
    return { id, status: "completed", createdAt, completedAt, entries: { 1: { physicalCount: 9 } } };
  };
  const sell = async (id: string) => {
    // The time is useless, but `businessDate` still comes from the server's day, and only that can
    // place the bill.
    const order = bill(id, { time: "2015-01-01T00:10:00.000Z" });
    await first.ask("done", { items: [{ kind: "sale", order }] });
    const { sales } = await main.ask("reviews", {});
    return sales.find(({ invoiceId }) => invoiceId === id)?.anomalies;
  };
  await server.fill({ pos_stock_audits: [count("SA-1", now - 2 * 86_400_000)] });
  // SA-1 ended two days before the bill's date, so there is nothing to report. SA-2 ends on that
  // very day, and as the time can't tell which came first, the bill is reported.
  expect(await sell("INV-2-10")).toBeUndefined();
  await server.fill({ pos_stock_audits: [count("SA-2", now)] });
  expect(await sell("INV-2-11")).toEqual([{ type: "counted_since" }]);
});

test("a bill is compared with the counts by the server's clock, where the counter says what its own shows", async () => {
  const MINUTE = 60_000;
  // An hour on, the count SA-2 of the test before lies behind all sales made here, so only SA-3
  // can be the cause of a report.
  const now = server.time.now + 60 * MINUTE;
  server.time.now = now;
  const completedAt = new Date(now - 20 * MINUTE).toISOString();
  const audit = { id: "SA-3", status: "completed", createdAt: completedAt, completedAt };
  await server.fill({ pos_stock_audits: [{ ...audit, entries: { 1: { physicalCount: 9 } } }] });
  let number = 20;
  /** Sold so many minutes after the count, at a counter whose clock is so many ahead. */
  const isReported = async (after: number, ahead: number, says: { now?: number }) => {
    const id = `INV-2-${number++}`;
    // The count lies at minute -20. Sold 5 minutes after it with a clock 10 ahead, the bill shows
    // 5 - 20 + 10 = -5, though it was really sold at -15.
    const time = new Date(now + (after - 20 + ahead) * MINUTE).toISOString();
    await first.ask("done", { items: [{ kind: "sale", order: bill(id, { time }) }], ...says });
    const { sales } = await main.ask("reviews", {});
    return sales.some(({ invoiceId, anomalies }) => invoiceId === id && anomalies[0]?.type === "counted_since");
  };
  // With its clock told, the counter's error cancels out. At 10 behind, a sale 5 minutes after the
  // count shows -25, which looks earlier than -20; the 10 added make it -15, and it isn't
  // reported.
  for (const ahead of [-10, 0, 10]) {
    const says = { now: now + ahead * MINUTE };
    expect([await isReported(-5, ahead, says), await isReported(5, ahead, says)], `${ahead}`).toEqual([true, false]);
  }
  // An older counter says nothing, and of one whose battery has run out since the sale nothing can be learnt.
  expect([await isReported(5, -10, {}), await isReported(-5, 10, {})]).toEqual([true, false]);
  // Were the difference from 2015 added, the sale would land years after the count and go
  // unreported. The time on the bill is taken as it stands.
  expect(await isReported(-5, 0, { now: Date.parse("2015-01-01") })).toBe(true);
});

test("a credit sale is booked to the paisa, within the limit", async () => {
  const tax = { kind: "taxPolicy", expectedRevision: null, taxEnabled: false, taxRate: "0" } as const;
  // The policy has to exist first, because a credit sale names the revision of the tax policy that
  // it was priced with.
  await main.send(customer(tax));
  const { taxPolicy } = await first.ask("counterState", {});
  const pricing = { policyRevision: taxPolicy?.revision ?? 0, taxEnabled: false, wholesale: false };
  const onCredit = (id: string, total: number): SentCommand => {
    // The counter sends zeros. The server works out the customer's account itself, as the 24.5 in
    // its answer shows.
    const khata = { paid: 0, onKhata: 0, balance: 0 };
    const order = bill(id, { paymentMethod: "Credit", customerId: "5", total, khata });
    return customer({ kind: "credit", order, pricing });
  };
  const { order } = await first.send(onCredit("INV-2-2", 24.5));
  expect(order).toMatchObject({ khata: { previous: 0, paid: 0, onKhata: 24.5, balance: 24.5 } });
  const ledger = (await first.ask("feed", { part: "history", after: 0 })).rows.filter(
    ({ key }) => key === "pos_ledger_txns",
  );
  // The id of the entry is made from the bill's number, so the entry can be traced to its sale.
  expect(JSON.parse(ledger[0]?.data ?? "")).toMatchObject({ id: "INV-2-2:khata:sale", debit: 24.5 });
  // The 24.5 already owed and 5,000 more are far above 500. Unlike a sale sent with "done", a
  // refused command throws.
  await expect(first.send(onCredit("INV-2-3", 5_000))).rejects.toThrow("Credit limit Rs. 500 would be crossed");
});

test("a counter hears that the server PC's disk is full", async () => {
  // 53100 is the code by which PostgreSQL says that the disk is full.
  const full = Object.assign(new Error("could not extend file"), { code: "53100" });
  // Fails a single time, so the same bill can be sent again below. It is taken then, which shows
  // that the failed attempt left nothing in its way.
  vi.spyOn(server.store, "change").mockRejectedValueOnce(full);
  vi.spyOn(console, "error").mockImplementationOnce(() => undefined);
  const sale = { items: [{ kind: "sale" as const, order: bill("INV-2-9") }] };
  await expect(first.ask("done", sale)).rejects.toThrow("The disk of the server PC is full.");
  expect((await first.ask("done", sale)).results).toMatchObject([{ ok: true }]);
});

test("what the shop's people earn and owe goes to the server PC alone", async () => {
  const staff = ["pos_advance_records", "pos_attendance_records", "pos_employees", "pos_salary_records"];
  await server.fill(Object.fromEntries(staff.map((list) => [list, [{ id: "s-1", employeeId: "e-1", amount: 500 }]])));
  // Looks through both parts of the feed, so a list can't slip out through the one that wasn't
  // asked for. The answer keeps the order of `staff`.
  const staffAt = async (counter: TestCounter) => {
    const pages = await Promise.all([
      counter.ask("feed", { part: "shop", after: 0 }),
      counter.ask("feed", { part: "history", after: 0 }),
    ]);
    const keys = pages.flatMap(({ rows }) => rows.map(({ key }) => key as string));
    return staff.filter((list) => keys.includes(list));
  };
  expect([await staffAt(first), await staffAt(main)]).toEqual([[], staff]);
});

test("a farmer's Potash from one counter takes nothing of the Urea at another, where only the limit was ever set", async () => {
  // The categories are left unset, so `readSetting` below has to supply them.
  await server.fill({ agri_settings: { bagLimit: 3 } });
  const cnic = "35202-1234567-1";
  const bags = (category: string, quantity: number) => ({
    ...{ cartId: category, productId: 1, name: category, sku: "U", price: 12 },
    ...{ quantity, category, agri: { kind: "Khaad" } },
  });
  // 3 + 1 bags at 12 make the 48 of the bill. The Potash alone would use up the limit of 3 if it
  // counted as Urea.
  const items = [bags("Potash", 3), bags("Urea", 1)] as SaleOrder["items"];
  const order = bill("INV-3-1", { customerCnic: cnic, items, total: 48, subtotal: 48 });
  expect((await second.ask("done", { items: [{ kind: "sale", order }] })).results).toMatchObject([{ ok: true }]);

  const now = new Date(server.time.now).toISOString();
  // Asked at Counter 1, where the farmer has bought nothing: the answer is what other counters
  // have sold him.
  const { agriBags: otherBags } = await first.ask("agriBags", { cnic, from: now, to: now });
  const rules = readSetting("agri_settings", (key) => server.store.value(key)?.text);
  const problem = (quantity: number) =>
    bagLimitProblem({
      ...{ cart: [bags("Urea", quantity)] as SaleOrder["items"], cnic, sales: [], otherBags },
      ...{ limit: rules.bagLimit, categories: rules.bagLimitCategories },
    });
  // Of the four bags only the one of Urea counts. With 2 more he has 1 + 2 = 3, just the limit,
  // which is allowed; 3 more would make 4.
  expect([otherBags, problem(2)]).toEqual([1, null]);
  expect(problem(3)).toContain("has bought 1 of 3 Urea bags today");
});

test("a pack that came without a barcode has the same one on every counter", async () => {
  await server.fill({ pos_variants: [{ ...urea, id: 2, sku: "OLD-7", barcode: "", stock: 1 }] });
  // The SKU becomes the barcode. It is made on the server and reaches the counters through the
  // feed, so they can't each choose another one.
  await server.shop.fillBarcodes();
  const { rows } = await second.ask("feed", { part: "shop", after: 0 });
  const pack = rows.find(({ key, id }) => key === "pos_variants" && id === "2");
  expect(JSON.parse(pack?.data ?? "")).toMatchObject({ barcode: "OLD-7", serverRevision: 1 });
});

test("a PC that has to keep the shop anew takes over the server's own counter, with numbers of its own", async () => {
  // The fourth pairing gets the fourth prefix. New bills therefore can't have a number that the
  // earlier Main PC has already used.
  const again = await server.pair("Main PC");
  await expect(main.ask("counterState", {})).rejects.toMatchObject({ code: "COUNTER_REPLACED" });
  expect(await again.ask("counterState", {})).toMatchObject({ isServer: true, invoicePrefix: "INV-4-" });
});

test("a blocked counter can be given to another PC, and its old one stays shut out", async () => {
  const { counters } = server.shop;
  const stolen = await server.pair("Counter 3");
  const isOffered = async () => (await counters.available(false)).some(({ counterId }) => counterId === "Counter 3");
  await counters.setBlocked("Counter 3", true);
  // Blocking alone doesn't free the place; it is offered only once `replace` has been called.
  expect(await isOffered()).toBe(false);
  await counters.replace("Counter 3");
  expect(await isOffered()).toBe(true);
  // Until another PC has taken the place, the old one hears that it is blocked, and from then on
  // that it was replaced.
  await expect(stolen.ask("counterState", {})).rejects.toMatchObject({ code: "COUNTER_BLOCKED" });
  const next = await server.pair("Counter 3");
  expect(await next.ask("counterState", {})).toMatchObject({ counterId: "Counter 3" });
  await expect(stolen.ask("counterState", {})).rejects.toMatchObject({ code: "COUNTER_REPLACED" });

  // It was only mislaid: the PC goes on, and nobody else can have its place.
  await counters.setBlocked("Counter 3", true);
  await counters.replace("Counter 3");
  // Lifting the block also takes back the offer, so the PC goes on with its old pairing and the
  // place isn't given away twice.
  await counters.setBlocked("Counter 3", false);
  expect(await next.ask("counterState", {})).toMatchObject({ counterId: "Counter 3" });
  expect(await isOffered()).toBe(false);
});
