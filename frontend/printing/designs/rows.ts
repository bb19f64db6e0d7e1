import type { ReceiptData } from "../receipt/receiptData";
import type { PrintedOptions } from "./receiptTemplate";
import { money, num } from "./texts";

/** One line of the totals or of the payment: a label and what belongs to it. */
export interface ReceiptRow {
  /** Two spaces before it indent the row. */
  label: string;
  /** Markup. */
  value: string;
  strong?: boolean;
}

/** The attributes set the row's text size. */
export function rowHtml({ label, value, strong }: ReceiptRow, attributes = ""): string {
  const indent = label.startsWith("  ") ? "&nbsp;&nbsp;" : "";
  const kind = strong ? "row b" : "row";
  // Each in its own direction: the rows of Urdu sheets run from right to left.
  return `<div class="${kind}"${attributes}><span>${indent}<bdi>${label.trim()}</bdi></span><bdi>${value}</bdi></div>`;
}

export function rowsHtml(rows: readonly ReceiptRow[], attributes?: string): string {
  return rows.map((row) => rowHtml(row, attributes)).join("");
}

/** How the bill's total came about. */
export function summaryRows(data: ReceiptData, options: PrintedOptions): ReceiptRow[] {
  const { subtotal, discount, tax, taxPercent, saved, adjustment = 0, returns } = data;
  const showsTax = options.showTaxSeparate && tax > 0;
  const showsSavings = options.hideItemDiscountDetails && saved > 0;
  const subtotalShown = showsTax ? subtotal : subtotal + Math.max(0, tax);
  const rows: (ReceiptRow | false | undefined)[] = [
    { label: returns ? "Original Sub Total" : "Sub Total", value: money(subtotalShown) },
    discount > 0 && { label: "Discount", value: `-${money(discount)}` },
    showsSavings && { label: "Total savings (included)", value: money(saved) },
    showsTax && { label: taxPercent ? `Tax (${num(taxPercent)}%)` : "Tax", value: money(tax) },
    adjustment !== 0 && { label: "Adjustment", value: (adjustment > 0 ? "+" : "-") + money(Math.abs(adjustment)) },
    returns && { label: "Original Total", value: money(returns.originalTotal) },
    returns && { label: "Returns", value: `-${money(returns.amount)}` },
  ];
  return rows.filter((row) => !!row);
}
