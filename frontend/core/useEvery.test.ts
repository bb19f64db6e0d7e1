// @vitest-environment jsdom
import { act, useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderHook } from "./testing/renderHook";
import { useEvery } from "./useEvery";

// The intervals run on a fake clock, and real timers return after each test.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A slow question: each run is answered by the test. */
function slowWork() {
  // Resolvers are kept in the order of the calls, so the length counts the runs begun and
  // answers[0] finishes the first.
  const answers: ((answer: string) => void)[] = [];
  return { answers, work: () => new Promise<string>((resolve) => answers.push(resolve)) };
}

/**
 * The async variant lets promises settle between timers, and act applies the React updates they
 * cause.
 */
const pass = (milliseconds: number) => act(() => vi.advanceTimersByTimeAsync(milliseconds));

test("runs at once and then every so often, never two at a time", async () => {
  const { answers, work } = slowWork();
  const taken: string[] = [];
  const screen = await renderHook(() => useEvery(1_000, work, (answer) => taken.push(answer)));
  // Five ticks pass while the first run is still unanswered, and each must be skipped.
  await pass(5_000);
  expect(answers).toHaveLength(1);
  await act(async () => answers[0]?.("first"));
  await pass(1_000);
  expect([answers.length, taken]).toEqual([2, ["first"]]);

  // What is asked for while a run is under way is answered by another run after it.
  screen.current();
  // Two requests during one run only set the same flag, so a single extra run follows: three in
  // all, not four.
  screen.current();
  await act(async () => answers[1]?.("old"));
  expect([answers.length, taken]).toEqual([3, ["first", "old"]]);
});

test("an answer to an earlier question, or after the end, is dropped", async () => {
  const { answers, work } = slowWork();
  const taken: string[] = [];
  const screen = await renderHook(() => {
    const [question, ask] = useState<string | null>("one");
    useEvery(question ? 1_000 : null, work, (answer) => taken.push(answer), question);
    return ask;
  });
  await act(async () => screen.current("two"));
  await act(async () => {
    // The newer question is answered first. The answer to "one" then arrives late and must not
    // replace it, because its effect has already been cleaned up.
    answers[1]?.("to two");
    answers[0]?.("to one");
  });
  expect(taken).toEqual(["to two"]);

  await pass(1_000);
  // The tick just before began a third run. Null stops the timer while that run is pending, so its
  // answer is dropped and no fourth begins.
  await act(async () => screen.current(null));
  await act(async () => answers[2]?.("late"));
  await pass(5_000);
  expect([answers.length, taken]).toEqual([3, ["to two"]]);
});

test("a run that failed does not end the others", async () => {
  let runs = 0;
  const failing = async () => {
    runs += 1;
    if (runs === 1) throw new Error("The host is away.");
  };
  // The hook logs a failed run instead of throwing, so the spy keeps the output quiet and proves
  // that the failure was reported once.
  const noted = vi.spyOn(console, "error").mockImplementation(() => undefined);
  await renderHook(() => useEvery(1_000, failing));
  await pass(1_000);
  // The first run throws at once, and the tick after one second must still start the second.
  expect(runs).toBe(2);
  expect(noted).toHaveBeenCalledOnce();
});
