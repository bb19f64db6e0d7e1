import { useSyncExternalStore } from "react";
import type { Channels } from "../../shared/bridge";
import { CONNECTION_EVENT, HOST_GONE_MARK } from "../../shared/bridge/greeting";

declare global {
  interface Window extends Partial<BridgeOnWindow> {}
}

/** The host puts exactly the methods that it has on the window; without the host there are none. */
type BridgeOnWindow = {
  [Name in keyof Channels]: Name extends "posDesktop" ? Partial<Channels[Name]> : Channels[Name];
};

/** True in the shop's own window, false in the preview that any other server shows. */
export function hasHost(): boolean {
  return window.posData !== undefined;
}

const isHostGone = () => document.documentElement.hasAttribute(HOST_GONE_MARK);

function followConnection(changed: () => void): () => void {
  window.addEventListener(CONNECTION_EVENT, changed);
  return () => window.removeEventListener(CONNECTION_EVENT, changed);
}

/** Whether the host has ended or doesn't answer any more, kept up to date. */
export function useHostGone(): boolean {
  return useSyncExternalStore(followConnection, isHostGone);
}
