// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { renderToStaticMarkup } from "react-dom/server";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { PendingStockCommand, ShopStockAnswer, ShopStockRequest } from "../../../shared/bridge/stockCommands";
import { type Auth, AuthContext } from "../../core/auth";
import { showToast } from "../../core/showToast";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { type StockAdjustment, useStockAdjustment } from "./useStockAdjustment";

/** What the shop server has of the variant, and the command that it has not settled. */
let serverStock: number;
/**
 * Reported by every status request until a retry clears it.
 */
let pending: PendingStockCommand | null;
/**
 * When not empty, submit and retry fail with this text, while status still answers.
 */
let refusal: string;
/**
 * Requests in the order they came. A shared screen asks for the status as it opens, so its first
 * submit stands at index 1.
 */
let asked: ShopStockRequest[];
let shop: RealShop;

/**
 * Takes thousandths: 7_500 becomes 7.5. The total also goes into the shop's database, so a later
 * change made on this PC starts from it.
 */
const settle = (afterMilli: number) => {
  serverStock = afterMilli / 1000;
  shop.database.set("pos_variants", JSON.stringify([variant(serverStock)]));
};
const variant = (stock: number) => ({ id: 1, productId: 1001, sku: "A", stock, externalId: "mc:v1" });

async function answer(request: ShopStockRequest): Promise<CounterAnswer<ShopStockAnswer>> {
  asked.push(request);
  // Comes before the refusal: the link asks for the status after a failed submit, and stays
  // blocked unless that succeeds.
  if (request.op === "status") return { ok: true, data: { pending } };
  if (refusal) return { ok: false, error: refusal };
  if (request.op === "retry") {
    // Cleared before the answer goes out, because the link reads the status again after a retry
    // and would otherwise keep its panel.
    pending = null;
    settle(7_000);
    return { ok: true, data: {} };
  }
  const [line] = request.command.lines;
  // For the first adjustment this is 10_000 - 2_500 = 7_500, which the hook divides by 1000 to
  // answer 7.5.
  const afterMilli = (line?.expectedStockMilli ?? 0) + (line?.quantityMilli ?? 0);
  settle(afterMilli);
  return { ok: true, data: { requestId: request.command.requestId, changes: [{ afterMilli }] } };
}

beforeEach(async () => {
  serverStock = 10;
  pending = null;
  refusal = "";
  asked = [];
  shop = await openRealShop({ pos_variants: [variant(10)] });
  window.posCounter = { stock: answer } as typeof window.posCounter;
});
afterEach(() => {
  // The window outlives a single test, so the channel is taken away again. One test has deleted it
  // already, which does no harm.
  delete window.posCounter;
});

const textOf = (panel: ReactNode) => renderToStaticMarkup(panel).replace(/<[^>]+>/g, " ");
const adjustment: StockAdjustment = { productId: 1, expectedStock: 10, delta: -2.5, reason: "Expired" };

/**
 * `multiCounter` decides whether the hook works through the shop server or on this PC's own
 * records.
 */
async function openScreen(multiCounter = true, recovered?: () => void) {
  const auth = { user: { name: "Nadia", multiCounter } } as Auth;
  const screen = await renderHook(
    () => useStockAdjustment(recovered),
    (drawn) => <AuthContext value={auth}>{drawn}</AuthContext>,
  );
  return screen;
}

test("who signed in at the shop server changes the stock there, anybody else on this PC", async () => {
  const shared = await openScreen();
  expect(await act(() => shared.current.adjust([adjustment]))).toEqual([7.5]);
  expect(asked[1]).toMatchObject({ auditId: null, command: { type: "adjustment", lines: [{ reason: "Expired" }] } });
  // The shared way leaves recording the movement to the server, so nothing is written to the moves
  // here.
  expect(shop.value("pos_stock_moves")).toBeNull();

  const own = await openScreen(false);
  expect(own.current).toMatchObject({ isShared: false, blocked: false, panel: null });
  // Starts from the 7.5 that `settle` stored: 7.5 - 2.5 = 5.
  expect(await act(() => own.current.adjust([{ ...adjustment, expectedStock: 7.5 }]))).toEqual([5]);
  expect(shop.value("pos_stock_moves")).toMatchObject([{ qty: -2.5, user: "Nadia", reason: "Expired" }]);
  // Still the result of the shared change; the second one never reached the server.
  expect(serverStock).toBe(7.5);
});

test("an unsettled change is recovered before the next one", async () => {
  pending = { type: "audit", reference: "SA-2026-0007" };
  const recovered = vi.fn();
  const screen = await openScreen(true, recovered);
  expect(screen.current.blocked).toBe(true);
  expect(textOf(screen.current.panel)).toContain("A audit stock change (SA-2026-0007) needs recovery.");
  // Refused before the link turns busy, so no state changes and no `act` is needed.
  await expect(screen.current.adjust([adjustment])).rejects.toThrow("Check or recover the pending stock change first.");

  const said = vi.spyOn(showToast, "success").mockImplementation(() => undefined);
  const root = document.createElement("div");
  // The panel is drawn in a root of its own, but its button still drives the link of the open
  // screen.
  await act(async () => createRoot(root).render(screen.current.panel));
  // The asynchronous `act` lets the whole chain behind the click finish: retry, refresh, callback,
  // message and the new status check.
  await act(async () => root.querySelector("button")?.click());
  expect(recovered).toHaveBeenCalledOnce();
  expect(said).toHaveBeenCalledWith("Stock change recovered and recorded.");
  expect(screen.current).toMatchObject({ blocked: false, panel: null });
});

test("a refused change says why and leaves the way free, a lost server does not", async () => {
  const screen = await openScreen();
  refusal = "Stock changed at another counter.";
  // The submit fails, yet the status check that follows it succeeds with nothing pending, which
  // frees the screen.
  await act(() => expect(screen.current.adjust([adjustment])).rejects.toThrow(refusal));
  expect(screen.current.blocked).toBe(false);

  // Now the status check after the submit fails as well, so `checked` turns false and the screen
  // stays blocked.
  delete window.posCounter;
  await act(() => expect(screen.current.adjust([adjustment])).rejects.toThrow("Shop connection is unavailable."));
  expect(screen.current.blocked).toBe(true);
  expect(textOf(screen.current.panel)).toContain("Shop connection is unavailable.");
});
