import { wholeRupees } from "../../../shared/money/money";
import { LOOSE_STEP, roundQty } from "../../../shared/money/quantities";

/** What stands in the two fields of the quantity prompt. */
export interface Weighed {
  quantity: string;
  amount: string;
}

const amountOf = (quantity: number, rate: number) => (quantity > 0 ? String(wholeRupees(quantity * rate)) : "");

export const firstWeighed = (rate: number): Weighed => ({ quantity: "1", amount: amountOf(1, rate) });

export const withQuantity = (typed: string, rate: number): Weighed => ({
  quantity: typed,
  amount: amountOf(Number(typed), rate),
});

/** For a customer who wants rice for 100 rupees. */
export function withAmount(typed: string, rate: number): Weighed {
  const quantity = roundQty(Number(typed) / rate);
  return { quantity: Number(typed) > 0 && rate > 0 ? String(quantity) : "", amount: typed };
}

export function stepped({ quantity }: Weighed, change: 1 | -1, rate: number): Weighed {
  const next = roundQty((Number(quantity) || 0) + change * LOOSE_STEP);
  return withQuantity(String(Math.max(LOOSE_STEP, next)), rate);
}

/** The quantity to sell; 0 when the field holds none. */
export function weighedQuantity({ quantity }: Weighed): number {
  const value = roundQty(Number(quantity));
  return Number.isFinite(value) ? Math.max(0, value) : 0;
}
