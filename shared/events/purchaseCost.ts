import { isSafeMoney, money } from "../money/money";
import type { PurchaseLine } from "../records/purchase";

type Bought = Pick<PurchaseLine, "qty" | "cost" | "exactCost">;

/** What one unit costs: a carton of 12 for Rs. 500 makes Rs. 41.6667 a piece. */
export const unitCost = ({ cost, exactCost = cost }: Omit<Bought, "qty">): number => exactCost;

/** What a line costs, to the paisa: 50.25 kg at Rs. 288.35 are Rs. 14,489.59. */
export const lineCost = (line: Bought): number => money(line.qty * unitCost(line));

/** What the supplier is owed for the lines: the sum of what stands on each of them. */
export const purchaseCost = (lines: readonly Bought[]): number =>
  money(lines.reduce((sum, line) => sum + lineCost(line), 0));

const rounded = (cost: number, decimals: number) => Math.round(cost * 10 ** decimals) / 10 ** decimals;

/**
 * The line as it is stored, its cost in whole paisa and, where that loses something, with four decimals beside it. There are
 * more where the line would cost something else by them, as with 1,100 tablets for the price of 1,000.
 */
export function withStoredCost<Line extends Bought>({ exactCost, ...line }: Line): Omit<Line, "exactCost"> & Bought {
  const given = exactCost ?? line.cost;
  const isSame = (unit: number) => money(line.qty * unit) === money(line.qty * given);
  const exact = [4, 6, 8].map((decimals) => rounded(given, decimals)).find(isSame) ?? given;
  const cost = money(exact);
  return { ...line, cost, ...(cost !== exact && { exactCost: exact }) };
}

export const isValidCost = (cost: number): boolean => cost >= 0 && isSafeMoney(cost);
