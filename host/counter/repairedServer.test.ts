import { existsSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { calendarBusinessDay } from "../../shared/day/businessDay";
import { temporaryFolder } from "../database/testShop";
import { pcRole } from "../desktop/pcRole";
import { keepShopServerGoing } from "../serverPc/keepShopServerGoing";
import { copyShop, restoreShop } from "../shopServer/copies/shopCopy";
import { postgresHome } from "../shopServer/database/postgresHome";
import { CountersDoor } from "../shopServer/door/countersDoor";
import { serverFolder } from "../shopServer/program/askProgram";
import { openTestServer, TEST_PASSWORD, type TestServer } from "../shopServer/testServer";
import { openServerPc } from "../shopServer/testServerPc";
import { isServerPc } from "../shopServer/upgradeState";
import { sessionMethods } from "../signIn/session";
import { counterOf } from "./counter";
import { counterMethods } from "./counterMethods";
import { cashierOf, openTestPc, pairPc, sellForCash, type TestPc } from "./testCounter";

vi.mock("../backup/runTask", () => import("../backup/testTasks"));

const PASSWORD = "kept-apart";
const TILL = "Counter 1";
/** A lost server is looked for after some seconds, each time for a while. */
const FOUND = { timeout: 40_000 };

let next: TestServer;
beforeEach(async () => {
  announced.clear();
  next = await openTestServer();
  onTestFinished(() => next.close());
});

/** Who is found on the network: the real one has the servers of other tests as well, each of which would be asked. */
const announced = vi.hoisted(() => new Set<string>());
vi.mock("./findServers", () => ({
  announcedAddresses: async () => [...announced],
  findServers: async () => [...announced].map((url) => ({ url, code: "" })),
}));

async function bringBack(copy: string): Promise<void> {
  await restoreShop(next.store, copy, PASSWORD, new AbortController().signal);
  next.shop.forget();
}

const sell = (pc: TestPc, id: string) => sellForCash(pc, TILL, id);

const billsAt = async ({ store }: TestServer) =>
  (await store.query<{ id: string }>("SELECT id FROM records WHERE list = 'pos_completed_orders' ORDER BY id")).map(
    ({ id }) => id,
  );

test("a counter never goes back to the shop as it was before, unless that goes on there after all", async () => {
  const old = await openTestServer();
  const pc = openTestPc();
  onTestFinished(async () => {
    await pc.stop();
    pc.remove();
    await old.close();
  });
  pc.database.set("backup_path", temporaryFolder());
  await old.fill({ pos_products: [{ id: 1, name: "Urea", status: "Active" }] });
  await pairPc(pc, old, TILL);
  await sessionMethods.login(pc.context, { username: cashierOf(TILL), password: TEST_PASSWORD, role: "cashier" });
  const copy = join(temporaryFolder(), "shop.kvrodb");
  await copyShop(old.store, copy, PASSWORD);

  // The copy knows this counter, which follows its shop by itself.
  await old.door.close();
  await bringBack(copy);
  announced.add(next.url);
  await sell(pc, "INV-2-1");
  await expect.poll(() => billsAt(next), FOUND).toEqual(["INV-2-1"]);
  // The counter of that server PC has sold, too.
  const ofNext = { id: "INV-9000", total: 5, items: [], time: new Date().toISOString(), status: "completed" };
  const today = calendarBusinessDay(Date.now());
  await next.fill({ pos_completed_orders: [ofNext], pos_day_closes: [{ id: "of next", date: today, totals: {} }] });
  await expect.poll(() => pc.database.get("pos_completed_orders"), FOUND).toContain("INV-9000");
  await expect.poll(() => pc.database.get("mc_counter_day_closes"), FOUND).toContain("of next");

  // In the morning the old server is up first. It knows the counter, too.
  announced.clear();
  await next.door.close();
  const door = new CountersDoor(old.shop, old.certificates.forServer());
  onTestFinished(() => door.close());
  const url = `https://127.0.0.1:${await door.open(0)}`;
  announced.add(url);
  await sell(pc, "INV-2-2");
  await expect.poll(() => old.shop.laterMark, FOUND).toBe(next.store.value("server:restored")?.text);
  expect(await pc.pairing("discover", {})).toEqual({ servers: [] });
  // One of an older version doesn't say how its shop stands. This counter knows what it shows.
  const answer = old.shop.answer.bind(old.shop);
  const older = vi.spyOn(old.shop, "answer").mockImplementation(async (name, ...asked) => {
    const given = await answer(name, ...asked);
    return name === "prove" && given.ok
      ? { ok: true, data: { ...(given.data as object), restored: undefined } }
      : given;
  });
  expect(await pc.pairing("discover", {})).toEqual({ servers: [] });
  older.mockRestore();
  const { code } = await pc.pairing("configure", { url });
  await pc.pairing("configure", { url, code });
  await expect(pc.pairing("available", {})).rejects.toThrow("as it was before");
  expect(await billsAt(old)).toEqual([]);

  await old.fill({ pos_business_day: today });
  await old.shop.stayHere();
  expect(old.shop.laterMark).toBeUndefined();
  // No stranger who has a backup can name a mark that no later one could follow.
  const shop = old.store.value("server:shop")?.text ?? "";
  const said = { shop, restored: "9999-12-31T23:59:59.999Z" };
  expect(await old.shop.answer("wentOn", said, { from: "", isServerPc: false })).toMatchObject({ ok: true });
  expect(old.shop.laterMark).toBeUndefined();
  await expect.poll(() => billsAt(old), FOUND).toEqual(["INV-2-1", "INV-2-2"]);
  // What is on paper from there is given to nobody again.
  const lastOfFirst = () => pc.counter.refreshState().then(() => pc.counter.state?.lastOfFirst);
  await expect.poll(lastOfFirst, FOUND).toBeGreaterThan(9_000);
  // The day that was closed there is open here, with other cash in another drawer.
  expect(old.store.value("pos_business_day", "Main PC")?.text).toBe(JSON.stringify(today));
}, 180_000);

test("a server PC that was repaired becomes a counter of its shop, with all that only it has", async () => {
  const { context, database, ask, ...steps } = await openServerPc();
  database.set("backup_path", temporaryFolder());
  await steps.setUpServer();
  await steps.pairOwnCounter();
  const hire = (name: string) =>
    counterMethods.customer(context, {
      ...{ op: "submit" },
      action: {
        ...{ kind: "office", entity: "employee", id: null, expectedRevision: null, voided: false },
        data: { name, phone: "", role: "Helper", baseSalary: 30_000, joinDate: "2026-01-01", status: "Active" },
      },
    });
  expect(await hire("Bilal")).toMatchObject({ ok: true });
  context.desktop.dialogs.chooseSaveFile = async () => join(steps.chosen, "shop.kvrodb");
  const { filePath = "" } = await ask("server", { op: "backup", password: PASSWORD });
  expect(await hire("Sana")).toMatchObject({ ok: true });
  const read = (key: string) => JSON.parse(database.get(key) ?? "[]") as { name?: string; id: string }[];
  await expect.poll(() => read("pos_employees").length).toBe(2);
  await expect.poll(() => database.get("pos_activity_log")).toContain("Sana");
  expect(await ask("server", { op: "elsewhere" })).toEqual({ isElsewhere: false });

  await bringBack(filePath);
  await next.shop.counters.add("Counter 3");
  announced.add(next.url);
  const isElsewhere = () => ask("server", { op: "elsewhere" });
  await expect.poll(isElsewhere, FOUND).toEqual({ isElsewhere: true });
  // The other one was only tried out: the owner goes on here.
  await ask("server", { op: "stayHere" });
  expect(await isElsewhere()).toEqual({ isElsewhere: false });
  await expect.poll(() => hire("Omar"), FOUND).toMatchObject({ ok: true });
  await next.shop.stayHere();
  await expect.poll(isElsewhere, FOUND).toEqual({ isElsewhere: true });
  const pairing = (request: object) => ask("pairing", request as never);
  const connect = async (url: string) => {
    const { code } = await pairing({ op: "configure", url });
    await pairing({ op: "configure", url, code });
  };
  // It takes no other server for that of its shop, itself least of all.
  const { url: own } = await ask("server", { op: "status" });
  await connect(own ?? "");
  await expect(pairing({ op: "available" })).rejects.toThrow("not brought back there");
  await connect(next.url);
  await pairing({ op: "requestApproval", counterId: "Counter 3" });
  const [request] = await next.shop.counters.pending();
  expect(request).toMatchObject({ wasServer: true });
  const { again } = (await pairing({ op: "status" })) as { again?: { approvalCode?: string } };
  await next.shop.counters.approve(request?.requestId ?? "", again?.approvalCode ?? "");
  await pairing({ op: "checkApproval" });
  // What can't be stored changes nothing: this PC keeps the shop, and its administrator stays signed in.
  const counter = counterOf(context);
  vi.spyOn(counter.pairing, "follow").mockImplementationOnce(() => {
    throw new Error("The disk is full.");
  });
  await expect(pairing({ op: "begin", counterId: "Counter 3" })).rejects.toThrow();
  expect([counter.link.isOwnServer, context.session.user?.role]).toEqual([true, "admin"]);
  // Killed before its own server was put away, it does that with its next start.
  vi.spyOn(counter, "retireServer").mockResolvedValueOnce();
  expect(await pairing({ op: "begin", counterId: "Counter 3" })).toEqual({ phase: "complete" });
  expect(isServerPc(context)).toBe(true);
  onTestFinished(keepShopServerGoing(context).close);
  await expect.poll(() => isServerPc(context), FOUND).toBe(false);

  expect([pcRole(context), context.session.user]).toEqual(["counter", null]);
  expect(existsSync(join(postgresHome(serverFolder(context)).data, "PG_VERSION"))).toBe(true);
  const employees = () =>
    next.store.query("SELECT data::json ->> 'name' AS name FROM records WHERE list = 'pos_employees' ORDER BY 1");
  await expect.poll(employees, FOUND).toEqual(["Bilal", "Omar", "Sana"].map((name) => ({ name })));
  await expect.poll(() => read("pos_employees"), FOUND).toEqual([]);
  expect(read("pos_activity_log").filter((entry) => JSON.stringify(entry).includes("Sana"))).toEqual([]);
}, 180_000);
