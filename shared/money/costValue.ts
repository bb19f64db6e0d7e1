import { wholePaisa, wholeRupees } from "./money";

/** What goods have cost, in whole rupees. Summed in whole parts, and rounded once. */
export function costValue(goods: readonly { stock: number; cost: number }[]): number {
  const parts = goods.reduce((sum, { stock, cost }) => sum + Math.round(stock * 1000) * wholePaisa(cost), 0);
  return wholeRupees(parts / 100_000);
}
