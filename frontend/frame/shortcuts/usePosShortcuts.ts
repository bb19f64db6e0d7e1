import { getPosShortcuts, type PosShortcuts } from "../../core/settings";
import { useStored } from "../../core/store/useStored";

/** The function keys of the sale, order and return screens, as they are now. */
export function usePosShortcuts(): PosShortcuts {
  return useStored(["pos_shortcuts"], getPosShortcuts);
}
