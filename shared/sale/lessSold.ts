import { clampGodown, godownOf } from "../catalogue/godown";
import { roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { CartLine } from "../records/sale";

/** What is left of a variant after a sale that was made already, whatever the stock says to it. */
export function lessSold(variant: Variant, { quantity, fromGodown }: CartLine): Variant {
  const sold = { ...variant, stock: roundQty((variant.stock || 0) - quantity) };
  if (fromGodown) sold.godownStock = Math.max(0, roundQty(godownOf(variant) - quantity));
  return clampGodown(sold);
}
