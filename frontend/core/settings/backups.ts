/*
 * Reads and stores where backups go, how many are kept, whether they are encrypted and when they
 * are made. The keep count passes through one shared rule both on reading and on saving, so a
 * screen shows the number that applies. Settings that belong together are saved in one call.
 */
import {
  backupKeepCount,
  normalizeBackupTimes,
  type StoredBackupSchedule,
} from "../../../shared/backup/backupCalendar";
import { DEFAULT_BACKUP_PATH } from "../../../shared/backup/defaultBackupPath";
import { storedBackupSchedule } from "../../../shared/backup/storedSchedule";
import { wholeValue } from "../../../shared/events/writes";
import { readForDrawing, setItemAsync, setManyItemsAsync } from "../store/storeClient";
import { flag, text } from "./values";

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

/** When this PC makes its backups. Each mode keeps its times while another one is chosen. */
export const getBackupSchedule = (): StoredBackupSchedule =>
  storedBackupSchedule((key) => readForDrawing(key)?.text ?? null);

export function saveBackupSchedule(schedule: StoredBackupSchedule): Promise<void> {
  // Writes a mode's times whether or not it is the chosen one. With "weekly" chosen, only
  // backup_weekly_enabled becomes true, while the daily and monthly times are stored as well. The
  // first time also goes under the single-time key, or an empty text where there is none.
  const ofMode = (mode: "daily" | "weekly" | "monthly") => {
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
