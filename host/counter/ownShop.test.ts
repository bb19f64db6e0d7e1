/*
 * Checks what becomes of bills and cash when a second PC is made the shop's server from a PC's
 * backup and the first one then joins it as a till. The helpers go in a fixed order: openOldPc
 * builds a PC with 100 in its drawer, openNewPc takes its backup to the other PC by one of three
 * roads, becomeServer completes the server there, and join connects the old PC. In between, sell
 * and pay add records, and close counts a drawer and answers the cash expected in it. Both PCs
 * read the shared time object, so a test moves their days by setting time.now, and caughtUp waits
 * for the exchange with the server.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { ofCounter, openPeriod, periodTotals } from "../../shared/day/openPeriod";
import { withTimes } from "../../shared/day/recordTime";
import { closeBusinessDay } from "../../shared/events/closeBusinessDay";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { SaleOrder } from "../../shared/records/sale";
import { PAID_BACK } from "../../shared/records/saleReturn";
import type { KeptApart } from "../../shared/shopServer/restoredShop";
import { storedAccounts } from "../access/accounts";
import { ADMIN } from "../access/testShop";
import { backupTimes, noteBackupTime } from "../backup/backupHistory";
import { openBackup } from "../backup/openBackup";
import { restoreBackup } from "../backup/restoreBackup";
import { runBackup } from "../backup/runBackup";
import type { HostContext } from "../context";
import { temporaryFolder } from "../database/testShop";
import { TestOwner } from "../reports/testOwner";
import { openTestServer, TEST_PASSWORD } from "../shopServer/testServer";
import { openServerPc } from "../shopServer/testServerPc";
import { sessionMethods } from "../signIn/session";
import { counterOf } from "./counter";
import { counterMethods } from "./counterMethods";
import { savePatch } from "./savePatch";
import { NoAnswer } from "./serverConnection";
import { openTestPc, pairPc, type TestPc } from "./testCounter";

// Vitest moves this call above the imports, so the factory fetches its replacement with an import
// of its own instead of using a name imported above.
vi.mock("../backup/runTask", () => import("../backup/testTasks"));

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * The name serves as the counter's id too: join passes it as counterId for the cashier, and cash
 * that has gone to the old PC's drawer is expected to carry it.
 */
const TILL = "Counter 1";
/**
 * Ends the question that the old PC is asked when its cash bills will be added. It is compared
 * word for word, so a change of the text has to be made here as well.
 */
const PUT_RIGHT =
  "If an expense or a payment from before the backup was corrected or removed on this PC since, do that again after connecting.";

/** One clock for both PCs; the shop server goes by the real one. */
const time = { now: Date.now() };
/**
 * Worked out at each call, since tests move time.now from one day to another; a constant would
 * keep the day on which the module was loaded.
 */
const today = () => calendarBusinessDay(time.now);
const iso = () => new Date(time.now).toISOString();

type Place = Pick<HostContext, "database">;
/**
 * A key that isn't stored reads as null, so callers that need a list or an object put their own
 * default behind it.
 */
const value = ({ database }: Place, key: string) => JSON.parse(database.get(key) ?? "null");

/**
 * Goes through savePatch as a change made on the PC itself, unlike the rows that some tests write
 * with database.mirror. With front the newest record stands first in its list, which decides the
 * order in which new customers are named later.
 */
const enter = (context: HostContext, key: string, record: object) =>
  savePatch(context, { changes: { [key]: { upsert: [JSON.stringify(record)], front: true } }, sets: {} } as never);

/**
 * The fingerprint joins the number with the PC's data folder: one number given on two PCs means
 * two sales, while a bill that comes back out of a backup is still the same one. The changes are
 * spread last, so they can replace a default or add fields such as an exchange.
 */
function sell(context: HostContext, id: string, total: number, code = "U", changes: Partial<SaleOrder> = {}): void {
  // The product number stays 1 whatever the code is. A test can thus sell an article that has the
  // number of the shop's one but another sku.
  const line = { cartId: "1-", productId: 1, name: "Urea", sku: code, barcode: code, quantity: 1, price: total };
  enter(context, "pos_completed_orders", {
    ...{ id, cashier: "cashier", items: [line], subtotal: total, discount: 0, tax: 0, total, paymentMethod: "Cash" },
    ...{
      status: "completed",
      checkoutFingerprint: `${id} of ${context.dataFolder}`,
      time: iso(),
      // What is sold after a count has the next date.
      businessDate: [today(), value(context, "pos_business_day") ?? ""].sort().at(-1),
      ...changes,
    },
  });
}

const pay = (context: HostContext, id: string, amount: number) =>
  enter(context, "pos_cash_txns", { id, date: today(), amount, direction: "in", head: "Change", method: "cash" });

/** What the Day Close screen of a PC expects in its drawer, which it has counted then. */
async function close(context: HostContext): Promise<number> {
  // A paired PC submits the day close to its server; an unpaired one plans and stores it itself.
  // Either way the amount counted is the amount expected, so no close here leaves a difference.
  const { isPaired, state } = counterOf(context);
  const closes: DayCloseRecord[] = value(context, "pos_day_closes") ?? [];
  const open = value(context, "pos_business_day") ?? today();
  // The earlier closes go in as well, because a day can be counted before it is over: what such a
  // close has counted must not be expected in the drawer a second time.
  const period = openPeriod({ open, today: today() }, closes);
  const all = {
    sales: withTimes(value(context, "pos_completed_orders") ?? []),
    ...{
      returns: withTimes(value(context, "pos_returns") ?? []),
      cash: value(context, "pos_cash_txns") ?? [],
      expenses: value(context, "pos_expenses") ?? [],
    },
  } as never;
  // A paired PC also holds the records of the other counters, so ofCounter narrows them to its
  // own. Without it the server PC in the first test would expect 116 instead of 9, with the old
  // PC's 107 on top. The opening cash is given as 0, so the 500 entered in openOldPc is in none of
  // the expected figures.
  const totals = periodTotals(period, 0, isPaired ? ofCounter(all, state?.counterId ?? null) : all);
  const counted = { date: today(), counted: totals.expected, totals };
  if (isPaired) {
    const action = { kind: "dayClose", opening: 0, takesOffCounted: true, ...counted };
    const answer = await counterMethods.customer(context, { op: "submit", action } as never);
    if (!answer.ok) throw new Error(answer.error);
    return totals.expected;
  }
  // The id is made of the folder and the clock. Two PCs can close at the same moment, but one PC
  // needs a later time.now for each close, which is why tests that close in a loop move the clock
  // on by a millisecond.
  const [id, periodFrom] = [`close ${context.dataFolder} ${time.now}`, new Date(period.from).toISOString()];
  const made = { id, periodFrom, closedAt: iso(), user: "Ayesha", difference: 0, ...counted };
  const lists = { ...(all as object), openDay: open, closes, lastBillDay: null } as never;
  // The plan only says what is to be stored. Its values are turned into text and written together,
  // so the close and the new open day don't come apart.
  const { sets } = closeBusinessDay.plan({ close: made, openDate: open }, lists, new Date(time.now));
  const texts = Object.entries(sets ?? {}).map(([key, set]) => [key, JSON.stringify(set)]);
  context.database.setMany(Object.fromEntries(texts));
  return totals.expected;
}

/** A store at noon: it has closed the day before, and taken 100 since. */
async function openOldPc(daysAgo: number): Promise<TestPc> {
  // The clock is passed as a function, so this PC follows each later change of time.now.
  const pc = openTestPc(undefined, () => time.now);
  onTestFinished(() => pc.stop().then(pc.remove));
  pc.database.setMany({
    backup_path: temporaryFolder(),
    biz_type: "grocery",
    pos_setup_admin: JSON.stringify({ ...ADMIN, passwordHash: "x" }),
    pos_products: JSON.stringify([{ id: 1, name: "Urea", status: "Active" }]),
    pos_variants: JSON.stringify([{ id: 1, productId: 1, sku: "U", barcode: "U", price: 50, cost: 40, stock: 100 }]),
    pos_customers: JSON.stringify([{ id: 5, name: "Aslam", phone: "", formId: "form 5" }]),
  });
  // With daysAgo 1 the clock starts two days back for INV-1 and its close, and stands one day back
  // for all that follows; with 0 it ends at the present. The 1,000 of INV-1 is closed, so 70 + 30
  // = 100 lies in the open drawer, the figure on which the sums below build.
  time.now = Date.now() - (daysAgo + 1) * DAY;
  sell(pc.context, "INV-1", 1_000);
  await close(pc.context);
  time.now += DAY;
  sell(pc.context, "INV-2", 70);
  pay(pc.context, "C1", 30);
  // The opening cash travels in the backup. The first test expects it to stay on this PC and to be
  // gone from the new one.
  pc.database.set("pos_day_openings", JSON.stringify({ [today()]: "500" }));
  return pc;
}

/**
 * The first road imports the backup straight into a server. The other two restore it on the PC,
 * which can sell before it becomes the server, by an import or by the upgrade.
 */
const ROADS = ["brought in", "restored", "restored and upgraded"] as const;

/** Answers where the backup is. */
async function backUp({ context }: TestPc): Promise<string> {
  const chosen = { folder: temporaryFolder(), encrypt: false, password: "", keepCount: "3" };
  const written = await runBackup(context, chosen);
  if (!written.ok) throw new Error(written.error);
  return written.path;
}

/** The new PC, with the shop of the old one's backup: brought in, or as it was restored on the first page. */
async function openNewPc(old: TestPc, road: (typeof ROADS)[number]) {
  const backup = await backUp(old);
  const shop = old.database.entries();
  // Records are compared with the time of the backup, and paidBackSince takes an equal time as
  // before it. One millisecond more puts what the new PC does clearly after it.
  time.now += 1;
  const pc = await openServerPc();
  const { context, ask } = pc;
  // A getter ties this PC to the shared clock. Assigning the number would copy it once, and the PC
  // would stay behind when a test moves on to another day.
  Object.defineProperty(pc.time, "now", { get: () => time.now });
  context.database.set("backup_path", pc.chosen);
  // The order matters: the server is set up, the preview names the backup, and the import takes in
  // what was previewed. When a backup is brought in this happens at once; a restored PC does it in
  // becomeServer, so that it can sell on its own before.
  const bringIn = async (from: "legacyPreview" | "legacyPreviewStaged") => {
    await pc.setUpServer();
    await ask("server", { op: from, password: "" });
    await ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart" });
  };
  if (road === "brought in") {
    context.desktop.dialogs.chooseFile = async () => backup;
    await bringIn("legacyPreview");
  } else {
    // The administrator's entry is taken out before the restore, and exportedAt goes along as the
    // time by which the PC knows the backup it has come from.
    const opened = await openBackup(context, backup, "");
    if (!opened.ok) throw new Error("The backup could not be opened.");
    const { data, exportedAt } = JSON.parse(opened.content);
    const { pos_setup_admin: _, ...shop } = data;
    await restoreBackup(context, shop, { exportedAt });
    // Makes sure that the old PC's opening cash has really come along. Otherwise the first test,
    // which expects it to be gone after the join, would pass without showing anything.
    expect(value(context, "pos_day_openings")).toEqual(value(old.context, "pos_day_openings"));
  }
  return {
    ...pc,
    // A refused answer is handed back whole, so a test that looks for keptApart fails on it
    // instead of taking it for an empty list.
    review: async () => {
      const answer = await counterMethods.salesReview(context, { op: "salesReview" });
      return answer.ok ? answer.data : answer;
    },
    /** What the backup has. */
    shop,
    /** A restored PC sells alone until it becomes the shop's server. */
    async becomeServer() {
      // A PC that was brought in has its shop in the server already and only pairs its own
      // counter. The upgrade is finished after that pairing and not right after its commit.
      const isUpgraded = road === "restored and upgraded";
      if (road === "restored") await bringIn("legacyPreviewStaged");
      if (isUpgraded) {
        await ask("upgrade", { op: "begin" });
        await pc.setUpServer();
        await pc.transfer();
        await ask("upgrade", { op: "commit" });
      }
      await pc.pairOwnCounter();
      if (isUpgraded) await ask("upgrade", { op: "finish" });
    },
  };
}
/**
 * Taken from what openNewPc answers, so the helpers that it adds to the PC are known to join
 * without being written down twice.
 */
type NewPc = Awaited<ReturnType<typeof openNewPc>>;

/** Answers what the administrator was asked before. */
async function join(old: TestPc, { ask, pair }: NewPc): Promise<string> {
  // The old PC's own administrator is put into its session before the pairing, and the cashier
  // takes over once it is connected.
  const { admin } = storedAccounts(old.database);
  old.context.session.user = admin as never;
  await ask("server", { op: "counterCreate", name: TILL });
  let question = "";
  // A pairing that needs a confirmation is rejected with the question as its message, and the
  // check is then repeated as confirmed. Where nothing is asked the answer stays empty, as for the
  // laptop below. Another failure would also end up as the question, so tests that matter compare
  // the text.
  await pair(old, TILL).catch(async (error: Error) => {
    question = error.message;
    await old.pairing("check", { confirmed: true });
  });
  // The administrator gives the cashier a password, which the cashier changes over the till's own
  // link. The second sign-in uses the new one, and the session that it leaves is the one in which
  // the tests go on selling and closing.
  await ask("users", { op: "userCreate", username: "till", password: TEST_PASSWORD, counterId: TILL });
  await sessionMethods.login(old.context, { username: "till", password: TEST_PASSWORD, role: "cashier" });
  await old.counter.link.ask("setPassword", { current: TEST_PASSWORD, password: "secret-2" });
  await sessionMethods.login(old.context, { username: "till", password: "secret-2", role: "cashier" });
  return question;
}

/** Its server gets no question of this name any more. */
function cutOff({ counter: { link } }: TestPc, question: string) {
  // The original is bound before the spy takes its place; otherwise the replacement would call
  // itself. The question is refused before it leaves the PC, so the server never learns of it.
  const asked = link.ask.bind(link);
  return vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    if (name === question) throw new NoAnswer(true, new Error("The cable is out."));
    return asked(name, body as never) as never;
  });
}

const caughtUp = async (context: HostContext) => {
  // Two things have to be over: nothing of this PC waits to be sent, and a refresh reports nothing
  // more to fetch. After the first alone, the lists could still lack what the other PC has sold.
  const { counts } = context.database.queries.counterWork;
  await expect.poll(counts, { timeout: 20_000 }).toMatchObject({ waiting: 0 });
  const refresh = () => counterMethods.customer(context, { op: "refresh" } as never);
  await expect.poll(refresh, { timeout: 20_000 }).toMatchObject({ ok: true, data: { more: false } });
};

test.each(ROADS)(
  "an old PC joins the shop that was %s from its backup of today: each drawer is asked for what lies in it",
  async (road) => {
    const old = await openOldPc(0);
    const next = await openNewPc(old, road);
    await next.becomeServer();
    sell(old.context, "INV-3", 5);
    sell(next.context, "INV-900", 9);
    // INV-2 was in the backup, so the shop has it already. Only INV-3, sold for 5 after the
    // backup, is new to it.
    expect(await join(old, next)).toBe(`1 cash bill of this PC for Rs. 5 will be added to the shop.\n\n${PUT_RIGHT}`);
    await caughtUp(old.context);
    sell(old.context, "INV-2-1", 2);
    await caughtUp(old.context);
    await caughtUp(next.context);
    expect(await close(next.context)).toBe(9);
    // From before the backup come 70 + 30, then 5 from before the join and 2 from after it: 107.
    // The server PC keeps its own 9, although its shop began with the same 100.
    expect(await close(old.context)).toBe(107);
    // Now that it has worked there, it changes the shop's records by commands alone.
    const asked = { closes: [], records: [], isInUse: true };
    expect(await old.counter.link.ask("ownAgain", asked)).toEqual({ isOwn: false });
    // The opening cash lies in the old PC's drawer, so it is gone here and stays there.
    expect(value(next.context, "pos_day_openings") ?? {}).toEqual({});
    expect(value(old.context, "pos_day_openings")).toEqual({ [today()]: "500" });
  },
);

test("both PCs have given the same numbers: each drawer is asked for what lies in it, and no bill is lost", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "restored");
  await next.becomeServer();
  // The old PC sells for 10, 11 and 12, the new one for 100, 101 and 102, under the same three
  // numbers. The totals alone tell later whose bill is whose.
  for (const [place, id] of ["INV-3", "INV-4", "INV-5"].entries()) {
    sell(old.context, id, 10 + place);
    sell(next.context, id, 100 + place);
  }
  // An exchange credit of yesterday, paid back today.
  const given = { id: "R1", originalOrderId: "INV-4", type: "full", items: [], refundTotal: 11, cashRefund: 11 };
  const paid = { exchangeSettled: PAID_BACK, exchangeSettledAt: iso(), exchangeSettledDate: today() };
  const yesterday = { time: new Date(time.now - DAY).toISOString(), businessDate: calendarBusinessDay(time.now - DAY) };
  const credit = { key: "pos_returns", id: "R1", data: JSON.stringify({ ...given, ...yesterday, ...paid }) } as const;
  // The return is written with mirror, so it stands in the list as a finished record and isn't
  // sent as a new change of this PC.
  old.database.mirror([credit], (_key, record) => record);
  // The shop's former program didn't sign its bills.
  const [edited] = old.database.rows("pos_completed_orders", ["INV-1"]);
  // JSON.stringify leaves out a field that is undefined, so the bill has no fingerprint at all.
  // Its total of 999 must not replace the shop's 1,000, nor bring in a second INV-1.
  const unsigned = JSON.stringify({ ...edited, total: 999, checkoutFingerprint: undefined });
  old.database.mirror([{ key: "pos_completed_orders", id: "INV-1", data: unsigned }], (_key, record) => record);
  // The two bills to be added are INV-3 and INV-5, 10 + 12 = 22. INV-4 was given back, so it isn't
  // among them and is kept apart together with its return.
  expect(await join(old, next)).toMatch(/^The shop lacks 2 entries .*\n\n2 cash bills of this PC for Rs\. 22 will be/);
  await caughtUp(old.context);
  await caughtUp(next.context);
  const bills: SaleOrder[] = value(next.context, "pos_completed_orders");
  // The shop's own bill keeps the number. The old PC's one gets a B behind it and remembers in
  // numberOnPaper what the customer's receipt says.
  expect(bills.map(({ id, total, numberOnPaper }) => [id, total, numberOnPaper]).sort()).toEqual([
    ["INV-1", 1_000, undefined],
    ["INV-2", 70, undefined],
    ["INV-3", 100, undefined],
    ["INV-3B", 10, "INV-3"],
    ["INV-4", 101, undefined],
    ["INV-5", 102, undefined],
    ["INV-5B", 12, "INV-5"],
  ]);
  // Whoever looks after what was given back enters both.
  const { keptApart } = (await next.review()) as { keptApart: KeptApart[] };
  expect(keptApart.flatMap(({ records }) => records)).toMatchObject([
    { list: "pos_completed_orders", id: "INV-4B", goods: "1 × Urea", drawer: { paisa: 1_100 } },
    { list: "pos_returns", number: "INV-4B", drawer: { paisa: -1_100, day: today() } },
  ]);
  // The new PC's three bills, 100 + 101 + 102, and nothing of the old drawer.
  expect(await close(next.context)).toBe(303);
  // 100 from before the backup and 10 + 12 from the added bills. The 11 of INV-4 came in and went
  // out again, so leaving both out doesn't change the drawer.
  expect(await close(old.context)).toBe(122);
});

/** From yesterday on. */
test.each([
  { road: "brought in", closed: "no PC", old: 107, next: 4 },
  { road: "restored", closed: "no PC", old: 107, next: 13 },
  { road: "brought in", closed: "the old PC", old: 2, next: 4 },
  { road: "restored", closed: "the old PC", old: 2, next: 13 },
  // It has counted what lay in the old one's drawer.
  { road: "restored", closed: "the new PC", old: 7, next: 4 },
] as const)("joined a day later to a shop that was $road, after $closed has closed its day", async (each) => {
  // The backup is made a day back, so whatever is sold before the clock is set to the present
  // belongs to the day before the join.
  const old = await openOldPc(1);
  const next = await openNewPc(old, each.road);
  sell(old.context, "INV-3", 5);
  if (each.road === "restored") sell(next.context, "INV-900", 9);
  time.now += HOUR;
  if (each.closed === "the old PC") expect(await close(old.context)).toBe(105);
  // The restored PC is still alone here and counts all that it has: the backup's 100 and its own
  // 9.
  if (each.closed === "the new PC") expect(await close(next.context)).toBe(109);
  time.now = Date.now();
  await next.becomeServer();
  await join(old, next);
  await caughtUp(old.context);
  sell(old.context, "INV-2-1", 2);
  sell(next.context, "INV-901", 4);
  await caughtUp(old.context);
  await caughtUp(next.context);
  const expected = { old: await close(old.context), next: await close(next.context) };
  // If nobody has closed, the old PC has 100 + 5 + 2 = 107; if it has closed itself, only the 2
  // from after the join. If the new PC has counted the 100, then 5 + 2 = 7 are left for the old
  // one. The new PC has 4, and 9 more where it sold INV-900 and hasn't closed since.
  expect(expected).toEqual({ old: each.old, next: each.next });
  const bills = value(next.context, "pos_completed_orders").map(({ id }: { id: string }) => id);
  const made = ["INV-1", "INV-2", "INV-3", "INV-2-1", "INV-901", ...(each.road === "restored" ? ["INV-900"] : [])];
  // However the cash is divided, each bill is in the shop exactly once.
  expect(bills.sort()).toEqual(made.sort());
});

test("a day that both PCs have counted before it was over is asked for by neither of them again", async () => {
  const old = await openOldPc(1);
  expect(await close(old.context)).toBe(100);
  // The day was counted already, so sell gives this bill the next date, and it goes into the
  // backup as part of a period that is still open.
  sell(old.context, "INV-3", 40);
  const next = await openNewPc(old, "restored");
  sell(old.context, "INV-4", 5);
  time.now += HOUR;
  expect(await close(old.context)).toBe(45);
  // Both closes count the 40 of INV-3, as it was in the backup; the old PC counts 5 more for
  // INV-4. After the join neither sum may come up again, so what is left is the 2 sold last, and 0
  // on the new PC.
  expect(await close(next.context)).toBe(40);
  time.now = Date.now();
  await next.becomeServer();
  await join(old, next);
  await caughtUp(old.context);
  sell(old.context, "INV-2-1", 2);
  await caughtUp(old.context);
  expect(await close(old.context)).toBe(2);
  expect(await close(next.context)).toBe(0);
});

// After 14 days the backup is older than the week within which haveDrawerBack takes the PC to be
// in use, and nothing was sold on it since. The old 100 is then no longer expected in its drawer,
// which leaves 2. After one day it still is: 100 + 2.
test.each([
  { road: "restored", days: 14, counted: 109, asked: 2 },
  { road: "brought in", days: 14, counted: 9, asked: 2 },
  // Nobody has taken anything out of its drawer since yesterday.
  { road: "brought in", days: 1, counted: 9, asked: 102 },
] as const)("a PC that nobody has used for $days days joins a shop that was $road", async (each) => {
  const old = await openOldPc(each.days);
  const next = await openNewPc(old, each.road);
  time.now = Date.now();
  await next.becomeServer();
  sell(next.context, "INV-900", 9);
  await caughtUp(next.context);
  // A restored PC has the backup's 100 among its own records and counts 109. One into which the
  // backup was brought counts the 9 it has sold.
  expect(await close(next.context)).toBe(each.counted);
  await join(old, next);
  await caughtUp(old.context);
  sell(old.context, "INV-2-1", 2);
  await caughtUp(old.context);
  expect(await close(old.context)).toBe(each.asked);
});

test("a till says only whose drawer records lie in, and nothing of it counts while it is blocked", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "restored");
  await next.becomeServer();
  const { link } = old.counter;
  const asked = link.ask.bind(link);
  const sent: unknown[] = [];
  // The request is kept and then fails, so the shop doesn't yet give anything back, and the test
  // can send requests of its own through asked.
  const broken = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    if (name !== "ownAgain") return asked(name, body as never) as never;
    sent.push(body);
    throw new NoAnswer(true, new Error("The program ends."));
  });
  await join(old, next);
  // To a server of the version before, a request is unreadable without it.
  expect(sent).toContainEqual(expect.objectContaining({ removed: [] }));
  // As tills of that version ask.
  const closes = value(old.context, "pos_day_closes").map(({ id }: DayCloseRecord) => id);
  // The request claims 9,000 for a payment of 30 and names it as removed too. The shop follows
  // neither and changes only the counter to which the record belongs.
  const cash = { list: "pos_cash_txns", ids: ["C1"], asHere: [{ id: "C1", date: today(), amount: 9_000 }] };
  const sale = { list: "pos_completed_orders", ids: ["INV-2"] };
  const request = { records: [cash, sale], removed: ["C1"], closes, openDay: today(), isInUse: true };
  const drawers = async () => {
    await caughtUp(next.context);
    return value(next.context, "pos_cash_txns");
  };
  const block = (blocked: boolean) => next.ask("server", { op: "counterSetBlocked", counterId: TILL, blocked });
  await block(true);
  // While the counter is blocked the same request changes nothing, and the payment stays with the
  // server's own counter.
  expect(await asked("ownAgain", request as never)).toEqual({ isOwn: false });
  expect(await drawers()).toMatchObject([{ id: "C1", amount: 30, counterId: "Main PC" }]);
  await block(false);
  expect(await asked("ownAgain", request as never)).toEqual({ isOwn: true });
  expect(await drawers()).toMatchObject([{ id: "C1", amount: 30, counterId: TILL }]);
  broken.mockRestore();
});

test("of a day that the old PC has mailed before it joins, the server PC's mails call new what else was sold", async () => {
  const old = await openOldPc(1);
  const clock = () => time.now;
  const before = new TestOwner({ database: old.database, clock });
  await before.hear();
  const next = await openNewPc(old, "restored");
  sell(old.context, "INV-3", 5);
  sell(next.context, "INV-900", 9);
  time.now += HOUR;
  await close(old.context);
  await before.hear();
  // The 1,000 of the first day, then 70 + 5 of the day closed just now. The payment of 30 is cash
  // but no sale.
  expect(before.knows.sold).toBe(1_075);
  time.now = Date.now();
  await next.becomeServer();
  const owner = new TestOwner({ database: next.context.database, clock });
  await caughtUp(next.context);
  expect(await owner.hear()).toEqual([]);
  await join(old, next);
  await caughtUp(old.context);
  await caughtUp(next.context);
  // The join brings in INV-3 and the old PC's close, both of a day already told, so no mail may
  // come of it.
  expect(await owner.hear()).toEqual([]);
  sell(old.context, "INV-2-1", 2);
  sell(next.context, "INV-901", 4);
  for (const { context } of [old, next]) {
    await caughtUp(context);
    await close(context);
    await caughtUp(next.context);
    await owner.hear();
  }
  // 9 from INV-900, which no earlier mail has told, and then 2 + 4. The old PC's 75 of that day
  // must not be in it.
  expect(owner.knows.sold).toBe(15);
});

test("what the only PC has mailed of a day before it became the server PC is called new in no later mail", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "restored and upgraded");
  const owner = new TestOwner({ database: next.context.database, clock: () => time.now });
  // The second one is the first count of the next date.
  for (const total of [3, 9]) {
    time.now += 1;
    sell(next.context, `INV-${total}`, total);
    time.now += 1;
    await close(next.context);
    await owner.hear();
  }
  // The first close tells 70 + 3, the second one the 9. Becoming the server and selling for 4 must
  // then give 86; telling the day again would give more.
  expect(owner.knows.sold).toBe(82);
  await next.becomeServer();
  time.now += HOUR;
  sell(next.context, "INV-901", 4);
  await caughtUp(next.context);
  await close(next.context);
  await caughtUp(next.context);
  await owner.hear();
  expect(owner.knows.sold).toBe(86);
});

test("what a second count has told of the next day before the backup is called new in no mail after the old PC has joined", async () => {
  const old = await openOldPc(0);
  const clock = () => time.now;
  const before = new TestOwner({ database: old.database, clock });
  // The first round closes today, so the 40 and the 50 get the next date and are told in counts of
  // their own. That makes 70 + 3 + 40 + 50 = 163 before the backup, and the shop may tell only the
  // 2 sold after it.
  for (const total of [3, 40, 50]) {
    time.now += 1;
    sell(old.context, `INV-${total}`, total);
    time.now += 1;
    await close(old.context);
    await before.hear();
  }
  const next = await openNewPc(old, "restored");
  await next.becomeServer();
  const owner = new TestOwner({ database: next.context.database, clock });
  await join(old, next);
  await caughtUp(old.context);
  sell(old.context, "INV-2-1", 2);
  await caughtUp(old.context);
  expect(await close(old.context)).toBe(2);
  await caughtUp(next.context);
  await owner.hear();
  expect([before.knows.sold, owner.knows.sold]).toEqual([163, 2]);
});

test("what is new on the old PC is named once, whoever was renamed isn't, and its bills come in all the same", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  // Customer 5 gets another name in the shop. The old PC still has the former one, and must not
  // report him as somebody whom the shop lacks.
  const renamed = { ...profileOf("Aslam Khan"), localId: 5, expectedRevision: 1 };
  const answer = await counterMethods.customer(next.context, { op: "submit", action: renamed } as never);
  if (!answer.ok) throw new Error(answer.error);
  const names = Array.from({ length: 12 }, (_, place) => `Customer ${place + 1}`);
  for (const [place, name] of names.entries()) {
    enter(old.context, "pos_customers", { id: 6 + place, name, phone: "", formId: name });
  }
  const [bill] = old.database.rows("pos_completed_orders", ["INV-2"]);
  // The bill was changed from 100 to 70 after the backup. The shop doesn't take the edit over but
  // keeps it apart as 30 less in the drawer, which is the -3,000 paisa below.
  const edited = { ...bill, billEdits: [{ id: "E1", time: iso(), before: { ...bill, total: 100 } }] };
  const row = { key: "pos_completed_orders", id: "INV-2", data: JSON.stringify(edited) } as const;
  old.database.mirror([row], (_key, record) => record);
  sell(old.context, "INV-3", 5);
  // Both PCs have given this number.
  for (const { context } of [old, next]) sell(context, "INV-4", 6);
  // The newest customer stands first in the list, so the names run from 12 down to 3. The question
  // stops at ten and only counts the other two.
  const named = names
    .toReversed()
    .slice(0, 10)
    .map((name) => `“${name}”`);
  const question = await join(old, next);
  expect(question).toBe(
    `${named.join(", ")}, and 2 more of this PC are not in the shop database.\n\nThe shop also lacks 1 entry of this PC, such as bills on credit, payments and purchases.\n\n2 cash bills of this PC for Rs. 11 will be added to the shop. Write down what is named here: afterwards no list has it. Enter everything else again after connecting.\n\n${PUT_RIGHT}`,
  );
  await caughtUp(old.context);
  const { keptApart } = (await next.review()) as { keptApart: KeptApart[] };
  expect(keptApart).toMatchObject([{ records: [{ list: "requests", drawer: { paisa: -3_000, day: today() } }] }]);
  // 70 + 30 from the backup, then 5 for INV-3 and 6 for the old PC's INV-4, which is added
  // although the shop has a bill of that number.
  expect(await close(old.context)).toBe(111);
});

const profileOf = (name: string) => ({
  ...{ kind: "profile", profile: { name, phone: "", address: "", city: "", status: "Active", creditLimit: 0 } },
  opening: { amount: 0, side: "due", date: "" },
});

test("a debt that was entered by hand and a purchase that was cancelled on the old PC since its backup are told", async () => {
  const old = await openOldPc(0);
  const purchase = {
    id: "P1",
    invoice: "1",
    supplier: "Madina",
    date: today(),
    items: [],
    totalCost: 50,
    status: "Received",
  };
  // Entered before the backup, so the shop knows the purchase as received. Its cancellation comes
  // later, and the shop learns of it by the cash that came back.
  enter(old.context, "pos_purchases", purchase);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  const made = { date: today(), createdAt: iso(), refNo: "1" };
  const debt = { party: "customer", partyId: "5", type: "adjustment", debit: 70, credit: 0, description: "Old debt" };
  enter(old.context, "pos_ledger_txns", { id: "L1", documentId: "L1", ...made, ...debt });
  enter(old.context, "pos_purchases", { ...purchase, status: "Cancelled" });
  const back = {
    direction: "in",
    amount: 50,
    head: "Supplier Payment",
    method: "cash",
    description: "Reverse purchase 1",
  };
  // The documentId ties the cash to the purchase. Together with the debt it makes the two entries
  // that the shop lacks.
  enter(old.context, "pos_cash_txns", { id: "C9", documentId: "P1", ...made, ...back });
  expect(await join(old, next)).toMatch(/^The shop lacks 2 entries of this PC/);
  await caughtUp(old.context);
  const { keptApart } = (await next.review()) as { keptApart: KeptApart[] };
  expect(keptApart.flatMap(({ records }) => records.map(({ goods }) => goods))).toEqual([
    "Debit: Old debt",
    "In: Reverse purchase 1",
  ]);
});

test("of goods that were exchanged since the backup, the till is told by how much its drawer is short until they are entered again", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  const when = { time: iso(), businessDate: today() };
  const settled = { exchangeSettled: "INV-3", exchangeSettledAt: when.time, exchangeSettledDate: when.businessDate };
  const given = { id: "R1", originalOrderId: "INV-1", type: "partial", items: [], refundTotal: 50, exchangeCredit: 50 };
  enter(old.context, "pos_returns", { ...given, ...settled, exchangeSaleTotal: 70, cashRefund: 0, ...when });
  const exchange = { returnId: "R1", orderId: "INV-1", amount: 50 };
  // The new goods cost 70, of which the credit covers 50, so 20 was paid in cash.
  sell(old.context, "INV-3", 70, "U", { exchange, payments: { cash: 20, card: 0, online: 0 } as never });
  const inDrawer = 100 + 20;
  await join(old, next);
  await caughtUp(old.context);
  const { keptApart } = (await next.review()) as { keptApart: KeptApart[] };
  expect(keptApart.flatMap(({ records }) => records)).toMatchObject([{ id: "R1", drawer: { paisa: -5_000 } }]);
  // The shop has the bill of 70 but not the return that covers 50 of it. Until the return is
  // entered, the close expects 100 + 70 = 170 while 120 lies there; the -5,000 paisa kept apart
  // tell this gap.
  expect(await close(old.context)).toBe(inDrawer + 50);
});

test("what the old PC has sold under the number of an article that is another one now comes off its stock nowhere", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  sell(old.context, "INV-3", 6, "Z");
  await join(old, next);
  await caughtUp(old.context);
  await caughtUp(next.context);
  // The bill names product 1 with the sku Z, but that number is the article U in the shop. Going
  // by the number alone would take a piece off the wrong stock.
  for (const { context } of [old, next]) expect(value(context, "pos_variants")).toMatchObject([{ stock: 100 }]);
});

test("a newer backup takes the place of a shop with which PCs were only tried, and the old one joins with all that it has sold", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  const laptop = openTestPc();
  onTestFinished(() => laptop.stop().then(laptop.remove));
  await next.ask("server", { op: "counterCreate", name: "Laptop" });
  await next.pair(laptop, "Laptop");
  // INV-3 is in the newer backup and INV-4 isn't, so after the second import one bill comes from
  // the backup and the other from the old PC.
  sell(old.context, "INV-3", 5);
  time.now += 1;
  const newer = await backUp(old);
  sell(old.context, "INV-4", 6);
  // It is let in, and cut off before it has handed anything over.
  const broken = cutOff(old, "ownAgain");
  await join(old, next);
  await next.ask("server", { op: "stop" });
  broken.mockRestore();
  next.context.desktop.dialogs.chooseFile = async () => newer;
  expect(await next.ask("server", { op: "legacyPreview", password: "" })).toMatchObject({
    inTheWay: expect.stringMatching(/nobody has worked with it yet.*Connect the other PCs again/),
  });
  // The shop already there has to make way, so this import is confirmed, unlike the first one.
  await next.ask("server", { op: "legacyImport", password: "", recoveryPassword: "kept-apart", confirmed: true });
  await next.ask("server", { op: "start" });
  const { note } = old.database.queries.counterWork;
  // The new shop doesn't know the counter that was paired with the former one. Only when the old
  // PC has noticed this can it join again.
  await expect.poll(() => note("lost"), { timeout: 20_000 }).toBe("UNKNOWN_COUNTER");
  await join(old, next);
  await caughtUp(old.context);
  await caughtUp(next.context);
  const bills = value(next.context, "pos_completed_orders").map(({ id }: SaleOrder) => id);
  expect(bills.sort()).toEqual(["INV-1", "INV-2", "INV-3", "INV-4"]);
  expect(await close(old.context)).toBe(111);
});

test("a branch that has begun with the backup of the main shop gets no bill of it when the main shop's old PC becomes its till", async () => {
  const main = await openOldPc(40);
  const branch = await openNewPc(main, "brought in");
  // The clock goes on by 40 days before INV-3 is sold. That is more than the month after which
  // ownBackupOfShop no longer takes the shop for this PC's own, although its backup made it.
  time.now = Date.now();
  await branch.becomeServer();
  enter(main.context, "pos_customers", { id: 6, name: "Bashir", phone: "", formId: "form 6" });
  sell(main.context, "INV-3", 5);
  // All bills of the main shop stay outside: 1,000 + 70 + 5 = 1,075. None of them is asked for at
  // the close either, which gives 0.
  expect(await join(main, branch)).toMatch(/^“Bashir” .* with 3 bills for Rs\. 1,075: the shop doesn't count them\.$/);
  await caughtUp(main.context);
  await caughtUp(branch.context);
  expect(branch.context.database.rows("pos_completed_orders", ["INV-3"])).toEqual([]);
  expect(await close(main.context)).toBe(0);
});

test("a PC on which another shop was restored since its backup joins as a stranger", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  const other = { pos_products: JSON.stringify([{ id: 1, name: "Cement", status: "Active" }]) };
  // The restore puts another shop's records on the PC, so its earlier backups no longer speak for
  // what it holds now.
  await restoreBackup(old.context, { ...other, pos_completed_orders: "[]" }, { exportedAt: iso() });
  sell(old.context, "INV-3", 5);
  expect(await join(old, next)).toMatch(/“Cement” .* with 1 bill for Rs\. 5: the shop doesn't count them\.$/);
  await caughtUp(old.context);
  expect(await close(old.context)).toBe(0);
});

test("a PC on which its own backup was restored is still the shop's own, and is asked for what lies in its drawer", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  sell(old.context, "INV-3", 5);
  const [exportedAt = ""] = backupTimes(old.context);
  const data = next.shop;
  noteBackupTime(old.context, time.now);
  // The restore takes INV-3 away again, as it was sold after this backup. What remains is 100, and
  // INV-4 adds 6.
  await restoreBackup(old.context, data, { exportedAt });
  sell(old.context, "INV-4", 6);
  expect(await join(old, next)).toMatch("1 cash bill of this PC for Rs. 6 ");
  await caughtUp(old.context);
  expect(await close(old.context)).toBe(106);
});

test("a laptop on which the backup was looked at has nothing in its drawer", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  const laptop = openTestPc(undefined, () => time.now);
  onTestFinished(() => laptop.stop().then(laptop.remove));
  laptop.database.set("backup_path", temporaryFolder());
  const data = old.database.entries();
  await restoreBackup(laptop.context, data, { exportedAt: iso() });
  // The laptop has sold nothing and has not made the shop's backup, so there is nothing to ask,
  // and the 100 in its copied records isn't expected from it.
  expect(await join(laptop, next)).toBe("");
  await caughtUp(laptop.context);
  expect(await close(laptop.context)).toBe(0);
});

test("wherever the old PC is cut off while it joins, its next start ends it, and nothing counts twice", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "restored");
  await next.becomeServer();
  sell(old.context, "INV-3", 5);
  const { link } = old.counter;
  const asked = link.ask.bind(link);
  const broken = vi.spyOn(link, "ask").mockImplementation(async (name, body) => {
    // Here the server does answer, and the answer is lost on its way back. The PC has to ask again
    // for something that was already done, which must not count twice.
    const answer = await asked(name, body as never);
    if (name === "ownAgain" || name === "handOver") throw new NoAnswer(true, new Error("The program ends."));
    return answer as never;
  });
  await join(old, next);
  // The join has not come to its end: the shop isn't copied to the old PC yet.
  expect(old.database.queries.counterWork.note("mirrored")).toBeUndefined();
  // Until the shop has the old PC's bills, the new one gives their numbers.
  sell(next.context, "INV-3", 9);
  await caughtUp(next.context);
  broken.mockRestore();
  await caughtUp(old.context);
  await caughtUp(next.context);
  // The old PC's INV-3 for 5 and the new one's INV-3 for 9 both count, each in its own drawer and
  // once.
  expect(await close(old.context)).toBe(105);
  expect(await close(next.context)).toBe(9);
});

test("a PC that was let in by its shop, and connected to another one before it had handed anything over, brings nothing there", async () => {
  const old = await openOldPc(0);
  const next = await openNewPc(old, "brought in");
  await next.becomeServer();
  // The old PC is let in but can't ask for its drawer, so its own records are still waiting when
  // its server goes away.
  const broken = cutOff(old, "ownAgain");
  await join(old, next);
  await next.ask("server", { op: "stop" });
  broken.mockRestore();
  const other = await openTestServer();
  onTestFinished(() => other.close());
  await other.fill({ pos_products: [{ id: 1, name: "Cement", status: "Active" }] });
  // The PC finds out by itself that its server is gone. The pairing with the other shop waits for
  // that.
  await expect.poll(() => old.counter.isCutOff, { timeout: 20_000 }).toBe(true);
  await sessionMethods.login(old.context, { ...(await pairPc(old, other, "Counter 2")), role: "cashier" });
  await caughtUp(old.context);
  // What was waiting for the first shop is dropped. The second one has no bills, and so the PC has
  // none either.
  expect(value(old.context, "pos_completed_orders")).toEqual([]);
});

test("a PC knows its backups by their history, where an older version has made them, back to the last restore", () => {
  const { context, database, stop, remove } = openTestPc();
  onTestFinished(() => stop().then(remove));
  // Places are plain milliseconds: a higher number is a later time, and the histories below run
  // from the newest to the oldest.
  const at = (place: number) => new Date(place).toISOString();
  const made = (place: number, name = "backup") => ({ datetime: at(place), name });
  // This name marks the backup that is made just before a restore. The list of known backups ends
  // there.
  const restored = (place: number) => made(place, "backup (before restore)");
  const known = (...history: object[]) => {
    database.set("backup_history", JSON.stringify(history));
    return backupTimes(context);
  };
  const history = [made(4), made(3), restored(2), made(1)];
  // Counting from the newest, 4 and 3 are known. The restore at 2 ends the list, so neither it nor
  // the backup at 1 belongs to what the PC holds now.
  expect(known(...history)).toEqual([4, 3].map(at));
  noteBackupTime(context, 5);
  // The backup at 5 is known by its note and by the history too, and is listed once.
  expect(known(made(5), ...history)).toEqual([5, 4, 3].map(at));
  // The shop goes back to the older version for a while.
  expect(known(made(6), made(5), ...history)).toEqual([6, 5, 4, 3].map(at));
  // A newer restore cuts off what was known before it: 5 drops out although it was noted, and only
  // 8 is left.
  expect(known(made(8), restored(7), made(6), made(5), ...history)).toEqual([8].map(at));
});
