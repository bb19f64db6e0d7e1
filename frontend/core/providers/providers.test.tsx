// @vitest-environment jsdom
import { act } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { SaleOrder } from "../../../shared/records/sale";
import { showToast } from "../showToast";
import { useMovesRange, useSalesRange } from "../store/historyRange";
import { patchItemsAsync } from "../store/rowPatches";
import { openRealShop, type RealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { StandInStore } from "../testing/standInStore";
import { OrdersProvider, useOrders } from "./orders";
import { StockMovesProvider } from "./stockMoves";

/**
 * One spy serves all the tests: it keeps the toast off the screen and counts the calls, which is
 * why the count is cleared before each test.
 */
const toast = vi.spyOn(showToast, "error").mockImplementation(() => undefined);
let store: RealShop;

beforeEach(async () => {
  // Only the date is faked. The timers stay real, since settled() waits on a setTimeout that would
  // otherwise never fire.
  vi.useFakeTimers({ now: new Date("2025-03-10T12:00:00Z"), toFake: ["Date"] });
  toast.mockClear();
  // Each sale stands for one case: INV-3 has a time, INV-2 only a date, INV-1 neither, and INV-0
  // is a year old. SM-0 is the old one among the moves.
  store = await openRealShop({
    pos_completed_orders: [
      { id: "INV-3", time: "2025-03-10T10:00:00Z", status: "completed" },
      { id: "INV-2", date: "2025-03-09" },
      { id: "INV-1" },
      { id: "INV-0", time: "2024-03-09T10:00:00Z" },
    ],
    pos_returns: [],
    pos_stock_moves: [
      { id: "SM-1", date: "2025-03-09", productId: 1, type: "opening", qty: 1 },
      { id: "SM-0", date: "2024-03-09", productId: 1, type: "opening", qty: 1 },
    ],
  });
});

afterEach(() => {
  vi.useRealTimers();
  delete window.posData;
});

/**
 * Waits five real milliseconds inside act, so that pending reads end and their state updates are
 * drawn before anything is checked.
 */
const settled = () => act(async () => void (await new Promise((resolve) => setTimeout(resolve, 5))));
const orders = () => renderHook(useOrders, (screen) => <OrdersProvider>{screen}</OrdersProvider>);

test("every sale has a time that sorts", async () => {
  const screen = await orders();
  // INV-2 has only a day and gets noon of it in local time; INV-1 has nothing and gets the epoch,
  // which sorts it last. INV-0 is too old to be held, so three remain.
  expect(screen.current.completedOrders.map(({ time }) => time)).toEqual([
    new Date("2025-03-10T10:00:00Z"),
    new Date("2025-03-09T12:00:00"),
    new Date(0),
  ]);
  expect(screen.current.loading).toBe(false);
});

test("a new status keeps the sale in its place and the other records as they were", async () => {
  const screen = await orders();
  const [, , oldest] = screen.current.completedOrders;
  const items: SaleOrder["items"] = [];
  const returned = { id: "INV-3", items, time: "2025-03-10T10:00:00Z", status: "fully_returned" } as SaleOrder;
  await act(() => patchItemsAsync({ pos_completed_orders: { upsert: [returned] } }));
  expect(screen.current.completedOrders.map(({ id }) => id)).toEqual(["INV-3", "INV-2", "INV-1"]);
  expect(screen.current.completedOrders[0]).toMatchObject({ id: "INV-3", status: "fully_returned" });
  // Compares identity, not content: a record that the patch didn't touch must stay the same
  // object.
  expect(screen.current.completedOrders[2]).toBe(oldest);
});

test("an older answer never replaces a newer one", async () => {
  const store = await new StandInStore({ pos_completed_orders: [], pos_returns: [] }).open();
  const screen = await orders();
  let arrive = () => {};
  // Holds back the store's answers until arrive() is called, so that both changes below are
  // announced before either can be read.
  store.delay = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  store.changeOutside({ pos_returns: [{ id: "RET-1" }] });
  store.changeOutside({ pos_returns: [{ id: "RET-2" }] });
  arrive();
  await settled();
  expect(screen.current.returns.map(({ id }) => id)).toEqual(["RET-2"]);
});

test("lists that cannot be read leave the screen as it was", async () => {
  const screen = await orders();
  // Only the returns become unreadable, yet the sales loaded before must stay too, with a single
  // toast for the failure.
  store.loseStore("pos_returns");
  await settled();
  expect(toast).toHaveBeenCalledOnce();
  expect(screen.current).toMatchObject({ loading: false, returns: [] });
  expect(screen.current.completedOrders).toHaveLength(3);
});

test("outside the shop's screens there are no sales", async () => {
  // With no provider around it the hook doesn't throw; it answers as if the first load had not
  // ended.
  const screen = await renderHook(useOrders);
  expect(screen.current).toMatchObject({ completedOrders: [], loading: true });
});

test("a range joins the held records with the older ones, each once and the newest sales first", async () => {
  // Held however old it is.
  const inInstalments = { id: "INV-00", time: "2023-03-09T10:00:00Z", installment: {} };
  // The change carries the whole list of the key, so the stored sales go in again beside the new
  // one.
  const stored = store.value("pos_completed_orders") as object[];
  store.changeOutside({ pos_completed_orders: [...stored, inInstalments] });
  // An empty text leaves that end of the range open. The range from 2999 matches no move, which
  // shows what comes from the held records alone.
  const screen = await renderHook(
    () => ({
      sales: useSalesRange("2024-03-01", ""),
      recent: useMovesRange("2999-01-01", ""),
      moves: useMovesRange("", "2024-03-31"),
    }),
    (hook) => (
      <OrdersProvider>
        <StockMovesProvider>{hook}</StockMovesProvider>
      </OrdersProvider>
    ),
  );
  await settled();
  const { sales, recent, moves } = screen.current;
  expect(sales).toMatchObject({ loading: false, error: undefined });
  // INV-00 is from before the range but is held for its instalments, so it appears all the same.
  // INV-1 comes last with the epoch as its time.
  expect(sales.orders.map(({ id }) => id)).toEqual(["INV-3", "INV-2", "INV-0", "INV-00", "INV-1"]);
  expect(sales.orders[2]?.time).toEqual(new Date("2024-03-09T10:00:00Z"));
  // A range doesn't filter the held moves: SM-1 is in both lists, though neither range covers its
  // day. Only the second range reaches back to SM-0.
  expect([recent, moves].map((range) => range.moves.map(({ id }) => id))).toEqual([["SM-1"], ["SM-1", "SM-0"]]);
});
