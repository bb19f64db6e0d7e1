import { amountOf } from "../../../shared/catalogue/typedQuantity";
import { wholeRupees } from "../../../shared/money/money";
import { LOOSE_STEP, roundQty } from "../../../shared/money/quantities";

/** What stands in the two fields of the quantity prompt. */
export interface Weighed {
  quantity: string;
  amount: string;
}

/** What loose goods cost on the bill that they come on, and how much more of them there is for it. */
export interface LoosePrice {
  unit: string;
  /** Of one unit. */
  rate: number;
  /** Of so much: what is taken from another batch has that one's price. */
  costOf(quantity: number): number;
  /** With their other batches, and without what is on the bill already. */
  stock: number;
  onBill: number;
}

export const firstWeighed = (price: LoosePrice): Weighed => withQuantity("1", price);

export function withQuantity(typed: string, { unit, costOf }: LoosePrice): Weighed {
  const quantity = amountOf(typed, { unit });
  return { quantity: typed, amount: quantity > 0 ? String(wholeRupees(costOf(quantity))) : "" };
}

/** For a customer who wants rice for 100 rupees. */
export function withAmount(typed: string, { rate }: LoosePrice): Weighed {
  const quantity = roundQty(Number(typed) / rate);
  return { quantity: Number(typed) > 0 && rate > 0 ? String(quantity) : "", amount: typed };
}

export function stepped(weighed: Weighed, change: 1 | -1, price: LoosePrice): Weighed {
  const next = roundQty(amountOf(weighed.quantity, price) + change * LOOSE_STEP);
  if (Number.isNaN(next)) return weighed;
  return withQuantity(String(Math.max(LOOSE_STEP, next)), price);
}

/** The quantity to sell; 0 when the field holds none. */
export function weighedQuantity({ quantity }: Weighed, { unit }: LoosePrice): number {
  const value = roundQty(amountOf(quantity, { unit }));
  return Number.isFinite(value) ? Math.max(0, value) : 0;
}
