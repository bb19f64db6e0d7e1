import type { PrinterEntry } from "../../../shared/bridge/printMethods";

/** Labels have a printer of their own; everything else prints where the receipts do. */
export type JobKind = "receipt" | "label";

/** What keeps a page from being printed. */
export type JobProblem = { job: JobKind } & (
  | { kind: "no-printer" }
  | { kind: "printer-missing"; name: string }
  | { kind: "print-failed"; name: string; reason?: string }
);

/** A question of a print job. */
export type PrinterProblem =
  JobProblem | { kind: "choose-label-printer"; printers: readonly PrinterEntry[]; receiptPrinter: string };

/** `use` answers the question for the label printer; an empty name is the receipt printer. */
export type ProblemAnswer =
  { action: "retry" | "preview" | "settings" | "cancel" } | { action: "use"; printer: string };

/** What happened to the page that was to be printed. */
export function problemMessage(problem: PrinterProblem): string {
  switch (problem.kind) {
    case "no-printer":
      return `No printer was found on this computer, so the ${problem.job} was not printed. Connect a printer and install its driver, then print again.`;
    case "printer-missing":
      return `The printer "${problem.name}" is not available (switched off, unplugged or removed), so the ${problem.job} was not printed.`;
    case "print-failed":
      return `The ${problem.job} could not be printed on "${problem.name}"${problem.reason ? ` (${problem.reason})` : ""}.`;
    case "choose-label-printer":
      return "Choose the printer for barcode labels.";
  }
}
