/*
 * Shows the progress of an app update as one bar, fed by useAppUpdate. The status picks the
 * sentence, while the flags of the same state pick the buttons. Without a sentence the whole bar
 * stays away, its buttons included. Download and restart go straight to the hook's functions; the
 * link to the details is left to the caller.
 */
import { Download } from "lucide-react";
import type { UpdateState } from "../../../shared/bridge/updateMethods";
import { APP_NAME } from "../../core/look/appName";
import { formatUpdateSize, useAppUpdate } from "../../core/useAppUpdate";
import { Button, useHasOpenWork } from "../../kit";

/** A bar that follows a new version from its announcement to the restart. */
export function AppUpdateNotice({ onOpen }: { onOpen(): void }) {
  const { state, download, install } = useAppUpdate();
  // Installing restarts the program, so unsaved work disables that button, and its title then says
  // why.
  const hasOpenWork = useHasOpenWork();
  const news = newsOf(state);
  if (!news) return null;

  // Zero or unknown bytes give no text, which drops the brackets too; 52,400,000 bytes read "52.4
  // MB".
  const size = formatUpdateSize(state.sizeBytes);
  return (
    <div role="status" className="notice-bar tone tone-blue tone-pastel">
      <Download size={16} aria-hidden />
      <span className="min-w-0 truncate">{news}</span>
      {state.canDownload && (
        <Button size="sm" onClick={download}>
          Download{size && ` (${size})`}
        </Button>
      )}
      {state.canInstall && (
        <Button
          size="sm"
          disabled={hasOpenWork}
          title={
            hasOpenWork
              ? "Save your changes before restarting."
              : "Create a database snapshot, then restart and install the update"
          }
          onClick={install}
        >
          Restart & Update
        </Button>
      )}
      <button type="button" className="font-strong underline" onClick={onOpen}>
        View update
      </button>
    </div>
  );
}

/** What the bar says, or nothing when there is no news. A refused press adds why. */
function newsOf({ status, version, percent, sizeBytes, message }: UpdateState): string | undefined {
  const product = `${APP_NAME} ${version}`;
  const size = formatUpdateSize(sizeBytes);
  // A status without a case here ends in undefined, and that hides the bar.
  switch (status) {
    case "available":
      return `${product} is available${size && ` (${size})`}. ${message}`;
    case "downloading":
      return `Downloading ${product}: ${Math.round(percent)}%`;
    case "ready":
      return `${product} is downloaded. Restart to install it. ${message}`;
    case "installing":
      return message;
  }
}
