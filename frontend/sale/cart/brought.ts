import { roundQty } from "../../../shared/money/quantities";
import type { Brought } from "../../../shared/records/heldOrder";
import type { CartLine } from "../../../shared/records/sale";
import type { SaleDraft } from "../draft/saleDraft";

type Goods = Pick<SaleDraft, "cart" | "brought">;

/** The list with so many more that a line has brought from another batch. */
export function withBrought(brought: readonly Brought[], more: Brought): readonly Brought[] {
  const known = brought.find(({ by, from }) => by === more.by && from === more.from);
  if (!known) return [...brought, more];
  const quantity = roundQty(known.quantity + more.quantity);
  return brought.map((each) => (each === known ? { ...each, quantity } : each));
}

/** What of it is still on the bill: a line may have got smaller since, or have gone. */
export function stillBrought({ cart, brought }: Goods): readonly Brought[] {
  const left = new Map(cart.map(({ cartId, quantity }) => [cartId, quantity]));
  return brought.flatMap((each) => {
    const there = left.get(each.from) ?? 0;
    const quantity = left.has(each.by) ? Math.min(each.quantity, there) : 0;
    left.set(each.from, roundQty(there - quantity));
    return quantity > 0 ? [{ ...each, quantity }] : [];
  });
}

/** The sale without so much of what a line has brought from other batches, the last batch first; and how much it was. */
export function takeBack({ cart, brought }: Goods, by: string, most: number): Goods & { taken: number } {
  const less = new Map<string, number>();
  let taken = 0;
  for (const each of brought.filter((one) => one.by === by).reverse()) {
    const quantity = Math.min(roundQty(most - taken), each.quantity);
    taken = roundQty(taken + quantity);
    less.set(each.from, quantity);
  }
  const without = <Kept extends { quantity: number }>(kept: Kept, from: string): Kept[] => {
    const quantity = roundQty(kept.quantity - (less.get(from) ?? 0));
    return quantity === kept.quantity ? [kept] : quantity > 0 ? [{ ...kept, quantity }] : [];
  };
  return {
    taken,
    cart: cart.flatMap((line) => without(line, line.cartId)),
    brought: brought.flatMap((each) => (each.by === by ? without(each, each.from) : [each])),
  };
}

/** A line that was taken off the bill, or the part of one, and where it stood. */
interface TakenLine {
  line: CartLine;
  place: number;
}

/** What one press has taken off the bill. */
export interface TakenOff {
  /** What the sale has lost with its last line. */
  ended?: Partial<SaleDraft>;
  lines: readonly TakenLine[];
  brought: readonly Brought[];
}

/** What was on the bill before and isn't any more. */
export function takenSince(before: Goods, after: Goods): Pick<TakenOff, "lines" | "brought"> {
  const kept = new Map(after.cart.map(({ cartId, quantity }) => [cartId, quantity]));
  const lines = before.cart.flatMap((line, place) => {
    const quantity = roundQty(line.quantity - (kept.get(line.cartId) ?? 0));
    return quantity > 0 ? [{ line: { ...line, quantity }, place }] : [];
  });
  const brought = before.brought.flatMap((each) => {
    const left = after.brought.find(({ by, from }) => by === each.by && from === each.from);
    const quantity = roundQty(each.quantity - (left?.quantity ?? 0));
    return quantity > 0 ? [{ ...each, quantity }] : [];
  });
  return { lines, brought };
}
