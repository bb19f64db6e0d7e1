import { useEffect, useEffectEvent } from "react";
import { settleSentBill } from "../../../shared/events/heldBills";
import { readList } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { performEvent } from "../../core/store/performEvent";

interface Inputs {
  shop: Pick<Shop, "settled">;
  /** The sale on its way settles its own order. */
  isSaving(): boolean;
}

/** Once it is known what became of a credit sale whose answer was lost, its held order has ended or is on hold again. */
export function useSettledBills({ shop, isSaving }: Inputs): void {
  const settle = useEffectEvent(async () => {
    if (isSaving()) return;
    for (const { id, sentWith } of readList("pos_held_orders")) {
      // Where this fails, the next start tries it again.
      if (sentWith) await performEvent(settleSentBill, { id, sentWith }).catch(() => undefined);
    }
  });
  const { settled } = shop;
  useEffect(() => {
    if (settled) void settle();
  }, [settled]);
}
