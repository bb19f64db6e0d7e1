/*
 * Watches the stored backup folder and asks the host about it at intervals while the work tab is
 * active. Each answer passes through take, which also replaces a stored relative path by the full
 * folder that the host names. A change by a person needs the edit right, while this correction
 * goes straight to store.
 */
import { useState } from "react";
import { DEFAULT_BACKUP_PATH } from "../../../shared/backup/defaultBackupPath";
import type { BackupFolderInfo } from "../../../shared/bridge/backupMethods";
import { getBackupPath, saveBackupPath } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { useStored } from "../../core/store/useStored";
import { useEvery } from "../../core/useEvery";
import { useFeatureGuard, useWorkTabActive } from "../../kit";

/** A stick that is pulled out is noticed within this time. */
const LOOK_EVERY_MS = 60_000;

/** The folder of the backups, and what the host says of it. */
export function useBackupFolder() {
  const may = useFeatureGuard("Backup");
  const path = useStored(getBackupPath);
  const [info, setInfo] = useState<BackupFolderInfo>();

  const store = async (folder: string) => {
    try {
      await saveBackupPath(folder);
      return true;
    } catch (failure) {
      showFailure(failure, "The backup folder could not be saved.");
      return false;
    }
  };
  const take = (found: BackupFolderInfo | undefined) => {
    setInfo(found);
    // The default path is left as it is, even if the host calls it not absolute.
    if (!found || found.isAbsolute || path === DEFAULT_BACKUP_PATH) return;
    // Nobody waits for this, which is possible because store catches its own failure and answers
    // false.
    void store(found.folder);
    showToast.warning(
      `The backup folder was saved as "${path}", which isn't a full path. Backups have been going to ${found.folder} — it is now set to exactly that. Use Browse to pick another folder.`,
    );
  };
  // A failed question becomes undefined and clears the info, so that an old answer does not stand
  // for a folder that may be gone.
  const refresh = useEvery(
    useWorkTabActive() ? LOOK_EVERY_MS : null,
    async () => window.posDesktop?.backupInfo?.(path).catch(() => undefined),
    take,
    path,
  );

  return {
    path,
    info,
    refresh,
    /** Answers whether it was saved. */
    save: async (folder: string) => may("edit") && (await store(folder)),
    open: () =>
      window.posDesktop
        ?.openBackupFolder?.(path)
        .catch(() => showToast.error("The backup folder could not be opened.")),
  };
}

export type BackupFolder = ReturnType<typeof useBackupFolder>;
