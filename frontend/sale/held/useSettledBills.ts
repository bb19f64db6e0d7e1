import { useEffect, useEffectEvent } from "react";
import { settleSentBill } from "../../../shared/events/heldOrders";
import { sameId } from "../../../shared/ids";
import { useAuth } from "../../core/auth";
import { readList } from "../../core/settings";
import type { Shop } from "../../core/shopServer/useShop";
import { READ_MS, showToast } from "../../core/showToast";
import { newsTaken } from "../../core/store/loadStore";
import { performEvent } from "../../core/store/performEvent";
import { useStored } from "../../core/store/useStored";
import { isTillFree, type SaleNow } from "../draft/saleDraft";

interface Inputs {
  shop: Pick<Shop, "settled">;
  sale: SaleNow;
  /** The sale on its way settles its own order. */
  isSaving(): boolean;
}

const NEXT_TRY_MS = 3_000;

const sentBills = () =>
  readList("pos_held_orders").flatMap(({ sentWith, takenBy, ...order }) =>
    sentWith && !takenBy ? { ...order, sentWith } : [],
  );
const hasSentBills = () => sentBills().length > 0;

/**
 * What became of credit sales whose answer was lost, once none can come any more: this PC's own bills tell it. What wasn't
 * saved is on hold, and comes into the empty cart of whoever had sold it.
 */
export function useSettledBills({ shop, sale, isSaving }: Inputs): void {
  const { user } = useAuth();
  const settle = useEffectEvent(async () => {
    await newsTaken();
    if (!shop.settled || isSaving()) return;
    for (const { id, sentWith, label, account, leftBy } of sentBills()) {
      const isBusy = !isTillFree(sale);
      const isHers = leftBy !== undefined && sameId(leftBy.id, user?.id);
      const open = { id, sentWith, staysOnHold: isHers && isBusy };
      const isSold = await performEvent(settleSentBill, open).catch(() => undefined);
      const name = account?.name ?? label;
      if (isSold) showToast.success(`The sale to ${name} was saved: ${sentWith}.`, READ_MS);
      else if (isSold === false && (isBusy || !isHers)) {
        showToast.warning(`The sale to ${name} was not saved. It is on hold.`, READ_MS);
      }
    }
  });
  const { settled } = shop;
  const isOpen = useStored(hasSentBills);
  useEffect(() => {
    if (!settled || !isOpen) return;
    void settle();
    const timer = setInterval(settle, NEXT_TRY_MS);
    return () => clearInterval(timer);
  }, [settled, isOpen]);
}
