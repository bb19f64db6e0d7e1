import { backupKeepCount } from "./backupCalendar";

/** A backup that was made, or that a schedule could not make. */
export interface BackupHistoryRecord {
  /** "bk_" and the milliseconds at which the record was made. */
  id: string;
  name: string;
  /** ISO time. */
  datetime: string;
  sizeBytes: number;
  /** "Both" has a copy in Google Drive too. */
  destination: "Local" | "Drive" | "Both";
  status: "Success" | "Failed";
  /** Only where the file is on this PC. */
  path?: string;
  /** Why Google Drive has no copy, when it should have one. */
  driveError?: string;
  /** How many photos of products were gone when it was made. */
  lostPhotos?: number;
}

/** The history with a new record at its head, as long as backups are kept. */
export function withBackupRecord(
  history: readonly BackupHistoryRecord[],
  record: BackupHistoryRecord,
  keepCount: unknown,
): BackupHistoryRecord[] {
  return [record, ...history].slice(0, backupKeepCount(keepCount));
}

interface FinishedBackup {
  path: string;
  sizeBytes: number;
  uploaded?: true;
  driveError?: string;
  lostPhotos?: number;
}

/** The record of a backup file on this PC; `label` names the change that it was made before: "before restore". */
export function backupRecord(
  { path, sizeBytes, uploaded, driveError, lostPhotos }: FinishedBackup,
  now: number,
  label?: `before ${string}`,
): BackupHistoryRecord {
  const name = path.replace(/^.*[\\/]/, "").replace(/\.(?:json|mrvb)$/, "");
  return {
    id: `bk_${now}`,
    name: label ? `${name} (${label})` : name,
    datetime: new Date(now).toISOString(),
    sizeBytes,
    destination: uploaded ? "Both" : "Local",
    status: "Success",
    path,
    ...(driveError && { driveError }),
    ...(lostPhotos && { lostPhotos }),
  };
}

/** Whether it was only made before a risky change, and not because somebody wanted a backup. */
export const isSafetyCopy = ({ name }: BackupHistoryRecord): boolean => / \(before [^()]+\)$/.test(name);
