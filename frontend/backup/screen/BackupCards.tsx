/*
 * Brings the backup cards together and owns what they share: the folder, the Google Drive
 * connection, the retention values and the history. Values typed on one card flow from here into
 * the others, so a backup made now uses the folder and retention that stand on the screen. A
 * restore runs in steps: a record is picked and confirmed, or a file or Drive copy is chosen, then
 * the opened backup is compared, and only confirming that calls `restoreBackup`.
 */
import { Lock } from "lucide-react";
import { useState } from "react";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import { useAuth } from "../../core/auth";
import { Card, ConfirmDeleteDialog, useFeatureGuard } from "../../kit";
import { ShopDatabaseBackup } from "../../server";
import { DestinationsCard } from "../destinations/DestinationsCard";
import { useGoogleDrive } from "../destinations/useGoogleDrive";
import { BackupComparison } from "../restore/BackupComparison";
import { CopyQuestion } from "../restore/CopyChoice";
import { HistoryCard } from "../restore/HistoryCard";
import { RestoreCards } from "../restore/RestoreCards";
import { RestoreQuestion } from "../restore/RestoreQuestion";
import { useOpenedBackup } from "../restore/useOpenedBackup";
import { RetentionCard } from "../retention/RetentionCard";
import { useRetention } from "../retention/useRetention";
import { deleteHistoryRecord } from "../rules/backupHistory";
import { restoreBackup } from "../rules/restoreBackup";
import { ScheduleCard } from "../schedule/ScheduleCard";
import { BackupProgress, BackupWarning } from "./BackupNotices";
import { BackupSummary } from "./BackupSummary";
import { CompactDatabaseCard } from "./CompactDatabaseCard";
import { useBackupFolder } from "./useBackupFolder";
import { useBackupHistory } from "./useBackupHistory";
import { useBackupNow } from "./useBackupNow";

/** All there is to backups. The cards use what stands on the others, whether it is saved or not. */
export function BackupCards() {
  // Decides whether restoring is offered at all: for others the history and the Drive card get no
  // restore handler, and a note takes the place of the restore cards.
  const isAdministrator = useAuth().user?.role === "admin";
  const may = useFeatureGuard("Backup");
  const backups = useBackupHistory();
  const folder = useBackupFolder();
  const drive = useGoogleDrive();
  const retention = useRetention();
  const { keepCount, encrypt, password } = retention.values;
  // The password is left out, because these options also go to the schedule, which takes just
  // folder, encryption and count. Backing up now and opening a backup get it separately.
  const options = { folder: folder.path, encrypt, keepCount };
  const backupNow = useBackupNow({ ...options, password }, folder.refresh);
  const restore = useOpenedBackup(password, drive);
  // The record that the dialog asks about, not one that is gone already; null closes the dialog.
  const [deleted, askToDelete] = useState<BackupHistoryRecord | null>(null);
  const [picked, pick] = useState<BackupHistoryRecord | null>(null);

  const confirmDelete = async () => {
    // The right to delete is asked on confirming, so the dialog itself opens without it.
    if (!deleted || !may("delete")) return;
    // If this fails, the next line isn't reached and the dialog stays open with its record.
    await deleteHistoryRecord(deleted.id);
    askToDelete(null);
  };
  const openPicked = () => {
    // Not waited for, so the question closes at once. While `restore.opened` is "reading", the
    // comparison stands there without a backup.
    if (picked) void restore.openRecord(picked);
    pick(null);
  };

  return (
    <div className="grid gap-2.5">
      {backupNow.isRunning && <BackupProgress stage={backupNow.stage} />}
      {folder.info?.sameDiskAsData && !drive.isConnected && (
        <BackupWarning title="Your backups are on the same drive as your data.">
          If that drive fails or the PC is lost, both are gone. Connect Google Drive or choose a folder on another drive
          or a USB disk.
        </BackupWarning>
      )}
      {backups.isOverdue && (
        <BackupWarning title="No backup has completed within the scheduled interval.">
          Check that the app was running at the scheduled time, or run a backup now.
        </BackupWarning>
      )}
      <ShopDatabaseBackup />
      <BackupSummary
        backups={backups}
        savedTo={folder.info?.folder ?? folder.path}
        isDriveConnected={drive.isConnected}
        backupNow={backupNow}
      />
      <DestinationsCard
        folder={folder}
        drive={drive}
        onRestoreFromDrive={isAdministrator ? () => restore.openFromDrive() : undefined}
      />
      <div className="grid gap-2.5 lg:grid-cols-[3fr_2fr]">
        <ScheduleCard surroundings={options} />
        <RetentionCard retention={retention} />
      </div>
      <HistoryCard backups={backups} onRestore={isAdministrator ? pick : undefined} onDelete={askToDelete} />
      {isAdministrator ? (
        <>
          <RestoreCards
            history={backups.history}
            onPick={pick}
            onChoosePath={restore.openPath}
            onChooseFile={restore.openChosen}
          />
          <CompactDatabaseCard />
        </>
      ) : (
        <Card>
          <p className="flex gap-2.5 text-muted">
            <Lock size={16} className="mt-0.5 flex-none" aria-hidden />
            Restoring a backup replaces every record, including user accounts and permissions, so only the administrator
            can do it.
          </p>
        </Card>
      )}

      <ConfirmDeleteDialog
        open={deleted !== null}
        itemType="backup"
        itemName={deleted?.name}
        onConfirm={confirmDelete}
        onCancel={() => askToDelete(null)}
      />
      {picked && <RestoreQuestion record={picked} onOpen={openPicked} onCancel={() => pick(null)} />}
      {restore.copies.length > 0 && (
        <CopyQuestion copies={restore.copies} onOpen={restore.openFromDrive} onCancel={restore.closeCopies} />
      )}
      {restore.opened && (
        <BackupComparison
          backup={restore.opened === "reading" ? undefined : restore.opened}
          onConfirm={async (keepShop, text) => {
            // Closes only after a restore that went through. When `restoreBackup` throws, for
            // instance because the safety backup failed, the comparison stays open. After success
            // the page loads anew by the timer of `startAnew`, at once or some seconds later. Mind
            // the order of the two arguments, which is turned round here.
            await restoreBackup(text, keepShop);
            restore.close();
          }}
          onCancel={restore.close}
        />
      )}
    </div>
  );
}
