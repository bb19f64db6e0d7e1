/*
 * Checks, on fake timers, that CallOrder starts calls by their number rather than their arrival,
 * and passes over a missing number once the wait ends.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CallOrder } from "./callOrder";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function listen() {
  const calls = new CallOrder();
  const started: number[] = [];
  const announce = (number: number) => {
    const turn = calls.announce(number);
    return { ...turn, start: () => void turn.start(async () => started.push(number)) };
  };
  return { started, announce, come: (number: number) => announce(number).start() };
}

test("calls start in the order in which they were made", () => {
  const { started, announce, come } = listen();
  const slow = announce(1);
  const broken = announce(2);
  come(4);
  come(3);
  expect(started).toEqual([]);
  slow.start();
  expect(started).toEqual([1]);
  // A dropped call still uses up its turn, so 3 and 4 follow at once.
  broken.drop();
  expect(started).toEqual([1, 3, 4]);
});

test("a lost call holds the others up for a second at most, however many come meanwhile", () => {
  const { started, come } = listen();
  come(2);
  vi.advanceTimersByTime(900);
  come(5);
  // The wait for 1 began with 2 and ends here; 5 now waits a second of its own for 3.
  vi.advanceTimersByTime(100);
  expect(started).toEqual([2]);
  vi.advanceTimersByTime(1_000);
  expect(started).toEqual([2, 5]);
  // It was only late.
  come(1);
  come(6);
  expect(started).toEqual([2, 5, 1, 6]);
});
