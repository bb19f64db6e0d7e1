/** When this PC makes its backups. Times are "HH:MM" in local time; each mode keeps its own. */
export interface StoredBackupSchedule {
  mode: "off" | "daily" | "weekly" | "monthly";
  dailyTime: string;
  dailyTimes: string[];
  /** English names, "Sunday" to "Saturday". */
  weeklyDays: string[];
  weeklyTime: string;
  weeklyTimes: string[];
  /** "1" to "31"; a month that is too short takes its last day. */
  monthlyDate: string;
  monthlyTime: string;
  monthlyTimes: string[];
}

const WEEKDAYS = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
const BACKUP_TIME = /^([01]\d|2[0-3]):[0-5]\d$/;
const DEFAULT_TIME = "23:00";
const MOST_TIMES = 3;
const MOST_BACKUPS = 3;
/** A year and a few days: every schedule that has a day at all has one within it. */
const DAYS_SEARCHED = 371;

/** The valid times in ascending order, three at most; without any the fallback, and without that 23:00. */
export function normalizeBackupTimes(times: unknown, fallback = DEFAULT_TIME): string[] {
  const valid = Array.isArray(times)
    ? times.filter((time): time is string => typeof time === "string" && BACKUP_TIME.test(time))
    : [];
  if (valid.length > 0) return [...new Set(valid)].sort().slice(0, MOST_TIMES);
  return [BACKUP_TIME.test(fallback) ? fallback : DEFAULT_TIME];
}

/** How many backups are kept: 1 to 3, and 3 when the setting says nothing sensible. */
export function backupKeepCount(setting: unknown): number {
  const count = Number(setting);
  if (!Number.isFinite(count) || count <= 0) return MOST_BACKUPS;
  return Math.min(Math.max(Math.trunc(count), 1), MOST_BACKUPS);
}

/** The first backup time after `now`. */
export function nextBackupDate(schedule: StoredBackupSchedule, now: Date): Date | null {
  return backupDate(schedule, now, 1);
}

/** The latest backup time that has come, `now` included. */
export function previousBackupDate(schedule: StoredBackupSchedule, now: Date): Date | null {
  return backupDate(schedule, now, -1);
}

function backupDate(schedule: StoredBackupSchedule, now: Date, direction: 1 | -1): Date | null {
  const times = timesOfMode(schedule);
  if (direction < 0) times.reverse();
  for (let offset = 0; offset < DAYS_SEARCHED; offset++) {
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset * direction);
    if (!isBackupDay(schedule, day)) continue;
    for (const time of times) {
      const [hour, minute] = time.split(":").map(Number);
      const moment = new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minute);
      if (direction > 0 ? moment > now : moment <= now) return moment;
    }
  }
  return null;
}

function timesOfMode(schedule: StoredBackupSchedule): string[] {
  if (schedule.mode === "daily") return normalizeBackupTimes(schedule.dailyTimes, schedule.dailyTime);
  if (schedule.mode === "weekly") return normalizeBackupTimes(schedule.weeklyTimes, schedule.weeklyTime);
  return normalizeBackupTimes(schedule.monthlyTimes, schedule.monthlyTime);
}

function isBackupDay({ mode, weeklyDays, monthlyDate }: StoredBackupSchedule, day: Date): boolean {
  if (mode === "daily") return true;
  if (mode === "weekly") return weeklyDays.includes(WEEKDAYS[day.getDay()] ?? "");
  if (mode !== "monthly") return false;
  const lastOfMonth = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate();
  return day.getDate() === Math.min(Number(monthlyDate), lastOfMonth);
}
