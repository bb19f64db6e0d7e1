/*
 * Draws the table of past backups with the buttons to restore, show and delete each one. The
 * records and the check for missing files come from the caller, and so do the restore and delete
 * actions; only showing a file is handled here, through the desktop bridge. The state of a record
 * decides which buttons work, and the badges for destination and status are exported for use
 * elsewhere.
 */
import { Database, FolderOpen, RotateCcw, Trash2 } from "lucide-react";
import { type BackupHistoryRecord, lostPhotosText } from "../../../shared/backup/backupHistory";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { howMany } from "../../core/text/format";
import { Badge, Card, type Column, classes, EmptyState, IconButton, Table } from "../../kit";
import { downloadBackup } from "../rules/exportBackup";
import { backupTime, fileSize } from "../screen/fileTexts";
import type { PastBackups } from "../screen/useBackupHistory";

interface Props {
  backups: PastBackups;
  /** Missing for whoever may not restore. */
  onRestore?(record: BackupHistoryRecord): void;
  onDelete(record: BackupHistoryRecord): void;
}

/** The backups of this PC, and what became of their files. */
export function HistoryCard({ backups: { history, isMissing }, onRestore, onDelete }: Props) {
  // Built on each render, because the cells close over isMissing and the callbacks, which may
  // differ from one render to the next.
  const columns: readonly Column<BackupHistoryRecord>[] = [
    { key: "time", title: "Date & Time", cell: (record) => <TimeAndName record={record} /> },
    { key: "size", title: "Size", width: "5.5rem", right: true, cell: ({ sizeBytes }) => fileSize(sizeBytes) },
    {
      key: "destination",
      title: "Destination",
      width: "7rem",
      cell: ({ destination }) => <DestBadge of={destination} />,
    },
    {
      key: "status",
      title: "Status",
      width: "12rem",
      cell: (record) => <Status record={record} isMissing={isMissing(record)} />,
    },
    {
      key: "actions",
      title: "Actions",
      width: "6.5rem",
      right: true,
      cell: (record) => {
        // Restoring and showing both need a file, so a failed backup and one whose file is missing
        // have these two buttons disabled. Delete stays enabled for every record. Without
        // onRestore the restore button is still drawn, but disabled.
        const isThere = record.status === "Success" && !isMissing(record);
        return (
          <div className="-mr-1.5 flex justify-end">
            <IconButton
              icon={RotateCcw}
              title={isMissing(record) ? "Backup file is missing" : "Restore"}
              label={isMissing(record) ? "Backup file is missing" : `Restore ${record.name}`}
              disabled={!onRestore || !isThere}
              onClick={() => onRestore?.(record)}
            />
            <IconButton
              icon={FolderOpen}
              title="Show in folder"
              label={`Show ${record.name} in folder`}
              disabled={!isThere}
              onClick={() => showFile(record)}
            />
            <IconButton icon={Trash2} title="Delete" label={`Delete ${record.name}`} onClick={() => onDelete(record)} />
          </div>
        );
      },
    },
  ];
  return (
    <Card
      flush
      title="Backup History"
      icon={Database}
      actions={<span className="text-muted">{howMany(history.length, "backup")}</span>}
    >
      {history.length === 0 ? (
        <EmptyState icon={Database} title="No backups yet." note="Run your first backup above." />
      ) : (
        <Table label="Backup history" columns={columns} rows={history} rowKey={({ id }) => id} />
      )}
    </Card>
  );
}

async function showFile({ path }: BackupHistoryRecord): Promise<void> {
  // Without this method of the desktop app there is no folder to open, so a download is started
  // instead.
  const reveal = window.posDesktop?.revealBackup;
  if (!reveal) return downloadBackup();
  try {
    // A record without a path is treated like a file that is gone, and the bridge is not asked. A
    // bridge call that throws is reported separately below, as a failure to show the file.
    const isShown = path !== undefined && (await reveal(path));
    if (!isShown) showToast.error("This backup file no longer exists on disk.");
  } catch (failure) {
    showFailure(failure, "The backup file could not be shown.");
  }
}

/**
 * The tooltip gives the full path, or the name where there is no path, since a long name is cut
 * off in the row. Lost photos are noted even on a successful backup.
 */
function TimeAndName({ record }: { record: BackupHistoryRecord }) {
  const { datetime, name, path, status } = record;
  return (
    <div className="py-1.5">
      <p className="font-semibold">{backupTime(datetime)}</p>
      <p
        title={path ?? name}
        // Why a backup has failed can take more than a line.
        className={classes("text-sm text-muted", status === "Failed" ? "whitespace-normal" : "truncate font-mono")}
      >
        {name}
      </p>
      {record.lostPhotos && <p className="text-sm whitespace-normal text-warn">{lostPhotosText(record)}</p>}
    </div>
  );
}

/**
 * Whatever is neither "Both" nor "Drive" is shown as Local.
 */
export function DestBadge({ of: destination }: { of: BackupHistoryRecord["destination"] }) {
  if (destination === "Both") return <span className="badge tone tone-violet tone-pastel">Local + Drive</span>;
  if (destination === "Drive") return <Badge tone="accent">Google Drive</Badge>;
  return <Badge>Local</Badge>;
}

export function StatusBadge({ of: status }: { of: BackupHistoryRecord["status"] }) {
  return status === "Success" ? <Badge tone="good">✓ Success</Badge> : <Badge tone="bad">✕ Failed</Badge>;
}

/**
 * The notes under the badge do not depend on the status: a backup can be a success on this PC and
 * still carry a failed upload. A Drive error hides the note that the copy is on its way, so the
 * two never contradict each other.
 */
function Status({
  record: { status, driveError, copyFollows, path },
  isMissing,
}: {
  record: BackupHistoryRecord;
  isMissing: boolean;
}) {
  return (
    <div className="py-1.5">
      <StatusBadge of={status} />
      {driveError && (
        <p className="text-sm text-warn" title={driveError}>
          Not uploaded to Google Drive
        </p>
      )}
      {copyFollows && !driveError && <p className="text-sm text-muted">Being copied to Google Drive</p>}
      {isMissing && (
        <p className="text-sm text-bad" title={path}>
          File missing from disk
        </p>
      )}
    </div>
  );
}
