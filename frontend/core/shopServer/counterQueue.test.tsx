// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { renderToStaticMarkup } from "react-dom/server";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import type { SessionUser } from "../../../shared/records/account";
import { type Auth, AuthContext } from "../auth";
import { showToast } from "../showToast";
import { sharedRows } from "../store/storeClient";
import { openRealShop, type RealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import { shopAgriBags, useShopCustomers, useShopOffice } from "./counterQueue";

/** What the shop server answers by op; an error is its refusal. */
let answers: Record<string, unknown>;
/**
 * The ops in the order of their arrival, which shows what was sent and what was held back.
 */
let asked: string[];
let store: RealShop;
const notices = {
  success: vi.spyOn(showToast, "success").mockImplementation(() => undefined),
  error: vi.spyOn(showToast, "error").mockImplementation(() => undefined),
};

beforeEach(async () => {
  store = await openRealShop({ pos_customers: [] });
  asked = [];
  answers = { status: {}, refresh: {}, officeRefresh: {} };
  // Counts the requests under way, to prove that the queue sends one at a time.
  let running = 0;
  const customer = async ({ op }: { op: string }): Promise<CounterAnswer> => {
    asked.push(op);
    running += 1;
    // The pause gives a second request the chance to overlap; without it, each would be over
    // before another could start.
    await new Promise((resolve) => setTimeout(resolve));
    expect(running).toBe(1);
    running -= 1;
    const data = answers[op];
    // A refusal arrives as an answer with `ok` false, not as a rejected promise.
    return data instanceof Error ? { ok: false, error: data.message } : { ok: true, data };
  };
  window.posCounter = { customer } as typeof window.posCounter;
  // The toast spies are made once for the whole file, so calls from an earlier test are cleared;
  // they stay silenced.
  vi.clearAllMocks();
});
afterEach(() => {
  delete window.posCounter;
});

/**
 * Each tag becomes a bar, so that the texts of neighbouring elements do not run together.
 */
const textOf = (panel: ReactNode) =>
  renderToStaticMarkup(<MemoryRouter>{panel}</MemoryRouter>).replace(/<[^>]+>/g, "|");

/** Until the link has done what it was asked. */
async function settled(link: { current: { panel: ReactNode } }): Promise<void> {
  // The waiting text is the only sign of work under way. If it never goes, the test ends by its
  // time limit.
  while (textOf(link.current.panel).includes("Please wait…")) {
    await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 5))));
  }
}

async function openLink(creditRecovery = false, recovered = vi.fn()) {
  const link = await renderHook(() => useShopCustomers(true, recovered, creditRecovery));
  await settled(link);
  return link;
}

test("a PC that is no counter asks nothing and shows nothing", async () => {
  const link = await renderHook(() => useShopCustomers(false));
  expect(link.current).toMatchObject({ panel: null, blocked: false, pending: null });
  expect(asked).toEqual([]);
});

test("a change is sent once the records are fresh, and its result stands whatever the status says", async () => {
  const link = await openLink();
  // The status is asked before the refresh and once more after it.
  expect(asked).toEqual(["status", "refresh", "status"]);
  expect(link.current.blocked).toBe(false);
  expect(textOf(link.current.panel)).toContain("Customer accounts use the shared shop server.");

  // Put straight into the database, so the row shows up below only if the records are read again
  // after the change.
  store.database.set("pos_customers", '[{"id":7,"name":"Ali"}]');
  // The change succeeds but the status after it fails: the result must still be returned, with its
  // time as a Date, while the link is blocked for the next change.
  answers = { submit: { order: { id: "INV-1", time: "2025-03-09T10:00:00Z" } }, status: new Error("Server is away.") };
  const result = await act(() => link.current.submit({ kind: "credit" }));
  expect(result.order?.time).toEqual(new Date("2025-03-09T10:00:00Z"));
  expect(sharedRows("pos_customers")).toMatchObject([{ id: 7 }]);
  expect(link.current.blocked).toBe(true);
  expect(textOf(link.current.panel)).toContain("Server is away.");
  await expect(link.current.submit({ kind: "credit" })).rejects.toThrow("Refresh or recover customer accounts first.");
});

test("a refused request does not stop the next one", async () => {
  const link = await openLink();
  answers.submit = new Error("The limit is reached.");
  // Both are started together, so the bag count has to wait behind a change that is refused.
  const [refused, bags] = await act(() =>
    Promise.allSettled([link.current.submit({ kind: "receive" }), shopAgriBags("1", new Date(0), new Date(1))]),
  );
  expect(refused).toMatchObject({ status: "rejected", reason: { message: "The limit is reached." } });
  // No count is among the answers, so this one fails too, but with its own message: the refusal
  // before it did not spread.
  expect(bags).toMatchObject({ status: "rejected", reason: { message: "Bag count unavailable." } });
  expect(link.current.blocked).toBe(false);
});

test("history is loaded 50 pages at a time", async () => {
  // The server says "more" each time, so only the limit of 50 ends the loading. Until the rest is
  // loaded, changes stay blocked.
  answers.refresh = { more: true };
  const link = await openLink();
  expect(asked.filter((op) => op === "refresh")).toHaveLength(50);
  expect(link.current.blocked).toBe(true);
  expect(textOf(link.current.panel)).toContain("Load more history");
});

test("an interrupted change is recovered before another one", async () => {
  answers.status = { pending: { kind: "credit" } };
  // Without credit recovery the panel only points to the POS screen.
  expect(textOf((await openLink()).current.panel)).toContain("Open POS for sale recovery");

  const recovered = vi.fn();
  const link = await openLink(true, recovered);
  await expect(link.current.submit({ kind: "receive" })).rejects.toThrow("Refresh or recover customer accounts first.");
  // One status for each of the two links opened: with a change pending no records are refreshed,
  // and the refused one was never sent.
  expect(asked).toEqual(["status", "status"]);

  answers = { retry: { customerId: "C-1" }, status: {} };
  // Static markup cannot be clicked, so the panel is mounted for real here.
  const root = document.createElement("div");
  await act(async () => createRoot(root).render(<MemoryRouter>{link.current.panel}</MemoryRouter>));
  expect(root.textContent).toContain("A shop credit change needs recovery before another change.");
  await act(async () => root.querySelector("button")?.click());
  await settled(link);
  // The caller gets what the retry answered, and the link is free again once the status names no
  // pending change.
  expect(recovered).toHaveBeenCalledWith({ customerId: "C-1" });
  expect(notices.success).toHaveBeenCalledWith("Customer account change recovered.");
  expect(link.current).toMatchObject({ blocked: false, pending: null });
});

async function openOffice(user: Partial<SessionUser>) {
  const around = (screen: ReactNode) => <AuthContext value={{ user } as Auth}>{screen}</AuthContext>;
  const office = await renderHook(useShopOffice, around);
  await settled(office);
  return office;
}

test("office records are the server administrator's", async () => {
  // Without `multiCounter` there is no shared office: saving gives false and shows no message,
  // unlike for the cashier below.
  const alone = await openOffice({ role: "cashier" });
  expect(alone.current).toMatchObject({ active: false, canView: true, panel: null });
  expect(await alone.current.save("employee", null, {})).toBe(false);
  expect(notices.error).not.toHaveBeenCalled();

  const cashier = await openOffice({ role: "cashier", multiCounter: true });
  expect(cashier.current).toMatchObject({ active: true, canView: false });
  expect(await cashier.current.save("employee", null, {})).toBe(false);
  expect(notices.error).toHaveBeenLastCalledWith(
    "Only the server administrator may change office records after refresh or recovery.",
  );
  // Neither cashier caused a request, not even for the status.
  expect(asked).toEqual([]);

  const admin = await openOffice({ role: "admin", multiCounter: true });
  expect(asked).toEqual(["status", "officeRefresh", "status"]);
  // An archived record is not saved, although no refusal is set up for `submit`.
  expect(await act(() => admin.current.save("employee", { id: 1, serverOfficeArchived: true }, {}))).toBe(false);
  answers.submit = {};
  expect(await act(() => admin.current.save("employee", null, { name: "Ali" }))).toBe(true);
  expect(notices.success).toHaveBeenCalledWith("Shared office record saved.");
});
