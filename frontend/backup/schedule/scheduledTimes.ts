import { normalizeBackupTimes, type StoredBackupSchedule } from "../../../shared/backup/backupCalendar";

/** Where each mode keeps its times. */
export const TIMES_OF = { daily: "dailyTimes", weekly: "weeklyTimes", monthly: "monthlyTimes" } as const;

/** The times of the chosen mode in their order; nothing while it can't be saved like this. */
export function scheduledTimes(schedule: StoredBackupSchedule): string[] | undefined {
  const { mode, weeklyDays, monthlyDate } = schedule;
  if (mode === "off") return ["23:00"];
  const entered = schedule[TIMES_OF[mode]];
  const times = normalizeBackupTimes(entered);
  // None was left out, doubled or unreadable.
  const areSound = times.join() === [...entered].sort().join();
  const hasDay =
    mode === "daily" || (mode === "weekly" ? weeklyDays.length > 0 : /^(?:[1-9]|[12]\d|3[01])$/.test(monthlyDate));
  return areSound && hasDay ? times : undefined;
}
