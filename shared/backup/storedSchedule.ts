/*
 * Builds the backup schedule from settings stored as texts, read key by key through `read`, with
 * defaults for what is absent or empty.
 */
import type { StorageKey } from "../records/stored";
import { normalizeBackupTimes, type StoredBackupSchedule } from "./backupCalendar";

/**
 * The order decides when several modes are enabled: with daily and weekly both "true", the
 * schedule is daily.
 */
const MODES = ["daily", "weekly", "monthly"] as const;

/** The schedule of this PC as its settings hold it. Each mode keeps its times while another one is chosen. */
export function storedBackupSchedule(read: (key: StorageKey) => string | null): StoredBackupSchedule {
  // An empty text falls back to 23:00 too, not only null.
  const timeOf = (mode: (typeof MODES)[number]) => read(`backup_${mode}_time`) || "23:00";
  const timesOf = (mode: (typeof MODES)[number]) =>
    normalizeBackupTimes(listIn(read(`backup_${mode}_times`)), timeOf(mode));
  const days = listIn(read("backup_weekly_days"));
  return {
    mode: MODES.find((mode) => read(`backup_${mode}_enabled`) === "true") ?? "off",
    dailyTime: timeOf("daily"),
    dailyTimes: timesOf("daily"),
    weeklyDays: days.length > 0 ? days.map(String) : ["Monday"],
    weeklyTime: timeOf("weekly"),
    weeklyTimes: timesOf("weekly"),
    monthlyDate: read("backup_monthly_date") || "1",
    monthlyTime: timeOf("monthly"),
    monthlyTimes: timesOf("monthly"),
  };
}

/**
 * Broken JSON, or JSON that is no list, counts as an empty list instead of throwing.
 */
function listIn(text: string | null): unknown[] {
  try {
    const list = JSON.parse(text ?? "[]");
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}
