// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { renderToStaticMarkup } from "react-dom/server";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { ShopPurchaseAnswer, ShopPurchaseRequest } from "../../../shared/bridge/purchaseCommands";
import type { Purchase } from "../../../shared/records/purchase";
import { showToast } from "../../core/showToast";
import { openRealShop, type RealShop } from "../../core/testing/realShop";
import { renderHook } from "../../core/testing/renderHook";
import { useShopPurchases } from "./useShopPurchases";

/** What the shop server answers next. */
let pending: ShopPurchaseAnswer["pending"];
/**
 * While true, each refresh answers that another portion is left, which keeps the screen blocked.
 */
let more: boolean;
/**
 * While this holds a text, every request except `status` fails with it.
 */
let refusal: string;
/**
 * The operations in the order they arrived, so a test can prove what was sent and also what
 * wasn't.
 */
let asked: string[];
let shop: RealShop;

const purchase = { id: "p-1", invoice: "9", items: [] } as unknown as Purchase;

/**
 * Stands in for the shop server. `status` is answered before the refusal is looked at, so the
 * screen can still learn of a pending change while other requests fail. A retry clears the pending
 * change and then goes on like a submit: it stores the purchase and answers with a balance.
 */
async function answer(request: ShopPurchaseRequest): Promise<CounterAnswer<ShopPurchaseAnswer>> {
  asked.push(request.op);
  if (request.op === "status") return { ok: true, data: { pending } };
  if (refusal) return { ok: false, error: refusal };
  if (request.op === "refresh") return { ok: true, data: { more } };
  if (request.op === "retry") pending = null;
  shop.database.set("pos_purchases", JSON.stringify([purchase]));
  return { ok: true, data: { balancePaisa: -200_000 } };
}

beforeEach(async () => {
  [pending, more, refusal, asked] = [null, false, "", []];
  shop = await openRealShop();
  window.posCounter = { purchase: answer } as unknown as typeof window.posCounter;
});
afterEach(() => {
  delete window.posCounter;
});

/**
 * Tags become spaces, so that texts of neighbouring elements don't run together.
 */
const textOf = (panel: ReactNode) => renderToStaticMarkup(panel).replace(/<[^>]+>/g, " ");
/**
 * The hook is active here, so mounting it already sends `status` and, with nothing pending,
 * `refresh`.
 */
const open = (recovered?: () => void) => renderHook(() => useShopPurchases(true, recovered));
/**
 * Draws the panel in a root of its own and clicks its one button. The handler still belongs to the
 * screen's link, so the screen's state changes too. Each step is awaited in `act` so that React
 * has settled before the test goes on.
 */
async function press(panel: ReactNode): Promise<void> {
  const root = document.createElement("div");
  await act(async () => createRoot(root).render(panel));
  await act(async () => root.querySelector("button")?.click());
}

// The link itself would count as blocked, as its status was never read; the hook reports false
// because it isn't active.
test("who has no account of the shop server hears nothing of it", async () => {
  const screen = await renderHook(() => useShopPurchases(false));
  expect([screen.current.panel, screen.current.blocked, asked]).toEqual([null, false, []]);
});

test("more history is loaded before anything is changed", async () => {
  more = true;
  const screen = await open();
  expect(screen.current.blocked).toBe(true);
  expect(textOf(screen.current.panel)).toContain("Load more history");
  await expect(screen.current.submit(purchase, "save")).rejects.toThrow("Refresh or recover shop purchases first.");
  more = false;
  await press(screen.current.panel);
  // Two rounds of `status` and `refresh`, one from mounting and one from the button. The submit
  // between them was refused before it reached the server, so it left no entry.
  expect([screen.current.blocked, asked]).toEqual([false, ["status", "refresh", "status", "refresh"]]);

  expect(await act(() => screen.current.submit(purchase, "save"))).toEqual({ balancePaisa: -200_000 });
  // After the four earlier requests, a change is followed by a fresh reading of the status.
  expect(asked.slice(4)).toEqual(["submit", "status"]);
});

test("a change whose outcome is unknown is recovered first", async () => {
  const recovered = vi.fn();
  const screen = await open(recovered);
  // Set only after the screen has opened, so the first refresh succeeds and the submit gets as far
  // as the server. Its failure makes the link read the status again, and that is how INV-9 turns
  // up.
  refusal = "The shop server has not answered.";
  pending = { invoice: "INV-9" };
  await act(() => expect(screen.current.submit(purchase, "save")).rejects.toThrow(refusal));
  expect(textOf(screen.current.panel)).toContain(
    "INV-9 needs recovery. Recover it before saving another account change.",
  );
  expect(screen.current.blocked).toBe(true);

  // With the refusal gone the retry can succeed. The button recovers instead of refreshing because
  // a change is pending.
  refusal = "";
  const said = vi.spyOn(showToast, "success").mockImplementation(() => undefined);
  await press(screen.current.panel);
  expect(recovered).toHaveBeenCalledOnce();
  expect(said).toHaveBeenCalledWith("Shop account change recovered and recorded.");
  expect(screen.current.blocked).toBe(false);
});

// The request fails before anything is sent, so the status stays unchecked and the screen blocked.
// The button still offers a refresh, as nothing is known to be pending.
test("without a connection nothing can be changed", async () => {
  delete window.posCounter;
  const screen = await open();
  expect(textOf(screen.current.panel)).toContain("Shop connection is unavailable.");
  expect(textOf(screen.current.panel)).toContain("Refresh accounts");
  expect(screen.current.blocked).toBe(true);
});
