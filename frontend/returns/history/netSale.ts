/*
 * Works out what is left of a sale after its returns, in money and in quantity, and stops both at
 * zero.
 */
import { money } from "../../../shared/money/money";
import { roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import type { GivenBack } from "../../../shared/returns/returnsOfBills";
import type { TimedSale } from "../../core/providers/orders";

/** What the customer has paid for good. */
export function netTotal({ total }: Pick<TimedSale, "total">, { refunded }: GivenBack): number {
  return money(Math.max(0, total - refunded));
}

/** How much of a line the customer has kept. */
export function netQuantity({ cartId, quantity }: CartLine, { quantities }: GivenBack): number {
  // A line without returns counts as 0 given back. Rounding clears floating-point remainders: 0.3
  // - 0.1 is 0.19999999999999998 before it.
  return Math.max(0, roundQty(quantity - (quantities.get(cartId) ?? 0)));
}

export function netItems({ items }: Pick<TimedSale, "items">, givenBack: GivenBack): number {
  return roundQty(items.reduce((sum, line) => sum + netQuantity(line, givenBack), 0));
}
