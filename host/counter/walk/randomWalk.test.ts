import { expect, test } from "vitest";
import { walkAtRandom } from "./randomWalk";

/** This one comes by every kind of step and of broken line. Where it doesn't any more, another one does. */
const SEED = 1;

// A second try would hide what the first has found.
const ONCE = { retry: 0, timeout: 240_000 };

test("three counters and their server have what the cashiers were told, whatever breaks", ONCE, async () => {
  expect(await walkAtRandom(SEED), "kinds of steps that have not come about").toEqual([]);
});
