import { previousBackupDate, type StoredBackupSchedule } from "../../shared/backup/backupCalendar";
import { type BackupHistoryRecord, isSafetyCopy } from "../../shared/backup/backupHistory";
import { storedBackupSchedule } from "../../shared/backup/storedSchedule";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import type { HostContext } from "../context";
import { addToHistory, backupHistory } from "./backupHistory";
import { sendsCopies } from "./drive/sendsCopies";
import { sendWaitingCopy } from "./driveCopies";
import { backupSettings, isBackingUp, runBackup } from "./runBackup";
import { savedSchedule, saveSchedule } from "./scheduleFile";

/** The till opens first. */
const AFTER_START = 10_000;
const LOOK_EVERY = 60_000;
/** A record from later than this was written while the clock was wrong, and says nothing about today. */
const CLOCKS_DIFFER = 60_000;

const HOUR = 60 * 60_000;

/** The last backup time that each data folder's host has acted on. */
const acted = new Map<string, number>();
/** When it has last looked for a copy that was cut off. */
const resumed = new Map<string, number>();

/** Makes the backups of the schedule, also the one that was missed while the shop was closed. */
export function keepBackupsGoing(context: HostContext): () => void {
  // While the traces that an earlier version has left are still there.
  sendsCopies(context);
  const look = () => {
    void makeDueBackup(context);
    void resumeCopy(context);
  };
  const first = setTimeout(look, AFTER_START);
  const timer = setInterval(look, LOOK_EVERY);
  return () => {
    clearTimeout(first);
    clearInterval(timer);
  };
}

/** Takes a new schedule. When nothing was backed up since its last time, that is done at once. */
export function setSchedule(context: HostContext, config: BackupScheduleConfig): void {
  saveSchedule(context, config);
  acted.delete(context.dataFolder);
  void makeDueBackup(context);
}

/**
 * However many times were missed, one backup makes up for them. One that fails is noted, and not tried again before the
 * next time.
 */
export async function makeDueBackup(context: HostContext): Promise<void> {
  try {
    const now = context.clock();
    const { schedule, given } = currentSchedule(context);
    const due = previousBackupDate(schedule, new Date(now))?.getTime();
    if (due === undefined || acted.get(context.dataFolder) === due) return;
    if (backupHistory(context).some((record) => !isSafetyCopy(record) && isSince(record, due, now))) return;
    acted.set(context.dataFolder, due);
    const result = await runBackup(context, backupSettings(context, given));
    if (!result.ok) addToHistory(context, failedRecord(result.error, now));
  } catch (error) {
    context.log.error("Scheduled backup failure could not be recorded:", error);
  }
}

function isSince({ datetime }: BackupHistoryRecord, due: number, now: number): boolean {
  const time = Date.parse(datetime);
  return time >= due && time <= now + CLOCKS_DIFFER;
}

const failedRecord = (error: string, now: number): BackupHistoryRecord => ({
  id: `bk_${now}`,
  name: `Scheduled backup failed: ${error}`,
  datetime: new Date(now).toISOString(),
  sizeBytes: 0,
  destination: "Local",
  status: "Failed",
});

/** Tries a copy that was cut off again: at the start of the shop, then every hour. A new backup brings its own copy. */
export async function resumeCopy(context: HostContext): Promise<void> {
  const now = context.clock();
  const last = resumed.get(context.dataFolder);
  // The clock can have been set.
  if (isBackingUp() || (last !== undefined && Math.abs(now - last) < HOUR)) return;
  resumed.set(context.dataFolder, now);
  await sendWaitingCopy(context);
}

/** As it was last handed over; before that as the settings have it, which an older version may have left. */
function currentSchedule(context: HostContext): {
  schedule: StoredBackupSchedule;
  given: Partial<BackupScheduleConfig>;
} {
  const given = savedSchedule(context);
  if (!given) return { schedule: storedBackupSchedule((key) => context.database.get(key)), given: {} };
  const { mode, time, times, days, date } = given;
  return {
    given,
    schedule: {
      mode,
      dailyTime: time,
      dailyTimes: times,
      weeklyDays: days ?? [],
      weeklyTime: time,
      weeklyTimes: times,
      monthlyDate: date,
      monthlyTime: time,
      monthlyTimes: times,
    },
  };
}
