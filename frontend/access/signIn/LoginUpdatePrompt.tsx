/*
 * Offers a new version above the sign-in page and follows it through download and installation.
 * The update's state and actions come from useAppUpdate; added here are which version was skipped
 * and whether somebody on this page asked for the update. That request decides whether a finished
 * download installs itself and whether a failure is shown at all.
 */
import { Download } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import type { UpdateState } from "../../../shared/bridge/updateMethods";
import { APP_NAME } from "../../core/look/appName";
import { formatUpdateSize, useAppUpdate } from "../../core/useAppUpdate";
import { Button } from "../../kit";
import { windowSession } from "./windowSession";

/** Offers a new version to whoever stands before the sign-in page, and installs it once it is downloaded. */
export function LoginUpdatePrompt() {
  const { state, download, install } = useAppUpdate();
  const { status, version, canInstall } = state;
  const [skipped, setSkipped] = useState(windowSession.skippedUpdate);
  const [isStarted, setStarted] = useState(false);

  // Reads the latest isStarted without making it a dependency of the effect below. As a
  // dependency, a press on "Restart & Update" would run that effect too and install a second time.
  const installIfAskedFor = useEffectEvent(() => {
    if (isStarted) void install();
  });
  useEffect(() => {
    if (status === "ready" && canInstall) installIfAskedFor();
  }, [status, canInstall]);

  const news = newsOf(state);
  // Holds for one version: after skipping 1.1.0, 1.2.0 is offered again. An installation under way
  // is shown even so.
  const isSkipped = skipped === version && status !== "installing";
  if (!version || !news || isSkipped || (status === "error" && !isStarted)) return null;

  const update = () => {
    setStarted(true);
    // An update that is already downloaded goes straight to the installation. Nothing is waited
    // for, since progress comes back through the state.
    void (canInstall ? install : download)();
  };
  // Also takes the request back, so a download that still runs to its end isn't installed. The
  // version goes to windowSession as well, where the next mount looks for it.
  const skip = () => {
    windowSession.skipUpdate(version);
    setSkipped(version);
    setStarted(false);
  };
  return (
    <div
      role="status"
      className="fixed top-3 left-1/2 z-40 flex w-max max-w-[calc(100vw-2rem)] -translate-x-1/2 items-center gap-3 rounded-xl border border-border bg-card px-3.5 py-2.5 shadow-popup"
    >
      <Download size={18} className="flex-none text-accent" aria-hidden />
      <div className="min-w-0">
        <p className="font-strong">{news}</p>
        {status === "downloading" && (
          <progress
            aria-label="Update download progress"
            max={100}
            value={state.percent}
            className="mt-1.5 block w-full"
          />
        )}
        {status === "available" && (
          <p className="text-sm text-muted">
            {APP_NAME} restarts automatically after the download. Your shop data stays safe.
          </p>
        )}
      </div>
      {status !== "installing" && (
        <div className="flex flex-none gap-1.5">
          {status !== "downloading" && (
            <Button variant="main" onClick={update}>
              {canInstall ? "Restart & Update" : "Update"}
            </Button>
          )}
          <Button variant="quiet" onClick={skip}>
            Skip now
          </Button>
        </div>
      )}
    </div>
  );
}

/**
 * A status without a line here gives undefined, and the prompt stays hidden. An empty size leaves
 * out the brackets with it.
 */
function newsOf({ status, version, percent, sizeBytes }: UpdateState): string | undefined {
  const product = `${APP_NAME} ${version}`;
  const size = formatUpdateSize(sizeBytes);
  switch (status) {
    case "available":
      return `A new version, ${product}, is available${size && ` (${size})`}.`;
    case "downloading":
      return `Downloading ${product}… ${Math.round(percent)}%`;
    case "ready":
      return `${product} is ready to install.`;
    case "installing":
      return "Restarting to install the update…";
    case "error":
      return "The update could not be completed. Check the internet connection and try again.";
  }
}
