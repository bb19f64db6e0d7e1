import { money } from "../money/money";

/** A sum of rupees. What a restored record lacks counts as nothing. */
export const sumOf = (amounts: readonly number[]): number =>
  money(amounts.reduce((sum, amount) => sum + (Number(amount) || 0), 0));
