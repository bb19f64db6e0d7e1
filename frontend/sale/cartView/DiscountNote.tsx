import { money } from "../../../shared/money/money";
import { tightRupees } from "../../core/text/rupees";

/** What an item is listed at, and what is taken off. */
export function DiscountNote({ price, discount }: { price: number; discount: number }) {
  if (!(price > 0 && discount > 0)) return null;
  return (
    <span className="text-xs text-muted">
      <s>{tightRupees(price)}</s>
      <span className="block text-good">{`−Rs.${money(discount)} off`}</span>
    </span>
  );
}
