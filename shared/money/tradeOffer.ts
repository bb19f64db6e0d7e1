import type { CartLine } from "../records/sale";
import { Refusal } from "../refusal";
import { money, toPaisa } from "./money";

/** The trade offer per unit in rupees: an amount, or a percent of the rate; never more than the rate. */
export function tradeOfferAmount(rate: number, amount = 0, percent?: number | null): number {
  const requested = percent == null ? amount : (rate * Math.min(100, Math.max(0, percent))) / 100;
  return toPaisa(Math.min(rate, Math.max(0, requested))) / 100;
}

/** A line of a saved bill with another trade offer on its own rate. */
export function editLineTrade(line: CartLine, amount = 0, percent?: number | null): CartLine {
  const oldTrade = line.tradeDiscount ?? 0;
  const rate = money(line.price + oldTrade);
  if (!Number.isFinite(rate) || rate < 0) throw new Refusal("Enter a valid item base price.");
  const trade = tradeOfferAmount(rate, amount, percent);
  return {
    ...line,
    // Rounded, because the store keeps whole paisa and the edit is compared with what it stored.
    price: money(rate - trade),
    discount: money(Math.max(0, (line.discount ?? 0) - oldTrade) + trade),
    tradeDiscount: trade,
    tradeDiscountPercent: percent ?? undefined,
  };
}

/** Whether a line asks for another trade offer than the saved one; a new line compares with none. */
export function lineTradeChanged(saved: CartLine | undefined, line: CartLine): boolean {
  return (
    (line.tradeDiscount ?? 0) !== (saved?.tradeDiscount ?? 0) ||
    (line.tradeDiscountPercent ?? null) !== (saved?.tradeDiscountPercent ?? null)
  );
}
