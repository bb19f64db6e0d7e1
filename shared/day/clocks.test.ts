/*
 * Checks when the clocks of two PCs count as equal, and when they would date a bill differently.
 */
import { expect, onTestFinished, test } from "vitest";
import { clocksAgree, clocksDiffer, shownTime } from "./clocks";

const HOUR = 3_600_000;
const EVENING = Date.parse("2027-01-01T21:10:00");
const DAY_CHANGES = Date.parse("2027-01-02T04:00:00");

// The last pair is exactly 10 minutes apart, which the tolerance includes, so the clocks agree
// although 4 o'clock lies between them.
test.each([
  [EVENING, EVENING + 24 * HOUR, [false, true]],
  [EVENING, EVENING - 24 * HOUR, [false, true]],
  [EVENING, EVENING + HOUR, [false, false]],
  // Past midnight it is still the same business date.
  [EVENING, EVENING + 6 * HOUR, [false, false]],
  [EVENING, EVENING + 7 * HOUR, [false, true]],
  [DAY_CHANGES - 5 * 60_000, DAY_CHANGES + 5 * 60_000, [true, false]],
])("clocks that show %d and %d agree and differ: %o", (here, there, expected) => {
  expect([clocksAgree({ here, there }), clocksDiffer({ here, there })]).toEqual(expected);
});

test("a PC with another time zone is known by what it shows", () => {
  const zone = process.env.TZ;
  onTestFinished(() => {
    process.env.TZ = zone;
  });
  process.env.TZ = "Pacific/Auckland";
  const shown = shownTime(EVENING);
  // The zone goes back before parsing, because a text without an offset is read in the current
  // zone. Auckland is at UTC+13 in January, 8 hours ahead of UTC+5.
  process.env.TZ = zone;
  expect(Date.parse(shown) - EVENING).toBe(8 * HOUR);
  expect(Date.parse(shownTime(EVENING))).toBe(EVENING);
});
