import { localDay } from "../../../shared/day/businessDay";
import { isInBackup } from "../../../shared/records/storageKeys";
import { exportDataAsync } from "../../core/store/storeClient";
import { saveFile } from "../../printing";

/**
 * The shop as a backup's document. For the preview alone: the host writes its backups piece by piece, since a large shop
 * is longer than any text.
 */
export async function exportBackup(): Promise<string> {
  const entries = Object.entries(await exportDataAsync()).filter(([key]) => isInBackup(key));
  return JSON.stringify(
    { version: 1, exportedAt: new Date().toISOString(), data: Object.fromEntries(entries) },
    null,
    2,
  );
}

/** `pos-backup-2026-03-14-0930` */
export function backupName(now: Date): string {
  const [hours, minutes] = [now.getHours(), now.getMinutes()].map((part) => String(part).padStart(2, "0"));
  return `pos-backup-${localDay(now)}-${hours}${minutes}`;
}

export async function downloadBackup(): Promise<void> {
  saveFile(`${backupName(new Date())}.json`, new Blob([await exportBackup()], { type: "application/json" }));
}
