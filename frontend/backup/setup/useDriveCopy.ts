/*
 * Fetches a backup from a Google Drive account through `window.posDesktop` and hands its summary
 * to `onFetched`; troubles go to `say` as text. `fetchLatest` signs in where needed and then
 * downloads. When the host answers `several_pcs`, the attempt ends with the copies on offer, and
 * the next `fetchLatest` sends the id held in `chosen`. Attempts share the counter `newest`, by
 * which a replaced or cancelled one notices that its answers no longer count.
 */
import { useEffect, useRef, useState } from "react";
import { type BackupSummary, summarizeBackup } from "../../../shared/backup/backupDocument";
import type { DriveCopy as Copy } from "../../../shared/bridge/backupMethods";
import { Refusal } from "../../../shared/refusal";
import { desktopMessage } from "../../core/desktopMessage";
import { setItemAsync } from "../../core/store/storeClient";
import { READ_ERRORS } from "../rules/backupTexts";

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const NOT_CONNECTED = "Google Drive could not be connected. Try again.";
const NOT_DOWNLOADED = "The Google Drive backup could not be downloaded. Try again.";

type Phase = "signing-in" | "downloading";

/** The latest backup in somebody's Google Drive, for a PC that has no shop yet. */
export function useDriveCopy(onFetched: (backup: BackupSummary) => void, say: (error: string) => void) {
  const [isAvailable, setAvailable] = useState(false);
  const [email, setEmail] = useState("");
  /** Of which somebody has to choose one. */
  const [copies, offerCopies] = useState<readonly Copy[]>([]);
  const [chosen, choose] = useState("");
  const [phase, setPhase] = useState<Phase | null>(null);
  const [isLinkCopied, setLinkCopied] = useState(false);
  // A ref, not state: a running `fetchLatest` must read the present number after each wait, not
  // the one of its own render.
  const newest = useRef(0);
  const desktop = window.posDesktop;

  useEffect(() => {
    // Without the host's method, or when it fails, the value stays false.
    window.posDesktop?.driveConfigured?.().then(setAvailable, () => {});
  }, []);

  /** Another attempt, or none: the answers to the one before are not wanted any more. */
  const startAnew = (next: Phase | null) => {
    newest.current += 1;
    setPhase(next);
    setLinkCopied(false);
    return newest.current;
  };

  const offer = (found: readonly Copy[]) => {
    offerCopies(found);
    // The first copy is marked beforehand; an empty list clears the mark, so no id of an earlier
    // list is sent.
    choose(found[0]?.id ?? "");
  };

  const fetchLatest = async (password: string) => {
    const account = email.trim().toLowerCase();
    if (!EMAIL.test(account)) return say("Type the Google email that holds your Kavro POS backups.");
    const attempt = startAnew("signing-in");
    const isNewest = () => attempt === newest.current;
    say("");
    try {
      // The host connects no other account than the one that the shop is registered with.
      await setItemAsync("pos_admin_email", account);
      // An account that is connected already skips the sign-in.
      if (!(await desktop?.driveStatus?.())) {
        const answer = await desktop?.connectGoogleDrive?.(account);
        if (!isNewest()) return;
        if (!answer?.ok) throw new Refusal(READ_ERRORS[answer?.code ?? ""] ?? NOT_CONNECTED);
      }
      setPhase("downloading");
      const answer = await desktop?.downloadLatestDriveBackup?.(password, chosen || undefined);
      if (!isNewest()) return;
      // Must stand before the general check of `ok`, which would turn this answer into an error.
      if (answer?.ok === false && answer.code === "several_pcs") {
        offer(answer.copies);
        return setPhase(null);
      }
      if (!answer?.ok) throw new Refusal(READ_ERRORS[answer?.code ?? ""] ?? NOT_DOWNLOADED);
      const backup = summarizeBackup(answer.content, `Google Drive: ${answer.filename || "latest backup"}`);
      if (typeof backup === "string") throw new Refusal(backup);
      onFetched(backup);
    } catch (failure) {
      if (isNewest()) say(desktopMessage(failure, NOT_DOWNLOADED));
    }
    // Success and failure both end here, but an outdated attempt must not clear the phase of the
    // one that replaced it.
    if (isNewest()) setPhase(null);
  };

  return {
    isAvailable,
    email,
    typeEmail(typed: string) {
      setEmail(typed);
      // They are those of another account.
      offer([]);
    },
    copies,
    chosen,
    choose,
    phase,
    isLinkCopied,
    fetchLatest,
    cancel() {
      startAnew(null);
      desktop?.cancelGoogleDrive?.().catch(() => {});
    },
    async copyLink() {
      const isCopied = await desktop?.copyGoogleDriveLink?.().catch(() => false);
      setLinkCopied(isCopied === true);
      if (!isCopied) say("The sign-in link is not ready yet. Wait a moment and try again.");
    },
  };
}

export type DriveCopy = ReturnType<typeof useDriveCopy>;
