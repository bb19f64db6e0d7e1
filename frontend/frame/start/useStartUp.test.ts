// @vitest-environment jsdom
import { act } from "react";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { renderHook } from "../../core/testing/renderHook";
import { StandInStore } from "../../core/testing/standInStore";
import { useStartUp } from "./useStartUp";

afterEach(() => vi.useRealTimers());

async function slowStore() {
  const store = await new StandInStore({ pos_setup_complete: true }).open();
  let answer = () => {};
  store.delay = new Promise<void>((resolve) => {
    answer = resolve;
  });
  return { store, answer: () => act(async () => answer()) };
}

test("a start that takes too long says so, and still goes on by itself", async () => {
  vi.useFakeTimers();
  const { answer } = await slowStore();
  const startUp = await renderHook(useStartUp);
  await act(() => vi.advanceTimersByTimeAsync(90_000));
  expect(startUp.current.error).toBe("Startup is taking too long. Please try again.");
  await answer();
  expect(startUp.current).toMatchObject({ error: "", isLoaded: true, start: { FirstRun: undefined, user: null } });
});

test("an older store that cannot be taken over is an error with a second try", async () => {
  const { store, answer } = await slowStore();
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  store.refusal = "A price is no number.";
  const startUp = await renderHook(useStartUp);
  await answer();
  expect(startUp.current).toMatchObject({ error: "A price is no number.", start: undefined });
  await act(async () => startUp.current.retry());
  expect(startUp.current).toMatchObject({ error: "", start: { FirstRun: undefined } });
});

test("a restored shop is looked through before anybody signs in", async () => {
  const { answer } = await slowStore();
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  const restoreReviewStatus = vi
    .fn()
    .mockRejectedValueOnce(new Error("gone"))
    .mockResolvedValueOnce({ pending: true, details: {}, users: [] })
    .mockResolvedValue({ pending: false });
  vi.stubGlobal("posDesktop", { restoreReviewStatus });
  onTestFinished(() => void vi.unstubAllGlobals());
  const startUp = await renderHook(useStartUp);
  const shown = () => expect.poll(() => act(async () => startUp.current));
  await answer();
  await shown().toMatchObject({ error: expect.stringMatching(/^The restored shop review could not be loaded\./) });
  await act(async () => startUp.current.retry());
  await shown().toHaveProperty("start.Review", expect.anything());
  await act(async () => startUp.current.retry());
  await shown().not.toHaveProperty("start.Review", expect.anything());
});
