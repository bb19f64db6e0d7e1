/*
 * Checks which closes are offered beside an open date: those of that date and of the nearest
 * earlier one that has any.
 */
import { expect, test } from "vitest";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { othersCloses } from "./othersCloses";

const closes = [
  { id: "4", date: "2026-03-10" },
  { id: "3", date: "2026-03-09" },
  { id: "2", date: "2026-03-09" },
  { id: "1", date: "2026-03-07" },
] as DayCloseRecord[];

// With 9 March open, the 8th has no close, so the 7th comes second.
test.each([
  ["2026-03-10", ["4"], ["3", "2"]],
  // The morning after, and after a day of rest.
  ["2026-03-11", ["4"]],
  ["2026-03-09", ["3", "2"], ["1"]],
  ["2026-03-07", ["1"]],
  ["2026-03-06"],
])("with %s open, the other counters' closes are %j and %j", (closing, ...shown) => {
  expect(othersCloses(closing, closes).map((day) => day.closes.map(({ id }) => id))).toEqual(shown);
});
