import { useStored } from "../store/useStored";
import { getPosShortcuts, type PosShortcuts } from "./saleKeys";

/** The function keys of the sale, order and return screens, as they are now. */
export function usePosShortcuts(): PosShortcuts {
  return useStored(getPosShortcuts);
}
