/*
 * Shows the size of the database and, after a confirmation, has the desktop host compact it.
 * Pressing the first button only opens the question; `compact` then closes it, follows the
 * progress, reports the sizes before and after, and reads the size again. All of it depends on the
 * bridge `window.posDesktop`.
 */
import { Archive } from "lucide-react";
import { useCallback, useEffect, useState } from "react";
import type { DatabaseInfo } from "../../../shared/bridge/backupMethods";
import { showToast } from "../../core/showToast";
import { Button, Card, Spinner, useAction } from "../../kit";
import { megabytes } from "./fileTexts";

type Done = { before: number; after: number };

/** Gives the room of removed records back to the disk. Sales wait meanwhile, so it asks first. */
export function CompactDatabaseCard() {
  const [info, setInfo] = useState<DatabaseInfo>();
  const [isAsking, ask] = useState(false);
  const [progress, setProgress] = useState("");
  const [done, setDone] = useState<Done>();
  const { busy, run } = useAction("The database could not be compacted.", showToast.error);
  const { databaseInfo, compactDatabase, onCompactProgress } = window.posDesktop ?? {};

  // A size that can't be read clears the old one, which also disables the button. The empty
  // dependency list keeps this function the same, so the effect below runs on mounting and not
  // after each rendering.
  const readSize = useCallback(
    () => void window.posDesktop?.databaseInfo?.().then(setInfo, () => setInfo(undefined)),
    [],
  );
  useEffect(readSize, [readSize]);
  // Stands after all hooks, since React needs the same hooks in the same order on each rendering.
  // Without both methods there is nothing to show.
  if (!databaseInfo || !compactDatabase) return null;

  const compact = async () => {
    ask(false);
    // Takes away the result of an earlier run, so it can't be read as that of this one.
    setDone(undefined);
    setProgress("Starting...");
    // Listens before the work starts, so that the first messages aren't missed, and keeps the
    // function that ends the listening.
    const stopListening = onCompactProgress?.(setProgress);
    await run(async () => {
      const answer = await compactDatabase();
      // A refusal comes as an answer and not as an exception, so it is shown with its own sentence
      // and `done` stays empty.
      if (!answer.ok) return showToast.error(answer.error);
      setDone(answer);
      showToast.success(`Database compacted: ${change(answer)}`);
    });
    stopListening?.();
    // Read again whatever the outcome, as the size shown is from before.
    readSize();
  };

  return (
    <Card title="Compact database" icon={Archive}>
      <div className="grid justify-items-start gap-2">
        <p>{info ? <Sizes info={info} /> : "Reading database size..."}</p>
        <p className="text-muted">
          Removes the empty space left by cleared history. No sales, stock or account records change. A backup is taken
          first. Best done after the shop closes.
        </p>
        {done && <p className="text-good">{`Compacted: ${change(done)}`}</p>}
        {busy && <Spinner label={progress} />}
        {!busy && !isAsking && (
          <Button disabled={!info} onClick={() => ask(true)}>
            Compact database...
          </Button>
        )}
        {isAsking && (
          <div
            role="alertdialog"
            aria-label="Confirm compacting"
            className="grid gap-2.5 rounded-lg bg-warn-soft p-3 text-warn"
          >
            <p>
              Kavro POS will take a backup, then compact the database. Sales and saving are paused until it finishes; on
              a large shop this can take a few minutes. Do not close the app.
            </p>
            <div className="flex gap-2">
              <Button variant="main" autoFocus onClick={compact}>
                Compact now
              </Button>
              <Button onClick={() => ask(false)}>Cancel</Button>
            </div>
          </div>
        )}
      </div>
    </Card>
  );
}

const change = ({ before, after }: Done) => `${megabytes(before)} → ${megabytes(after)}`;

function Sizes({ info: { bytes, freeBytes, retentionDays } }: { info: DatabaseInfo }) {
  // Compared with null and not merely tested for truth, so that a full disk with 0 bytes free is
  // still shown.
  return (
    <>
      Database size: <b>{megabytes(bytes)}</b>
      {freeBytes !== null && (
        <>
          {" "}
          · Free disk space: <b>{megabytes(freeBytes)}</b>
        </>
      )}
      {` · Activity log keeps the last ${retentionDays} days.`}
    </>
  );
}
