/*
 * Shows the running version and offers the next step towards a newer one: check, download, or
 * restart. Everything comes from `useAppUpdate`, and this component keeps no state of its own.
 * Once an update can be installed, the restart takes the place of the download button and checking
 * is disabled.
 */
import { Download, RefreshCw, RotateCcw } from "lucide-react";
import type { UpdateState } from "../../shared/bridge/updateMethods";
import { APP_NAME } from "../core/look/appName";
import { formatUpdateSize, useAppUpdate } from "../core/useAppUpdate";
import { Button, Card, useHasOpenWork } from "../kit";

/**
 * A check can't be started in these states. "checking" is not among them, since the button is
 * given `busy` for it instead.
 */
const CANNOT_CHECK: readonly UpdateState["status"][] = ["downloading", "installing", "unconfigured", "unsupported"];
/**
 * The size line appears only in these states, even if a size is still held in another one.
 */
const KNOWS_SIZE: readonly UpdateState["status"][] = ["available", "downloading", "ready"];

/** Which version this is, and the way to a newer one. */
export function AppUpdate() {
  const { state, check, download, install } = useAppUpdate();
  const { status, currentVersion, version, message, canDownload, canInstall } = state;
  const isChecking = status === "checking";
  // An empty result hides the size line.
  const size = formatUpdateSize(state.sizeBytes);

  return (
    <Card title="App Information & Updates">
      <div className="flex flex-wrap items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="font-strong">{APP_NAME}</p>
          <p className="text-muted">Current version: v{currentVersion}</p>
        </div>
        <Button
          icon={RefreshCw}
          busy={isChecking}
          disabled={canInstall || CANNOT_CHECK.includes(status)}
          onClick={check}
        >
          {isChecking ? "Checking..." : "Check for Updates"}
        </Button>
      </div>
      <p className="mt-2 text-sm text-muted">
        Only changed parts are downloaded when possible. Your shop's data stays on this PC.
      </p>
      <div className="mt-3 grid justify-items-start gap-2 empty:hidden">
        <p aria-live="polite" className="empty:hidden">
          {message}
        </p>
        {version && size && KNOWS_SIZE.includes(status) && <p className="text-muted">Update size: {size}</p>}
        {status === "downloading" && <DownloadProgress state={state} />}
        {canInstall ? (
          <RestartButton onInstall={install} />
        ) : (
          canDownload && (
            <Button variant="main" icon={Download} onClick={download}>
              Download Update {version}
            </Button>
          )
        )}
      </div>
    </Card>
  );
}

/**
 * The bar gets the exact percentage and only the text is rounded: 41.6 fills the bar to 41.6 and
 * reads "42% downloaded". The brackets with the amounts appear only when there is a text for the
 * part already downloaded.
 */
function DownloadProgress({ state: { percent, transferredBytes, sizeBytes } }: { state: UpdateState }) {
  const size = formatUpdateSize(sizeBytes);
  const downloaded = formatUpdateSize(transferredBytes);
  return (
    <div className="w-full text-muted">
      <progress aria-label="Update download progress" max={100} value={percent} className="w-full" />
      <p>
        {Math.round(percent)}% downloaded
        {downloaded && ` (${downloaded}${size && ` of ${size}`})`}
      </p>
    </div>
  );
}

/** A restart would throw away what is half typed in any page. */
function RestartButton({ onInstall }: { onInstall(): void }) {
  // Asked at each rendering, so the button and the sentence under it change together: unsaved work
  // disables the restart and the sentence gives the reason.
  const hasOpenWork = useHasOpenWork();
  return (
    <>
      <Button variant="main" icon={RotateCcw} disabled={hasOpenWork} onClick={onInstall}>
        Restart & Update
      </Button>
      <p className="text-sm text-muted">
        {hasOpenWork
          ? "Save your changes before restarting."
          : `${APP_NAME} restarts right away and installs the update. A database snapshot is created first.`}
      </p>
    </>
  );
}
