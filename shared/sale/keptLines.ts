import { roundQty } from "../money/quantities";
import type { CartLine } from "../records/sale";

/** What the customer still has of a bill: its lines less what was given back of them. */
export function keptLines(lines: readonly CartLine[], returned: ReadonlyMap<string, number>): CartLine[] {
  return lines.flatMap((line) => {
    const quantity = roundQty(line.quantity - (returned.get(line.cartId) ?? 0));
    return quantity > 0 ? [{ ...line, quantity }] : [];
  });
}
