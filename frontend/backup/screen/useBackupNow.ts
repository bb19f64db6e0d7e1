/*
 * Makes one backup at a time and keeps its stage and failure for the screen. With a desktop host
 * the work is done there and onDone follows its success; without one the data is downloaded and
 * recorded here. A result that is not ok is thrown as a Refusal, so that its reason reaches the
 * callback of useAction, which stores it and shows it.
 */
import { useEffect, useState } from "react";
import { lostPhotosText } from "../../../shared/backup/backupHistory";
import type { BackupJobOptions } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import { showToast } from "../../core/showToast";
import { useAction, useFeatureGuard } from "../../kit";
import { addHistoryRecord } from "../rules/backupHistory";
import { backupName, downloadBackup, exportBackup } from "../rules/exportBackup";

const FIRST_STAGE = "Preparing backup...";

/** The backup that somebody makes by a press, with the `options` as they stand on the screen. */
export function useBackupNow(options: BackupJobOptions, onDone: () => void) {
  const may = useFeatureGuard("Backup");
  const [stage, setStage] = useState(FIRST_STAGE);
  const [error, setError] = useState("");
  const { busy, run } = useAction("Backup could not be completed.", (reason) => {
    setError(reason);
    showToast.error(reason);
  });

  // What the host returns for the subscription becomes the cleanup of the effect, and the empty
  // list keeps it to one subscription per mount.
  useEffect(() => window.posDesktop?.onBackupProgress?.(setStage), []);

  const start = () => {
    if (!may("create") || busy) return;
    setError("");
    // Otherwise the last stage of the previous run would show until the host reports a new one.
    setStage(FIRST_STAGE);
    void run(async () => {
      const runBackup = window.posDesktop?.runBackup;
      if (!runBackup) return backUpPreview();
      const result = await runBackup(options);
      if (!result.ok) throw new Refusal(result.error);
      // This also runs when the upload to Google Drive failed, since the local backup exists by
      // then.
      onDone();
      const { path, driveError, mediaFiles, mediaFolder } = result;
      const photos = `${mediaFiles} product photos were copied to ${mediaFolder}: keep that folder together with the backup file.`;
      const lostPhotos = lostPhotosText(result);
      // With a driveError the photo sentence is left out; lost photos are told in either case, and
      // both problems turn the toast into a warning.
      const news = [
        driveError
          ? `Backup saved to ${path}, but it was NOT uploaded to Google Drive. ${driveError}`
          : `Backup saved to ${path}.`,
        ...(mediaFiles > 0 && !driveError ? [photos] : []),
        ...(lostPhotos ? [lostPhotos] : []),
      ].join(" ");
      if (driveError || lostPhotos) showToast.warning(news);
      else showToast.success(news);
    });
  };
  return { isRunning: busy, stage, error, start };
}

/** The preview can only offer its data as a download. */
async function backUpPreview(): Promise<void> {
  const now = new Date();
  // The progress is to be seen before the page is busy.
  for (let frames = 0; frames < 2; frames += 1) await new Promise(requestAnimationFrame);
  const sizeBytes = new Blob([await exportBackup()]).size;
  // The record is written last, so a download that throws leaves no entry in the history.
  await downloadBackup();
  await addHistoryRecord({
    id: `bk_${Date.now()}`,
    name: backupName(now),
    datetime: now.toISOString(),
    sizeBytes,
    destination: "Local",
    status: "Success",
  });
}
