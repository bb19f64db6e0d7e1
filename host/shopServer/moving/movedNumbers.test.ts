/*
 * Moves a single PC's shop into a test server with moveShop, then pairs counters and reads from
 * their counterState which bill numbers they go on with. The tests share one server and run in
 * order: the first fills it, and each later case empties it before its own move. In every case
 * forget() comes between the move and the first question to a counter.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { SYSTEM } from "../../database/activity/activityRules";
import { openTestShop } from "../../database/testShop";
import { MAIN_COUNTER } from "../counters/shopCounters";
import { openTestServer, type TestServer } from "../testServer";
import { MOVED_LISTS } from "./movedLists";
import { moveShop } from "./moveShop";

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
});
// The server is undefined if it failed to open, and closing must not hide that error.
afterAll(() => server?.close());

const bill = (id: string) => ({ id, time: "2026-03-09T10:00:00.000Z", total: 5, items: [], status: "completed" });

test("no second PC gets the numbers of a shared shop whose backup this one has", async () => {
  const pc = openTestShop();
  // The highest series among these bills is 6, from INV-6-3, so new counters have to begin above
  // it.
  pc.setMany({
    invoice_prefix: "INV-2-",
    pos_invoice_counter: "1500",
    pos_completed_orders: JSON.stringify([bill("INV-2-7"), bill("INV-40"), bill("INV-6-3")]),
  });
  const { file, media } = pc;
  const move = { id: "1", file, pictures: media.folder, counter: MAIN_COUNTER, lists: MOVED_LISTS, values: {} };
  await moveShop(server.shop, { ...move, accounts: [], by: SYSTEM }, new AbortController().signal);
  server.shop.forget();

  // This PC goes on with its own numbers.
  const main = await server.pair(MAIN_COUNTER);
  expect(await main.ask("counterState", {})).toMatchObject({ invoicePrefix: "", lastInvoice: 1499 });
  const series: number[] = [];
  for (const name of ["Counter 1", "Counter 2"]) {
    const { invoicePrefix } = await (await server.pair(name)).ask("counterState", {});
    // A prefix of another form gives NaN, which fails the comparisons below.
    series.push(Number(/^INV-(\d+)-$/.exec(invoicePrefix)?.[1]));
  }
  expect(series[0]).toBeGreaterThan(6);
  expect(series[1]).toBeGreaterThan(series[0] ?? 0);
});

// Without exportedAt the numbers go on from 1500 - 1 = 1499. With it, setNumbers hands 60 minutes
// and 1499 to skipNumbers, and the expected result is 1499 + 1000 + 60 = 2559.
test.each([
  // This PC knows its numbers, and everything that was given since it took the shop over.
  ["moves itself", undefined, 1_499],
  ["was saved an hour ago", new Date(Date.now() - 3_600_000).toISOString(), 1_499 + 1_000 + 60],
])("a shared shop that a single PC had taken over stays the same when it %s", async (_, exportedAt, last) => {
  // moveShop refuses a database that has records already.
  await server.empty();
  // Approved quickly, they are ahead of where a series begins by the clock: none of theirs is given again.
  for (const place of [1, 2, 3]) await server.pair(`Early ${place} ${exportedAt}`);
  const pc = openTestShop();
  const bills = JSON.stringify([{ ...bill("INV-1499"), mirrored: true, counterId: "Counter 1" }]);
  pc.restore({ pos_completed_orders: bills }, { shop: { id: "the shop" } });
  pc.setMany({ pos_invoice_counter: "1500" });
  const { file, media } = pc;
  const move = {
    id: `moves at ${exportedAt}`,
    file,
    pictures: media.folder,
    counter: MAIN_COUNTER,
    lists: MOVED_LISTS,
    values: {},
    exportedAt,
  };
  await moveShop(server.shop, { ...move, accounts: [], by: SYSTEM }, new AbortController().signal);
  server.shop.forget();
  const rows = await server.store.query("SELECT data FROM records WHERE id = 'INV-1499' AND counter = $1", [
    MAIN_COUNTER,
  ]);
  // The bill names Counter 1, yet it has to belong to the main counter.
  expect(rows).toEqual([{ data: expect.not.stringContaining("mirrored") }]);
  const state = await (await server.pair(exportedAt ? "Counter 8" : "Counter 9")).ask("counterState", { history: "" });
  expect(state).toMatchObject({ shop: "the shop", restored: expect.any(String) });
  // The hour is measured from when the table was built, so minutes may have passed since.
  expect(Math.abs((state.lastOfFirst ?? 0) - last)).toBeLessThan(3);
});
