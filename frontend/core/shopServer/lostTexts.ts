/*
 * Words for what a shop lacks after it was brought back from a copy: each record is sorted into a
 * kind, and the kinds are named, counted and summed from one table.
 */
import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import { howMany } from "../text/format";
import { rupees } from "../text/rupees";

/**
 * The order here is the order in lostSums. A new list in LostRecord doesn't compile until it is
 * named here.
 */
const LOST_NAMES = {
  pos_completed_orders: ["bill"],
  pos_returns: ["return"],
  pos_ledger_txns: ["payment"],
  pos_purchases: ["purchase"],
  pos_cash_txns: ["cash book entry", "cash book entries"],
  pos_expenses: ["expense"],
  entry: ["account entry", "account entries"],
  requests: ["bill edit"],
} as const satisfies Record<LostRecord["list"] | "entry", readonly [one: string, many?: string]>;

/**
 * isEntry goes before the list, so an account entry is never counted under the list that it
 * carries.
 */
const kindOf = ({ list, isEntry }: LostRecord) => (isEntry ? "entry" : list);
export const lostKindText = (record: LostRecord): string => LOST_NAMES[kindOf(record)][0];

/** How many of each there are, and for what sum: "3 bills for Rs. 420, 1 return for Rs. 140". */
export function lostSums(records: readonly LostRecord[]): string {
  const kinds = Object.keys(LOST_NAMES) as (keyof typeof LOST_NAMES)[];
  return kinds
    .map((kind) => ({ name: LOST_NAMES[kind], found: records.filter((record) => kindOf(record) === kind) }))
    .filter(({ found }) => found.length > 0)
    .map(({ name: [one, many], found }) => {
      // Added up in paisa and divided once at the end: 3 bills of 14000 make 42000, shown as 420
      // rupees.
      const sum = found.reduce((paisa, { totalPaisa }) => paisa + totalPaisa, 0);
      return `${howMany(found.length, one, many)} for ${rupees(sum / 100)}`;
    })
    .join(", ");
}

/** Of stock counts that were under way: their numbers mean other goods now. */
export const lostCountsText = (names: readonly string[]): string =>
  `The shop was brought back from a copy, so what was counted here before is removed: ${names.join(", ")}. Start a new audit.`;
