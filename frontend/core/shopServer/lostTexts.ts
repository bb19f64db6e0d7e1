import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import { howMany } from "../text/format";
import { rupees } from "../text/rupees";

type List = LostRecord["list"];

export const LOST_NAMES: Record<List, readonly [one: string, many?: string]> = {
  pos_completed_orders: ["bill"],
  pos_returns: ["return"],
  pos_ledger_txns: ["payment"],
  pos_purchases: ["purchase"],
  pos_cash_txns: ["cash book entry", "cash book entries"],
  pos_expenses: ["expense"],
  requests: ["bill edit"],
};

/** How many of each there are, and for what sum: "3 bills for Rs. 420, 1 return for Rs. 140". */
export function lostSums(records: readonly LostRecord[]): string {
  const lists = Object.keys(LOST_NAMES) as List[];
  return lists
    .map((list) => ({ name: LOST_NAMES[list], found: records.filter((record) => record.list === list) }))
    .filter(({ found }) => found.length > 0)
    .map(({ name: [one, many], found }) => {
      const sum = found.reduce((paisa, { totalPaisa }) => paisa + totalPaisa, 0);
      return `${howMany(found.length, one, many)} for ${rupees(sum / 100)}`;
    })
    .join(", ");
}

/** Of stock counts that were under way: their numbers mean other goods now. */
export const lostCountsText = (names: readonly string[]): string =>
  `The shop was brought back from a copy, so what was counted here before is removed: ${names.join(", ")}. Start a new audit.`;
