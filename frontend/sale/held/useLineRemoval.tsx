import { type ReactNode, useEffect, useRef, useState } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { cartIdOf, cartLineAround, focusCartLine } from "../cartView/cartPlaces";
import type { SalePermissions } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";
import { UndoToast } from "./UndoToast";

export interface LineRemovalInputs {
  permissions: SalePermissions;
  selectedId: string;
  select(cartId: string): void;
  /** A sale is being saved: nothing may change now. */
  isSaving(): boolean;
  focusSearch(): void;
  putBack(line: CartLine, place: number): void;
}

export interface LineRemoval {
  removeItem(cartId: string): void;
  dismissUndo(): void;
  /** Offers the removed line back. */
  toast: ReactNode;
}

interface Removed {
  line: CartLine;
  /** Where it stood. */
  place: number;
  /** Tells one removal from the next. */
  count: number;
}

/** Takes a line out of the sale, and offers it back for a few seconds. */
export function useLineRemoval(screen: LineRemovalInputs): LineRemoval {
  const { permissions, selectedId, select, isSaving, focusSearch, putBack } = screen;
  const [cart, setCart] = useSaleDraft("cart");
  const [, setPrescription] = useSaleDraft("prescription");
  const [removed, setRemoved] = useState<Removed | null>(null);
  const next = useRef<number>(undefined);
  useEffect(() => () => cancelAnimationFrame(next.current ?? 0), []);

  /** The keyboard goes on at the line that has come into the place, or at the last one. */
  const moveOn = (left: readonly CartLine[], place: number) => {
    const line = left[place] ?? left.at(-1);
    select(line?.cartId ?? "");
    next.current = requestAnimationFrame(() => {
      if (!line || !focusCartLine(line.cartId)) focusSearch();
    });
  };

  return {
    removeItem(cartId) {
      const place = cart.findIndex((line) => line.cartId === cartId);
      const line = cart[place];
      if (!line || !permissions.canDeleteCartItem || isSaving()) return;
      const focused = cartLineAround(document.activeElement);
      const left = cart.filter((each) => each !== line);
      setCart((lines) => lines.filter((each) => each.cartId !== cartId));
      // Whatever comes into the empty cart may be the next customer's.
      if (left.length === 0) setPrescription(null);
      if (selectedId === cartId || (focused && cartIdOf(focused) === cartId)) moveOn(left, place);
      setRemoved((before) => ({ line, place, count: (before?.count ?? 0) + 1 }));
    },
    dismissUndo: () => setRemoved(null),
    toast: removed && (
      <UndoToast
        itemName={removed.line.name}
        toastKey={removed.count}
        onDismiss={() => setRemoved(null)}
        onUndo={() => {
          if (!permissions.canEditCart || isSaving()) return;
          putBack(removed.line, removed.place);
          setRemoved(null);
        }}
      />
    ),
  };
}
