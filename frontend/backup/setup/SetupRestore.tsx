/*
 * Leads through two steps that the state backup tells apart: null shows the chooser, a summary
 * shows the review. A file read by open and a copy fetched from Drive both end in setBackup, so
 * they share the review and the restore. Opening and restoring are separate actions, each with its
 * own busy flag and error. A restore that succeeds ends in a reload of the page.
 */
import { ArrowLeft } from "lucide-react";
import { useState } from "react";
import { type BackupSummary, summarizeBackup } from "../../../shared/backup/backupDocument";
import type { BackupFileEntry } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import { usePcRole } from "../../core/usePcRole";
import { AppBrand, Button, classes, ErrorLine, useAction } from "../../kit";
import { READ_ERRORS } from "../rules/backupTexts";
import { restoreSetupBackup } from "../rules/restoreSetupBackup";
import { BackupChooser } from "./BackupChooser";
import { FoundShop } from "./FoundShop";
import { useDriveCopy } from "./useDriveCopy";
import { useFoundBackups } from "./useFoundBackups";

interface Props {
  /** The backups that were found already, if somebody has looked. */
  initial?: readonly BackupFileEntry[];
  /**
   * Called from the choosing step only; from the review, going back returns to the chooser.
   */
  onBack(): void;
}

/** Another backup here, as one from before the shop had several PCs, would be taken for it. */
const SHARED_SHOP =
  "Did the shop have several PCs? Its .kvrodb copy isn't in this list, and a backup that one of its counters has made can't be restored here.";
const AT_SERVER =
  "Go back and start a new shop. Then choose “Bring a lost shop back” in Settings → System: both come back there.";
const ELSEWHERE = "Both come back under “Main Server + Counter”: go back and change how this PC is used.";
/**
 * Serves twice: for a code that has no text of its own, and as the general message of the opening
 * action.
 */
const UNREADABLE = READ_ERRORS.read_failed ?? "";

/** Makes a new PC the shop of a backup. */
export function SetupRestore({ initial, onBack }: Props) {
  const isServerPc = usePcRole() === "server";
  const found = useFoundBackups(initial);
  const [password, typePassword] = useState("");
  const [backup, setBackup] = useState<BackupSummary | null>(null);
  const opening = useAction(UNREADABLE);
  const restoring = useAction("The shop could not be restored. Nothing was changed; try again.");
  // Errors from Drive go to the error of opening, because both belong to the choosing step and
  // share its one error line.
  const drive = useDriveCopy(setBackup, opening.setError);

  const open = () =>
    opening.run(async () => {
      // Held before the wait, so that the name and folder below belong to the file that was really
      // read, even if the choice changes meanwhile.
      const path = found.chosen;
      const answer = await window.posDesktop?.readBackup?.(path, password);
      // Without a host there is no answer and no code, and the general message is used.
      if (!answer?.ok) throw new Refusal(READ_ERRORS[answer?.code ?? ""] ?? UNREADABLE);
      // The greedy first group runs to the last separator of either kind: "E:\Backups\a.mrvb"
      // gives the folder "E:\Backups" and the name "a.mrvb". A path without a separator does not
      // match, so the folder is empty and the whole path is the name.
      const [, folder = "", name = path] = /^(.*)[\\/](.*)$/s.exec(path) ?? [];
      const read = summarizeBackup(answer.content, name, folder);
      // A string in place of a summary is the reason why this backup cannot be used, such as a
      // missing administrator account.
      if (typeof read === "string") throw new Refusal(read);
      setBackup(read);
    });
  // If the restore rejects, neither the reload nor the endless wait is reached, so the button is
  // free again and the reason shows. After a success the wait never ends, which keeps the button
  // busy until the page is gone.
  const restore = (chosen: BackupSummary) =>
    restoring.run(async () => {
      await restoreSetupBackup(chosen);
      location.reload();
      // Until then nothing else is to be pressed.
      await new Promise(() => {});
    });
  // Both errors are cleared, since the line below would otherwise show an old one on the next
  // visit. The password and the chosen file stay, so the same backup can be opened again at once.
  const goBack = () => {
    opening.setError("");
    restoring.setError("");
    if (backup) setBackup(null);
    else onBack();
  };

  return (
    <main className="h-dvh overflow-y-auto px-6 py-6">
      <div className="mx-auto grid w-full max-w-2xl gap-4">
        <div className="flex items-center justify-between">
          <AppBrand />
          <Button variant="quiet" icon={ArrowLeft} disabled={restoring.busy} onClick={goBack}>
            Go back
          </Button>
        </div>
        <header>
          <h1 className="text-2xl font-heavy tracking-tight">{backup ? "Review your backup" : "Restore my shop"}</h1>
          <p className="text-muted">
            {backup
              ? "Check this is the right shop before restoring."
              : "Users, products, customers, sales and settings come back."}
          </p>
          {!backup && (
            <p className={classes("mt-2", isServerPc ? "text-warn" : "text-sm text-muted")}>
              {SHARED_SHOP} {isServerPc ? AT_SERVER : ELSEWHERE}
            </p>
          )}
        </header>
        {backup ? (
          <FoundShop backup={backup} busy={restoring.busy} onRestore={() => restore(backup)} />
        ) : (
          <BackupChooser
            found={found}
            password={password}
            onPassword={typePassword}
            drive={drive}
            isOpening={opening.busy}
            onOpen={open}
            onChange={() => opening.setError("")}
          />
        )}
        <ErrorLine>{backup ? restoring.error : opening.error}</ErrorLine>
      </div>
    </main>
  );
}
