import { useState } from "react";
import { useLocation } from "react-router";

/**
 * Whether a purchase has led to the form, for goods that come with it: it brings their stock, which is nowhere else yet.
 * Whoever looks into the purchase and comes back to the form says so no more, and it still holds. Only the list of products
 * leads to a new one, unless something is typed for the purchase's.
 */
export function useIsPurchased(isTyped: boolean): boolean {
  const { state } = useLocation();
  const isLedHere = state?.isPurchased === true;
  const [isPurchased, setPurchased] = useState(isLedHere);
  const isOther = Boolean(state) && !isTyped;
  if (isLedHere !== isPurchased && (isLedHere || isOther)) setPurchased(isLedHere);
  return isPurchased;
}
