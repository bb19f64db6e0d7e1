import { INCOMPLETE_BACKUP } from "../../../shared/backup/incompleteBackup";
import { formatDateTime, toDate } from "../../core/text/format";

const MB = 1024 ** 2;

/** "1.2 MB", and below one MB "340 KB"; even an empty file takes 1 KB. */
export function sizeLabel(bytes: number): string {
  return bytes >= MB ? `${(bytes / MB).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1024))} KB`;
}

/** "14 Mar 2026, 9:30 PM"; nothing for what is no time. */
export const dateLabel = (time: string): string => (toDate(time) ? formatDateTime(time) : "");

/** What a new shop is told: the folder that it has chosen makes no backups. */
export const BACKUPS_ARE_OFF = "Automatic backups are off until you choose their times under Settings → Backup.";

/** What people are told when a backup file or the copy in Google Drive can't be read, by the host's code. */
export const READ_ERRORS: Readonly<Record<string, string>> = {
  invalid_password: "The backup password is wrong. Type the password used when this backup was made.",
  incomplete: INCOMPLETE_BACKUP,
  no_answer: "The drive of this backup does not answer. Check that it is connected, or choose another file.",
  read_failed: "This backup file could not be read. Choose another file.",
  password_required: "This Google Drive backup is encrypted. Type its backup password and try again.",
  not_connected: "Google Drive is not connected. Connect it and try again.",
  no_backups: "No Kavro POS backup was found in this Google Drive.",
  email_mismatch: "The Google account does not match the email you typed. Use the account that holds your backups.",
  missing_credentials: "Google Drive is not set up in this copy of Kavro POS. Restore from a backup file instead.",
  oauth_cancelled: "Google connection was cancelled. Try again.",
  oauth_timeout: "Google connection timed out. Try again.",
  drive_scope_missing:
    "Google Drive access was not allowed. Click Get latest backup again and, on the Google page, tick the box that lets Kavro POS use its Google Drive files.",
};
