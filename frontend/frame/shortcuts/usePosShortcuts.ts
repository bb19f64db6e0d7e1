import { useSyncExternalStore } from "react";
import { getPosShortcuts, type PosShortcuts, text } from "../../core/settings";
import { subscribeDataKeys } from "../../core/storeClient";

const KEY = "pos_shortcuts";

const follow = (changed: () => void) => subscribeDataKeys([KEY], changed);

/** The function keys of the sale, order and return screens, as they are now. */
export function usePosShortcuts(): PosShortcuts {
  useSyncExternalStore(follow, () => text(KEY));
  return getPosShortcuts();
}
