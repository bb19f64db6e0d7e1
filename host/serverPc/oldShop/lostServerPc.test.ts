/*
 * Checks that a shop survives the loss of its server PC by way of a counter's backup. The first
 * test fills a server, lets two counters mirror it, closes it while each still has an unsent sale,
 * and imports one counter's backup on a new server PC. It then pairs the counters again and checks
 * that bills, drawers, days, stock and numbers fit together. The second test restores a counter's
 * backup as a single PC first, and has to import the same backup before that PC can be paired as a
 * counter. Bills are compared by id and counterId, where undefined stands for the PC whose store
 * is read.
 */
import { readFileSync } from "node:fs";
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { formatDateTime } from "../../../shared/day/dateText";
import { restoreBackup } from "../../backup/restoreBackup";
import { runBackup } from "../../backup/runBackup";
import { keptApartHere } from "../../counter/takeOver";
import { openTestPc, pairPc, type TestPc } from "../../counter/testCounter";
import type { ShopDatabase } from "../../database/engine/types";
import { temporaryFolder } from "../../database/testShop";
import { openTestServer, type TestServer } from "../../shopServer/testServer";
import { openServerPc } from "../../shopServer/testServerPc";
import { sessionMethods } from "../../signIn/session";

vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const HOUR = 3_600_000;
/**
 * Read once, so that records and expectations count their days back from the same moment, even
 * when the test runs past midnight.
 */
const NOW = Date.now();
const at = (hoursAgo: number) => new Date(NOW - hoursAgo * HOUR).toISOString();
const day = (daysAgo: number) => calendarBusinessDay(NOW - daysAgo * 24 * HOUR);

/**
 * Shared through begin by the first test; the second opens a server of its own.
 */
let lost: TestServer;
beforeAll(async () => {
  lost = await openTestServer();
});
afterAll(() => lost?.close());

/**
 * The age in days sets both the time and the business day, so the two agree. What is passed as
 * more comes last and can replace any field.
 */
const sale = (id: string, daysAgo: number, more: object = {}) => ({
  ...{
    id,
    cashier: "Bilal",
    subtotal: 140,
    discount: 0,
    tax: 0,
    total: 140,
    paymentMethod: "Cash",
    status: "completed",
  },
  items: [{ cartId: "1", productId: 1, name: "Soap", sku: "S", barcode: "1", quantity: 1, price: 140 }],
  ...{ time: at(daysAgo * 24), businessDate: day(daysAgo), checkoutFingerprint: id, ...more },
});
const close = (id: string, daysAgo: number) => ({ id, date: day(daysAgo), closedAt: at(daysAgo * 24), totals: {} });

/**
 * Pairing hands back what the login needs, so it has to be done first.
 */
async function begin(pc: TestPc, counterId: string): Promise<void> {
  await sessionMethods.login(pc.context, { ...(await pairPc(pc, lost, counterId)), role: "cashier" });
}

async function sell(pc: TestPc): Promise<string> {
  const id = `${pc.database.get<string>("invoice_prefix")}1`;
  await pc.patch({ pos_completed_orders: { upsert: [JSON.stringify(sale(id, 0))], front: true } });
  return id;
}

test("a lost server PC's shop comes back from the backup of any counter, and stays the same shop", async () => {
  // The backup is made on pc. What late sells after the server is gone is missing from it and has
  // to come from late itself.
  const [pc, late] = [openTestPc(), openTestPc()];
  for (const { database } of [pc, late]) database.set("backup_path", temporaryFolder());
  // What was spent here before this PC was a counter is no business of the shop.
  pc.database.set("pos_expenses", JSON.stringify([{ id: "own", amount: 9, date: day(0) }]));
  await lost.fill({
    pos_products: [{ id: 1, name: "Soap", status: "Active" }],
    pos_variants: [{ id: 1, productId: 1, sku: "S", barcode: "1", price: 140, cost: 118, stock: 12 }],
    biz_name: "Karachi Corner Store",
    pos_cashier_perms: { canCompleteSale: true },
  });
  const main = await lost.pair("Main PC");
  const edits = [{ id: "edit-1", before: sale("INV-41", 1, { serverBillEditRequestId: "request-1" }) }];
  // Filled without a counter's name, these records are expected below as those of “Main PC”.
  await lost.fill({
    // The newest bill is stored first, as after an import.
    pos_completed_orders: [sale("INV-41", 1), sale("INV-1", 900)],
    pos_expenses: [{ id: "rent", amount: 500, date: day(1) }],
    pos_purchases: [{ id: "p1", invoice: "PUR-0007", supplier: "Meadow", items: [], totalCost: 5, date: day(1) }],
    pos_employees: [{ id: "e1", name: "Bilal" }],
    pos_stock_moves: [{ id: "m1", productId: 1, type: "sale", qty: -1, date: day(1) }],
    pos_day_closes: [close("c1", 2)],
  });
  await begin(pc, "Counter 1");
  await begin(late, "Counter 2");
  // No PC of this test stands behind this counter, so what it sold can come back through the
  // backup alone.
  await lost.pair("Counter 3");
  // The number in a bill's prefix is not the one in the counter's name: INV-3- is used for
  // “Counter 2” and INV-4- for “Counter 3”.
  const ofLate = [sale("INV-3-5", 3), sale("INV-3-6", 2, { billEdits: edits, serverBillEditRequestId: "request-2" })];
  await lost.fill({ pos_completed_orders: ofLate, pos_day_closes: [close("c2", 3)] }, "Counter 2");
  await lost.fill({ pos_business_day: day(2), pos_completed_orders: [sale("INV-4-1", 4)] }, "Counter 3");
  // The payment and its ledger entry share one id, as two sides of the same receipt.
  const payment = { id: "RCV-1", date: day(1), amount: 50, direction: "in", head: "Customer Payment" };
  const receipt = { id: "RCV-1", party: "customer", partyId: 5, type: "receipt", date: day(1), debit: 0, credit: 50 };
  await lost.fill({ pos_ledger_txns: [receipt], pos_cash_txns: [payment] }, "Counter 3");
  await lost.fill({ pos_completed_orders: [sale("Old-1", 950)] }, "Old Kavro POS (imported)");
  const { shop, revisions } = await main.ask("counterState", { history: "" });
  for (const each of [pc, late]) {
    // Waits for the exact revision that the server reports. A backup made from a mirror that lags
    // behind would lack bills, and the counts below would be wrong.
    await expect.poll(() => each.counter.mirror.revision("history")).toBe(revisions.history);
    await each.counter.refreshState();
  }
  // Closes the way in for the counters; the server itself is closed after the tests.
  await lost.door.close();
  const [unsent, unsentOfLate] = [await sell(pc), await sell(late)];

  const { context, chosen, ask, database, ...steps } = await openServerPc();
  const written = await runBackup(pc.context, {
    folder: chosen,
    encrypt: false,
    password: "",
    keepCount: "3",
  });
  await steps.setUpServer();
  // Somebody has begun to set the shop up anew.
  await ask("server", { op: "counterCreate", name: "counter 3" });
  database.set("backup_path", chosen);
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  // Seven sales are the six filled above and the unsent one of pc. The unsent one of late is not
  // among them, and neither is the expense that pc had before it was a counter.
  expect(await ask("server", { op: "legacyPreview", password: "" })).toMatchObject({
    imported: { sales: 7, expenses: 1, cashBook: 1, stockMoves: 1 },
    warnings: [expect.stringMatching(/made on “Counter 1”.*no employees, salaries/)],
  });
  await ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  const { counters } = await ask("server", { op: "counterList" });
  // “counter 3” was created before the import and “Counter 3” comes with the backup. They become
  // one counter, under the spelling that was there first.
  expect(counters).toMatchObject(
    ["Main PC", "counter 3", "Counter 1", "Counter 2"].map((name) => ({ name, registered: false, enabled: true })),
  );

  await steps.pairOwnCounter();
  const state = database.queries.counterWork.note("state");
  // The id of the shop is the lost server's, by which its counters know it again, while restored
  // marks that it came from a backup.
  expect(state).toMatchObject({ shop, restored: expect.any(String), invoicePrefix: "" });
  // Behind what the lost server may have given since, and not behind three years of bills.
  for (const last of [state?.lastInvoice, Number(database.get("pos_purchase_invoice_counter"))]) {
    // The highest numbers in the backup are 41 for bills and 7 for purchases. A leap of a thousand
    // gives 1,041 and 1,007, both within these bounds.
    expect(last).toBeGreaterThan(1_000);
    expect(last).toBeLessThan(1_100);
  }
  expect(database.get("biz_name")).toBe("Karachi Corner Store");
  const read = (key: string) => JSON.parse(database.get(key) ?? "[]") as Record<string, unknown>[];
  await expect.poll(() => read("pos_completed_orders").length).toBe(7);
  const makers = Object.fromEntries(read("pos_completed_orders").map(({ id, counterId }) => [id, counterId]));
  // The bills of “Main PC” are this PC's own now and name no counter; the others keep their maker.
  expect(makers).toEqual({
    ...{ "INV-41": undefined, "INV-1": undefined, [unsent]: "Counter 1", "INV-4-1": "counter 3" },
    ...{ "INV-3-5": "Counter 2", "INV-3-6": "Counter 2", "Old-1": "Old Kavro POS (imported)" },
  });
  expect(read("pos_expenses")).toMatchObject([{ id: "rent", counterId: "Main PC" }]);
  expect(read("pos_cash_txns")).toMatchObject([{ id: "RCV-1", counterId: "counter 3" }]);
  // The day after the last close, of which the other counter knew no more than its date.
  expect(database.get("pos_business_day")).toBe(JSON.stringify(day(1)));
  // The date of that close was enough to set the business day: c1 closed day(2), so day(1) is
  // open. The close itself is not made up from it.
  expect(read("pos_day_closes")).toEqual([]);

  // Connected again, the counters bring what only they have, and take nothing from stock a second time.
  for (const [each, counterId] of [
    [late, "Counter 2"],
    [pc, "Counter 1"],
  ] as const) {
    // A counter has to notice that its old pairing no longer holds before it is paired again under
    // its name.
    await expect.poll(() => each.counter.isCutOff, { timeout: 10_000 }).toBe(true);
    await steps.pair(each, counterId);
    // Nothing may be left waiting or refused, although the bill of pc is in the shop already
    // through the backup.
    await expect
      .poll(() => each.database.queries.counterWork.counts(), { timeout: 20_000 })
      .toEqual({ waiting: 0, refused: 0 });
    // Nothing is told as lost, and the edit of a bill neither.
    expect(keptApartHere(each.context)).toEqual([]);
  }
  await expect.poll(() => read("pos_completed_orders").length, { timeout: 20_000 }).toBe(8);
  expect(read("pos_completed_orders")).toContainEqual(
    expect.objectContaining({ id: unsentOfLate, counterId: "Counter 2", businessDate: day(0) }),
  );
  await expect.poll(() => read("mc_counter_day_closes")).toMatchObject([{ id: "c2", counterId: "Counter 2" }]);
  // Its last close, c2, was of day(3), so the day after it is open.
  expect(late.database.get("pos_business_day")).toBe(JSON.stringify(day(2)));
  // Of the 12 pieces filled in, pc and late sold one each after the server was gone. Taking the
  // sale of pc again when it reconnects would leave 9.
  expect(read("pos_variants")).toMatchObject([{ stock: 10 }]);
  // Sorted, because the two stores need not hold their bills in the same order. Within this
  // function, at is a database and not the helper above.
  const billsOf = ({ database: at }: Pick<TestPc, "database">) =>
    (JSON.parse(at.get("pos_completed_orders") ?? "[]") as { id: string }[]).map(({ id }) => id).sort();
  await expect.poll(() => billsOf(pc), { timeout: 10_000 }).toEqual(billsOf({ database }));

  // The new server PC's backups are of the same shop.
  const next = await runBackup(context, { folder: chosen, encrypt: false, keepCount: "3" });
  // The state was read right after pairing, and this PC has sold nothing since, so its last number
  // still holds.
  expect(JSON.parse(readFileSync(next.ok ? next.path : "", "utf8")).shop).toEqual({
    ...{ id: shop, restored: state?.restored, counter: "Main PC", isServer: true },
    ...{ copiedAt: expect.any(String), lastInvoice: state?.lastInvoice },
  });

  // A new PC goes on where one that is lost was: with a day that nobody has closed, and numbers that nobody has had.
  const newPc = openTestPc();
  await steps.pair(newPc, "counter 3");
  // The one bill of this counter, INV-4-1, was sold on day(4), and no close of the counter follows
  // it.
  expect(newPc.database.get("pos_business_day")).toBe(JSON.stringify(day(4)));
  // The lost PC may have given more INV-4- numbers than the backup knows, so the new one gets a
  // prefix far from it.
  expect(Number(/^INV-(\d+)-$/.exec(newPc.database.get<string>("invoice_prefix") ?? "")?.[1])).toBeGreaterThan(100);
  for (const each of [pc, late, newPc]) {
    await each.stop();
    each.remove();
  }
});

test("a shop that was restored on the first page comes into a shop server with the drawers that its backup knows", async () => {
  const server = await openTestServer();
  await server.fill({ pos_products: [{ id: 1, name: "Soap", status: "Active" }] });
  await server.pair("Main PC");
  await server.fill({ pos_completed_orders: [sale("INV-7", 0)] }, "Main PC");
  const till = openTestPc();
  // Runs when the test ends, passed or failed; the PC is stopped before its folder goes.
  onTestFinished(() => till.stop().then(till.remove));
  till.database.set("backup_path", temporaryFolder());
  await sessionMethods.login(till.context, { ...(await pairPc(till, server, "Counter 1")), role: "cashier" });
  const forenoon = await sell(till);
  const has = (pc: { database: ShopDatabase }) => {
    const bills: { id: string; counterId?: string }[] = JSON.parse(pc.database.get("pos_completed_orders") ?? "[]");
    return Object.fromEntries(bills.map(({ id, counterId }) => [id, counterId]));
  };
  // Seen from the till, the main counter's bill names its maker and its own does not. On the
  // server PC it has to be the other way round.
  await expect.poll(() => has(till), { timeout: 10_000 }).toEqual({ "INV-7": "Main PC", [forenoon]: undefined });
  const backup = await runBackup(till.context, { folder: temporaryFolder(), encrypt: false, keepCount: "3" });
  // Shows the reason of a failed backup, and lets the type checker know that there is a path from
  // here on.
  if (!backup.ok) throw new Error(backup.error);
  await server.close();

  const { context, chosen, ask, ...steps } = await openServerPc();
  const { data, exportedAt, shop } = JSON.parse(readFileSync(backup.path, "utf8"));
  // Restored as a single PC, it is given the shop's id but not the counter that made the backup.
  await restoreBackup(context, data, { exportedAt, shop: { id: shop.id }, asSinglePc: true });
  context.database.set("backup_path", chosen);
  const bills = JSON.parse(context.database.get("pos_completed_orders") ?? "[]");
  // A sale made here after the restore, which the backup doesn't know. It has to outlast the
  // import.
  context.database.set("pos_completed_orders", JSON.stringify([sale("INV-9000", 0), ...bills]));
  await steps.setUpServer();
  // The refusal names the backup by its date, so that the owner can tell which file to choose.
  await expect(steps.pairOwnCounter()).rejects.toThrow(
    `bring in the backup of ${formatDateTime(exportedAt)}, from which this PC was restored: Settings → System, “Bring existing shop data”, “Choose backup and preview”.`,
  );
  await ask("server", { op: "stop" });
  context.desktop.dialogs.chooseFile = async () => backup.path;
  await ask("server", { op: "legacyPreview", password: "" });
  await ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  await ask("server", { op: "start" });
  // The import has finished the pairing that was refused above; nobody has to begin it again.
  expect(await ask("pairing", { op: "check" })).toEqual({ phase: "complete" });
  await expect
    .poll(() => has(context), { timeout: 20_000 })
    .toEqual({ "INV-7": undefined, "INV-9000": undefined, [forenoon]: "Counter 1" });
  expect(context.database.get("pos_business_day")).toBe(JSON.stringify(day(0)));
});
