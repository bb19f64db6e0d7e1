import type { BackupSummary } from "../../../shared/backup/backupDocument";
import { isInBackup } from "../../../shared/records/storageKeys";
import { restoreDataAsync } from "../../core/store/storeClient";

/** Makes this PC the shop of a backup. `folder` is where its file lies; none for a copy from Google Drive. */
export async function restoreSetupBackup({
  data,
  folder,
  exportedAt,
  shop,
  hasCopies,
}: Pick<BackupSummary, "data" | "folder" | "exportedAt" | "shop" | "hasCopies">): Promise<void> {
  const restoreAtHost = window.posDesktop?.restoreSetupBackup;
  if (restoreAtHost) return restoreAtHost(data, folder, exportedAt, shop?.id, hasCopies);
  const ofShop = Object.entries(data).filter(([key]) => isInBackup(key));
  await restoreDataAsync({
    ...Object.fromEntries(ofShop),
    pos_setup_complete: "true",
    backup_folder_confirmed: "true",
    ...(folder && /^(?:[A-Za-z]:[\\/]|\\\\)/.test(folder) && { backup_path: folder }),
  });
}
