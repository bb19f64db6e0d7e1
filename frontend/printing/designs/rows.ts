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
  const { subtotal, discount, tax, taxPercent, adjustment = 0, returns } = data;
  const showsTax = options.showTaxSeparate && tax > 0;
  // The items are printed without their tax.
  const withTax = tax > 0 && !showsTax ? ` (with ${money(tax)} tax)` : "";
  const rows: (ReceiptRow | false | undefined)[] = [
    {
      label: (returns ? "Original Sub Total" : "Sub Total") + withTax,
      value: money(withTax ? subtotal + tax : subtotal),
    },
    discount > 0 && { label: "Discount", value: `-${money(discount)}` },
    showsTax && { label: taxPercent ? `Tax (${num(taxPercent)}%)` : "Tax", value: money(tax) },
    adjustment !== 0 && { label: "Adjustment", value: (adjustment > 0 ? "+" : "-") + money(Math.abs(adjustment)) },
    returns && { label: "Original Total", value: money(returns.originalTotal) },
    returns && { label: "Returns", value: `-${money(returns.amount)}` },
  ];
  return rows.filter((row) => !!row);
}

/** On the narrow roll, in the place of the items' discounts. It stands below the total, for it is taken off already. */
export function savingsRows({ saved }: ReceiptData, options: PrintedOptions): ReceiptRow[] {
  return options.hideItemDiscountDetails && saved > 0
    ? [{ label: "Total savings (included)", value: money(saved) }]
    : [];
}
