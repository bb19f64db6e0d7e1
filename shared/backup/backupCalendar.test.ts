/*
 * Checks how a stored schedule turns into its next and previous backup date, and how loose
 * settings become usable times and a keep count. The schedules are variations of one that is off,
 * and a table runs both searches from the same moment. Inputs and expected dates are read as local
 * time, as the calendar itself builds them.
 */
import { expect, test } from "vitest";
import {
  backupKeepCount,
  nextBackupDate,
  normalizeBackupTimes,
  previousBackupDate,
  type StoredBackupSchedule,
} from "./backupCalendar";

/**
 * The lists of times are empty, so a mode switched on over this falls back to its single time,
 * 23:00.
 */
const off: StoredBackupSchedule = {
  mode: "off",
  dailyTime: "23:00",
  dailyTimes: [],
  weeklyDays: ["Monday"],
  weeklyTime: "23:00",
  weeklyTimes: [],
  monthlyDate: "31",
  monthlyTime: "23:00",
  monthlyTimes: [],
};
const daily: StoredBackupSchedule = { ...off, mode: "daily" };
/**
 * Out of order, so that the search depends on the sorting; the daily time of 23:00 doesn't count
 * beside a valid list.
 */
const twice: StoredBackupSchedule = { ...daily, dailyTimes: ["18:00", "09:00"] };
const weekly: StoredBackupSchedule = { ...off, mode: "weekly" };
const monthly: StoredBackupSchedule = { ...off, mode: "monthly" };

// 3 March 2025 is a Monday.
test.each<[string, StoredBackupSchedule, now: string, next: string | null, previous: string | null]>([
  ["daily, a minute before", daily, "2025-03-03T22:59", "2025-03-03T23:00", "2025-03-02T23:00"],
  ["daily, at the time", daily, "2025-03-03T23:00", "2025-03-04T23:00", "2025-03-03T23:00"],
  ["twice a day", twice, "2025-03-03T12:00", "2025-03-03T18:00", "2025-03-03T09:00"],
  ["twice a day, over midnight", twice, "2025-12-31T20:00", "2026-01-01T09:00", "2025-12-31T18:00"],
  ["weekly, after the time", weekly, "2025-03-03T23:30", "2025-03-10T23:00", "2025-03-03T23:00"],
  ["monthly on the 31st", monthly, "2025-02-01T10:00", "2025-02-28T23:00", "2025-01-31T23:00"],
  ["monthly in a leap year", monthly, "2024-02-01T10:00", "2024-02-29T23:00", "2024-01-31T23:00"],
  ["weekly without a day", { ...weekly, weeklyDays: [] }, "2025-03-03T10:00", null, null],
  ["monthly without a date", { ...monthly, monthlyDate: "last" }, "2025-03-03T10:00", null, null],
  ["off", off, "2025-03-03T10:00", null, null],
])("%s", (_, schedule, now, next, previous) => {
  const date = (moment: string | null) => moment && new Date(moment);
  expect(nextBackupDate(schedule, new Date(now))).toEqual(date(next));
  expect(previousBackupDate(schedule, new Date(now))).toEqual(date(previous));
});

test("times are valid, in order and three at most", () => {
  // 7:00 and 24:00 don't fit the pattern and 22:00 counts once; of the four left, 23:59 falls to
  // the limit.
  expect(normalizeBackupTimes(["22:00", "7:00", "22:00", "24:00", "09:30", "11:00", "23:59"])).toEqual([
    "09:30",
    "11:00",
    "22:00",
  ]);
  expect(normalizeBackupTimes([], "08:15")).toEqual(["08:15"]);
  // A bare text is no list, and this fallback lacks its leading zero, so the default is left.
  expect(normalizeBackupTimes("08:15", "8:15")).toEqual(["23:00"]);
});

test.each([
  ["2", 2],
  [2.9, 2],
  [0.5, 1],
  ["7", 3],
  ["", 3],
  [-1, 3],
  ["all", 3],
  [undefined, 3],
])("a keep count of %j keeps %i", (setting, kept) => {
  // 0.5 truncates to 0 and is raised to 1, while the empty text becomes 0 and gives three.
  expect(backupKeepCount(setting)).toBe(kept);
});
