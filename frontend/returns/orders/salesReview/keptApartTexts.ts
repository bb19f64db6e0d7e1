import type { KeptApart, LostRecord } from "../../../../shared/shopServer/restoredShop";
import { lostKindText } from "../../../core/shopServer/lostTexts";
import { formatDate } from "../../../core/text/format";
import { counterText, paisaText } from "./salesReviewTexts";

/** One of them, as somebody finds it in the backup or on paper. */
export function lostText(record: LostRecord): string {
  const { number, party, totalPaisa, paidPaisa, date, goods } = record;
  const one = lostKindText(record);
  const name = `${one[0]?.toUpperCase()}${one.slice(1)} ${number}`.trim();
  const paid = paidPaisa && `${paisaText(paidPaisa)} paid`;
  return [name, party, paisaText(totalPaisa), paid, formatDate(date), goods].filter(Boolean).join(" · ");
}

/** A payment that is received anew comes into the drawer of today, whatever its date. */
const COUNTED_PAYMENTS =
  "What was paid on a day that is closed was counted then: enter it in the account's ledger, under Add Transaction, or today's drawer counts it again.";

/** So does the cash of a purchase. */
const COUNTED_PURCHASES =
  "A purchase that was paid in cash on a closed day: enter it on credit, and its payment as an Adjustment in the supplier's ledger.";

/** No return can leave out today's drawer. */
const COUNTED_RETURNS =
  "A return of a closed day takes its cash out of today's drawer once more: the next Day Close expects that much less than lies in it.";

const countedTexts = (records: readonly LostRecord[]) => [
  ...(records.some(({ list, isEntry }) => list === "pos_ledger_txns" && !isEntry) ? [COUNTED_PAYMENTS] : []),
  ...(records.some(({ list, drawer }) => list === "pos_purchases" && drawer) ? [COUNTED_PURCHASES] : []),
  ...(records.some(({ list, drawer }) => list === "pos_returns" && drawer) ? [COUNTED_RETURNS] : []),
];

/** What to know and to do, in this order, each in a line of its own. */
export const keptApartText = ({ backup, counterId, records }: KeptApart): string =>
  [
    `The shop was brought back from a copy that lacks these. They are only in the safety backup of ${counterText(counterId)}: ${backup}.`,
    "Was it the wrong copy? Bring the right one in before you enter anything.",
    "Connect every counter first: the bills that it can hand over by itself leave this list.",
    "What was changed in Products and Customers since that copy, prices too, is not in this list: change it again first.",
    "Enter the rest again; until then it is in no total, stock or account.",
    ...countedTexts(records),
  ].join("\n");
