// @vitest-environment jsdom
import { afterEach, expect, test } from "vitest";
import { patchItemsAsync, type RecordChange, withSerializedDataWrite } from "./rowPatches";
import { dataStore, readStored, sharedRows } from "./storeClient";
import { StandInStore } from "./testing/standInStore";

afterEach(() => {
  delete window.posData;
});

/**
 * The ids are numbers here while a case below removes "1": ids are compared as text.
 */
const rows = [
  { id: 1, name: "one" },
  { id: 2, name: "two" },
];

/**
 * Each case holds its title, the list before, the change, and the names expected afterwards in
 * their order.
 */
const cases: [string, object[], RecordChange, string[]][] = [
  ["a first record", [], { upsert: [{ id: 3, name: "new" }], front: true }, ["new"]],
  ["a new record at the head", rows, { upsert: [{ id: 3, name: "new" }], front: true }, ["new", "one", "two"]],
  ["a new record at the end", rows, { upsert: [{ id: 3, name: "new" }] }, ["one", "two", "new"]],
  ["a changed record, in its place", rows, { upsert: [{ id: 1, name: "changed" }], front: true }, ["changed", "two"]],
  ["one gone, one new", rows, { remove: ["1"], upsert: [{ id: 3, name: "new" }], front: true }, ["new", "two"]],
];

test.each(cases)("%s", async (_, held, change, names) => {
  // A list not parsed yet gets new records joined to its text, a parsed one is rebuilt from its
  // rows. Both ways must end in the same list.
  for (const parsedBefore of [false, true]) {
    const store = await new StandInStore({ pos_list: held }).open();
    if (parsedBefore) sharedRows("pos_list");
    await patchItemsAsync({ pos_list: change });
    expect(sharedRows<{ name: string }>("pos_list").map(({ name }) => name)).toEqual(names);
    // The held text must equal the stored one exactly, and the single patch request shows that the
    // list was not fetched again to get there.
    expect(dataStore.getItem("pos_list")).toBe(store.stored.get("pos_list"));
    expect(store.requests.map(({ op }) => op)).toEqual(["patch"]);
  }
});

test("a bill more keeps every other record the same, so that no list is parsed again", async () => {
  await new StandInStore({ pos_completed_orders: rows, pos_variants: rows }).open();
  const [, two] = sharedRows("pos_completed_orders");
  const variants = sharedRows("pos_variants");
  await patchItemsAsync({ pos_completed_orders: { upsert: [{ id: 3 }], front: true } });
  // The new bill at the head moves the second record from index 1 to 2, but it must still be the
  // same object.
  expect(sharedRows("pos_completed_orders")[2]).toBe(two);
  expect(sharedRows("pos_variants")).toBe(variants);
});

test("a patch that another program's change overlaps ends with the host's list", async () => {
  const store = await new StandInStore({ pos_list: rows }).open();
  let arrive = () => {};
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const patch = patchItemsAsync({ pos_list: { upsert: [{ id: 3 }] } });
  // Arrives while the patch still waits for its answer. The patch can't be carried over to the
  // held list then, so the key is read again.
  store.changeOutside({ pos_list: [{ id: 9 }] });
  arrive();
  await patch;
  await expect.poll(() => readStored("pos_list")?.rows).toEqual([{ id: 9 }]);
});

test("queued writes run in order, also after one has failed", async () => {
  const ran: string[] = [];
  // Gives way once before it notes its run, so that the second operation would get ahead if it
  // didn't wait in the queue.
  const first = withSerializedDataWrite(async () => {
    await Promise.resolve();
    ran.push("first");
    throw new Error("refused");
  });
  const second = withSerializedDataWrite(() => {
    ran.push("second");
    return 2;
  });
  // The caller still gets the failure; only the queue behind it carries on.
  await expect(first).rejects.toThrow("refused");
  expect(await second).toBe(2);
  expect(ran).toEqual(["first", "second"]);
});
