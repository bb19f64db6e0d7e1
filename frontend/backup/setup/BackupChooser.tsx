/*
 * Offers the two sources of a backup, a file on this PC and Google Drive, and holds no state of
 * its own. The file list and choice come from found, the Drive steps from drive, and the password
 * from the parent, which serves both sources. Choosing only marks a file; the submit of the form
 * asks the parent to open it. While either source is at work the buttons that start another job
 * are disabled.
 */
import { FolderOpen, Lock } from "lucide-react";
import type { BackupFileEntry } from "../../../shared/bridge/backupMethods";
import { Badge, Button, PasswordField, Spinner } from "../../kit";
import { RadioRow } from "../RadioRow";
import { dateLabel, sizeLabel } from "../rules/backupTexts";
import { DriveSection } from "./DriveSection";
import type { DriveCopy } from "./useDriveCopy";
import type { FoundBackups } from "./useFoundBackups";

interface Props {
  /**
   * Its files are undefined while the search runs and an empty list when nothing was found, and
   * the two show differently: a spinner or a sentence.
   */
  found: FoundBackups;
  /**
   * One password for both ways: it opens the chosen file and goes along when a Drive copy is
   * fetched.
   */
  password: string;
  onPassword(password: string): void;
  drive: DriveCopy;
  isOpening: boolean;
  onOpen(): void;
  /** Another file or folder was chosen. */
  onChange(): void;
}

/** Where the shop's backup is: in one of the files on this PC, or in Google Drive. */
export function BackupChooser({ found, password, onPassword, drive, isOpening, onOpen, onChange }: Props) {
  const { files, folder, chosen, choose, browse } = found;
  // The phase is null while Drive rests, so either kind of work blocks starting the other.
  const isBusy = isOpening || drive.phase !== null;
  // The ending counts in any letter case, and a file with another ending counts if the list marks
  // it as encrypted. While the list is still loading only the ending can decide.
  const isProtected = /\.mrvb$/i.test(chosen) || files?.some(({ path, encrypted }) => path === chosen && encrypted);
  const browseFolders = async () => {
    // A browse that is given up changes nothing: the typed password and the error on the screen
    // stay.
    if (!(await browse())) return;
    // The password was typed for a file of the former folder, so it does not carry over to the new
    // one.
    onPassword("");
    onChange();
  };
  return (
    <>
      <form
        className="card grid gap-3 p-4.5"
        onSubmit={(event) => {
          event.preventDefault();
          // The same condition as on the button, so that no submit opens a backup without a choice
          // or during other work.
          if (chosen && !isBusy) onOpen();
        }}
      >
        <h2 className="font-strong">Choose a backup</h2>
        {files ? (
          <>
            {folder && <p className="text-muted wrap-anywhere">Showing backups in {folder}</p>}
            {files.length === 0 && (
              <p className="text-muted">{folder ? NONE_IN_FOLDER : noneFound(drive.isAvailable)}</p>
            )}
            <div
              role="radiogroup"
              aria-label="Backups"
              className="grid max-h-60 gap-1.5 overflow-y-auto p-0.5 empty:hidden"
            >
              {files.map((file, place) => (
                <BackupFileRow
                  key={file.path}
                  file={file}
                  isNewest={place === 0}
                  isInFolder={folder !== undefined}
                  isChosen={file.path === chosen}
                  onChoose={() => {
                    // Unlike a new folder, another row keeps the typed password, so several files
                    // with one password can be tried in turn. The call after it lets the parent
                    // drop the error of the former file.
                    choose(file.path);
                    onChange();
                  }}
                />
              ))}
            </div>
          </>
        ) : (
          <Spinner label="Looking for backups…" />
        )}
        {(isProtected || drive.isAvailable) && (
          <PasswordField
            label="Backup password"
            placeholder="Password used when the backup was made"
            autoFocus={isProtected}
            maxLength={200}
            autoComplete="off"
            value={password}
            onChange={onPassword}
          />
        )}
        <div className="flex flex-row-reverse flex-wrap gap-2.5">
          <Button
            type="submit"
            variant="main"
            autoFocus={!isProtected}
            busy={isOpening}
            disabled={!chosen || isBusy}
            className="min-h-10 flex-1"
          >
            {isOpening ? "Opening backup…" : "Open this backup"}
          </Button>
          <Button icon={FolderOpen} disabled={isBusy} onClick={browseFolders} className="min-h-10 flex-1">
            {folder ? "Choose another folder…" : "Choose a backup folder…"}
          </Button>
        </div>
      </form>
      {drive.isAvailable && <DriveSection drive={drive} isBusy={isBusy} onFetch={() => drive.fetchLatest(password)} />}
    </>
  );
}

const NONE_IN_FOLDER = "No backup files in this folder. Choose another folder.";
/**
 * Declared below the component that uses it, which works because the component reads it while
 * rendering, after the module has been loaded.
 */
const noneFound = (hasDrive: boolean) =>
  `No backups found in the usual folders. Choose a backup folder below${hasDrive ? " or use Google Drive" : ""}.`;

interface RowProps {
  file: BackupFileEntry;
  /**
   * Set for the first row alone without comparing dates, so the list has to arrive with the newest
   * file first.
   */
  isNewest: boolean;
  /** All of them lie in one folder, so that the name says more. */
  isInFolder: boolean;
  isChosen: boolean;
  onChoose(): void;
}

function BackupFileRow({ file, isNewest, isInFolder, isChosen, onChoose }: RowProps) {
  // The date on the row is when the file was last changed, not a time read from inside the backup.
  // The full path is kept as the title of the row, since the visible line shows either the name or
  // the folder and may be cut off.
  const { path, name, folder, sizeBytes, modifiedAt, encrypted } = file;
  return (
    <RadioRow name="backup-file" title={path} isChosen={isChosen} onChoose={onChoose}>
      <span className="flex items-center gap-2 font-semibold">
        {dateLabel(modifiedAt)}
        {isNewest && <Badge tone="good">Newest</Badge>}
        {encrypted && <Lock size={14} role="img" aria-label="Encrypted" className="text-muted" />}
      </span>
      <span className="block truncate text-sm text-muted">{`${isInFolder ? name : folder} · ${sizeLabel(sizeBytes)}`}</span>
    </RadioRow>
  );
}
