import { useState } from "react";
import { roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import { type Chosen, type ReturnableLine, returnableLines } from "./returnLines";

/** Of a full return, everything that is left comes back. */
export type Extent = "partial" | "full";

/** How much of each line of a bill comes back. */
export function useChosenLines(items: readonly CartLine[], returnedOf: (cartId: string) => number) {
  const [extent, setExtent] = useState<Extent>("partial");
  const [quantities, setQuantities] = useState<Chosen>({});
  const lines = returnableLines(items, returnedOf, quantities);
  const returning = lines.filter((each) => each.chosen > 0);
  const chosen: Chosen = Object.fromEntries(returning.map((each) => [each.line.cartId, each.chosen]));

  return {
    lines,
    /** By the line's `cartId`. */
    chosen,
    /** As entered: after an answer that was lost, less may be left of the bill than the return took. */
    entered: Object.fromEntries(Object.entries(quantities).filter(([, quantity]) => quantity > 0)) as Chosen,
    extent,

    choose(cartId: string, quantity: number) {
      setQuantities((all) => ({ ...all, [cartId]: quantity }));
    },

    /** Begins the quantities anew. */
    chooseExtent(next: Extent) {
      setExtent(next);
      const all = lines.map(({ line, remaining }) => [line.cartId, remaining]);
      setQuantities(next === "full" ? Object.fromEntries(all) : {});
    },

    /** One more of a scanned item, which ends a full return. */
    addOne({ line, remaining }: ReturnableLine) {
      setExtent("partial");
      setQuantities((all) => {
        const before = extent === "full" ? {} : all;
        return { ...before, [line.cartId]: Math.min(remaining, roundQty((before[line.cartId] ?? 0) + 1)) };
      });
    },

    /** Forgets what was entered beyond what can still come back. */
    keepChosen: () => setQuantities(chosen),
  };
}
