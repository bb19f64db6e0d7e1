import {
  backupKeepCount,
  normalizeBackupTimes,
  type StoredBackupSchedule,
} from "../../../shared/backup/backupCalendar";
import { wholeValue } from "../../../shared/events/writes";
import { setItemAsync, setManyItemsAsync } from "../store/storeClient";
import { flag, readList, text } from "./values";

/** Below the user's home folder. */
export const DEFAULT_BACKUP_PATH = "Documents\\Merivo\\Backups";

export function getBackupPath(): string {
  return text("backup_path", DEFAULT_BACKUP_PATH);
}

export function saveBackupPath(path: string): Promise<void> {
  return setItemAsync("backup_path", path);
}

export interface BackupRetention {
  keepCount: string;
  encrypt: boolean;
}

export function getBackupRetention(): BackupRetention {
  return { keepCount: String(backupKeepCount(text("backup_keep_count"))), encrypt: flag("backup_encrypt", false) };
}

export function saveBackupRetention(keepCount: string, encrypt: boolean): Promise<void> {
  return setManyItemsAsync({ backup_keep_count: String(backupKeepCount(keepCount)), backup_encrypt: encrypt });
}

const MODES = ["daily", "weekly", "monthly"] as const;
type Mode = (typeof MODES)[number];

const storedTimes = (mode: Mode) =>
  normalizeBackupTimes(readList(`backup_${mode}_times`), text(`backup_${mode}_time`, "23:00"));

/** When this PC makes its backups. Each mode keeps its times while another one is chosen. */
export function getBackupSchedule(): StoredBackupSchedule {
  const days = readList("backup_weekly_days").map(String);
  return {
    mode: MODES.find((mode) => flag(`backup_${mode}_enabled`, false)) ?? "off",
    dailyTime: text("backup_daily_time", "23:00"),
    dailyTimes: storedTimes("daily"),
    weeklyDays: days.length > 0 ? days : ["Monday"],
    weeklyTime: text("backup_weekly_time", "23:00"),
    weeklyTimes: storedTimes("weekly"),
    monthlyDate: text("backup_monthly_date", "1"),
    monthlyTime: text("backup_monthly_time", "23:00"),
    monthlyTimes: storedTimes("monthly"),
  };
}

export function saveBackupSchedule(schedule: StoredBackupSchedule): Promise<void> {
  const ofMode = (mode: Mode) => {
    const times = normalizeBackupTimes(schedule[`${mode}Times`], schedule[`${mode}Time`]);
    return {
      ...wholeValue(`backup_${mode}_enabled`, schedule.mode === mode),
      ...wholeValue(`backup_${mode}_times`, times),
      ...wholeValue(`backup_${mode}_time`, times[0] ?? ""),
    };
  };
  return setManyItemsAsync({
    ...ofMode("daily"),
    ...ofMode("weekly"),
    ...ofMode("monthly"),
    backup_weekly_days: schedule.weeklyDays,
    backup_monthly_date: schedule.monthlyDate,
  });
}
