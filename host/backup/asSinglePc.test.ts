/*
 * Checks how the records of a shop with several counters come back on another PC. restoreOn backs
 * such a shop up, opens a second database in a folder of its own and restores there in the role of
 * a single PC or of the server. The tests then look for the counters' marks and at the open day.
 * openDayAfterAll and closesForAll are also called directly, with short lists of day closes.
 */
import { expect, test, vi } from "vitest";
import type { HostContext } from "../context";
import { openTestShop, readList, temporaryFolder } from "../database/testShop";
import { keepPcRole } from "../desktop/pcRole";
import { closesForAll, openDayAfterAll } from "./asSinglePc";
import { backupMethods } from "./backupMethods";
import { restoreOverShop } from "./restoreBackup";
import { leaveHistoriesInFile, openShopWithBackups } from "./testBackups";

// Vitest lifts this call above the imports, so the modules loaded there already get ./testTasks in
// place of ./runTask.
vi.mock("./runTask", () => import("./testTasks"));

const TODAY = "2026-03-10";
const TILL = { counterId: "Counter 2", mirrored: true };
const bill = (id: string, more = {}) => ({
  ...{ id, total: 100, items: [], paymentMethod: "Cash", time: `${TODAY}T03:00:00.000Z`, businessDate: TODAY },
  ...more,
});

/** What the server PC's own counter has: its own records, and copies of the others'. */
const SHARED_SHOP = {
  pos_completed_orders: [bill("INV-1"), bill("INV-2-1", TILL)],
  pos_returns: [{ id: "R1", originalOrderId: "INV-2-1", exchangeCredit: 40, date: TODAY, ...TILL }],
  pos_cash_txns: [{ id: "C1", date: TODAY, amount: 5, direction: "in", counterId: "Main PC" }],
  pos_customers: [{ id: 4, name: "Ali", customerRevision: 12 }],
  pos_day_closes: [{ id: "D1", date: "2026-03-07", closedAt: "2026-03-07T16:00:00.000Z" }],
  mc_counter_day_closes: [{ id: "D2", date: "2026-03-08", counterId: "Counter 2" }],
  pos_business_day: "2026-03-08",
};

async function restoreOn(role: "single" | "server", isSetUp = false) {
  const { context, backUp } = await openShopWithBackups();
  const stored = Object.entries(SHARED_SHOP).map(([key, value]) => [key, JSON.stringify(value)]);
  context.database.setMany(Object.fromEntries(stored));
  const { path } = await backUp();
  const dataFolder = temporaryFolder();
  // A folder and a database of its own make this another PC. The clock is shared, so both agree on
  // which day it is.
  const pc: HostContext = { ...context, dataFolder, database: openTestShop({ clock: context.clock }, dataFolder) };
  keepPcRole(pc, role);
  const answer = await backupMethods.readBackup(pc, path, "");
  if (!answer.ok) throw new Error(answer.message);
  const { data, exportedAt } = JSON.parse(answer.content);
  // Both ways of restoring are told a shop id, which alone is enough for hadSeveralPcs.
  if (isSetUp) {
    pc.database.set("pos_setup_complete", "true");
    await restoreOverShop(pc, data, { exportedAt, shop: { id: "shop-1" } });
  } else await backupMethods.restoreSetupBackup(pc, data, undefined, exportedAt, "shop-1");
  return pc.database;
}

test.each([
  ["whole", () => {}, false],
  ["whose histories stay in the file", leaveHistoriesInFile, false],
  ["that is restored over its own shop", () => {}, true],
])("a single PC takes over what all counters had from a backup %s", async (_, prepare, isSetUp) => {
  prepare();
  const database = await restoreOn("single", isSetUp);
  expect(readList(database, "pos_completed_orders")).toMatchObject([bill("INV-1"), bill("INV-2-1")]);
  // toMatchObject lets additional fields pass, so the stored text itself is searched for marks
  // that were left behind.
  for (const key of ["pos_completed_orders", "pos_returns", "pos_cash_txns", "pos_customers"]) {
    expect(database.get(key), key).not.toMatch(/counterId|mirrored|Revision/);
  }
  // The closes are of 7 and 8 March and the clock says 10 March: the last close isn't ahead of
  // today, so the day after it, 9 March, is open.
  expect(database.get("pos_business_day")).toBe('"2026-03-09"');
});

test("a shop's id goes with its records when the backup of another shop takes their place", () => {
  const database = openTestShop();
  const shopNow = () => database.queries.counterWork.note("shop")?.id;
  database.restore({ biz_name: "First" }, { shop: { id: "first" } });
  expect(shopNow()).toBe("first");
  // This restore names no shop. If the noted id outlived it, the second shop's records would stand
  // under the id of the first.
  database.restore({ biz_name: "Second" });
  expect(shopNow()).toBeUndefined();
});

test("a new server PC still knows which counter has sold what: once connected, it goes by that", async () => {
  const database = await restoreOn("server");
  expect(readList(database, "pos_completed_orders")).toMatchObject([{ id: "INV-1" }, TILL]);
  expect(database.get("pos_business_day")).toBe('"2026-03-08"');
});

test.each([
  ["today was closed", [TODAY, "2026-03-08"], "2026-03-11"],
  ["one was closed while a clock was ahead", ["2026-03-08", "2026-04-20"], "2026-03-11"],
  ["nobody has closed a day", [], undefined],
])("the open day where %s", (_, dates, open) => {
  const closes = JSON.stringify(dates.map((date) => ({ date })));
  // With closes up to 20 April, the earlier of that day and today is 10 March, so 11 March is
  // open. Without a close there is no day to go on from.
  expect(openDayAfterAll({ mc_counter_day_closes: closes }, Date.parse(`${TODAY}T12:00:00+05:00`))).toBe(open);
});

test("what other counters have counted of the open day isn't expected again", () => {
  const close = (id: string, counterId: string, nextBusinessDate: string, cashSales: number) => ({
    ...{ id, counterId, nextBusinessDate, countedAhead: { cashSales, expected: cashSales } },
  });
  const others = [
    close("e", "Counter 2", "2026-03-11", 300),
    close("d", "Counter 3", TODAY, 70),
    close("c", "Counter 2", "2026-03-11", 100),
  ];
  const data = {
    pos_day_closes: JSON.stringify([close("b", "", "2026-03-11", 20), close("a", "", TODAY, 0)]),
    mc_counter_day_closes: JSON.stringify(others),
  };
  // Counter 2 counts with its newest close only, 300 and not 100, and Counter 3 has opened another
  // day: 20 + 300 = 320. The second round starts from the result, where the others' closes have
  // lost their countedAhead, so it stays at 320.
  const taken = closesForAll(data, "2026-03-11");
  // A backup of this PC brings back what it has, and adds nothing a second time.
  for (const { pos_day_closes } of [taken, closesForAll({ ...data, ...taken }, "2026-03-11")]) {
    expect(JSON.parse(pos_day_closes ?? "")[0]).toMatchObject({
      id: "b",
      countedAhead: { cashSales: 320, expected: 320 },
    });
  }
  // The PC's last close has opened 11 March, not the 12th, so nothing is to be replaced.
  expect(closesForAll(data, "2026-03-12")).toEqual({});
});
