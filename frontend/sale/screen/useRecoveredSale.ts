import { useEffect, useEffectEvent } from "react";
import { withTime } from "../../../shared/day/recordTime";
import { endSentBill } from "../../../shared/events/heldOrders";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import { type Shop, useShop } from "../../core/shopServer/useShop";
import { performEvent } from "../../core/store/performEvent";
import { useWorkTabActive } from "../../kit";
import type { SaleScreen } from "../draft/SaleScreenContext";

interface Inputs extends Pick<SaleScreen, "exchanging"> {
  showReceipt(order: TimedSale): void;
}

/** The shop's accounts. What was recovered shows its receipt; whatever is on the screen since stays. */
export function useRecoveredSale({ exchanging, showReceipt }: Inputs): Shop {
  const { isShared } = useAuth();
  const isActive = useWorkTabActive();

  /** A change that was recovered, here or on another screen, can have left a credit or used it. */
  const findExchange = () => {
    if (isShared) exchanging.refresh();
  };
  const findExchangeAgain = useEffectEvent(findExchange);
  useEffect(() => {
    if (isActive) findExchangeAgain();
  }, [isActive]);

  return useShop("accounts", {
    recoversSales: true,
    recovered({ order }) {
      findExchange();
      if (!order) return;
      // Before anybody looks into this PC's own bills, which may not have it yet.
      performEvent(endSentBill, { sentWith: order.id }).catch(() => undefined);
      showReceipt(withTime(order));
    },
  });
}
