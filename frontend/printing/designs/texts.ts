import { escapeHtml } from "../../../shared/escapeHtml";
import { grouped } from "../../../shared/money/grouped";
import { money as hundredths, wholeRupees } from "../../../shared/money/money";
import { MONTHS, toDate } from "../../core/text/format";
import type { ReceiptData } from "../receipt/receiptData";

const URDU = /\p{Script=Arabic}/u;

/** A text from the shop's data as markup. Urdu letters reach far above and below a line of Latin ones. */
export function textHtml(value: string | number | null | undefined): string {
  const html = escapeHtml(value);
  return URDU.test(html) ? `<bdi class="urdu">${html}</bdi>` : html;
}

/** "1,234.5": a figure of an item, without a currency. */
export function num(value: number): string {
  return grouped(hundredths(value), 2);
}

/** "Rs. 1,235": whole rupees. A sign stands before it, and is the caller's. */
export function money(value: number): string {
  return `Rs. ${grouped(wholeRupees(hundredths(value)))}`;
}

/** "05-Mar-2025" */
export function dateText(time: ReceiptData["time"]): string {
  const date = toDate(time);
  return date ? [twoDigits(date.getDate()), MONTHS[date.getMonth()], date.getFullYear()].join("-") : "";
}

/** "01:05 PM" */
function timeText(time: ReceiptData["time"]): string {
  const date = toDate(time);
  if (!date) return "";
  const hours = date.getHours();
  return `${twoDigits(hours % 12 || 12)}:${twoDigits(date.getMinutes())} ${hours < 12 ? "AM" : "PM"}`;
}

/** A bill made after midnight can still count on the day before: then it shows that date. */
export function dateTimeText(time: ReceiptData["time"], businessDate?: string): string {
  return `${dateText(businessDate || time)} ${timeText(time)}`;
}

const twoDigits = (value: number) => String(value).padStart(2, "0");
