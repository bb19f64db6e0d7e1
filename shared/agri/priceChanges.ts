import { money } from "../money/money";
import { Refusal } from "../refusal";

/** A price that was changed, as it is kept for good. */
export interface PriceChange {
  id: string;
  variantId: number;
  name: string;
  /** Tells the variant from the others of its product. */
  label: string;
  oldPrice: number;
  newPrice: number;
  /** The calendar day. */
  date: string;
  user: string;
  /** ISO 8601. */
  at: string;
}

/** A variant with the rate that was typed for it; an empty one leaves the price. */
export interface TypedRate extends Pick<PriceChange, "variantId" | "name" | "label"> {
  price: number;
  input: string;
}

const HIGHEST_RATE = 100_000_000;

/** The prices that typed rates change, or all of them. Refuses a rate that is none, naming its article. */
export function priceChanges(
  rates: readonly TypedRate[],
  { date, user, at }: Pick<PriceChange, "date" | "user" | "at">,
  keepsSame = false,
): PriceChange[] {
  return rates.flatMap(({ variantId, name, label, price, input }) => {
    const typed = input.trim();
    const rate = Number(typed);
    if (!typed) return [];
    if (!(rate >= 0 && rate <= HIGHEST_RATE)) {
      throw new Refusal(`Enter a valid rate for ${name}${label && ` (${label})`}.`);
    }
    const newPrice = money(rate);
    if (newPrice === price && !keepsSame) return [];
    return { id: `PH-${variantId}-${at}`, variantId, name, label, oldPrice: price, newPrice, date, user, at };
  });
}
