/*
 * Takes a counter through the loss of its connection, once because its server is gone and once
 * because its pairing file can't be read. While it is cut off the counter goes on selling; then it
 * is compared with a server by code, approved there, and goes on under the name it had. The folder
 * with its database outlives a stop, so a counter opened on the same folder continues from what
 * was stored. Results are read on both sides, in the counter's queue and pairing and in the order
 * records of the server.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { temporaryFolder } from "../database/testShop";
import { copyShop, restoreShop } from "../shopServer/copies/shopCopy";
import { openTestServer, TEST_PASSWORD, type TestServer } from "../shopServer/testServer";
import { cashierOf, openTestPc, pairPc, sellForCash, type TestPc } from "./testCounter";

vi.mock("../backup/runTask", () => import("../backup/testTasks"));

const TILL = "Counter 1";
const CASHIER = cashierOf(TILL);
/**
 * A day behind the calendar, so that an open day that was kept can be told from one that has moved
 * on to today.
 */
const YESTERDAY = calendarBusinessDay(Date.now() - 24 * 3_600_000);
const PASSWORD = "older-than-the-till";

/**
 * A key that isn't stored gives null here instead of a parse error.
 */
const stored = (pc: TestPc, key: string) => JSON.parse(pc.database.get(key) ?? "null");
const queue = (pc: TestPc) => pc.database.queries.counterWork.counts();

const sell = (pc: TestPc, id: string) => sellForCash(pc, TILL, id, YESTERDAY);

/** A counter that was paired since the copy, with yesterday still open and a bill that its server never got. */
async function openCounter(server: TestServer): Promise<TestPc> {
  const pc = openTestPc();
  pc.database.set("backup_path", temporaryFolder());
  await pairPc(pc, server, TILL);
  // The open day is set at the server under the till's name and comes to the counter with its
  // copy. The poll holds back the first bill until it is there.
  await server.store.change(async (turn) => turn.setValue("pos_business_day", JSON.stringify(YESTERDAY), TILL));
  await expect.poll(() => stored(pc, "pos_business_day"), { timeout: 10_000 }).toBe(YESTERDAY);
  await sell(pc, "INV-2-1");
  // Two different waits: nothing is left to send, and then nothing of the history is left to
  // fetch.
  await expect.poll(() => queue(pc).waiting).toBe(0);
  await expect.poll(() => pc.counter.isBehind("history")).toBe(false);
  return pc;
}

const isCutOff = (pc: TestPc) => expect.poll(() => pc.counter.isCutOff, { timeout: 10_000 }).toBe(true);

/**
 * The first call, with the address alone, answers with a code; the second hands that code back
 * with the same address. This only settles which server is meant, and approve has to follow.
 */
async function compare(pc: TestPc, { url }: TestServer): Promise<void> {
  const { code } = await pc.pairing("configure", { url });
  await pc.pairing("configure", { url, code });
}

/**
 * Plays both sides. The counter asks, the server's pending list gives the request id, and the
 * approval code comes from the counter's own status. The first pending request is taken, so no
 * other may be waiting at that server.
 */
async function approve(pc: TestPc, { shop }: TestServer): Promise<void> {
  await pc.pairing("requestApproval", { counterId: TILL });
  const [request] = await shop.counters.pending();
  const { again } = await pc.pairing("status", {});
  await shop.counters.approve(request?.requestId ?? "", again?.approvalCode ?? "");
  await pc.pairing("checkApproval", {});
}

test("a counter whose server is lost goes on with another one, and killed in the middle it has the one or the other", async () => {
  const servers = await Promise.all([openTestServer(), openTestServer(), openTestServer()]);
  onTestFinished(() => Promise.all(servers.map((server) => server.close())).then(() => undefined));
  const [lost, restored, other] = servers;
  await lost.fill({ pos_products: [{ id: 1, name: "Urea", status: "Active" }] });
  await lost.pair("Main PC");
  const openDays = { "Main PC": YESTERDAY, "Counter 0": YESTERDAY };
  for (const [counter, day] of Object.entries(openDays)) await lost.fill({ pos_business_day: day }, counter);
  const copy = join(temporaryFolder(), "shop.kvrodb");
  // The order decides what the copy lacks. The open days are filled in before it and the day
  // closes after it, so a restored shop still has yesterday open for both counters, though the
  // lost server has closed it.
  await copyShop(lost.store, copy, PASSWORD);
  for (const counter of Object.keys(openDays)) {
    await lost.fill({ pos_day_closes: [{ id: `of ${counter}`, date: YESTERDAY, totals: {} }] }, counter);
  }
  let pc = await openCounter(lost);
  onTestFinished(() => pc.stop().then(() => pc.remove()));
  // Opens the same folder again, as a restart would. It replaces `pc`, so the cleanup above stops
  // and removes whichever one was opened last.
  const start = () => {
    pc = openTestPc(pc.folder);
  };
  // Who stands before a counter can't take it away from a server that answers.
  await expect(pc.pairing("configure", { url: restored.url })).rejects.toThrow("goes on with it");
  await lost.door.close();
  await isCutOff(pc);
  await sell(pc, "INV-2-2");

  await compare(pc, restored);
  // An empty server can't take over a counter, so the copy has to be restored before the request
  // is made again.
  await expect(pc.pairing("requestApproval", { counterId: TILL })).rejects.toThrow("still empty");
  await restoreShop(restored.store, copy, PASSWORD, new AbortController().signal);
  restored.shop.forget();
  expect(await pc.pairing("available", {})).toMatchObject({ ownCounter: TILL });
  for (const name of ["Counter 0", TILL]) await restored.shop.counters.add(name);
  // Somebody has gone on with the day of one of the others.
  await restored.fill({ pos_expenses: [{ id: "tea", amount: 5, date: YESTERDAY }] }, "Counter 0");
  // It keeps its name.
  const { availableCounters = [], ...shop } = await pc.pairing("available", {});
  expect([availableCounters[0]?.name, shop]).toEqual([TILL, { isEmpty: false, isOtherShop: false }]);
  await approve(pc, restored);

  const old = { server: pc.counter.pairing.kept.server, registration: pc.counter.pairing.kept.registration };
  expect(old.server?.url).toBe(lost.url);
  const kill = () => {
    throw new Error("killed");
  };
  const { pairing } = pc.counter;
  // Bound before the spy takes its place, or the mock would call itself.
  const change = pairing.change.bind(pairing);
  // Lets each change through but the one that carries a registration. That one throws before it is
  // stored, like a program killed just before it belongs to the new server.
  vi.spyOn(pairing, "change").mockImplementation((next) => (next.registration ? kill() : change(next)));
  pc.context.log.error = () => undefined;
  await expect(pc.pairing("begin", { counterId: TILL })).rejects.toThrow();
  await pc.stop();
  start();
  // Nothing is half done: the old server and the old registration are both still kept, and the
  // begun request waits as pending for a retry.
  expect(pc.counter.pairing.kept).toMatchObject(old);
  await isCutOff(pc);
  expect((await pc.pairing("status", {})).again).toMatchObject({ pending: true, phase: "submitting" });

  // This time the kill comes a step later, when the new pairing is stored but the link isn't
  // reopened yet. The next start therefore finds the new server.
  vi.spyOn(pc.counter.link, "reopen").mockImplementation(kill);
  pc.context.log.error = () => undefined;
  await expect(pc.pairing("retry", {})).rejects.toThrow();
  await pc.stop();
  start();
  expect(pc.counter.pairing.kept).toMatchObject({ server: { url: restored.url }, registration: { counterId: TILL } });

  // What the copy lacks is there, on the day that was still open.
  const there = () =>
    restored.store.query("SELECT id, counter, day FROM records WHERE list = 'pos_completed_orders' ORDER BY id");
  const own = { counter: TILL, day: expect.any(String) };
  // INV-2-1 had left the queue long ago, for the lost server had taken it. The copy is older than
  // that bill, so it must arrive here again, together with INV-2-2 from the time without a server.
  await expect.poll(there, { timeout: 20_000 }).toEqual([
    { id: "INV-2-1", ...own },
    { id: "INV-2-2", ...own },
  ]);
  await expect.poll(() => queue(pc), { timeout: 10_000 }).toEqual({ waiting: 0, refused: 0 });
  const openDay = (counter: string) => JSON.parse(restored.store.value("pos_business_day", counter)?.text ?? "");
  // What the lost server PC had closed after the copy isn't counted again.
  expect(["Main PC", "Counter 0", TILL].map(openDay)).toEqual([calendarBusinessDay(Date.now()), YESTERDAY, YESTERDAY]);
  expect(stored(pc, "pos_business_day")).toBe(YESTERDAY);
  expect(pc.counter.isCutOff).toBe(false);

  // Another shop is told nothing of all that.
  await restored.shop.people.add(CASHIER, TEST_PASSWORD, { counter: TILL, isTemporary: false });
  await sell(pc, "INV-2-3");
  await expect.poll(() => queue(pc).waiting).toBe(0);
  await restored.door.close();
  await isCutOff(pc);
  await sell(pc, "INV-2-4");
  await other.fill({ pos_products: [{ id: 1, name: "Soap", status: "Active" }] });
  await other.shop.counters.add(TILL);
  await compare(pc, other);
  expect(await pc.pairing("available", {})).toMatchObject({ isOtherShop: true });
  await approve(pc, other);
  expect(await pc.pairing("begin", { counterId: TILL })).toEqual({ phase: "complete" });
  // INV-2-4 was still waiting when the counter changed shops. It ends as the one refused bill, and
  // the query below shows that the other shop has stored no order.
  await expect.poll(() => queue(pc), { timeout: 20_000 }).toEqual({ waiting: 0, refused: 1 });
  await expect.poll(() => stored(pc, "pos_products"), { timeout: 10_000 }).toMatchObject([{ name: "Soap" }]);
  expect(await other.store.query("SELECT 1 FROM records WHERE list = 'pos_completed_orders'")).toEqual([]);
  expect(stored(pc, "pos_business_day")).toBe(calendarBusinessDay(Date.now()));
}, 120_000);

test("a counter whose data came to another PC opens there, and is connected again with all that it has sold", async () => {
  const server = await openTestServer();
  onTestFinished(() => server.close());
  const { folder, ...left } = await openCounter(server);
  await left.stop();
  // What Windows has protected for one PC, no other one can read.
  writeFileSync(join(folder, "counter-pairing"), "protected elsewhere");
  // The message is written while the counter opens, so the spy has to stand before that.
  const told = vi.spyOn(console, "error").mockReturnValue();
  const pc = openTestPc(folder);
  onTestFinished(() => pc.stop().then(() => pc.remove()));
  expect(told).toHaveBeenCalledWith("counter-pairing can't be read on this PC.", undefined);
  told.mockRestore();
  await isCutOff(pc);
  await sell(pc, "INV-2-2");

  // The till's name still belongs to the registration that this PC can't read, so the server
  // replaces it before the counter asks anew.
  await server.shop.counters.replace(TILL);
  await compare(pc, server);
  await approve(pc, server);
  await pc.pairing("begin", { counterId: TILL });
  await expect.poll(() => queue(pc).waiting, { timeout: 10_000 }).toBe(0);
  const sql = "SELECT id FROM records WHERE list = 'pos_completed_orders' AND counter = $1 ORDER BY id";
  // One bill was sent by the former PC and one was sold here while cut off. Each must be there
  // exactly once.
  expect(await server.store.query(sql, [TILL])).toEqual([{ id: "INV-2-1" }, { id: "INV-2-2" }]);
});
