import { useState } from "react";
import { useLocation } from "react-router";

/**
 * Whether a purchase has led to the form, for goods that come with it: it brings their stock, which is nowhere else yet.
 * Whoever looks into the purchase and comes back to the form says so no more, and it still holds.
 */
export function useIsPurchased(): boolean {
  const isLedHere = useLocation().state?.isPurchased === true;
  const [isPurchased, setPurchased] = useState(isLedHere);
  if (isLedHere && !isPurchased) setPurchased(true);
  return isPurchased;
}
