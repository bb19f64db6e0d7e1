/*
 * Sums up the backups in four facts beside the button that starts another. It keeps no state: the
 * history, next time and size come from `backups`, and the running state, error and start from
 * `backupNow`, both owned by the parent.
 */
import {
  CalendarClock,
  CircleCheck,
  Database,
  DatabaseBackup,
  FolderOpen,
  HardDrive,
  type LucideIcon,
} from "lucide-react";
import type { ReactNode } from "react";
import { isSafetyCopy } from "../../../shared/backup/backupHistory";
import { howMany } from "../../core/text/format";
import { Button, Card, classes } from "../../kit";
import { backupTime, fileSize, nextTime } from "./fileTexts";
import type { PastBackups } from "./useBackupHistory";
import type { useBackupNow } from "./useBackupNow";

interface Props {
  backups: PastBackups;
  savedTo: string;
  isDriveConnected: boolean;
  /**
   * Typed by what the hook returns, so a change there shows up here when types are checked.
   */
  backupNow: ReturnType<typeof useBackupNow>;
}

/** How the shop's backups stand, and the button for another one. */
export function BackupSummary({ backups, savedTo, isDriveConnected, backupNow }: Props) {
  const { history, next, totalBytes } = backups;
  const { isRunning, error, start } = backupNow;
  // Takes the first record that isn't a safety copy, which is the latest one as long as the
  // history has the newest in front. With nothing but a "before restore" copy it finds none and
  // the card says "No backup yet", although that copy counts among those kept.
  const last = history.find((each) => !isSafetyCopy(each));
  // Any other status, or no backup, gets the muted database icon instead of the green tick.
  const isGood = last?.status === "Success";
  return (
    <Card>
      <div className="flex flex-wrap items-center gap-x-6 gap-y-3.5">
        <dl className="grid min-w-0 flex-1 grid-cols-2 gap-x-4 gap-y-3">
          <Fact
            icon={isGood ? CircleCheck : Database}
            tone={isGood ? "text-good" : "text-muted"}
            title="Last Backup"
            note={last && fileSize(last.sizeBytes)}
          >
            {last ? backupTime(last.datetime) : "No backup yet"}
          </Fact>
          <Fact icon={CalendarClock} title="Next Scheduled">
            {next ? nextTime(next) : "Not scheduled"}
          </Fact>
          <Fact icon={FolderOpen} title="Saved To" note={isDriveConnected && "+ Google Drive"}>
            <span title={savedTo} className="block truncate font-mono text-sm font-normal">
              {savedTo}
            </span>
          </Fact>
          <Fact icon={HardDrive} title="Total Size" note={`${howMany(history.length, "backup")} kept`}>
            {fileSize(totalBytes)}
          </Fact>
        </dl>
        <div className="grid max-w-60 flex-none justify-items-center gap-1.5 text-center">
          <Button variant="main" size="lg" icon={DatabaseBackup} busy={isRunning} onClick={start}>
            {isRunning ? "Backing up…" : "Backup Now"}
          </Button>
          {error && <p className="text-sm text-bad">{error}</p>}
          {!last && <p className="text-sm text-muted">Run your first backup</p>}
        </div>
      </div>
    </Card>
  );
}

/**
 * `note` may be false or undefined, as the conditions above yield when there is nothing to add;
 * its line is then left out.
 */
interface FactProps {
  icon: LucideIcon;
  tone?: string;
  title: string;
  note?: ReactNode;
  children: ReactNode;
}

/**
 * `icon` is renamed because JSX takes a lower-case name for an HTML element.
 */
function Fact({ icon: Icon, tone = "text-accent", title, note, children }: FactProps) {
  return (
    <div className="flex min-w-0 gap-2.5">
      <Icon size={18} className={classes("mt-0.5 flex-none", tone)} aria-hidden />
      <div className="min-w-0">
        <dt className="text-sm text-muted">{title}</dt>
        <dd className="font-strong">{children}</dd>
        {note && <dd className="text-sm text-muted">{note}</dd>}
      </div>
    </div>
  );
}
