/*
 * Checks what becomes of a server PC's own records once its shop database has been filled by an
 * import and the PC connects to it as a counter. The tests write lists straight into the local
 * database, set up the server, bring records in from those lists or from a backup file, and then
 * pair. Pairing goes through, or is refused with a text that names what differs between PC and
 * shop. The order of these steps carries the meaning: whatever is entered after the import is what
 * the shop still lacks. Records travel in the background, so many results are polled instead of
 * read once.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay } from "../../../shared/day/businessDay";
import { openPeriod, periodTotals } from "../../../shared/day/openPeriod";
import { withTimes } from "../../../shared/day/recordTime";
import type { CashEntry } from "../../../shared/records/cash";
import type { SaleOrder } from "../../../shared/records/sale";
import { runBackup } from "../../backup/runBackup";
import type { HostContext } from "../../context";
import { counterOf } from "../../counter/counter";
import { counterMethods } from "../../counter/counterMethods";
import { NoAnswer } from "../../counter/serverConnection";
import { readList } from "../../database/testShop";
import { OWNER, openServerPc } from "../../shopServer/testServerPc";
import { sessionMethods } from "../../signIn/session";

// Vitest lifts this call above the imports, so the backup code already gets the test tasks when it
// is loaded.
vi.mock("../../backup/runTask", () => import("../../backup/testTasks"));

const SOAP = { id: 1, name: "Soap", status: "Active" };
const SUGAR = { id: 2, name: "Sugar", status: "Active" };
/**
 * The pack takes the id of its product, so a bill that names product 1 also points at pack 1. Each
 * pack starts with a stock of 12, the number from which the stock checks below count down.
 */
const packOf = ({ id, name }: typeof SOAP, price = 140) => ({
  ...{ id, productId: id, sku: name, barcode: String(id), price, cost: 118, stock: 12 },
});

/**
 * Days are counted back from the present moment, so the records keep their distance from today
 * whenever the tests run.
 */
const dayOf = (daysAgo: number) => calendarBusinessDay(Date.now() - daysAgo * 24 * 3_600_000);
/**
 * One piece for 140, paid in cash. The time and the business day both come from daysAgo and so
 * agree with each other. The fingerprint is the id, so entering a bill again under the same id
 * gives the same fingerprint.
 */
const bill = (id: string, daysAgo: number, { id: productId, name } = SOAP) => ({
  ...{ id, cashier: "Bilal", subtotal: 140, discount: 0, tax: 0, total: 140, paymentMethod: "Cash" },
  items: [{ cartId: "1", productId, name, sku: name, barcode: String(productId), quantity: 1, price: 140 }],
  ...{ status: "completed", time: new Date(Date.now() - daysAgo * 24 * 3_600_000).toISOString() },
  ...{ businessDate: dayOf(daysAgo), checkoutFingerprint: id },
});

/**
 * Each value replaces the whole list under its key, which is why callers repeat the older bills
 * when they add one. Plain texts are turned into JSON too: an open day is stored with its
 * quotation marks and has to be parsed when it is read.
 */
const enter = ({ database }: Pick<HostContext, "database">, lists: Record<string, unknown>) =>
  database.setMany(Object.fromEntries(Object.entries(lists).map(([key, list]) => [key, JSON.stringify(list)])));
/**
 * Sorted, because the lists are entered newest first and the tests only ask which bills are there,
 * not in what order.
 */
const billsOn = ({ database }: Pick<HostContext, "database">) =>
  readList(database, "pos_completed_orders")
    .map(({ id }: { id: string }) => id)
    .sort();
/**
 * Carries no confirmation. That is enough for the first import into a new shop; tests that import
 * over a filled one add confirmed: true.
 */
const BRING_IN = { op: "legacyImport", password: "", recoveryPassword: "kept-apart" } as const;

/** What the Day Close screen of this PC expects in its drawer, and the close that it sends. */
async function closeDay(context: HostContext, today: string) {
  const { database } = context;
  const openDay = JSON.parse(database.get("pos_business_day") ?? "");
  // Mirrored sales are left out, so a bill that came back from the shop as a mirrored one adds
  // nothing to this drawer.
  const records = {
    sales: withTimes(readList(database, "pos_completed_orders") as SaleOrder[]).filter((sale) => !sale.mirrored),
    ...{ returns: [], expenses: [], cash: readList(database, "pos_cash_txns") as CashEntry[] },
  };
  // The period runs from the stored open day up to today, so a close can cover several days. The
  // opening amount is given as 0, whatever pos_day_openings holds.
  const totals = periodTotals(openPeriod({ open: openDay, today }), 0, records);
  // The counted amount is this PC's own expectation. A difference of 0 in the answer therefore
  // shows that the shop's reckoning agrees with the one made here.
  const action = { kind: "dayClose", date: today, opening: 0, counted: totals.expected, totals, takesOffCounted: true };
  const answer = await counterMethods.customer(context, { op: "submit", action } as never);
  if (!answer.ok) throw new Error(answer.error);
  return (answer.data as { dayClose: object }).dayClose;
}

test("a server PC that has brought in what it has goes on with its open day, and closes it with all its cash", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  // INV-2 belongs to the day that is still open, INV-1 to one long before it. The cash entry of 50
  // lies in the open day as well.
  enter(context, {
    ...{ pos_products: [SOAP], pos_variants: [packOf(SOAP)], pos_business_day: dayOf(1) },
    pos_completed_orders: [bill("INV-2", 1), bill("INV-1", 9)],
    pos_cash_txns: [{ id: "C1", date: dayOf(1), direction: "in", method: "cash", head: "Change", amount: 50 }],
    pos_day_openings: { [dayOf(1)]: "500" },
  });
  database.set("backup_path", chosen);
  await steps.setUpServer();
  // The staged preview takes the PC's own records as its source, so no file has to be chosen.
  expect(await ask("server", { op: "legacyPreviewStaged" })).toMatchObject({ fileName: "What this PC has itself" });
  await ask("server", BRING_IN);
  // It sells on until it is connected.
  enter(context, { pos_completed_orders: [bill("INV-3", 0), bill("INV-2", 1), bill("INV-1", 9)] });

  await steps.pairOwnCounter();
  await expect.poll(() => billsOn(context)).toEqual(["INV-1", "INV-2", "INV-3"]);
  await expect.poll(() => database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  // The pack came in with 12. Only INV-3 was sold after the import, so one piece goes off and 11
  // remain; with INV-1 and INV-2 taken off once more it would be 9.
  await expect.poll(() => readList(database, "pos_variants")).toMatchObject([{ stock: 11 }]);
  // Connecting must leave the open day and its opening amount as they were, or the PC would lose
  // the day it has yet to close.
  expect(database.get("pos_business_day")).toBe(JSON.stringify(dayOf(1)));
  expect(database.get("pos_day_openings")).toBe(JSON.stringify({ [dayOf(1)]: "500" }));
  // INV-2 and INV-3 give 140 each and the cash entry 50, together 330. INV-1 is nine days old and
  // falls before the open day.
  expect(await closeDay(context, dayOf(0))).toMatchObject({ counted: 330, difference: 0 });
});

/** A server PC whose shop has come in from a backup, after which it has sold on, with a new article and a new price. */
async function openWithOldBackup() {
  const pc = await openServerPc();
  const { context, chosen, ask } = pc;
  // This is the state that the backup keeps: Soap at 140 and two bills.
  enter(context, {
    ...{ pos_products: [SOAP], pos_variants: [packOf(SOAP)] },
    pos_completed_orders: [bill("INV-2", 8), bill("INV-1", 9)],
  });
  const written = await runBackup(context, { folder: chosen, encrypt: false, password: "", keepCount: "3" });
  // The preview asks for a file through this dialog, so it is handed the backup just written. A
  // failed backup gives null, as if nothing had been chosen.
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  // Entered after the backup, so the shop will lack Sugar, the price of 150, the bills INV-3 and
  // INV-4, and the expense E1.
  enter(context, {
    ...{ pos_products: [SOAP, SUGAR], pos_variants: [packOf(SOAP, 150), packOf(SUGAR)], pos_business_day: dayOf(0) },
    pos_completed_orders: [bill("INV-4", 0, SUGAR), bill("INV-3", 0), bill("INV-2", 8), bill("INV-1", 9)],
    pos_expenses: [{ id: "E1", date: dayOf(0), category: "Tea", amount: 30, paymentMethod: "Cash", description: "" }],
  });
  context.database.set("backup_path", chosen);
  await pc.setUpServer();
  await ask("server", { op: "legacyPreview", password: "" });
  await ask("server", BRING_IN);
  return pc;
}

/**
 * The one entry is the expense E1. The two newer bills are not counted in it, since there are two
 * of them. The s flag lets the dot run across line breaks in the message.
 */
const OLDER =
  /^“Sugar” of this PC is not in the shop database\.\s+“Soap” has another price there than on this PC: Rs\. 140, here Rs\. 150\.\s+The shop also lacks 1 entry .*bring in what this PC has/s;

test("one new article keeps no bill of a server PC out of its shop, also where the program ends in the middle", async () => {
  const { context, database, ask, ...steps } = await openWithOldBackup();
  await expect(steps.pairOwnCounter()).rejects.toThrow(OLDER);
  const { link } = counterOf(context);
  // Bound before the spy takes its place, so that the replacement can still reach the real server.
  const asked = link.ask.bind(link);
  vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    // What it has is told to the server, and the answer is lost.
    const answer = await asked(name, body as never);
    // Thrown only after the real call has returned: the server has taken the records over, but
    // this PC never learns of it. Throwing earlier would test a request that was never carried
    // out.
    if (name === "handOver") throw new NoAnswer(true, new Error("The program ends."));
    return answer as never;
  });
  await ask("pairing", { op: "check", confirmed: true });
  await counterOf(context).close();
  // The break has cost no bill, and nothing waits in the queue. What is still to be done must be
  // found again after the restart.
  expect(billsOn(context)).toHaveLength(4);
  expect(database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });

  // The copy is a new context over the same database, which stands for the program being started
  // again on this PC.
  const next = { ...context };
  const counter = counterOf(next);
  // Runs after a failed test as well, so the second counter doesn't go on working behind the tests
  // that follow.
  onTestFinished(() => counter.close());
  counter.open();
  counter.work();
  // The queue was already empty before the restart, so polling the counts alone could pass before
  // any work had begun. The note shows that records have really come back from the shop.
  await expect.poll(() => database.queries.counterWork.note("mirrored")?.history).toBeGreaterThan(0);
  await expect.poll(() => database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  await expect.poll(() => billsOn(context)).toEqual(["INV-1", "INV-2", "INV-3", "INV-4"]);
  // Those that were in the backup have come in once, with their former owner.
  const bills = database.rows("pos_completed_orders", ["INV-1", "INV-2", "INV-3", "INV-4"]);
  // A bill without the field counts as not mirrored. INV-1 and INV-2 came from the backup; INV-3
  // and INV-4 remain this PC's own sales.
  expect(bills.map(({ mirrored = false }) => mirrored)).toEqual([true, true, false, false]);
  // Nobody is told to enter any of them again.
  await sessionMethods.login(next, { ...OWNER, role: "admin" });
  // The arrays must match in length, so E1 is the only record kept apart and no bill is listed
  // beside it.
  expect(await counter.ask("reviews", {})).toMatchObject({ keptApart: [{ records: [{ id: "E1" }] }] });
});

test("whoever brings in what the server PC has once more finds everything in the shop", async () => {
  const { context, database, ask, ...steps } = await openWithOldBackup();
  await expect(steps.pairOwnCounter()).rejects.toThrow(OLDER);
  // The server is stopped before the second import and started again after it.
  await ask("server", { op: "stop" });
  await ask("server", { op: "legacyPreviewStaged" });
  await ask("server", { ...BRING_IN, confirmed: true });
  // Switched off before it had noted that, and sold on.
  database.queries.counterWork.dropNote("mirrored");
  const sold = readList(database, "pos_completed_orders");
  enter(context, { pos_completed_orders: [bill("INV-5", 0, SUGAR), ...sold] });

  await ask("server", { op: "start" });
  expect(await ask("pairing", { op: "check" })).toEqual({ phase: "complete" });
  await expect.poll(() => billsOn(context)).toEqual(["INV-1", "INV-2", "INV-3", "INV-4", "INV-5"]);
  await expect.poll(() => database.queries.counterWork.counts()).toEqual({ waiting: 0, refused: 0 });
  // Soap now has the PC's price of 150. Sugar came in with 12 and only INV-5 was sold since, which
  // leaves 11; INV-4 was part of the import and takes nothing off.
  await expect
    .poll(() => readList(database, "pos_variants"))
    .toMatchObject([{ price: 150 }, { productId: SUGAR.id, stock: 11 }]);
  await expect.poll(() => readList(database, "pos_expenses")).toMatchObject([{ id: "E1", counterId: "Main PC" }]);
});

test("the cash book and the expenses of a server PC come in each time that it brings in what it has", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  enter(context, {
    ...{ pos_products: [SOAP], pos_variants: [packOf(SOAP)], pos_completed_orders: [bill("INV-1", 0)] },
    pos_expenses: [{ id: "E1", date: dayOf(0), category: "Tea", amount: 30, paymentMethod: "Cash", description: "" }],
    pos_cash_txns: [{ id: "C1", date: dayOf(0), direction: "in", method: "cash", head: "Change", amount: 50 }],
  });
  database.set("backup_path", chosen);
  await steps.setUpServer();
  await ask("server", { op: "legacyPreviewStaged" });
  await ask("server", BRING_IN);
  // Sugar is added after the import for one purpose: it makes pairing refuse, so that a second
  // import is needed.
  enter(context, { pos_products: [SOAP, SUGAR], pos_variants: [packOf(SOAP), packOf(SUGAR)] });
  await expect(steps.pairOwnCounter()).rejects.toThrow("“Sugar” of this PC is not in the shop database");

  await ask("server", { op: "stop" });
  // The second import counts all that the PC holds, not just what is new: both products, and again
  // the bill, the expense and the cash entry of the first time.
  const imported = { products: 2, sales: 1, expenses: 1, cashBook: 1 };
  expect(await ask("server", { op: "legacyPreviewStaged" })).toMatchObject({ imported });
  await ask("server", { ...BRING_IN, confirmed: true });
  await ask("server", { op: "start" });
  expect(await ask("pairing", { op: "check" })).toEqual({ phase: "complete" });
  // One entry in each list, although both were brought in twice.
  await expect.poll(() => readList(database, "pos_expenses")).toMatchObject([{ id: "E1", counterId: "Main PC" }]);
  await expect.poll(() => readList(database, "pos_cash_txns")).toMatchObject([{ id: "C1", counterId: "Main PC" }]);
});

test("nobody is told to bring an old PC's records in over a shop that has more than these", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  const old = { pos_products: [SOAP], pos_variants: [packOf(SOAP)], pos_completed_orders: [bill("INV-1", 9)] };
  enter(context, { ...old, pos_completed_orders: [bill("INV-2", 0), bill("INV-1", 9)] });
  const written = await runBackup(context, { folder: chosen, encrypt: false, password: "", keepCount: "3" });
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  // The PC falls back behind its own backup: INV-2 is gone and Soap costs 90. The shop made from
  // that backup thus has more than the PC.
  enter(context, { ...old, pos_variants: [packOf(SOAP, 90)] });
  database.set("backup_path", chosen);
  await steps.setUpServer();
  await ask("server", { op: "legacyPreview", password: "" });
  await ask("server", BRING_IN);
  // The closing anchor fixes the last words of the message, so it can't end with the advice to
  // bring in this PC's records, which would cost the shop INV-2.
  await expect(steps.pairOwnCounter()).rejects.toThrow(/^“Soap” has another price there .* again after connecting\.$/s);
});

test("what was brought in on trial stays out of the shop that takes its place", async () => {
  const { context, database, chosen, ask, ...steps } = await openServerPc();
  // Both shops give their product the id 1, so only the name tells them apart.
  const shopOf = (name: string) => ({
    pos_products: JSON.stringify([{ id: 1, name, status: "Active" }]),
    pos_completed_orders: JSON.stringify([bill(`INV-${name}`, 0)]),
  });
  database.setMany(shopOf("Soap"));
  const written = await runBackup(context, { folder: chosen, encrypt: false, password: "", keepCount: "3" });
  context.desktop.dialogs.chooseFile = async () => (written.ok ? written.path : null);
  database.setMany({ ...shopOf("Trial"), backup_path: chosen });
  await steps.setUpServer();
  const bringIn = { op: "legacyImport", password: "", recoveryPassword: "kept-apart", confirmed: true } as const;
  await ask("server", { op: "legacyPreviewStaged" });
  await ask("server", bringIn);
  // The second import reads the backup with Soap and replaces the trial shop.
  await ask("server", { op: "legacyPreview", password: "" });
  await ask("server", bringIn);
  // The PC still holds Trial. Had the first import left its product behind, pairing would find it
  // in the shop and not complain.
  await expect(steps.pairOwnCounter()).rejects.toThrow("“Trial” of this PC is not in the shop database");
});
