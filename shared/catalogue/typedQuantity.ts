import { shareOfUnit } from "./sizes";

const WITH_LETTERS = /^(\d*\.?\d+)(\p{L}+)$/u;
/** "1/2", of which 12 would be sold, and "4x4"; also while the second number is still missing. */
const WITH_SIGN = /^\d[\d.]*[x×/⁄][\d.x×/⁄]*$/;

/** What stays in view where a quantity is typed, beside numbers: people write "250 gram" for a quarter of a kilo. */
export const isAmount = (text: string): boolean => WITH_LETTERS.test(text) || WITH_SIGN.test(text);

/** What the quantity of some goods is counted in. */
export interface CountedIn {
  /** What they are sold by; empty where they are sold whole. */
  unit: string;
  /** The trade's word for a pack, and how many of the unit one holds. */
  packName?: string | undefined;
  cartonQty?: number | undefined;
}

/** A quantity as it was typed, in the unit that its goods are sold by. Letters that mean no part of it say nothing. */
export function amountOf(text: string, { unit }: CountedIn): number {
  const [, number, letters = ""] = WITH_LETTERS.exec(text) ?? [];
  if (number) return Number(number) * (shareOfUnit(letters, unit) ?? 1);
  return Number(text.replace(/[x×/⁄]$/, ""));
}
