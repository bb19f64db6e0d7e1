import { money } from "../money/money";
import { roundQty } from "../money/quantities";
import type { CartLine, SaleOrder } from "../records/sale";
import type { GivenBack } from "./returnsOfBills";

/** What the customer has paid for good. */
export function netTotal({ total }: Pick<SaleOrder, "total">, { refunded }: GivenBack): number {
  return money(Math.max(0, total - refunded));
}

/** How much of a line the customer has kept. */
export function netQuantity(
  { cartId, quantity }: Pick<CartLine, "cartId" | "quantity">,
  { quantities }: GivenBack,
): number {
  return Math.max(0, roundQty(quantity - (quantities.get(cartId) ?? 0)));
}

export function netItems(
  { items = [] }: { items?: readonly Pick<CartLine, "cartId" | "quantity">[] },
  givenBack: GivenBack,
): number {
  return roundQty(items.reduce((sum, line) => sum + netQuantity(line, givenBack), 0));
}
