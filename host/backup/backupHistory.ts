import {
  type BackupCopy,
  type BackupHistoryRecord,
  isSafetyCopy,
  withBackupRecord,
  withCopy,
} from "../../shared/backup/backupHistory";
import type { ValueKey } from "../../shared/records/stored";
import type { HostContext } from "../context";
import { parseOrNull } from "../database/engine/jsonValues";

const HISTORY_KEY = "backup_history" satisfies ValueKey;
export const NEWER_COPIED = "Only the newest backup is copied to Google Drive.";

/** This PC's past backups, the newest first. */
export function backupHistory({ database }: Pick<HostContext, "database">): BackupHistoryRecord[] {
  const rows = parseOrNull(database.get(HISTORY_KEY));
  return Array.isArray(rows) ? rows : [];
}

/** Three backups a day for a year. */
const MOST_TIMES = 1_000;

/** Before another shop may have come here. */
const BEFORE_ANOTHER = / \(before (?:restore|all data import)\)$/;

/**
 * When the backups were made that this PC has made of the records here, the newest first. Older versions note none, also where a
 * shop goes back to one for a while: of those the history tells. What was here before a restore was another shop's, or is now.
 */
export function backupTimes(context: Pick<HostContext, "database">): readonly string[] {
  const noted = context.database.queries.counterWork.note("backupTimes");
  // After a restore there are none, whatever was made before.
  if (noted?.length === 0) return noted;
  const [newest = ""] = noted ?? [];
  const since = backupHistory(context).filter(({ datetime }) => datetime > newest);
  const restored = since.findIndex(({ name }) => BEFORE_ANOTHER.test(name));
  const times = (restored < 0 ? since : since.slice(0, restored)).map(({ datetime }) => datetime);
  return restored < 0 ? [...times, ...(noted ?? [])] : times;
}

/** Before the backup is written: one that nobody knows as this PC's would make a stranger of it in its own shop. */
export function noteBackupTime(context: Pick<HostContext, "database">, madeAt: number): void {
  const times = [new Date(madeAt).toISOString(), ...backupTimes(context)];
  context.database.queries.counterWork.keepNote("backupTimes", times.slice(0, MOST_TIMES));
}

/** The newest backup that somebody wanted, and that has a file. */
export const newestBackup = (context: HostContext) =>
  backupHistory(context).find((record) => record.path && !isSafetyCopy(record));

export function addToHistory(context: HostContext, record: BackupHistoryRecord): void {
  const takesOver = record.path !== undefined && !isSafetyCopy(record);
  const earlier = backupHistory(context).map((each) =>
    takesOver && each.copyFollows ? withCopy(each, { driveError: NEWER_COPIED }) : each,
  );
  save(context, withBackupRecord(earlier, record, context.database.get("backup_keep_count")));
}

/** Notes what became of copies, in the records of these backups. */
export function noteCopy(context: HostContext, copy: BackupCopy, isMeant: (record: BackupHistoryRecord) => boolean) {
  save(
    context,
    backupHistory(context).map((record) => (isMeant(record) ? withCopy(record, copy) : record)),
  );
}

function save({ database, push }: HostContext, history: readonly BackupHistoryRecord[]): void {
  const text = JSON.stringify(history);
  if (text === database.get(HISTORY_KEY)) return;
  database.set(HISTORY_KEY, text);
  push("posData.onExternalChange", [HISTORY_KEY]);
}
