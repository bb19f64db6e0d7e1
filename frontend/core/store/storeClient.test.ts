// @vitest-environment jsdom

import { afterEach, beforeEach, expect, test } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import type { StorageKey } from "../../../shared/records/stored";
import { StandInStore } from "../testing/standInStore";
import { connectStore, preloadAll } from "./loadStore";
import { patchItemsAsync } from "./rowPatches";
import {
  DATA_UPDATED_EVENT,
  findSale,
  findSaleAsync,
  getItem,
  getItemAsync,
  removeItemAsync,
  restoreDataAsync,
  salesStats,
  setItemAsync,
  sharedRows,
  subscribeDataKeys,
} from "./storeClient";

let store: StandInStore;
const sale = (id: string, total: number) => ({ id, total, customerId: "7" }) as SaleOrder;
/**
 * Newest first, as `front: true` in the last test keeps them. Both belong to customer 7, so totals
 * per customer can be checked by adding.
 */
const sales = [sale("INV-2", 50), sale("INV-1", 20)];

beforeEach(async () => {
  store = await new StandInStore(
    { pos_completed_orders: sales, pos_returns: [], biz_type: "agri", pos_units: ["Bag"], pos_activity_log: [1] },
    ["pos_activity_log"],
  ).open();
});

/**
 * The window outlives a single test, so a listener left on it would also hear the next test's
 * events. Absent until a test listens.
 */
let listening: AbortController | undefined;

afterEach(() => {
  listening?.abort();
  delete window.posData;
  localStorage.clear();
});

/** Every event's keys, and what a screen would read of a key at that moment. */
function listen(key: StorageKey) {
  const heard: unknown[] = [];
  // Reads inside the handler on purpose: a value that only arrived after the event would show up
  // here as the old one.
  const hear = (event: Event) => heard.push([(event as CustomEvent).detail.keys, getItem(key)]);
  listening = new AbortController();
  window.addEventListener(DATA_UPDATED_EVENT, hear, { signal: listening.signal });
  return heard;
}

test("asks the host only for what it does not hold", () => {
  expect(getItem("biz_type")).toBe('"agri"');
  // A key that the first load did not list counts as missing, so null comes without a request.
  expect(getItem("pos_brands")).toBeNull();
  expect(store.requests).toEqual([]);
  // The first read of a lazy key asks the host and `keep` marks it as held, which is why two reads
  // make one request.
  expect([getItem("pos_activity_log"), getItem("pos_activity_log")]).toEqual(["[1]", "[1]"]);
  expect(store.requests).toEqual([{ op: "get", key: "pos_activity_log" }]);
});

test("an answer that a write has overtaken is never kept", async () => {
  store.changeOutside({ biz_name: "first" }, []);
  await preloadAll();
  let arrive = () => {};
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  store.changeOutside({ biz_name: "second" });
  const read = getItemAsync("biz_name");
  // This change gets a later moment than the read under way, so `changedSince` turns its answer
  // down and `askUntilCurrent` goes round again.
  store.changeOutside({ biz_name: "third" });
  arrive();
  expect(await read).toBe('"third"');
  expect(getItem("biz_name")).toBe('"third"');
});

test("an answer that comes after that to a later read never brings the old value back", async () => {
  let arrive = () => {};
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const read = getItemAsync("pos_activity_log");
  // Set without telling the window, so nothing drops the key and only the order of the reads can
  // decide. If the waiting read was sent at moment 5, the blocking one gets 6; when the first
  // answer arrives, `keep` sees 5 < 6, leaves its text aside and answers the newer value.
  store.stored.set("pos_activity_log", "[1,2]");
  expect(getItem("pos_activity_log")).toBe("[1,2]");
  arrive();
  expect(await read).toBe("[1,2]");
  expect(getItem("pos_activity_log")).toBe("[1,2]");
});

test("screens that hear of a write find the new value at once", async () => {
  const heard = listen("biz_name");
  await setItemAsync("biz_name", "new");
  expect(heard).toEqual([[["biz_name"], "new"]]);
  // The one "get" comes from `readAgain`, before the event is raised; the listener's own read then
  // finds the value held and adds no request.
  expect(store.requests.map(({ op }) => op)).toEqual(["set", "get"]);
});

test("a refused write changes nothing", async () => {
  const heard = listen("biz_type");
  store.refusal = "Sign in first.";
  await expect(setItemAsync("biz_type", "other")).rejects.toThrow("Sign in first.");
  store.refusal = "Closed days cannot be edited.";
  // `storeCache.change` and the event come after the host's answer, so a refusal leaves the held
  // list as it was and no screen is told.
  await expect(patchItemsAsync({ pos_completed_orders: { remove: ["INV-1"] } })).rejects.toThrow("Closed days");
  expect(getItem("biz_type")).toBe('"agri"');
  expect(sharedRows("pos_completed_orders")).toEqual(sales);
  expect(heard).toEqual([]);
});

test("a new business type renews the option lists that the host works out from it", async () => {
  expect(getItem("pos_units")).toBe('["Bag"]');
  // Changed behind the window's back: the new list can only be seen because writing `biz_type`
  // also drops the keys worked out from it.
  store.stored.set("pos_units", '["Strip"]');
  await setItemAsync("biz_type", "pharmacy");
  expect(getItem("pos_units")).toBe('["Strip"]');
});

test("takes changes from outside, and everything when the connection was lost", async () => {
  const rows = sharedRows("pos_completed_orders");
  const heard = listen("biz_name");
  store.changeOutside({ biz_name: "a" });
  await expect.poll(() => heard).toEqual([[["biz_name"], '"a"']]);

  store.changeOutside({ biz_name: "b", backup_path: 1 }, []);
  await expect.poll(() => heard[1]).toEqual([undefined, '"b"']);
  expect(getItem("backup_path")).toBe("1");
  // The very same array, although every key went out of date: `keep` retains the parsed version
  // when the text that comes back is the same.
  expect(sharedRows("pos_completed_orders")).toBe(rows);
});

test("a null that an old backup has brought among the records is read past", async () => {
  await setItemAsync("pos_salary_records", [null, { id: "a" }] as never);
  // Readers such as `findRecord` take the `id` of each row, which would throw on a null.
  expect(sharedRows("pos_salary_records")).toEqual([{ id: "a" }]);
});

test("after a restore every read asks the host", async () => {
  await restoreDataAsync({ biz_type: "other" });
  store.requests.length = 0;
  expect([getItem("biz_type"), getItem("biz_type")]).toEqual(["other", "other"]);
  // Two reads, two requests: after `unload` there is no list of keys in which an answer could be
  // marked as held.
  expect(store.asked("get")).toHaveLength(2);
});

test("a removed key is not asked for again", async () => {
  await removeItemAsync("biz_type");
  store.requests.length = 0;
  expect(getItem("biz_type")).toBeNull();
  expect(store.requests).toEqual([]);
});

test("finds sales that are older than the held ones", async () => {
  expect(findSale("INV-2")).toMatchObject({ total: 50 });
  expect(store.requests).toEqual([]);
  // The held list still has two sales, so "5" is not found there and goes to the host as a query.
  // The stored id is a number, the one asked for a text.
  store.stored.set("pos_completed_orders", JSON.stringify([...sales, { id: 5, total: 1 }]));
  expect(findSale("5")).toMatchObject({ total: 1 });
  expect(await findSaleAsync(5)).toMatchObject({ total: 1 });
  // An empty or absent id is answered with null before any query; "6" is asked for and matches
  // nothing.
  expect([findSale(""), await findSaleAsync(undefined), findSale("6")]).toEqual([null, null, null]);
});

// Whatever does not clearly name other keys counts as a change: no detail, no keys, or a key that
// is not a string.
test.each([
  [{ keys: ["pos_customers"] }, 1],
  [{ keys: ["pos_variants"] }, 0],
  [{ keys: ["pos_variants", 5] }, 1],
  [{}, 1],
  [undefined, 1],
])("an event with %j calls a reader of the customers %i times", (detail, times) => {
  let calls = 0;
  const stop = subscribeDataKeys(["pos_customers"], () => {
    calls += 1;
  });
  window.dispatchEvent(new CustomEvent(DATA_UPDATED_EVENT, { detail }));
  stop();
  // Sent after `stop`, so a listener that stayed on would make each count one too high.
  window.dispatchEvent(new CustomEvent(DATA_UPDATED_EVENT));
  expect(calls).toBe(times);
});

test("an upgrade that waits does not stop the start, another refusal does", async () => {
  store.refusal = "Single PC upgrade is paused until the backup is checked.";
  await connectStore();
  store.refusal = "Money must be decimal text";
  await expect(connectStore()).rejects.toThrow("Money must be decimal text");
});

test("works the same on the browser's own store", async () => {
  delete window.posData;
  await connectStore();
  await preloadAll();
  await patchItemsAsync({ pos_completed_orders: { upsert: sales, front: true } }, { pos_business_day: "2025-03-09" });
  // Listens only after the first patch, so the single event expected below belongs to the second.
  const heard = listen("pos_completed_orders");
  await patchItemsAsync({
    pos_completed_orders: { upsert: [sale("INV-3", 5)], remove: ["INV-1"], front: true },
  });
  expect(heard).toHaveLength(1);
  expect(sharedRows("pos_completed_orders").map(({ id }) => id)).toEqual(["INV-3", "INV-2"]);
  // INV-1 with its 20 is gone, which leaves 5 + 50 = 55 for customer 7.
  expect(await salesStats()).toEqual({ count: 2, byCustomer: { 7: 55 } });
  expect(await findSaleAsync("INV-3")).toMatchObject({ total: 5 });
  expect(getItem("pos_business_day")).toBe('"2025-03-09"');
  expect(await restoreDataAsync({ biz_name: "1" })).toEqual({ skipped: [] });
  expect(getItem("biz_name")).toBe("1");
});
