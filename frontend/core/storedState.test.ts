// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { showToast } from "./showToast";
import { listChanges, useStoredList, useStoredState } from "./storedState";
import { renderHook } from "./testing/renderHook";
import { StandInStore } from "./testing/standInStore";

let store: StandInStore;
const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
const rows = [
  { id: 1, name: "one" },
  { id: 2, name: "two" },
];

beforeEach(async () => {
  // The spy is shared by all tests here, so calls counted in one would otherwise still be there in
  // the next.
  toast.mockClear();
  store = await new StandInStore({ pos_switch: { on: true }, pos_list: rows }).open();
});

afterEach(() => {
  delete window.posData;
  localStorage.clear();
});

/**
 * The wait uses a real timer inside `act`, so that writes already under way finish and the draws
 * they cause are done before the next check. A check made before it sees the value still on its
 * way to the store.
 */
const settled = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve, 5))));

test("a change shows in every screen at once and is stored in order", async () => {
  const one = await renderHook(() => useStoredState("pos_switch", { on: false }));
  const other = await renderHook(() => useStoredState("pos_switch", { on: false }));
  expect(one.current[0]).toEqual({ on: true });
  act(() => {
    one.current[1]({ on: false });
    // The function gets the pending `{ on: false }`, not the stored `{ on: true }`, so `!on` gives
    // true. Built on the stored value it would give false.
    one.current[1](({ on }) => ({ on: !on, count: 2 }));
  });
  expect([one.current[0], other.current[0]]).toEqual([
    { on: true, count: 2 },
    { on: true, count: 2 },
  ]);
  await settled();
  expect(store.asked("set")).toMatchObject([{ value: '{"on":false}' }, { value: '{"on":true,"count":2}' }]);
  expect(one.current[0]).toEqual({ on: true, count: 2 });

  store.requests.length = 0;
  // The setter compares JSON texts, so a new object with the same text, keys in the same order,
  // sends nothing.
  act(() => one.current[1]({ on: true, count: 2 } as { on: boolean }));
  await settled();
  expect(store.requests).toEqual([]);
});

test("a refused change goes back to the stored value, in the store's words", async () => {
  const screen = await renderHook(() => useStoredState("pos_switch", { on: false }));
  store.refusal = "Only an administrator may change this.";
  act(() => screen.current[1]({ on: false }));
  expect(screen.current[0]).toEqual({ on: false });
  await settled();
  expect(screen.current[0]).toEqual({ on: true });
  expect(toast).toHaveBeenCalledWith("Only an administrator may change this.");
});

test("a screen is drawn again only when its own value has changed", async () => {
  const screen = await renderHook(() => useStoredState("pos_list", []));
  const { draws } = screen;
  // Every hook hears of every change. What spares the draw is that the value read for `pos_list`
  // is still the same object.
  await act(async () => store.changeOutside({ pos_other: 1 }));
  await settled();
  expect(screen.draws).toBe(draws);
  await act(async () => store.changeOutside({ pos_list: [] }));
  await settled();
  expect(screen.current[0]).toEqual([]);
});

test("only the preview stores a missing value's default", async () => {
  await renderHook(() => useStoredState("pos_missing", "usual"));
  await settled();
  expect(store.stored.has("pos_missing")).toBe(false);
  // Without a host the effect writes the fallback as JSON text, which is why the quotes belong to
  // the expected string.
  delete window.posData;
  await renderHook(() => useStoredState("pos_missing", "usual"));
  await settled();
  expect(localStorage.getItem("pos_missing")).toBe('"usual"');
});

test("a list sends only its changes, each built on the one before", async () => {
  const screen = await renderHook(() => useStoredList<{ id: number; name?: string }>("pos_list"));
  const [, update] = screen.current;
  // The same array comes back, so `listChanges` answers null and no patch is sent.
  update((list) => list);
  update((list) => [{ id: 3 }, ...list]);
  // This runs before the first patch is stored, yet starts from ids 3, 1, 2. Record 2 keeps its
  // identity and is not sent; 3 is a new object and 1 is gone. As 3 is already known, `front` is
  // left out.
  update((list) => list.filter(({ id }) => id !== 1).map((row) => (row.id === 3 ? { ...row, name: "three" } : row)));
  await settled();
  expect(store.asked("patch")).toMatchObject([
    { changes: { pos_list: { upsert: ['{"id":3}'], front: true } } },
    { changes: { pos_list: { upsert: ['{"id":3,"name":"three"}'], remove: ["1"] } } },
  ]);
  expect(screen.current[0]).toEqual([{ id: 3, name: "three" }, rows[1]]);

  store.refusal = "This record is in use.";
  // Unlike `useStoredState`, a list shows nothing before it is stored, so the refused change
  // leaves both records on screen.
  update(() => []);
  await settled();
  expect(toast).toHaveBeenCalledWith("This record is in use.");
  expect(screen.current[0]).toHaveLength(2);
});

test("records count as changed when they are new ones", () => {
  expect(listChanges(rows, [...rows])).toBeNull();
  expect(
    listChanges(
      rows,
      rows.map((row) => (row.id === 2 ? { ...row } : row)),
    ),
  ).toEqual({ upsert: [rows[1]] });
  // Record 2 now comes first but was known before, so there is no `front`.
  expect(listChanges(rows, rows.slice(1))).toEqual({ upsert: [], remove: [1] });
});
