import type { KeptApart, LostRecord } from "../../../../shared/shopServer/restoredShop";
import { formatDate, howMany } from "../../../core/text/format";
import { counterText, paisaText } from "./salesReviewTexts";

type List = LostRecord["list"];

const NAMES: Record<List, readonly [one: string, many?: string]> = {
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
  const lists = Object.keys(NAMES) as List[];
  return lists
    .map((list) => ({ name: NAMES[list], found: records.filter((record) => record.list === list) }))
    .filter(({ found }) => found.length > 0)
    .map(({ name: [one, many], found }) => {
      const sum = found.reduce((paisa, { totalPaisa }) => paisa + totalPaisa, 0);
      return `${howMany(found.length, one, many)} for ${paisaText(sum)}`;
    })
    .join(", ");
}

/** One of them, as somebody finds it in the backup or on paper. */
export function lostText({ list, number, party, totalPaisa, date }: LostRecord): string {
  const [one] = NAMES[list];
  const name = `${one[0]?.toUpperCase()}${one.slice(1)} ${number}`.trim();
  return [name, party, paisaText(totalPaisa), formatDate(date)].filter(Boolean).join(" · ");
}

/** A payment that is received anew comes into the drawer of today, whatever its date. */
const COUNTED_PAYMENTS =
  " What was paid on a day that is closed was counted then: enter it in the account's ledger, under Add Transaction, or today's drawer counts it again.";

export const keptApartText = ({ backup, counterId, records }: KeptApart): string =>
  `The shop was brought back from a copy that lacks these. They are only in the safety backup of ${counterText(counterId)}: ${backup}. Connect every counter first: the bills that it can hand over by itself leave this list. Enter the rest again; until then it is in no total, stock or account.${records.some(({ list }) => list === "pos_ledger_txns") ? COUNTED_PAYMENTS : ""}`;
