/*
 * Moves a backup of one shared shop into a test server and checks which counter the server PC is
 * afterwards. The cases use one server, opened once and emptied before each. Each restores the
 * same three bills under another description of the backup, lets this PC ask for approval, runs
 * the move, and then reads the counters and the waiting request.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { SYSTEM } from "../../database/activity/activityRules";
import { openTestShop } from "../../database/testShop";
import { openTestServer, type TestServer } from "../testServer";
import { MOVED_LISTS } from "./movedLists";
import { moveShop } from "./moveShop";

let server: TestServer;
beforeAll(async () => {
  server = await openTestServer();
  await server.pair("Main PC");
});
afterAll(() => server?.close());

const bill = (id: string, counterId?: string) => ({
  ...{ id, time: "2026-03-09T10:00:00.000Z", total: 5, items: [], status: "completed", businessDate: "2026-03-09" },
  ...(counterId && { counterId }),
});

// After the title come what the backup says of its maker, the counter that the move names for this
// PC, and the name expected. “counter 2” is given in small letters, yet the result keeps the
// spelling “Counter 2”.
test.each([
  ["any counter's backup leaves the server PC what it is", { counter: "Counter 2" }, undefined, "Main PC"],
  ["the server's own backup says which one that was", { counter: "Counter 1", isServer: true }, undefined, "Counter 1"],
  ["this PC was another one", { counter: "Counter 2" }, "counter 2", "Counter 2"],
  ["the first one again", { counter: "Main PC", isServer: true }, undefined, "Main PC"],
])("the server PC has one counter of its own: %s", async (id, made, serverCounter, own) => {
  await server.empty();
  const pc = openTestShop();
  // Bills of all three counters come in each time, so the same three names are expected at the
  // end, whichever one the server PC becomes.
  const bills = JSON.stringify([bill("INV-1", "Main PC"), bill("INV-2-1", "Counter 1"), bill("INV-3-1", "Counter 2")]);
  pc.restore({ pos_completed_orders: bills }, { shop: { id: "the shop", ...made } });
  const { file, media } = pc;
  // This PC waits for its approval while the backup comes in.
  const [before] = (await server.shop.counters.list()).filter(({ isServer }) => isServer);
  const request = { counterId: before?.counterId ?? "", machineId: "PC", ticket: id };
  await server.shop.counters.ask(request, { isServerPc: true, from: id });
  const move = { id, file, pictures: media.folder, counter: "Old", lists: MOVED_LISTS, values: {}, serverCounter };
  await moveShop(server.shop, { ...move, accounts: [], by: SYSTEM }, new AbortController().signal);
  server.shop.forget();
  const counters = await server.shop.counters.list();
  expect(counters.filter(({ isServer }) => isServer).map(({ name }) => name)).toEqual([own]);
  expect(counters.filter(({ registered }) => registered).map(({ name }) => name)).toEqual([own]);
  // Asked under the counter that the server PC had before, the request has to name the present one
  // after the move.
  expect(await server.shop.counters.pending()).toMatchObject([{ counterId: own }]);
  expect(counters.map(({ name }) => name).sort()).toEqual(["Counter 1", "Counter 2", "Main PC"]);
});
