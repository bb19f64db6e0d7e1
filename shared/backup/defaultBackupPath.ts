/** Where backups go until somebody has chosen a folder: below the user's home folder. */
export const DEFAULT_BACKUP_PATH = "Documents\\Merivo\\Backups";
