/*
 * Prints finished pages by giving `printThroughPrinter` the means of this PC: the desktop bridge,
 * the printer settings, the preview window, and the ways to ask or tell the user. Without the
 * bridge's `printHtml`, a job is sent to the system dialog instead.
 */
import {
  getLabelPrinterName,
  getPrinterSettings,
  isLabelPrinterUndecided,
  saveLabelPrinterChoice,
} from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { type JobKind, type JobProblem, problemMessage } from "./printerProblem";
import { askAboutPrinter, openPrinterSettings } from "./printerQuestions";
import { type PrintOperations, type PrintOptions, type PrintOutcome, printThroughPrinter } from "./printThroughPrinter";
import { openHtmlWindow } from "./printWindow";

/** Prints a complete page on the printer that the settings have for its kind. */
export async function printPage(html: string, kind: JobKind, options: PrintOptions = {}): Promise<PrintOutcome> {
  // This overrides the caller's own `systemDialog`, since nothing could print silently here.
  const isPreview = !window.posDesktop?.printHtml;
  return printThroughPrinter(html, kind, thisPc, isPreview ? { ...options, systemDialog: true } : options);
}

let isNoPrinterKnown = false;

/** A shop without a printer reads so once in a program's run, not with every bill. */
function sayUnprinted(problem: JobProblem): void {
  // With three bills and no printer, the first shows the message and sets the flag, and the other
  // two stay quiet. Other problems are shown each time and leave the flag as it is.
  const isNoPrinter = problem.kind === "no-printer";
  if (!isNoPrinter || !isNoPrinterKnown) showToast.error(problemMessage(problem));
  isNoPrinterKnown ||= isNoPrinter;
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
  notify: sayUnprinted,
  printerFor: (kind) => (kind === "label" ? getLabelPrinterName() : getPrinterSettings().receiptPrinter),
  labelPrinterUndecided: isLabelPrinterUndecided,
  saveLabelPrinter: saveLabelPrinterChoice,
  openPrinterSettings,
};
