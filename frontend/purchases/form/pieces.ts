import { amountOf, type CountedIn } from "../../../shared/catalogue/typedQuantity";
import { roundQty } from "../../../shared/money/quantities";
import type { EntryLine } from "./purchaseEntry";

/** How much comes of an article, and how much of that the supplier has given on top. */
type Pieces = Pick<EntryLine, "qty" | "free">;

/** "10+1" on a distributor's bill is 11 for the price of 10. The second number may still be missing. */
const WITH_FREE = /^([^+]+)\+([^+]*)$/;
const WORD = /\p{L}+$/u;

/** A quantity as it was typed, counted in packs of a `size`; nothing where it is no number. */
export function piecesOf(text: string, goods: CountedIn, size = 1): Pieces | undefined {
  const [, bought = text, given = ""] = WITH_FREE.exec(text) ?? [];
  // "10+1 strip" are strips, all of them.
  const [word = ""] = WORD.exec(given) ?? WORD.exec(bought) ?? [];
  const count = (part: string) => (part ? roundQty(amountOf(/\d$/.test(part) ? part + word : part, goods) * size) : 0);
  const free = count(given);
  const qty = roundQty(count(bought) + free);
  return Number.isNaN(qty) ? undefined : { qty, free: free || undefined };
}

/** The same as it stands in the row; empty where it fills no whole packs. */
export function piecesText({ qty, free = 0 }: Pieces, size = 1): string {
  const packs = (free > 0 ? [qty - free, free] : [qty]).map((pieces) => roundQty(pieces / size));
  const isWhole = size === 1 || (qty > 0 && packs.every((count) => Number.isInteger(count)));
  return isWhole ? packs.join("+") : "";
}
