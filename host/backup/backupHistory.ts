import { type BackupHistoryRecord, withBackupRecord } from "../../shared/backup/backupHistory";
import type { ValueKey } from "../../shared/records/stored";
import type { HostContext } from "../context";
import { parseOrNull } from "../database/engine/jsonValues";

const HISTORY_KEY = "backup_history" satisfies ValueKey;

/** This PC's past backups, the newest first. */
export function backupHistory({ database }: HostContext): BackupHistoryRecord[] {
  const rows = parseOrNull(database.get(HISTORY_KEY));
  return Array.isArray(rows) ? rows : [];
}

export function addToHistory(context: HostContext, record: BackupHistoryRecord): void {
  const { database, push } = context;
  const history = withBackupRecord(backupHistory(context), record, database.get("backup_keep_count"));
  database.set(HISTORY_KEY, JSON.stringify(history));
  push("posData.onExternalChange", [HISTORY_KEY]);
}
