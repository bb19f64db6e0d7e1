/*
 * Shows the way to a backup in Google Drive as a form whose look follows the phase of drive. At
 * rest it offers the fetch, during the sign-in it waits for the browser and offers the link to
 * copy, and then it shows the download. Outside the rest phase the submit button gives way to
 * Cancel. The fetch itself is started by the parent, which adds the password.
 */
import { CloudDownload, Copy } from "lucide-react";
import { Button, Spinner, TextField } from "../../kit";
import { CopyChoice } from "../restore/CopyChoice";
import type { DriveCopy } from "./useDriveCopy";

interface Props {
  drive: DriveCopy;
  /**
   * True for work of the file chooser as well as for this section's own phase, so the two cannot
   * run side by side.
   */
  isBusy: boolean;
  onFetch(): void;
}

/** The latest backup from the shop's Google Drive. */
export function DriveSection({ drive, isBusy, onFetch }: Props) {
  // The copies stay empty until the account turns out to hold backups of several PCs. Then the
  // choice appears, the button reads "Get this backup", and a second submit fetches the chosen
  // one.
  const { email, typeEmail, copies, chosen, choose, phase, isLinkCopied, cancel, copyLink } = drive;
  return (
    <form
      noValidate
      className="card grid gap-3 p-4.5"
      onSubmit={(event) => {
        // Without this the browser would send the form itself and load the page anew, which would
        // lose the typed email.
        event.preventDefault();
        // The form switches off the browser's own check, so an empty or malformed address gets
        // this far and is refused with a message of the app.
        if (!isBusy) onFetch();
      }}
    >
      <h2 className="font-strong">Or restore from Google Drive</h2>
      <div className="flex items-end gap-2.5">
        <div className="min-w-0 flex-1">
          <TextField
            label="Google email"
            hideLabel
            type="email"
            placeholder="Shop's registered Google email"
            maxLength={200}
            value={email}
            onChange={typeEmail}
          />
        </div>
        {phase ? (
          <Button onClick={cancel} className="min-h-9.5">
            Cancel
          </Button>
        ) : (
          <Button type="submit" icon={CloudDownload} disabled={isBusy} className="min-h-9.5">
            {copies.length > 0 ? "Get this backup" : "Get latest backup"}
          </Button>
        )}
      </div>
      {copies.length > 0 && <CopyChoice copies={copies} chosen={chosen} onChoose={choose} />}
      {phase === null && copies.length === 0 && (
        <p className="text-sm text-muted">
          Your browser opens to sign in to that account. For an encrypted backup, type its password above.
        </p>
      )}
      {phase === "downloading" && <Spinner label="Google Drive connected. Getting the latest backup…" />}
      {phase === "signing-in" && (
        <>
          <Spinner label="Waiting for Google sign-in in your browser…" />
          <p className="text-sm text-muted">
            Opened in the wrong browser or profile? Copy the sign-in link and paste it into the browser where you use
            this Google account.
          </p>
          <div className="flex items-center gap-2.5">
            <Button size="sm" icon={Copy} onClick={copyLink}>
              {isLinkCopied ? "Link copied" : "Copy sign-in link"}
            </Button>
            {isLinkCopied && (
              <span className="text-sm text-muted">Paste it in the address bar of the right browser.</span>
            )}
          </div>
        </>
      )}
    </form>
  );
}
