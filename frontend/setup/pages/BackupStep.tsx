/*
 * Asks for the folder that backup files go to, either typed or chosen with the Browse button. Both
 * ways end in the answer `dbPath`. Browsing uses the desktop app's own dialog where there is one,
 * and otherwise the browser's folder picker if it has one.
 */
import { ArrowRight, Check, FolderOpen, Zap } from "lucide-react";
import { BACKUPS_ARE_OFF } from "../../backup";
import { desktopMessage } from "../../core/desktopMessage";
import { Button, Field, IconInput } from "../../kit";
import { backupFolderFor } from "../backupFolder";
import { NavButtons } from "../NavButtons";
import { NO_ANSWERS, type StepProps } from "../wizardState";

/** Only some browsers let a page ask for a folder. */
type FolderPicker = { showDirectoryPicker?(options: { mode: "readwrite" }): Promise<{ name: string }> };

export function BackupStep({ answers, errors, onAnswer, onNext, onBack }: StepProps) {
  const browse = async () => {
    // The `return` after this block keeps the browser's picker from opening as well, even when the
    // desktop dialog has failed.
    if (window.posDesktop?.chooseBackupFolder) {
      try {
        const folder = await window.posDesktop.chooseBackupFolder();
        // Choosing "D:\" fills in "D:\KavroPOS\Backups". An empty result leaves the answer as it
        // was.
        if (folder) onAnswer({ dbPath: backupFolderFor(folder) });
      } catch (error) {
        // No answer changes here, just the message at the field, so a path typed earlier survives.
        onAnswer({}, { dbPath: desktopMessage(error, "The folder could not be chosen. Type it instead.") });
      }
      return;
    }
    // A browser without the picker gives undefined, and a cancelled picker rejects and becomes
    // null; either way nothing changes.
    const folder = await (window as FolderPicker).showDirectoryPicker?.({ mode: "readwrite" }).catch(() => null);
    // A browser tells only the folder's name, not where it lies: "Shop" fills in "Shop\KavroPOS"
    // and shows "Selected: Shop". `storedBackupFolder` gives undefined for such a path, as it is
    // not a full one.
    if (folder) onAnswer({ dbPath: `${folder.name}\\KavroPOS`, previewFolder: folder.name });
  };

  return (
    <>
      <div>
        <Field
          label="Backup Folder"
          required
          error={errors.dbPath}
          hint="Your shop's data is kept safely in the app's own data folder. This is where backup files are written — use a different drive if you can."
        >
          {(wiring) => (
            <div className="flex gap-2">
              <div className="min-w-0 flex-1">
                <IconInput
                  {...wiring}
                  data-first-field
                  icon={FolderOpen}
                  spellCheck={false}
                  placeholder={NO_ANSWERS.dbPath}
                  value={answers.dbPath}
                  onChange={(event) => onAnswer({ dbPath: event.currentTarget.value })}
                  className="font-mono text-sm"
                />
              </div>
              <Button icon={FolderOpen} onClick={browse} className="min-h-9.5">
                Browse
              </Button>
            </div>
          )}
        </Field>
        <p className="mt-1 text-sm text-muted">{BACKUPS_ARE_OFF}</p>
        {answers.previewFolder && (
          <p className="mt-1.5 flex items-center gap-1.5 text-good">
            <Check size={14} aria-hidden />
            Selected: {answers.previewFolder}
          </p>
        )}
      </div>
      <NavButtons onNext={onNext} onBack={onBack}>
        <Zap aria-hidden />
        Begin Installation
        <ArrowRight aria-hidden />
      </NavButtons>
    </>
  );
}
