// @vitest-environment jsdom

import { afterEach, expect, test } from "vitest";
import type { RecordChange } from "../../../shared/events/writes";
import type { Supplier } from "../../../shared/records/party";
import { openRealShop } from "../testing/realShop";
import { StandInStore } from "../testing/standInStore";
import { patchItemsAsync } from "./rowPatches";
import { findSaleAsync, getItem, readStored, sharedRows } from "./storeClient";

afterEach(() => {
  delete window.posData;
});

const supplier = (id: number, name: string): Supplier => ({ id, name, phone: "" });
const rows = [supplier(1, "one"), supplier(2, "two")];

/**
 * Each case has a name, the held suppliers, the change and the names expected after it. `front`
 * places new records alone: a known id keeps its place, so changing supplier 1 gives changed, two.
 */
const cases: [string, Supplier[], RecordChange<Supplier>, string[]][] = [
  ["a first record", [], { upsert: [supplier(3, "new")], front: true }, ["new"]],
  ["a new record at the head", rows, { upsert: [supplier(3, "new")], front: true }, ["new", "one", "two"]],
  ["a new record at the end", rows, { upsert: [supplier(3, "new")] }, ["one", "two", "new"]],
  ["a changed record, in its place", rows, { upsert: [supplier(1, "changed")], front: true }, ["changed", "two"]],
  ["one gone, one new", rows, { remove: ["1"], upsert: [supplier(3, "new")], front: true }, ["new", "two"]],
];

test.each(cases)("%s", async (_, held, change, names) => {
  // A list may be held as text or as parsed rows when the patch comes; both ways must end in the
  // same list.
  for (const parsedBefore of [false, true]) {
    const store = await new StandInStore({ pos_suppliers: held }).open();
    if (parsedBefore) sharedRows("pos_suppliers");
    await patchItemsAsync({ pos_suppliers: change });
    expect(sharedRows("pos_suppliers").map(({ name }) => name)).toEqual(names);
    // The window works out the new text by itself. It must match the host's to the letter, or the
    // two would drift apart with each patch.
    expect(getItem("pos_suppliers")).toBe(store.stored.get("pos_suppliers"));
    // One patch and no `get`: the list is not fetched again after a write.
    expect(store.requests.map(({ op }) => op)).toEqual(["patch"]);
  }
});

test("a list that nobody has read yet grows at both of its ends", async () => {
  const store = await new StandInStore({ pos_suppliers: [] }).open();
  // The index serves as id. Record 0 goes to the front, 1 to the end, 2 to the front, 3 to the
  // end: 0, then 0,1, then 2,0,1, then 2,0,1,3.
  for (const [id, front] of [true, false, true, false].entries()) {
    await patchItemsAsync({ pos_suppliers: { upsert: [supplier(id, String(id))], front } });
  }
  expect(getItem("pos_suppliers")).toBe(store.stored.get("pos_suppliers"));
  expect(
    sharedRows("pos_suppliers")
      .map(({ name }) => name)
      .join(),
  ).toBe("2,0,1,3");
});

test("a bill more keeps every other record the same, so that no list is parsed again", async () => {
  await new StandInStore({ pos_suppliers: rows, pos_variants: rows }).open();
  const [, two] = sharedRows("pos_suppliers");
  const variants = sharedRows("pos_variants");
  await patchItemsAsync({ pos_suppliers: { upsert: [supplier(3, "three")], front: true } });
  // The new record at the front moves "two" from index 1 to index 2, and it must still be the same
  // object.
  expect(sharedRows("pos_suppliers")[2]).toBe(two);
  expect(sharedRows("pos_variants")).toBe(variants);
});

test("an older bill that is changed does not join the held days", async () => {
  const older = { id: "INV-1", time: "2020-01-05T08:00:00.000Z", total: 100, items: [], status: "completed" };
  await openRealShop({ pos_completed_orders: [older] });
  expect(sharedRows("pos_completed_orders")).toEqual([]);
  const bill = await findSaleAsync("INV-1");
  // A missing bill would skip the patch, but the last line of the test would then fail, as no
  // status could be read.
  if (bill) await patchItemsAsync({ pos_completed_orders: { upsert: [{ ...bill, status: "fully_returned" }] } });
  expect(sharedRows("pos_completed_orders")).toEqual([]);
  expect((await findSaleAsync("INV-1"))?.status).toBe("fully_returned");
});

test("a patch that another program's change overlaps ends with the host's list", async () => {
  const store = await new StandInStore({ pos_suppliers: rows }).open();
  let arrive = () => {};
  // Holds back the host's answer, so that the outside change falls between the sending of the
  // patch and its end.
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const patch = patchItemsAsync({ pos_suppliers: { upsert: [supplier(3, "three")] } });
  store.changeOutside({ pos_suppliers: [{ id: 9 }] });
  arrive();
  await patch;
  // Applying the patch to the old rows would give one, two, three. The host's list may come in
  // after the patch's promise is done, so the test looks repeatedly.
  await expect.poll(() => readStored("pos_suppliers")?.rows).toEqual([{ id: 9 }]);
});
