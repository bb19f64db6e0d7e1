/*
 * Keeps the state of the shop's Google Drive connection and offers the steps that change it.
 * Connecting first asks the desktop whether credentials are set up: if so, sign-in starts,
 * otherwise the credentials form opens and sign-in follows once they are saved. Results and
 * failures of these steps end up in `message`, which the dialogs show. The status is asked again
 * whenever the backup history changes.
 */
import { useCallback, useEffect, useState } from "react";
import type { DriveSignIn } from "../../../shared/bridge/backupMethods";
import { desktopMessage } from "../../core/desktopMessage";
import { getShopProfile } from "../../core/settings";
import { useStored } from "../../core/store/useStored";
import { useFeatureGuard } from "../../kit";
import { getHistory } from "../rules/backupHistory";

/**
 * The codes of the answers that are not ok.
 */
type Refused = Exclude<DriveSignIn, { ok: true }>["code"];

const NOT_COMPLETED = "Google Drive connection could not be completed. Please try again.";
const WHERE = "The administrator changes it under Settings → Business Information.";
/**
 * Partial on purpose: a cancelled sign-in stays silent, a wrong account gets a text with the email
 * in it, and any other code without an entry here falls back to NOT_COMPLETED.
 */
const REFUSALS: Partial<Record<Refused, string>> = {
  email_required: `Set your POS account email before connecting Google Drive. ${WHERE}`,
  missing_credentials: "Google Drive is not available in this app build yet. Please contact the app administrator.",
  oauth_timeout: "Google connection timed out. Click Connect Google Account to try again.",
  callback_port_busy: "The Google connection port is busy. Close and reopen Kavro POS, then try again.",
  browser_open_failed: "The browser could not be opened. Check your default browser and try again.",
};

/** The shop's Google Drive: whether it is connected, and the way there. */
export function useGoogleDrive() {
  const may = useFeatureGuard("Backup");
  const [isConnected, setConnected] = useState(false);
  /** Whether copies belong there, also after the connection was lost. */
  const [sendsCopies, setSendsCopies] = useState(false);
  const [isEnding, askToEnd] = useState(false);
  /** What the dialog of Google Drive says; nothing while it is closed. */
  const [message, say] = useState("");
  const [asksCredentials, askCredentials] = useState(false);
  const desktop = window.posDesktop;

  // Without the desktop bridge nothing is asked. A failed request leaves the last known state
  // standing, without a message. The empty dependency list keeps the function the same between
  // renders, so the effect below doesn't run on each of them.
  const askStatus = useCallback(() => {
    window.posDesktop?.driveStatus?.().then(setConnected, () => {});
    window.posDesktop?.sendsDriveCopies?.().then(setSendsCopies, () => {});
  }, []);
  const history = useStored(getHistory);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a copy that failed can have ended the connection
  useEffect(askStatus, [askStatus, history]);

  const signIn = async () => {
    // Read at the moment of signing in, so an email changed since the last render counts.
    const { adminEmail } = getShopProfile();
    const answer = await desktop?.connectGoogleDrive?.(adminEmail);
    // No answer means there is no bridge to ask, and a cancelled sign-in was the user's own
    // choice; neither needs a message.
    if (!answer || (!answer.ok && answer.code === "oauth_cancelled")) return;
    if (answer.ok) {
      setConnected(true);
      setSendsCopies(true);
      say("Google Drive is connected.");
    } else if (answer.code === "email_mismatch") {
      say(`Please sign in to Google with ${adminEmail}. This backup is locked to the POS account email. ${WHERE}`);
    } else say(REFUSALS[answer.code] ?? NOT_COMPLETED);
  };
  // Turns a rejection into a message, so the promise it returns resolves even when the work fails.
  const orSay = (work: () => Promise<void>) => work().catch((failure) => say(desktopMessage(failure, NOT_COMPLETED)));

  return {
    isConnected,
    sendsCopies,
    askStatus,
    message,
    say,
    asksCredentials,
    closeCredentials: () => askCredentials(false),
    isEnding,
    // The right to edit is checked only on opening. Closing passes false and skips the check, so
    // the question can be closed without that right.
    askToEnd: (asks: boolean) => askToEnd(asks && may("edit")),
    async endCopies() {
      // The state changes only after the desktop has answered. If it rejects, the question stays
      // open and the failure goes to the caller.
      await desktop?.endDriveCopies?.();
      askToEnd(false);
      setConnected(false);
      setSendsCopies(false);
    },
    connect: () =>
      orSay(async () => {
        if (!desktop?.driveConfigured) return say("Google Drive sync is available after installing the desktop app.");
        if (await desktop.driveConfigured()) await signIn();
        else askCredentials(true);
      }),
    saveCredentials: (clientId: string, clientSecret: string) =>
      orSay(async () => {
        const isSaved = await desktop?.saveDriveConfig?.(clientId, clientSecret);
        askCredentials(false);
        // Not awaited, so the credentials form need not wait for the sign-in in the browser. That
        // is why it needs its own `orSay`: the outer one has finished by then and would not catch
        // its failure.
        if (isSaved) void orSay(signIn);
        else say("Google Drive credentials could not be saved.");
      }),
  };
}

export type GoogleDrive = ReturnType<typeof useGoogleDrive>;
