import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";

/**
 * The part of a variant's stock that lies in the godown. Not every change of the stock lowers the stored part, so that
 * it counts only as far as there is stock.
 */
export function godownOf({ stock, godownStock }: Pick<Variant, "stock" | "godownStock">): number {
  return Math.max(0, Math.min(roundQty(godownStock || 0), stock || 0));
}
