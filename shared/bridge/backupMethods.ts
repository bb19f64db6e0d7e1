import type { StoredBackupSchedule } from "../backup/backupCalendar";
import type { Push } from "./channel";

/** What is asked of a backup. Settings travel as they stand on the screen. */
export interface BackupJobOptions {
  /** The folder setting; empty means the default folder. */
  folder: string;
  encrypt: boolean;
  /** Empty means the stored backup password. */
  password?: string;
  keepCount: string;
  /** Made before a risky change: it takes the place of no backup that somebody wanted. */
  isSafetyCopy?: boolean;
  /** One that was made before a restore: for a week nothing takes its place. */
  isBeforeRestore?: boolean;
}

/** A backup file that is complete on disk. */
export interface WrittenBackup {
  path: string;
  folder: string;
  sizeBytes: number;
  /** In milliseconds. */
  madeAt: number;
  /** Photos too many for the file lie in a folder beside it. */
  mediaFiles: number;
  mediaFolder: string | null;
  /** How many products have lost their photo, and the names of the first three. */
  lostPhotos?: number;
  lostPhotosOf?: readonly string[];
}

/** `error` is the sentence to show. */
export type BackupJobResult =
  | (WrittenBackup & {
      ok: true;
      /** Only when Google Drive has the backup. */
      uploaded?: true;
      /** Why it hasn't, when this PC sends copies there. */
      driveError?: string;
    })
  | { ok: false; error: string };

/**
 * A backup's document as text. The long histories of a large shop stay in the file: in their place stands
 * what `shared/backup/longHistory.ts` reads, and `restore` and `restoreSetupBackup` take them from there.
 */
export type ReadBackup =
  | { ok: true; content: string }
  | {
      ok: false;
      /** No password helps with a file that is "incomplete". */
      code: "invalid_password" | "incomplete" | "no_answer" | "read_failed" | "conversion_failed";
      message: string;
    };

export interface BackupFolderInfo {
  /** The folder that the setting stands for. */
  folder: string;
  /** Whether the setting itself is a whole path. */
  isAbsolute: boolean;
  writable: boolean;
  /** How many backup files it holds. */
  files: number;
  sameDiskAsData: boolean;
  /** Its drive doesn't answer, so that nothing is known but its name. */
  isSilent?: true;
}

export interface BackupFileEntry {
  path: string;
  name: string;
  folder: string;
  sizeBytes: number;
  /** The ISO time at which it was made: as its name says, else that of the file. */
  modifiedAt: string;
  encrypted: boolean;
}

/** What the host's schedule runs on. The stored folder, keep count and encryption win over the ones given here. */
export interface BackupScheduleConfig {
  mode: StoredBackupSchedule["mode"];
  /** The earliest of `times`, "HH:MM". */
  time: string;
  times: string[];
  days: string[];
  /** The day of the month. */
  date: string;
  folder: string;
  encrypt: boolean;
  keepCount: string;
  /** Earlier versions note here whether copies go to Google Drive. */
  drive?: boolean;
}

/** What the restored-shop review can change. */
export type ReviewedDetails = Record<
  "biz_name" | "biz_owner" | "biz_phone" | "biz_address" | "pos_admin_email",
  string
>;

export interface RestoreReviewStatus {
  pending: boolean;
  /** The restored shop's details; these two stand while a review is pending. */
  details?: Record<string, string>;
  users?: { id: string; name: string; role: string; username: string }[];
}

export type DriveSignIn =
  | { ok: true }
  | {
      ok: false;
      code:
        | "oauth_cancelled"
        | "email_required"
        | "missing_credentials"
        | "callback_port_busy"
        | "oauth_timeout"
        | "browser_open_failed"
        | "oauth_failed"
        | "drive_scope_missing"
        | "email_mismatch";
      /** The account that Google reported instead. */
      googleEmail?: string;
    };

/** The newest copy that a PC has in Google Drive. */
export interface DriveCopy {
  id: string;
  /** The ISO time at which the backup was made. */
  madeAt: string;
  /** What follows is empty for copies of earlier versions. */
  shopName: string;
  pcName: string;
  /** The business date of the last bill that the PC knew; empty before the first, too. */
  lastBill: string;
}

/** `content` as `readBackup` answers it. */
export type DriveDownload =
  | { ok: true; filename: string; content: string }
  | { ok: false; code: "several_pcs"; copies: readonly DriveCopy[] }
  | { ok: false; code: "not_connected" | "no_backups" | "password_required" | "drive_scope_missing" };

/** The shop's database file. Sizes in bytes. */
export interface DatabaseInfo {
  bytes: number;
  /** Free space on its disk; null when the system doesn't tell. */
  freeBytes: number | null;
  /** How many days of activity are kept. */
  retentionDays: number;
}

/** Backup files, their schedule and password, and the way back into the shop. */
export interface BackupMethods {
  runBackup(options: BackupJobOptions): Promise<BackupJobResult>;
  /** What a backup started by `runBackup` is doing, as a text to show. */
  onBackupProgress: Push<string>;
  readBackup(path: string, password: string): Promise<ReadBackup>;
  setBackupSchedule(config: BackupScheduleConfig): Promise<true>;
  /** Whether a backup of the schedule is missing. */
  isBackupOverdue(): Promise<boolean>;
  backupInfo(folder: string): Promise<BackupFolderInfo>;
  /** Each path with its file's size, or null when the file is gone. */
  verifyBackups(paths: readonly string[]): Promise<Record<string, number | null>>;
  /** Shows a backup file in the file manager; false when it is gone. */
  revealBackup(path: string): Promise<boolean>;
  openBackupFolder(folder: string): Promise<void>;
  backupPasswordSet(): Promise<boolean>;
  /** The empty text forgets the stored password. Rejects when it can't be stored safely. */
  saveBackupPassword(password: string): Promise<void>;
  /** The newest backups found on this PC. */
  findSetupBackups(): Promise<BackupFileEntry[]>;
  /** Lets the person choose a folder; null when given up. */
  browseSetupBackups(): Promise<{ folder: string; files: BackupFileEntry[] } | null>;
  /** The dialogs answer null when the person closed them. */
  chooseBackupFile(): Promise<string | null>;
  chooseBackupFolder(): Promise<string | null>;
  /**
   * Restores a backup's data on a PC that isn't set up yet; `folder` is where its file lies, `exportedAt` the ISO time at
   * which it was made, `shopId` that of the shared shop that it is of. A shop that `hasCopies` in Google Drive hears that
   * they don't go on until this PC is connected.
   */
  restoreSetupBackup(
    data: Record<string, string>,
    folder?: string,
    exportedAt?: string,
    shopId?: string,
    hasCopies?: boolean,
  ): Promise<void>;
  restoreReviewStatus(): Promise<RestoreReviewStatus>;
  finishRestoreReview(review: {
    details: ReviewedDetails;
    passwords: readonly { id: string; password: string }[];
  }): Promise<void>;
}

/** The shop's own Google Drive. */
export interface DriveMethods {
  /** Whether this copy of the program can sign in to Google at all. */
  driveConfigured(): Promise<boolean>;
  /** Whether Google Drive is connected. */
  driveStatus(): Promise<boolean>;
  /** Whether copies of this PC's backups belong there, also after the connection was lost. */
  sendsDriveCopies(): Promise<boolean>;
  /** Ends the copies, and forgets the sign-in. */
  endDriveCopies(): Promise<void>;
  saveDriveConfig(clientId: string, clientSecret: string): Promise<boolean>;
  /** Answers when the sign-in in the browser has ended. */
  connectGoogleDrive(email: string): Promise<DriveSignIn>;
  cancelGoogleDrive(): Promise<true>;
  /** Puts the sign-in's address on the clipboard; false while there is none. */
  copyGoogleDriveLink(): Promise<boolean>;
  /**
   * The latest copy of this PC's backups. Where it has none there and several others have, somebody chooses one of theirs, which
   * is then asked for by its id.
   */
  downloadLatestDriveBackup(password: string, chosen?: string): Promise<DriveDownload>;
}

/** Giving the space of cleared records back to the disk. */
export interface CompactionMethods {
  databaseInfo(): Promise<DatabaseInfo>;
  /** Sizes in bytes; `error` is the sentence to show. */
  compactDatabase(): Promise<{ ok: true; before: number; after: number } | { ok: false; error: string }>;
  onCompactProgress: Push<string>;
}
