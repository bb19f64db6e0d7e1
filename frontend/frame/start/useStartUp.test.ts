// @vitest-environment jsdom
import { act } from "react";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import type { ListPiece, StoreChannel } from "../../../shared/bridge/storeChannel";
import { renderHook } from "../../core/testing/renderHook";
import { StandInStore } from "../../core/testing/standInStore";
import { until } from "../../core/testing/until";
import { useStartUp } from "./useStartUp";
// Fetched ahead: on a busy PC that takes longer than a test waits.
import "../../backup/review/RestoredShopReview";

// The first test runs on a fake clock, on which the others would wait forever.
afterEach(() => vi.useRealTimers());

async function slowStore() {
  const store = await new StandInStore({ pos_setup_complete: true }).open();
  let answer = () => {};
  // The promise runs its callback immediately, so answer is the real resolve by the time it is
  // returned.
  store.delay = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Inside act, so that the state changes which follow the answer are drawn before the test looks.
  return { store, answer: () => act(async () => answer()) };
}

test("a start that takes too long says so, and still goes on by itself", async () => {
  // Must come before the hook is rendered, or its timeout would be set on the real clock.
  vi.useFakeTimers();
  const { answer } = await slowStore();
  const startUp = await renderHook(useStartUp);
  // Exactly the patience of the hook, so its timeout fires while the store is still silent.
  await act(() => vi.advanceTimersByTimeAsync(90_000));
  expect(startUp.current.error).toBe("Startup is taking too long. Please try again.");
  await answer();
  // No retry was needed: the first attempt ran on and emptied the error itself.
  expect(startUp.current).toMatchObject({ error: "", isLoaded: true, start: { FirstRun: undefined, user: null } });
});

test("the sign-in doesn't wait for the large lists", async () => {
  await slowStore();
  let arrive = () => {};
  // The settings are answered at once, but this list halts before its first piece. Until somebody
  // asks for that piece, arrive does nothing.
  async function* lists(): AsyncGenerator<ListPiece> {
    await new Promise<void>((resolve) => {
      arrive = resolve;
    });
    yield ["pos_products", new TextEncoder().encode("[]")];
  }
  const settings = { entries: { pos_setup_complete: "true" }, lazy: [], following: ["pos_products"] };
  const store = window.posData as StoreChannel;
  store.requestAsync = async () => ({ ok: true });
  store.load = async () => ({ ok: true, value: { ...settings, lists: lists() } });
  const startUp = await renderHook(useStartUp);
  await until(() => expect(startUp.current.start).toMatchObject({ FirstRun: undefined, user: null }));
  // Start is there and isLoaded is not: the state in which somebody can sign in while products are
  // still on their way.
  expect(startUp.current.isLoaded).toBe(false);
  arrive();
  await until(() => expect(startUp.current.isLoaded).toBe(true));
});

test("an older store that cannot be taken over is an error with a second try", async () => {
  const { store, answer } = await slowStore();
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  store.refusal = "A price is no number.";
  const startUp = await renderHook(useStartUp);
  await answer();
  // A failed load also rejects the promise for the settings, so start is never set.
  expect(startUp.current).toMatchObject({ error: "A price is no number.", start: undefined });
  await act(async () => startUp.current.retry());
  expect(startUp.current).toMatchObject({ error: "", start: { FirstRun: undefined } });
});

test("a restored shop is looked through before anybody signs in", async () => {
  const { answer } = await slowStore();
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  // One answer for each attempt: the first fails, the second has a review pending, and from the
  // third on there is none.
  const restoreReviewStatus = vi
    .fn()
    .mockRejectedValueOnce(new Error("gone"))
    .mockResolvedValueOnce({ pending: true, details: {}, users: [] })
    .mockResolvedValue({ pending: false });
  vi.stubGlobal("posDesktop", { restoreReviewStatus });
  onTestFinished(() => void vi.unstubAllGlobals());
  const startUp = await renderHook(useStartUp);
  // Polls, because the review's component is imported only after the answer, which takes an
  // unknown number of turns.
  const shown = () => expect.poll(() => act(async () => startUp.current));
  await answer();
  // The hook shows its own sentence here, while the "gone" of the failure goes to the console
  // only.
  await shown().toMatchObject({ error: expect.stringMatching(/^The restored shop review could not be loaded\./) });
  await act(async () => startUp.current.retry());
  await shown().toHaveProperty("start.Review", expect.anything());
  await act(async () => startUp.current.retry());
  await shown().not.toHaveProperty("start.Review", expect.anything());
});
