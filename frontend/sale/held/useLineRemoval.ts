import { useEffect, useRef } from "react";
import { formatQty, isLoose } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { showToast } from "../../core/showToast";
import type { TakenOff } from "../cart/brought";
import { cartIdOf, cartLineAround, focusCartLine } from "../cartView/cartPlaces";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { useSaleNow } from "../draft/saleDraft";
import { mayComeBack } from "./fromHold";
import type { Undo } from "./useUndo";

export interface LineRemovalInputs {
  permissions: SalePermissions;
  selectedId: string;
  select(cartId: string): void;
  /** A sale is being saved: nothing may change now. */
  isSaving(): boolean;
  focusSearch(): void;
  takeOff(cartId: string): TakenOff;
  putBack(taken: TakenOff): void;
  undo: Undo;
}

/** Takes a line out of the sale, and offers it back for a few seconds. */
export function useLineRemoval(screen: LineRemovalInputs): (cartId: string, hasWaited?: boolean) => void {
  const { permissions, selectedId, select, isSaving, focusSearch, takeOff, putBack, undo } = screen;
  const sale = useSaleNow();
  const next = useRef<number>(undefined);
  useEffect(() => () => cancelAnimationFrame(next.current ?? 0), []);

  /** The keyboard goes on at the line that has come into the place, or at the last one. */
  const moveOn = (left: readonly CartLine[], place: number, hasWaited: boolean) => {
    const line = left[place] ?? left.at(-1);
    select(line?.cartId ?? "");
    // By now something else is being typed.
    if (hasWaited) return;
    next.current = requestAnimationFrame(() => {
      if (!line || !focusCartLine(line.cartId)) focusSearch();
    });
  };

  return (cartId, hasWaited = false) => {
    const cart = sale.get("cart");
    const place = cart.findIndex((line) => line.cartId === cartId);
    const line = cart[place];
    if (!line || !permissions.canDeleteCartItem || isSaving()) return;
    const focused = cartLineAround(document.activeElement);
    const taken = takeOff(cartId);
    const left = sale.get("cart");
    const borrowed = sale.get("borrowed");
    // Its discount and tax went with it, though other goods are still here.
    if (left.length > 0 && taken.ended && borrowed) showToast.info(`${borrowed.label} is on hold again, as it was.`);
    if (selectedId === cartId || (focused && cartIdOf(focused) === cartId)) moveOn(left, place, hasWaited);
    undo.offer({
      // After a double read, the card is all that tells one piece from thirteen.
      name: line.quantity === 1 ? line.name : `${formatQty(line.quantity, line.unit, isLoose(line))} × ${line.name}`,
      undo() {
        if (!permissions.canEditCart || isSaving()) return;
        if (mayComeBack(taken.ended ?? {}, borrowed)) putBack(taken);
        undo.dismiss();
      },
    });
  };
}
