import { formatDateTime, toDate } from "../../core/text/format";
import { formatMoney } from "../../core/text/rupees";

/** An amount of the day's totals, in whole rupees: "Rs. 1,250", "−Rs. 40". */
export const wholeRupeesText = (amount: number): string => formatMoney(amount).replace("-", "−");

/** "14 Mar, 9:07 PM" */
export const dayAndTime = (moment: number): string => formatDateTime(moment).replace(/ \d{4}(?=,)/, "");

/** "9:07 PM"; empty for what is no moment. */
export const closedTime = (closedAt: string | undefined): string =>
  toDate(closedAt) ? (formatDateTime(closedAt).split(", ")[1] ?? "") : "";
