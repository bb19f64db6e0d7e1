/*
 * Keeps the one backup that is looked at before a restore, whether it comes from a history record,
 * a path, a picked file or Google Drive. Reads go through `open`, which shows "reading", awaits
 * the source and stores what it answers: checked text, or an error in the same shape. A shared
 * counter marks the newest attempt, so an answer that arrives after a close or a later read is not
 * stored. Where Drive answers with copies of several PCs, these are offered instead, and
 * `openFromDrive` runs again with the chosen one.
 */
import { useRef, useState } from "react";
import { validateBackup } from "../../../shared/backup/backupDocument";
import type { BackupHistoryRecord } from "../../../shared/backup/backupHistory";
import type { DriveCopy, ReadBackup } from "../../../shared/bridge/backupMethods";
import { desktopMessage } from "../../core/desktopMessage";
import type { GoogleDrive } from "../destinations/useGoogleDrive";
import { READ_ERRORS } from "../rules/backupTexts";

/** A backup that is looked at before it is restored. */
export interface OpenedBackup {
  fileName: string;
  /** Only where the file could not be read: a password may help. */
  filePath?: string;
  text: string;
  /**
   * For text that was read this is the answer of `validateBackup`, so a file can be opened and
   * still be refused here. A failed read puts its message in the same place, with an empty `text`.
   */
  info: { ok: true } | { ok: false; error: string };
}

/**
 * These codes get the same words wherever the file came from. A code that is not listed gives
 * undefined, and the caller's own `reason` takes over.
 */
const KNOWN_REASONS: Readonly<Record<string, string | undefined>> = {
  invalid_password: "Incorrect backup password.",
  incomplete: READ_ERRORS.incomplete,
  no_answer: READ_ERRORS.no_answer,
};
const UNREADABLE = "The backup file could not be read.";

const NONE_IN_DRIVE = "No usable backup was found in Google Drive.";
const DRIVE_ANSWERS: Readonly<Record<string, string>> = {
  password_required: "Enter the backup password first, then try restore again.",
  not_connected: "Google Drive is not connected. Connect it and try again.",
};

type Refused = Exclude<ReadBackup, { ok: true }> | undefined;

const unreadable = (fileName: string, error: string, filePath?: string): OpenedBackup => ({
  fileName,
  filePath,
  text: "",
  info: { ok: false, error },
});
const readable = (fileName: string, text: string): OpenedBackup => ({ fileName, text, info: validateBackup(text) });

export const fileNameOf = (path: string): string => path.split(/[\\/]/).at(-1) ?? "";

/** The backup that somebody wants to restore, from wherever it comes. The typed `password` is tried on it. */
export function useOpenedBackup(password: string, drive: Pick<GoogleDrive, "say" | "askStatus">) {
  const [opened, setOpened] = useState<OpenedBackup | "reading" | null>(null);
  const [copies, offerCopies] = useState<readonly DriveCopy[]>([]);
  // A ref and not state: a read that is under way must see the current number, not the one of the
  // render it began in.
  const newest = useRef(0);

  /** Who has closed the card meanwhile gets no answer any more. */
  const open = async (fileName: string, read: () => Promise<OpenedBackup | null>) => {
    newest.current += 1;
    const attempt = newest.current;
    setOpened("reading");
    // A rejected read becomes an unreadable backup, so a failure does not leave the card at
    // "reading".
    const answer = await read().catch((failure) => unreadable(fileName, desktopMessage(failure, UNREADABLE)));
    // Example: a read starts as attempt 1, `close` raises the counter to 2, and as 1 is not 2 its
    // late answer is dropped. An answer of null closes the card.
    if (attempt === newest.current) setOpened(answer);
  };
  const close = () => {
    newest.current += 1;
    setOpened(null);
  };

  const openFile = async (path: string, fileName: string, reason: (answer: Refused) => string) =>
    open(fileName, async () => {
      const answer = await window.posDesktop?.readBackup?.(path, password);
      if (answer?.ok) return readable(fileName, answer.content);
      // No password completes a file that was cut short, so the path is left out for that code.
      // Any other failure, even a missing answer, keeps the path and so allows another try with a
      // password.
      const mayBeLocked = answer?.code !== "incomplete";
      return unreadable(fileName, KNOWN_REASONS[answer?.code ?? ""] ?? reason(answer), mayBeLocked ? path : undefined);
    });

  return {
    opened,
    close,

    openRecord({ name, path }: BackupHistoryRecord) {
      if (!path || !window.posDesktop?.readBackup) {
        return setOpened(unreadable(name, "This history entry has no local backup file available to restore."));
      }
      return openFile(path, name, () => `${UNREADABLE} It may have been moved or deleted: ${path}`);
    },

    openPath: (path: string) =>
      openFile(path, fileNameOf(path) || "Backup file", (answer) =>
        answer?.code === "conversion_failed"
          ? answer.message || "The shop server backup could not be converted safely; nothing was changed."
          : UNREADABLE,
      ),

    /** The preview reads the file itself. */
    openChosen: (file: File) => open(file.name, async () => readable(file.name, await file.text())),

    /** Those in Google Drive of which somebody has to choose one. */
    copies,
    closeCopies: () => offerCopies([]),

    openFromDrive: (chosen?: string) =>
      open("Google Drive backup", async () => {
        // Copies offered by an earlier try go away before the new answer comes, also when one of
        // them has just been chosen.
        offerCopies([]);
        const answer = await window.posDesktop?.downloadLatestDriveBackup?.(password, chosen);
        if (answer?.ok === false && answer.code === "several_pcs") {
          offerCopies(answer.copies);
          // Null takes the card away, since the choice among the copies comes first.
          return null;
        }
        if (answer?.ok) return readable(answer.filename || "Google Drive backup", answer.content);
        drive.say(answer ? (DRIVE_ANSWERS[answer.code] ?? NONE_IN_DRIVE) : NONE_IN_DRIVE);
        // Google may have ended the connection.
        drive.askStatus();
        return null;
      }),
  };
}
