// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Supplier } from "../../../shared/records/party";
import { showToast } from "../showToast";
import { renderHook } from "../testing/renderHook";
import { StandInStore } from "../testing/standInStore";
import { useStoredList, useStoredState } from "./storedState";

let store: StandInStore;
/**
 * The spy lives as long as the file, so its calls are cleared before each test; otherwise a
 * refusal in one test could satisfy another.
 */
const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
const supplier = (id: number, name: string): Supplier => ({ id, name, phone: "" });
const rows = [supplier(1, "one"), supplier(2, "two")];
const cash = { "2026-03-02": "500" };
const none = { "2026-03-02": "0" };

beforeEach(async () => {
  toast.mockClear();
  store = await new StandInStore({ pos_day_openings: cash, pos_suppliers: rows }).open();
});

afterEach(() => {
  delete window.posData;
  localStorage.clear();
});

/**
 * Waits inside `act`, so that queued saves and the redraws they cause are over before the next
 * expectation.
 */
const settled = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve, 5))));

test("a change shows in every screen at once and is stored in order", async () => {
  const one = await renderHook(() => useStoredState("pos_day_openings", none));
  const other = await renderHook(() => useStoredState("pos_day_openings", none));
  expect(one.current[0]).toEqual(cash);
  act(() => {
    one.current[1](none);
    // This function is given the pending `none`, not the stored `cash`: the first day therefore
    // stays "0" instead of going back to "500".
    one.current[1]((days) => ({ ...days, "2026-03-03": "300" }));
  });
  const last = { ...none, "2026-03-03": "300" };
  // Nothing has been awaited yet: both screens read the shared pending value.
  expect([one.current[0], other.current[0]]).toEqual([last, last]);
  await settled();
  // Each change is its own patch, in the order of the calls. When the first one ends, the newer
  // pending value stays on show.
  expect(store.asked("patch")).toMatchObject([
    { sets: { pos_day_openings: JSON.stringify(none) } },
    { sets: { pos_day_openings: JSON.stringify(last) } },
  ]);
  expect(one.current[0]).toEqual(last);

  store.requests.length = 0;
  // A new object with the same content gives the same JSON text, and the setter compares texts, so
  // no request is sent.
  act(() => one.current[1]({ ...last }));
  await settled();
  expect(store.requests).toEqual([]);
});

test("a refused change goes back to the stored value, in the store's words", async () => {
  const screen = await renderHook(() => useStoredState("pos_day_openings", none));
  store.refusal = "Only an administrator may change this.";
  act(() => screen.current[1](none));
  // Shown before the store has answered; after the refusal the pending value is dropped and the
  // stored one appears again.
  expect(screen.current[0]).toEqual(none);
  await settled();
  expect(screen.current[0]).toEqual(cash);
  expect(toast).toHaveBeenCalledWith("Only an administrator may change this.");
});

test("a screen is drawn again only when its own value has changed", async () => {
  const screen = await renderHook(() => useStoredList("pos_suppliers"));
  const { draws } = screen;
  // The hook hears of changes to other keys too. It isn't drawn again because its snapshot is
  // still the same array.
  await act(async () => store.changeOutside({ pos_units: 1 }));
  await settled();
  expect(screen.draws).toBe(draws);
  await act(async () => store.changeOutside({ pos_suppliers: [] }));
  await settled();
  expect(screen.current).toEqual([]);
});

test("only the preview stores a missing value's default", async () => {
  await renderHook(() => useStoredState("pos_cart_layout", "table"));
  await settled();
  expect(store.stored.has("pos_cart_layout")).toBe(false);
  // Without the host the effect stores the default, as JSON, hence the quotes in the expected
  // text.
  delete window.posData;
  await renderHook(() => useStoredState("pos_cart_layout", "table"));
  await settled();
  expect(localStorage.getItem("pos_cart_layout")).toBe('"table"');
});
