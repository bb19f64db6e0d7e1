import {
  getLabelPrinterName,
  getPrinterSettings,
  isLabelPrinterUndecided,
  saveLabelPrinterChoice,
} from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import type { JobKind } from "./printerProblem";
import { askAboutPrinter, openPrinterSettings } from "./printerQuestions";
import { type PrintOperations, type PrintOptions, type PrintOutcome, printThroughPrinter } from "./printThroughPrinter";
import { openHtmlWindow } from "./printWindow";

/** Prints a complete page on the printer that the settings have for its kind. */
export async function printPage(html: string, kind: JobKind, options: PrintOptions = {}): Promise<PrintOutcome> {
  const isPreview = !window.posDesktop?.printHtml;
  return printThroughPrinter(html, kind, thisPc, isPreview ? { ...options, systemDialog: true } : options);
}

const thisPc: PrintOperations = {
  listPrinters: async () => (await window.posDesktop?.listPrinters?.()) ?? [],
  printSilently: async (...job) => (await window.posDesktop?.printHtml?.(...job)) ?? { ok: false },
  showPreview: (html) =>
    openHtmlWindow(html).catch((error) => {
      showFailure(error, "Print window could not be opened.");
      return false;
    }),
  ask: askAboutPrinter,
  notify: showToast.error,
  printerFor: (kind) => (kind === "label" ? getLabelPrinterName() : getPrinterSettings().receiptPrinter),
  labelPrinterUndecided: isLabelPrinterUndecided,
  saveLabelPrinter: saveLabelPrinterChoice,
  openPrinterSettings,
};
