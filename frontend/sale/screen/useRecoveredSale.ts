import { useEffect, useEffectEvent } from "react";
import { withTime } from "../../../shared/day/recordTime";
import type { CartLine } from "../../../shared/records/sale";
import { useAuth } from "../../core/auth";
import type { TimedSale } from "../../core/providers/orders";
import { type Shop, useShop } from "../../core/shopServer/useShop";
import { useWorkTabActive } from "../../kit";
import type { SaleScreen } from "../draft/SaleScreenContext";
import type { SaleNow } from "../draft/saleDraft";

interface Inputs extends Pick<SaleScreen, "isEditing" | "exchanging"> {
  sale: SaleNow;
  emptySale(): void;
  showReceipt(order: TimedSale): void;
}

/** The shop's accounts. A sale whose answer had been lost is taken off the screen once it turns out to be saved. */
export function useRecoveredSale({ sale, isEditing, exchanging, emptySale, showReceipt }: Inputs): Shop {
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
      showReceipt(withTime(order));
      // The next customer's goods may be in the cart by now.
      if (isEditing || hasSameLines(order.items, sale.get("cart"))) emptySale();
    },
  });
}

type Line = Pick<CartLine, "cartId" | "quantity">;

const hasSameLines = (sold: readonly Line[], cart: readonly Line[]): boolean =>
  sold.length === cart.length &&
  sold.every(({ cartId, quantity }, place) => cart[place]?.cartId === cartId && cart[place]?.quantity === quantity);
