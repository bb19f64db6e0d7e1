import { isSheet, paperWidthFromSetting, SHEET_SIZES } from "../designs/papers";
import { bodyMark } from "../document/bodyMark";
import type { PrintableOrder, PrintableReturn, ReceiptData } from "../receipt/receiptData";
import { printPage } from "./printPage";
import type { PrintOutcome } from "./printThroughPrinter";
import { type ReceiptOverrides, receiptHtml } from "./receiptContext";
import { currentOrderReceipt, returnReceipt, type SampleOverrides, sampleReceipt } from "./receiptPages";

/** Prints a sale as it stands now. An automatic receipt asks nothing: it says what went wrong and leaves it at that. */
export async function printOrderReceipt(
  order: PrintableOrder,
  templateId?: string,
  auto = false,
): Promise<PrintOutcome> {
  return printReceipt(await currentOrderReceipt(order), { templateId }, auto);
}

/** Prints a sale as it was billed, whatever came back since. */
export async function printOriginalOrderReceipt(order: PrintableOrder, templateId?: string): Promise<PrintOutcome> {
  return printReceipt(await currentOrderReceipt(order, true), { templateId });
}

export async function printReturnReceipt(
  record: PrintableReturn,
  templateId?: string,
  auto = false,
): Promise<PrintOutcome> {
  return printReceipt(await returnReceipt(record), { templateId }, auto);
}

/** Prints a made-up sale. */
export async function printSampleReceipt(overrides: SampleOverrides = {}): Promise<PrintOutcome> {
  return printReceipt(sampleReceipt(overrides), overrides);
}

function printReceipt(data: ReceiptData, overrides: ReceiptOverrides, auto?: boolean): Promise<PrintOutcome> {
  const silent = receiptHtml(data, { ...overrides, autoPrint: false });
  return printReceiptPages(silent, receiptHtml(data, { ...overrides, autoPrint: true }), auto);
}

/** Prints a receipt's page; the second one prints itself and is for the preview. */
async function printReceiptPages(silent: string, withScript: string, auto = false): Promise<PrintOutcome> {
  const paper = paperWidthFromSetting(bodyMark(silent, "paper"));
  const pageSizeMm = isSheet(paper) ? SHEET_SIZES[paper] : undefined;
  return printPage(silent, "receipt", { previewHtml: withScript, auto, pageSizeMm });
}
