import { type BackupHistoryRecord, withBackupRecord } from "../../../shared/backup/backupHistory";
import { getBackupRetention, readList } from "../../core/settings";
import { changeStored } from "../../core/store/changeStored";

/** This PC's past backups, the newest first. */
export const getHistory = (): readonly BackupHistoryRecord[] => readList("backup_history");

export function addHistoryRecord(record: BackupHistoryRecord): Promise<void> {
  return changeStored("backup_history", [], (history) =>
    withBackupRecord(history, record, getBackupRetention().keepCount),
  );
}

/** Forgets a backup; its file stays where it is. */
export function deleteHistoryRecord(id: string): Promise<void> {
  return changeStored("backup_history", [], (history) => history.filter((record) => record.id !== id));
}
