import { previousBackupDate, type StoredBackupSchedule } from "../../shared/backup/backupCalendar";
import { type BackupHistoryRecord, isSafetyCopy } from "../../shared/backup/backupHistory";
import { storedBackupSchedule } from "../../shared/backup/storedSchedule";
import type { BackupScheduleConfig } from "../../shared/bridge/backupMethods";
import { localDay } from "../../shared/day/businessDay";
import type { HostContext } from "../context";
import { addToHistory, backupHistory } from "./backupHistory";
import { sendsCopies } from "./drive/sendsCopies";
import { sendWaitingCopy } from "./driveCopies";
import { backupSettings, isBackingUp, runBackup } from "./runBackup";
import { savedSchedule, saveSchedule } from "./scheduleFile";
import { dateWithoutClock, timeOfBackup } from "./shopDate";

/** The till opens first. */
const AFTER_START = 10_000;
const LOOK_EVERY = 60_000;
/** A record from later than this was written while the clock was wrong, and says nothing about today. */
const CLOCKS_DIFFER = 60_000;

const HOUR = 60 * 60_000;

/** What each data folder's host has last made a backup for. */
const acted = new Map<string, Due>();
/** When it has last looked for a copy that was cut off. */
const resumed = new Map<string, number>();
/** Which bill was the last at its start, and when that was, for as long as it has made no backup since. */
const starts = new Map<string, { bill: number; at: number }>();
/** Where there is internet, Windows sets a clock that has begun anew: until then nothing is due by the shop's own date. */
const CLOCK_IS_SET_WITHIN = 10 * 60_000;

/** Makes the backups of the schedule, also the one that was missed while the shop was closed. */
export function keepBackupsGoing(context: HostContext): () => void {
  // While the traces that an earlier version has left are still there.
  sendsCopies(context);
  starts.set(context.dataFolder, { bill: context.database.queries.madeBills.last(), at: performance.now() });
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
  const { dataFolder, log } = context;
  try {
    const { schedule, given } = currentSchedule(context);
    const due = dueBackup(context, schedule, backupHistory(context)) ?? dueAfterStart(context, schedule);
    if (due === undefined || acted.get(dataFolder) === due) return;
    const start = starts.get(dataFolder);
    if (typeof due === "string" && start && performance.now() - start.at < CLOCK_IS_SET_WITHIN) return;
    acted.set(dataFolder, due);
    starts.delete(dataFolder);
    const madeAt = timeOfBackup(context);
    const result = await runBackup(context, backupSettings(context, given));
    if (!result.ok) addToHistory(context, failedRecord(result.error, madeAt));
  } catch (error) {
    log.error("Scheduled backup failure could not be recorded:", error);
  }
}

/** Whether the last time of the schedule has passed, and no backup was made since. */
export function isBackupOverdue(context: HostContext): boolean {
  const made = backupHistory(context).filter(({ status }) => status === "Success");
  return dueBackup(context, currentSchedule(context).schedule, made) !== undefined;
}

/** A time of the schedule; while no clock can tell it, the shop's own date. */
type Due = number | string;

/** What a backup is due for that is not among those that were made. */
function dueBackup(
  context: HostContext,
  schedule: StoredBackupSchedule,
  made: readonly BackupHistoryRecord[],
): Due | undefined {
  const now = context.clock();
  const due = previousBackupDate(schedule, new Date(now))?.getTime();
  if (due === undefined) return undefined;
  const date = dateWithoutClock(context)?.date;
  const isDone = ({ datetime }: BackupHistoryRecord) => {
    if (date !== undefined) return localDay(datetime) === date;
    const time = Date.parse(datetime);
    return time >= due && time <= now + CLOCKS_DIFFER;
  };
  return made.some((record) => !isSafetyCopy(record) && isDone(record)) ? undefined : (date ?? due);
}

/**
 * Where neither a clock nor a day close moves the shop's date, the next start does, once something was sold: on a day of power
 * cuts, backups of nothing new would take the place of the older ones.
 */
function dueAfterStart(context: HostContext, schedule: StoredBackupSchedule): Due | undefined {
  const { clock, database, dataFolder } = context;
  const start = starts.get(dataFolder);
  if (!start || previousBackupDate(schedule, new Date(clock())) === null) return undefined;
  const last = database.queries.madeBills.last();
  return last !== start.bill && dateWithoutClock(context)?.standsStill ? `After bill ${last}` : undefined;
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
