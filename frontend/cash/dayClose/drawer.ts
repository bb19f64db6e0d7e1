import { money, wholePaisa, wholeRupees } from "../../../shared/money/money";
import type { DayCloseTotals } from "../../../shared/records/dayClose";

type Line = readonly [label: string, amount: number];

const withAmount = (lines: readonly Line[]) => lines.filter(([, amount]) => amount !== 0);

/** What came into the drawer and what went out of it, without what did not happen. Older closes lack some amounts. */
export function drawerLines(totals: Partial<DayCloseTotals>) {
  const { cashSales = 0, cashReceived = 0, cashExpenses = 0, supplierPayments = 0, cashOut = 0, refunds = 0 } = totals;
  return {
    cashIn: withAmount([
      ["Cash sales", cashSales],
      ["Cash received", cashReceived],
    ]),
    cashOut: withAmount([
      ["Expenses", cashExpenses],
      ["Supplier payments", supplierPayments],
      ["Other cash out", money(cashOut - supplierPayments)],
      ["Cash refunds", refunds],
    ]),
  };
}

export const sumOf = (lines: readonly Line[]): number =>
  lines.reduce((paisa, [, amount]) => paisa + wholePaisa(amount), 0) / 100;

/** What the counted cash is more than expected, or less. */
export const cashDifference = (counted: number, expected: number): number =>
  (wholePaisa(counted) - wholePaisa(expected)) / 100;

/** The difference as it reads beside the whole rupees that were counted and expected. */
export const shownDifference = (counted = 0, difference = 0): number =>
  wholeRupees(counted) - wholeRupees(money(counted - difference));

const BALANCE = {
  balanced: { text: "Balanced", ink: "text-good", ground: "bg-good-soft" },
  shortage: { text: "Shortage", ink: "text-bad", ground: "bg-bad-soft" },
  excess: { text: "Excess", ink: "text-warn", ground: "bg-warn-soft" },
} as const;

/** Nobody counts paisa: what reads "Rs. 0" is balanced. */
export function balanceOf(difference: number): (typeof BALANCE)[keyof typeof BALANCE] {
  if (wholeRupees(difference) === 0) return BALANCE.balanced;
  return difference < 0 ? BALANCE.shortage : BALANCE.excess;
}
