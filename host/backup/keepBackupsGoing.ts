import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { previousBackupDate, type StoredBackupSchedule } from "../../shared/backup/backupCalendar";
import { type BackupHistoryRecord, backupRecord, isSafetyCopy } from "../../shared/backup/backupHistory";
import { storedBackupSchedule } from "../../shared/backup/storedSchedule";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import type { HostContext } from "../context";
import { writeDurableFile } from "../database/media/durableFile";
import { addToHistory, backupHistory } from "./backupHistory";
import { driveCopies } from "./driveCopies";
import { backupSettings, runBackup } from "./runBackup";

/** The till opens first. */
const AFTER_START = 10_000;
const LOOK_EVERY = 60_000;
/** A record from later than this was written while the clock was wrong, and says nothing about today. */
const CLOCKS_DIFFER = 60_000;

/** The last backup time that each data folder's host has acted on. */
const acted = new Map<string, number>();

/** Makes the backups of the schedule, also the one that was missed while the shop was closed. */
export function keepBackupsGoing(context: HostContext): () => void {
  const look = () => void makeDueBackup(context);
  const first = setTimeout(look, AFTER_START);
  const timer = setInterval(look, LOOK_EVERY);
  return () => {
    clearTimeout(first);
    clearInterval(timer);
  };
}

/** Takes a new schedule. When nothing was backed up since its last time, that is done at once. */
export function setSchedule(context: HostContext, config: BackupScheduleConfig): void {
  writeDurableFile(fileOf(context), Buffer.from(JSON.stringify(config)));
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
    addToHistory(context, await scheduledBackup(context, given, now));
  } catch (error) {
    context.log.error("Scheduled backup failure could not be recorded:", error);
  }
}

function isSince({ datetime }: BackupHistoryRecord, due: number, now: number): boolean {
  const time = Date.parse(datetime);
  return time >= due && time <= now + CLOCKS_DIFFER;
}

async function scheduledBackup(
  context: HostContext,
  given: Partial<BackupScheduleConfig>,
  now: number,
): Promise<BackupHistoryRecord> {
  // Google Drive may have been connected since the schedule was saved.
  const drive = given.drive === true || (await driveCopies.isConnected(context));
  const result = await runBackup(context, { ...backupSettings(context, given), drive });
  if (result.ok) return backupRecord(result, now);
  return {
    id: `bk_${now}`,
    name: `Scheduled backup failed: ${result.error}`,
    datetime: new Date(now).toISOString(),
    sizeBytes: 0,
    destination: "Local",
    status: "Failed",
  };
}

const fileOf = ({ dataFolder }: HostContext) => join(dataFolder, "backup-schedule.json");

/** As it was last handed over; before that as the settings have it, which an older version may have left. */
function currentSchedule(context: HostContext): {
  schedule: StoredBackupSchedule;
  given: Partial<BackupScheduleConfig>;
} {
  const file = fileOf(context);
  if (!existsSync(file)) return { schedule: storedBackupSchedule((key) => context.database.get(key)), given: {} };
  const given = JSON.parse(readFileSync(file, "utf8")) as BackupScheduleConfig;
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
