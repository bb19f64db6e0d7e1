import type { Channels } from "../../shared/bridge";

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
