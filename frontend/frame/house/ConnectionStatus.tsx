/*
 * Shows the browser's own idea of the connection and follows its online and offline events. It
 * says nothing about whether a server answers.
 */
import { Wifi, WifiOff } from "lucide-react";
import { useSyncExternalStore } from "react";

/**
 * Stays outside the component: a new function on each render would make React drop and renew both
 * listeners every time.
 */
function followConnection(changed: () => void): () => void {
  window.addEventListener("online", changed);
  window.addEventListener("offline", changed);
  return () => {
    window.removeEventListener("online", changed);
    window.removeEventListener("offline", changed);
  };
}

/** Whether this PC has a network. */
export function ConnectionStatus() {
  const online = useSyncExternalStore(followConnection, () => navigator.onLine);
  if (online) {
    return (
      <span role="img" title="Online" aria-label="Online" className="text-good">
        <Wifi size={16} aria-hidden />
      </span>
    );
  }
  return (
    <span role="img" title="Offline" aria-label="Offline" className="flex items-center gap-1.5 font-semibold text-bad">
      <WifiOff size={16} aria-hidden />
      Offline
    </span>
  );
}
