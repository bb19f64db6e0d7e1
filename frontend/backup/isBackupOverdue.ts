import { previousBackupDate, type StoredBackupSchedule } from "../../shared/backup/backupCalendar";
import { type BackupHistoryRecord, isSafetyCopy } from "../../shared/backup/backupHistory";

/** A record from later than this was written while the clock was wrong, and says nothing about today. */
const CLOCKS_DIFFER = 60_000;

/** Whether the last time of the schedule has passed, and no backup was made since. */
export function isBackupOverdue(
  history: readonly BackupHistoryRecord[],
  schedule: StoredBackupSchedule,
  now: number,
): boolean {
  const due = previousBackupDate(schedule, new Date(now))?.getTime();
  if (due === undefined) return false;
  const isSince = (time: number) => time >= due && time <= now + CLOCKS_DIFFER;
  return !history.some(
    (record) => record.status === "Success" && !isSafetyCopy(record) && isSince(Date.parse(record.datetime)),
  );
}
