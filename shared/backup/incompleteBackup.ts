/** Of a file that was copied by half: that shows without its password. */
export const INCOMPLETE_BACKUP = "This backup file is not complete. Take another copy of it, or another backup.";
