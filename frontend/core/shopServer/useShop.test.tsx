// @vitest-environment jsdom
import { act, type ReactNode } from "react";
import { createRoot } from "react-dom/client";
import { renderToStaticMarkup } from "react-dom/server";
import { MemoryRouter } from "react-router";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import type { CounterAnswer } from "../../../shared/bridge/counterChannel";
import { NEEDS_RECOVERY, type ShopCommand } from "../../../shared/bridge/shopCommands";
import { shopEvent } from "../../../shared/events/event";
import type { SessionUser } from "../../../shared/records/account";
import type { StorageKey } from "../../../shared/records/stored";
import { Refusal } from "../../../shared/refusal";
import { AuthContext } from "../auth";
import { showToast } from "../showToast";
import { sharedRows } from "../store/storeClient";
import { signedIn } from "../testing/openScreen";
import { openRealShop, type RealShop } from "../testing/realShop";
import { renderHook } from "../testing/renderHook";
import type { SHOP_SUBJECTS } from "./shopSubjects";
import { useShop } from "./useShop";

type Method = ShopCommand["to"];

/**
 * The code goes along with the message here, where a plain `Error` in `answers` arrives with its
 * message alone.
 */
const UNANSWERED = new Refusal("The shop server did not answer.", NEEDS_RECOVERY);

/** What the shop server answers by op; an error is its refusal. */
let answers: Record<string, unknown>;
/**
 * Each request as method and op, in the order they came, such as "customer status". Tests compare
 * it whole, so a further request when a screen opens makes them fail.
 */
let asked: string[];
let store: RealShop;
/**
 * The spy lasts for the whole module, so `beforeEach` clears its calls; otherwise a test that
 * expects exactly one notice would count those of earlier tests.
 */
const said = vi.spyOn(showToast, "success").mockImplementation(() => undefined);

beforeEach(async () => {
  store = await openRealShop({ pos_variants: [] });
  asked = [];
  answers = {};
  // Declared outside `answer`, so the three methods share one count: a stock request during a
  // customer request is an overlap too.
  let running = 0;
  const answer = (method: Method) => async (request: { op: string }) => {
    asked.push(`${method} ${request.op}`);
    running += 1;
    // Gives way to the event loop while the request still counts as running. Without this pause a
    // second request could not start in between, and the check below would have nothing to catch.
    await new Promise((resolve) => setTimeout(resolve));
    expect(running).toBe(1);
    running -= 1;
    // An op that a test has not set succeeds with an empty object. So `answers = {}` stands for a
    // server with nothing pending, no further history and no share of it copied.
    const data = answers[request.op] ?? {};
    // Comes before the check for plain errors, since only this branch hands the code on.
    if (data instanceof Refusal) return { ok: false, error: data.message, code: data.code };
    return (data instanceof Error ? { ok: false, error: data.message } : { ok: true, data }) as CounterAnswer;
  };
  const methods = { customer: answer("customer"), purchase: answer("purchase"), stock: answer("stock") };
  window.posCounter = methods as unknown as typeof window.posCounter;
  said.mockClear();
});
afterEach(() => {
  delete window.posCounter;
});

/**
 * Tags become bars, so texts of neighbouring elements do not run together. The router is there for
 * the panel's link to the sale screen. React escapes apostrophes in this markup, so an expected
 * text with one in it would not be found.
 */
const textOf = (panel: ReactNode) =>
  renderToStaticMarkup(<MemoryRouter>{panel}</MemoryRouter>).replace(/<[^>]+>/g, "|");

/**
 * `useShop` returns a new object on each render. Read `current` again after every step, as a copy
 * taken earlier still shows the old state.
 */
interface Link {
  current: ReturnType<typeof useShop>;
}

/** Until the link has done what it was asked. */
async function settled(link: Link): Promise<void> {
  // The button reads "Please wait…" while the link is busy. A single PC has no panel, so this ends
  // at once there. The wait needs a real `setTimeout`; a test that fakes that timer would hang
  // here.
  while (textOf(link.current.panel).includes("Please wait…")) {
    await act(async () => void (await new Promise((resolve) => setTimeout(resolve, 5))));
  }
}

/**
 * A given `user` replaces the default as a whole: `{}` makes a single PC, and whoever passes a
 * role must repeat `multiCounter`.
 */
async function openLink(
  subject: keyof typeof SHOP_SUBJECTS,
  options: Parameters<typeof useShop>[1] = {},
  user: Partial<SessionUser> = { multiCounter: true },
) {
  const around = (screen: ReactNode) => <AuthContext value={signedIn({ user })}>{screen}</AuthContext>;
  const link = await renderHook(() => useShop(subject, options), around);
  await settled(link);
  return link;
}

/**
 * Clicks the first button of the panel, which is "Withdraw it" where the pending change can be
 * withdrawn. The panel is drawn here with the state it had when passed in, so the returned text is
 * that from before the press, even though the link has moved on.
 */
async function press(link: Link): Promise<string> {
  const root = document.createElement("div");
  await act(async () => createRoot(root).render(<MemoryRouter>{link.current.panel}</MemoryRouter>));
  await act(async () => root.querySelector("button")?.click());
  await settled(link);
  return root.textContent ?? "";
}

/** Something that happens on this PC, or at the shop server. */
const happening = (to: Method) =>
  shopEvent({
    // The two answers tell which way `perform` went: "here" comes from the plan on this PC, "at
    // the server C-1" from `inShop` with the customer the server named.
    asks: (_request: undefined) => ({}),
    plan: () => ({ answer: "here" }),
    inShop: {
      command: () => ({ to, request: { op: "submit" } }) as unknown as ShopCommand,
      answer: ({ customerId = "" }) => `at the server ${customerId}`,
    },
  });

interface Case {
  subject: keyof typeof SHOP_SUBJECTS;
  method: Method;
  /** What is asked when the screen opens. */
  opening: string[];
  wellText: string;
  pending: object;
  pendingText: string;
  blockedText: string;
  recoveredText: string;
}

/**
 * Stock differs in its opening: it asks for the status alone, while the other two refresh between
 * two looks at the status.
 */
const CASES: readonly Case[] = [
  {
    subject: "accounts",
    method: "customer",
    opening: ["status", "refresh", "status"],
    wellText: "Customer accounts use the shared shop server.",
    pending: { kind: "receive", payment: { customer: "Bilal", amount: 500 } },
    pendingText: "A shop payment of Rs. 500 from Bilal needs recovery before another change.",
    blockedText: "Refresh or recover customer accounts first.",
    recoveredText: "Customer account change recovered.",
  },
  {
    subject: "purchases",
    method: "purchase",
    opening: ["status", "refresh", "status"],
    wellText: "Purchases and supplier accounts use the shared shop server.",
    pending: { invoice: "INV-9" },
    pendingText: "INV-9 needs recovery. Recover it before saving another account change.",
    blockedText: "Refresh or recover shop purchases first.",
    recoveredText: "Shop account change recovered and recorded.",
  },
  {
    subject: "stock",
    method: "stock",
    opening: ["status"],
    wellText: "",
    pending: { type: "audit", reference: "SA-2026-0007" },
    pendingText: "A stock audit (SA-2026-0007) needs recovery.",
    blockedText: "Check or recover the pending stock change first.",
    recoveredText: "Stock change recovered and recorded.",
  },
];

test.each(CASES)("$subject: on a single PC everything happens here, and no server is asked", async (each) => {
  const link = await openLink(each.subject, {}, {});
  expect(link.current).toMatchObject({ panel: null, blocked: false });
  expect(await link.current.perform(happening(each.method), undefined)).toBe("here");
  expect(asked).toEqual([]);
});

test.each(CASES)(
  "$subject: a change is sent once the records are fresh, and stands whatever the status says",
  async (each) => {
    const { subject, method, opening, wellText, blockedText } = each;
    const link = await openLink(subject);
    expect(asked).toEqual(opening.map((op) => `${method} ${op}`));
    expect(link.current.blocked).toBe(false);
    expect(textOf(link.current.panel)).toContain(wellText);

    // Changes the stored rows without going through this screen. The new row must be among the
    // shared rows once `perform` has answered.
    store.changeOutside({ pos_variants: [{ id: 7 }] });
    // The change itself succeeds and only the status fails. The caller still gets its answer, but
    // the link is blocked afterwards and the next change is rejected.
    answers = { submit: { customerId: "C-1" }, status: new Error("Server is away.") };
    expect(await act(() => link.current.perform(happening(method), undefined))).toBe("at the server C-1");
    expect(sharedRows("pos_variants" satisfies StorageKey)).toMatchObject([{ id: 7 }]);
    expect(link.current.blocked).toBe(true);
    expect(textOf(link.current.panel)).toContain("Server is away.");
    await expect(link.current.perform(happening(method), undefined)).rejects.toThrow(blockedText);
  },
);

test.each(CASES)("$subject: a refused change leaves the way free", async ({ subject, method }) => {
  const link = await openLink(subject);
  answers.submit = new Error("The limit is reached.");
  await act(() => expect(link.current.perform(happening(method), undefined)).rejects.toThrow("The limit is reached."));
  expect(link.current.blocked).toBe(false);
});

test.each(CASES)("$subject: a change whose outcome is unknown is recovered before another one", async (each) => {
  // Set before the screen opens, so the opening status already reports the change. `perform` must
  // then refuse by itself, without sending a submit.
  answers.status = { pending: each.pending };
  const recovered = vi.fn();
  const link = await openLink(each.subject, { recovered });
  await expect(link.current.perform(happening(each.method), undefined)).rejects.toThrow(each.blockedText);
  expect(asked).not.toContain(`${each.method} submit`);

  // Replaces all answers, so the status no longer reports anything pending once the retry has gone
  // through.
  answers = { retry: { customerId: "C-1" } };
  expect(await press(link)).toContain(each.pendingText);
  expect(recovered).toHaveBeenCalledExactlyOnceWith({ customerId: "C-1" });
  expect(said).toHaveBeenCalledExactlyOnceWith(each.recoveredText);
  expect(link.current).toMatchObject({ blocked: false, pending: null });
});

test.each(CASES)("$subject: without a connection nothing can be changed", async ({ subject }) => {
  delete window.posCounter;
  const link = await openLink(subject);
  expect(textOf(link.current.panel)).toContain("Shop connection is unavailable.");
  expect(link.current.blocked).toBe(true);
});

test("a change without an answer can be recovered on every open screen", async () => {
  // Two hooks, each with a `ShopLink` of its own. The change goes through the first, and the
  // second must show it without being asked to refresh.
  const [dialog, screen] = [await openLink("accounts"), await openLink("accounts")];
  answers = { submit: new Error("The shop server did not answer."), status: { pending: { kind: "return" } } };
  await act(() => expect(dialog.current.perform(happening("customer"), undefined)).rejects.toThrow("did not answer"));
  expect(textOf(screen.current.panel)).toContain("Recover change");
});

test("a form hears of the recovery of its own change alone, and once", async () => {
  const link = await openLink("accounts");
  const whenRecovered = vi.fn();
  answers = { submit: UNANSWERED, status: { pending: { kind: "profile" } } };
  const sent = () => link.current.perform(happening("customer"), undefined, whenRecovered);
  await act(() => expect(sent()).rejects.toThrow("did not answer"));
  answers = { retry: { customerId: "C-1" } };
  await press(link);
  // The form gets the event's own answer, made by `inShop.answer`, whereas the `recovered` option
  // gets the server's raw result.
  expect(whenRecovered).toHaveBeenCalledExactlyOnceWith("at the server C-1");
  // Another window of this PC has sent the next one.
  answers = { status: { pending: { kind: "profile" } } };
  // This change is sent without a callback and succeeds, but the status then reports one pending.
  // Recovering that one, with C-2, must not call the first form's callback again.
  await act(() => link.current.perform(happening("customer"), undefined));
  answers = { retry: { customerId: "C-2" } };
  await press(link);
  expect(whenRecovered).toHaveBeenCalledOnce();
});

test("a screen that was cut off goes on by itself once the server answers again", async () => {
  // Only the interval is faked, and before the screen opens, so that its repeated look runs on the
  // fake clock. The server's answers and `settled` need the real `setTimeout`.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  onTestFinished(() => void vi.useRealTimers());
  const laterOn = () =>
    act(async () => {
      // As long as the screen waits between two looks, so one look falls due. The real pause after
      // it lets the requests started by that look finish.
      await vi.advanceTimersByTimeAsync(3_000);
      await new Promise((resolve) => setTimeout(resolve, 50));
    });
  answers.status = new Error("The shop server does not answer.");
  const link = await openLink("accounts");
  await laterOn();
  expect(link.current.blocked).toBe(true);
  answers = {};
  await laterOn();
  await settled(link);
  expect(link.current.blocked).toBe(false);
});

test.each([
  ["accounts", 50],
  ["purchases", 1],
] as const)("%s: history is loaded %i pages at a time, before anything is changed", async (subject, pages) => {
  // The server claims more history every time, so the loading ends only at the limit for one go:
  // 50 requests for accounts, 1 for purchases. The screen then stays blocked until a press loads
  // the rest.
  answers.refresh = { more: true };
  const link = await openLink(subject);
  expect(asked.filter((request) => request.endsWith("refresh"))).toHaveLength(pages);
  expect(link.current.blocked).toBe(true);
  answers = {};
  expect(await press(link)).toContain("Load more history");
  expect(link.current.blocked).toBe(false);
});

test("a new counter says how much of the shop's history is there", async () => {
  // The two shares differ on purpose: the panel must end up with the 40 of the status, not the 55
  // of the refresh. Its text on the copied share also goes before the one on further history.
  answers = { status: { copied: 40 }, refresh: { more: true, copied: 55 } };
  const link = await openLink("accounts");
  expect(textOf(link.current.panel)).toContain("40 % is here. Cash sales go on");
  answers = {};
  await press(link);
  expect(textOf(link.current.panel)).toContain("Customer accounts use the shared shop server.");
});

test("an interrupted credit sale is recovered on the sale screen alone", async () => {
  // Without `recoversSales` the panel has a link in place of the recovery button, so there is
  // nothing to retry from that screen.
  answers.status = { pending: { kind: "credit" } };
  expect(textOf((await openLink("accounts")).current.panel)).toContain("Open POS for sale recovery");
  expect(textOf((await openLink("accounts", { recoversSales: true })).current.panel)).toContain("Recover change");
});

test.each([
  ["credit", "success", "it is cancelled there"],
  ["receive", "warning", "it counts all the same"],
] as const)("a %s that the server can't answer for is given up, and the counter goes on", async (kind, tone, text) => {
  const notice = vi.spyOn(showToast, tone).mockImplementation(() => undefined);
  answers.status = { pending: { kind, canWithdraw: true } };
  const link = await openLink("accounts", { recoversSales: true });
  // The withdrawal succeeds while the status fails. So the pending change has to go by the
  // withdrawal itself, and the screen is still blocked because the server is away.
  answers = { status: new Error("The shop server does not answer.") };
  await press(link);
  expect(asked).toContain("customer withdraw");
  expect(notice).toHaveBeenCalledWith(expect.stringContaining(text), expect.any(Number));
  expect(link.current).toMatchObject({ pending: null, blocked: true });
});

test("office records are the server administrator's", async () => {
  // A cashier's screen is never linked, so opening it asks nothing, and the change is refused
  // before it is sent.
  const cashier = await openLink("office", {}, { role: "cashier", multiCounter: true });
  const refusal = "Only the server administrator may change office records after refresh or recovery.";
  await expect(cashier.current.perform(happening("customer"), undefined)).rejects.toThrow(refusal);
  expect(asked).toEqual([]);

  const admin = await openLink("office");
  // Office records go through the customer method with a refresh op of their own. The list is
  // complete because the cashier's screen above has asked for nothing.
  expect(asked).toEqual(["customer status", "customer officeRefresh", "customer status"]);
  expect(await act(() => admin.current.perform(happening("customer"), undefined))).toContain("at the server");
});
