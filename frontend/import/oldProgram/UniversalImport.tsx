/*
 * Joins the import job with the user's choices and decides which part is on screen. A chosen or
 * dropped file goes to the job; its preview reaches choice.startFrom, which fills the first
 * selection, and ImportSetup then works with both. The job's state also decides when the source
 * buttons, progress, password prompt, error and summary appear.
 */
import { FolderOpen, Upload } from "lucide-react";
import { type DragEvent, useEffect, useEffectEvent } from "react";
import { usePcRole } from "../../core/usePcRole";
import { Button, Card, ErrorLine } from "../../kit";
import { ImportSetup } from "./ImportSetup";
import { ImportSummary } from "./ImportSummary";
import { JobProgress } from "./JobProgress";
import { PasswordPrompt } from "./PasswordPrompt";
import { useImportChoice } from "./useImportChoice";
import { type ImportJob, useImportJob } from "./useImportJob";

interface Props {
  /** Takes a spreadsheet, which is imported in another way. */
  onTabularFile(file: File): void;
  /** Told whenever something is begun here or has ended. */
  onBackupActiveChange(isActive: boolean): void;
}

/** Brings the records of another shop program, from its backup or database. */
export function UniversalImport({ onTabularFile, onBackupActiveChange }: Props) {
  const choice = useImportChoice();
  // The choice hook comes first because the job hands each preview to its startFrom.
  const job = useImportJob({ onTabularFile, onPreview: choice.startFrom });
  const isServerPc = usePcRole() === "server";
  // jobId is an empty string while there is no job, so Cancel also looks at isSending to show
  // before an id exists.
  const { isActive, isBusy, jobId, error, locked, preview, summary } = job;

  // The effect event calls the newest callback without making it a dependency. A parent that
  // passes a new function on each render is therefore told only after mounting and when isActive
  // changes.
  const announce = useEffectEvent(onBackupActiveChange);
  useEffect(() => announce(isActive), [isActive]);

  // Without preventDefault the browser would open the dropped file itself; the section cancels
  // dragover too, or no drop would arrive. Only the first file is taken, and dragged text, which
  // brings no file, does nothing.
  const drop = (event: DragEvent) => {
    event.preventDefault();
    const [file] = event.dataTransfer.files;
    if (file) void job.drop(file);
  };
  // Progress gives way to the setup while a preview is being committed, and the password prompt
  // waits until the job is no longer busy.
  return (
    <section
      aria-label="Import another POS backup"
      onDragOver={(event) => event.preventDefault()}
      onDrop={drop}
      className="grid gap-2.5"
    >
      <Card
        title="Import another POS backup"
        subtitle="Choose your backup file (RAR, ZIP or database backup), then review the records before importing."
        actions={
          (jobId !== "" || job.isSending) &&
          !preview && (
            <Button size="sm" disabled={!job.canCancel} onClick={job.cancel}>
              Cancel
            </Button>
          )
        }
      >
        <div className="grid justify-items-start gap-2.5 empty:hidden">
          {isServerPc && <ServerNote />}
          {!jobId && !isBusy && <SourceButtons job={job} />}
          {isBusy && !(job.isCommitting && preview) && (
            <div className="flex w-full">
              <JobProgress {...job.progress} />
            </div>
          )}
          {locked && !isBusy && <PasswordPrompt isWrong={locked.isWrong} job={job} />}
          <ErrorLine className="w-full">{error && `${error} You can also choose a CSV/JSON file instead.`}</ErrorLine>
        </div>
      </Card>
      {preview && <ImportSetup job={job} preview={preview} choice={choice} />}
      {summary && <ImportSummary summary={summary} isStaged={job.isStaged} />}
    </section>
  );
}

/**
 * Shown only without a job id and while nothing is busy, so these buttons cannot begin a second
 * source beside an open one.
 */
function SourceButtons({ job }: { job: ImportJob }) {
  return (
    <>
      <Button variant="main" icon={Upload} onClick={job.choose}>
        Choose backup
      </Button>
      <details>
        <summary className="font-semibold text-accent">Have an extracted backup folder?</summary>
        <p className="my-2 text-muted">
          Use this only if your old POS data is already extracted into a folder containing .dbf files. For a RAR or ZIP
          file, use Choose backup above.
        </p>
        <Button icon={FolderOpen} onClick={job.chooseFolder}>
          Choose extracted folder
        </Button>
      </details>
    </>
  );
}

/** The server's PC keeps no records of its own: what it imports goes on to the shared shop. */
function ServerNote() {
  return (
    <p className="w-full rounded-lg bg-soft px-3 py-2">
      On the Main Server this is step 1 of 2: the data is prepared, not added to the shop yet. Step 2 is Settings →
      System → Bring existing shop data, which works only for a new, empty shop.
    </p>
  );
}
