import type { ReceiptData } from "../receipt/receiptData";
import { footerText } from "./closing";
import { elementAttrs, sizeStyle } from "./elementStyles";
import { metaLines } from "./header";
import { labels } from "./labels";
import { paymentRows } from "./paymentRows";
import type { PrintedOptions } from "./receiptTemplate";
import { rowHtml, rowsHtml, savingsRows, summaryRows } from "./rows";
import { money } from "./texts";

export function titleBlock(data: ReceiptData): string {
  return `<div class="title">${labels(data).title}</div>`;
}

/** The meta lines in one. */
export function metaInOneLine(data: ReceiptData, options: PrintedOptions): string {
  return `<div class="receipt-meta-text">${metaLines(data, options).join(" · ")}</div>`;
}

export function metaLineByLine(data: ReceiptData, options: PrintedOptions): string {
  return metaLines(data, options)
    .map((line) => `<div class="receipt-meta-text">${line}</div>`)
    .join("");
}

export function summaryBlock(data: ReceiptData, options: PrintedOptions): string {
  return rowsHtml(summaryRows(data, options), sizeStyle(options.itemTextSize));
}

/** The row that the receipt closes with, on top of the design's own size. */
export function totalBlock(data: ReceiptData, options: PrintedOptions, baseEm: number): string {
  const row = { label: labels(data).total, value: money(data.total), strong: true };
  return `<div class="total">${rowHtml(row, sizeStyle(options.totalTextSize, baseEm))}</div>`;
}

/** What stands below the total: how it was paid, and what is still owed. */
export function paymentBlock(data: ReceiptData, options: PrintedOptions): string {
  return rowsHtml([...savingsRows(data, options), ...paymentRows(data)], sizeStyle(options.itemTextSize));
}

export function thanksBlock(data: ReceiptData): string {
  return `<div class="thanks">${labels(data).thanks}</div>`;
}

/** The footer message in the shop's own style, else the design's closing words, else nothing. */
export function footerBlock(data: ReceiptData, options: PrintedOptions, baseEm: number, otherwise = ""): string {
  const text = footerText(data) || otherwise;
  return text && `<div class="closing"${elementAttrs(options.footerStyle, baseEm)}>${text}</div>`;
}
