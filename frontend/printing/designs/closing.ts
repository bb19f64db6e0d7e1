import { drawBarcode } from "../../core/barcodes/drawBarcode";
import type { ReceiptData } from "../receipt/receiptData";
import { returnNumber } from "../receipt/returnTexts";
import { isReturn } from "./labels";
import type { PaperLayout, PrintedOptions } from "./receiptTemplate";
import { textHtml } from "./texts";

const BARCODE_HEIGHT_MM = 10;
/** A long number, such as a return's, gets the whole width of the roll where the usual one is too little. */
const BARCODE_WIDTHS_MM = { narrow: [47.8], wide: [63.6, 72] };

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
  const drawn = BARCODE_WIDTHS_MM[narrow ? "narrow" : "wide"]
    .map((width) => drawBarcode(data.number, "code128", width, BARCODE_HEIGHT_MM))
    .find(({ moduleMm }) => moduleMm > 0);
  const notice = '<div class="small" data-receipt-barcode-unavailable>Barcode unavailable; use invoice number</div>';
  return `<div class="barcode">${drawn?.html ?? notice}<div class="small">${textHtml(returnNumber(data.number))}</div></div>`;
}

export function fbrBlock({ fbrHtml }: ReceiptData): string {
  return fbrHtml ? `<div class="fbr">${fbrHtml}</div>` : "";
}
