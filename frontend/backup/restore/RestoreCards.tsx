/*
 * Offers two ways to start a restore, and writes nothing itself. The first card lists the history
 * and reports the record that is pressed. The second asks for a file: the desktop app's own
 * chooser gives a path, while a browser gives a File object from a file input, which is why there
 * are two callbacks for it.
 */
import { RotateCcw, Upload } from "lucide-react";
import { useRef } from "react";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import { showFailure } from "../../core/showFailure";
import { Button, Card, FileField } from "../../kit";
import { backupTime, fileSize } from "../screen/fileTexts";
import { StatusBadge } from "./HistoryCard";

interface Props {
  history: readonly BackupHistoryRecord[];
  onPick(record: BackupHistoryRecord): void;
  onChoosePath(path: string): void;
  onChooseFile(file: File): void;
}

/** The administrator's two ways back: a backup of this PC, and any other file. */
export function RestoreCards({ history, onPick, onChoosePath, onChooseFile }: Props) {
  // The file input of the second card, which the button below clicks where there is no desktop
  // chooser.
  const chooser = useRef<HTMLInputElement>(null);
  const choose = async () => {
    const chooseBackupFile = window.posDesktop?.chooseBackupFile;
    // What is chosen this way arrives later through the input's onChoose, not as a result of this
    // function.
    if (!chooseBackupFile) return chooser.current?.click();
    try {
      const path = await chooseBackupFile();
      // No path means that nothing was chosen, and then nothing happens.
      if (path) onChoosePath(path);
    } catch (failure) {
      showFailure(failure, "The file could not be chosen.");
    }
  };
  return (
    <div className="grid gap-2.5 md:grid-cols-2">
      <Card title="Restore from History" subtitle="Pick a row from the table above" icon={RotateCcw}>
        {history.length === 0 && <p className="text-muted">No backups in history yet.</p>}
        <ul className="grid max-h-60 gap-1.5 overflow-y-auto">
          {history.map((record) => (
            <li key={record.id}>
              <button
                type="button"
                onClick={() => onPick(record)}
                className="flex w-full items-center gap-3 rounded-lg border border-line px-3 py-2 text-left hover:border-focus hover:bg-soft"
              >
                <span className="min-w-0 flex-1">
                  <span className="block font-semibold">{backupTime(record.datetime)}</span>
                  <span className="text-sm text-muted">{`${fileSize(record.sizeBytes)} · ${record.destination}`}</span>
                </span>
                <StatusBadge of={record.status} />
              </button>
            </li>
          ))}
        </ul>
      </Card>
      <Card title="Restore from File" subtitle="Select a .json backup file, or .mrvb in the desktop app" icon={Upload}>
        <FileField ref={chooser} accept=".json,.mrvb" onChoose={(file) => file && onChooseFile(file)} />
        <Button icon={Upload} onClick={choose} className="h-20 w-full border-dashed">
          Choose Backup File
        </Button>
        <p className="mt-2 text-sm text-muted">The file will be validated before any data is written.</p>
      </Card>
    </div>
  );
}
