import { useEffect, useRef, useState } from "react";
import type { UpdateState } from "../../shared/bridge/updateMethods";
import { APP_NAME } from "./look/appName";
import { APP_VERSION } from "./look/appRelease";

const INITIAL: UpdateState = {
  status: "idle",
  currentVersion: APP_VERSION,
  percent: 0,
  message: "",
  canDownload: false,
  canInstall: false,
};
const UNSUPPORTED: UpdateState = {
  ...INITIAL,
  status: "unsupported",
  message: "Updates are available in the installed Windows app.",
};
const UNREADABLE: UpdateState = {
  ...INITIAL,
  status: "error",
  message: `Could not read update status. Please restart ${APP_NAME}.`,
};
const REFUSED = "Could not perform this action. Sign in as an administrator and try again.";

/** How far the host is with a new version, and what a person can ask of it. */
export function useAppUpdate() {
  const [state, setState] = useState(() => (window.posDesktop?.updateStatus ? INITIAL : UNSUPPORTED));
  const pushes = useRef(0);

  /** An answer that a push has overtaken is older than what is shown. */
  const ask = async (question: (() => Promise<UpdateState>) | undefined) => {
    const pushesBefore = pushes.current;
    const answer = await question?.();
    if (answer && pushes.current === pushesBefore) setState(answer);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once
  useEffect(() => {
    const desktop = window.posDesktop;
    const stop = desktop?.onUpdateState?.((pushed) => {
      pushes.current += 1;
      setState(pushed);
    });
    ask(desktop?.updateStatus).catch(() => setState(UNREADABLE));
    return stop;
  }, []);

  const request = (method: "checkForUpdates" | "downloadUpdate" | "installUpdate") => () =>
    ask(window.posDesktop?.[method]).catch(() => setState((shown) => ({ ...shown, message: REFUSED })));

  return {
    state,
    check: request("checkForUpdates"),
    download: request("downloadUpdate"),
    install: request("installUpdate"),
  };
}

/** "52.4 MB", or nothing for an unknown size. */
export function formatUpdateSize(bytes: number | undefined): string {
  return bytes && bytes > 0 ? `${(bytes / 1_000_000).toFixed(1)} MB` : "";
}
