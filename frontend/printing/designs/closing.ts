import { drawBarcode } from "../../labels";
import type { ReceiptData } from "../receipt/receiptData";
import { returnNumber } from "../receipt/returnTexts";
import { isReturn } from "./labels";
import type { PaperLayout, PrintedOptions } from "./receiptTemplate";
import { textHtml } from "./texts";

const BARCODE = { widthMm: 63.6, narrowWidthMm: 47.8, heightMm: 10 };

/** A line of stars from edge to edge. */
export function stars(): string {
  return `<div class="stars">${"* ".repeat(40)}</div>`;
}

export function dashes(): string {
  return '<div class="dash"></div>';
}

/** The shop's last words; on a return the reason for it. */
export function footerText(data: ReceiptData): string {
  const reason = data.reason ? `Reason: ${data.reason}` : "";
  const text = (isReturn(data) ? reason : data.footer).trim();
  return text.split(/\r?\n/).map(textHtml).join("<br>");
}

/** The receipt's number for the scanner, to find the bill again. */
export function barcodeBlock(data: ReceiptData, options: PrintedOptions, { narrow }: PaperLayout): string {
  if (!options.showBarcode || !data.number) return "";
  const width = narrow ? BARCODE.narrowWidthMm : BARCODE.widthMm;
  const { moduleMm, html } = drawBarcode(data.number, "code128", width, BARCODE.heightMm);
  const notice = '<div class="small" data-receipt-barcode-unavailable>Barcode unavailable; use invoice number</div>';
  return `<div class="barcode">${moduleMm > 0 ? html : notice}<div class="small">${textHtml(returnNumber(data.number))}</div></div>`;
}

export function fbrBlock({ fbrHtml }: ReceiptData): string {
  return fbrHtml ? `<div class="fbr">${fbrHtml}</div>` : "";
}
