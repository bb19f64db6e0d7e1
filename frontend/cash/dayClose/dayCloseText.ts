import type { LostRecord } from "../../../shared/shopServer/restoredShop";
import { lostSums } from "../../core/shopServer/lostTexts";
import { formatDate, formatDateTime, toDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";

/** An amount of the day's totals, in whole rupees: "Rs. 1,250", "−Rs. 40". */
export const wholeRupeesText = (amount: number): string => formatMoney(amount).replace("-", "−");

/** "14 Mar, 9:07 PM" */
export const dayAndTime = (moment: number): string => formatDateTime(moment).replace(/ \d{4}(?=,)/, "");

/** Which moment the opening cash is of: whoever counts it next morning would count again what has moved since the last close. */
export function openingText(closedAt: number, moved: number): string {
  const since = `${formatMoney(Math.abs(moved))} has ${moved > 0 ? "come in" : "gone out"} since`;
  return `What was in the drawer on ${dayAndTime(closedAt)}. ${since}.`;
}

/** "Rs. 600 of bills dated 8 Jan 2025" */
export function datedAheadText({ amount, first, last }: { amount: number; first: string; last: string }): string {
  const days = first === last ? formatDate(first) : `${formatDate(first)} to ${formatDate(last)}`;
  return `${formatMoney(amount)} of bills dated ${days}`;
}

/** "9:07 PM"; empty for what is no moment. */
export const closedTime = (closedAt: string | undefined): string =>
  toDate(closedAt) ? (formatDateTime(closedAt).split(", ")[1] ?? "") : "";

/** Why the drawer holds something else than the shop expects, since it was brought back from a copy. */
export function lostCashText(lost: readonly LostRecord[]): string {
  const paisa = lost.reduce((sum, { drawer }) => sum + (drawer?.paisa ?? 0), 0);
  const effect = paisa > 0 ? "more" : "less";
  return [
    `The shop was brought back from a copy that lacks ${lostSums(lost)} of this drawer.`,
    paisa !== 0 &&
      `So ${formatMoney(Math.abs(paisa) / 100)} ${effect} lies in it than expected. Once they are entered again, the two agree.`,
    "See Orders, under Sales sync review.",
  ]
    .filter(Boolean)
    .join(" ");
}
