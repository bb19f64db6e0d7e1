import type { PageSize, PrinterAnswer, PrinterEntry } from "../../../shared/bridge/printMethods";
import type { JobKind, JobProblem, PrinterProblem, ProblemAnswer } from "./printerProblem";

export interface PrintOptions {
  /** What a preview shows in place of the page: the same with a script that opens the print dialog. */
  previewHtml?: string;
  /** Nobody has asked for this page, so nobody is asked anything. */
  auto?: boolean;
  /** For sheets and labels. Without it the page's own style says what paper it is for. */
  pageSizeMm?: PageSize;
  /** Opens the preview at once, for a printer of the person's choice or a PDF. */
  systemDialog?: boolean;
}

/** The first two count as done; after the others the person may want to print again. */
export type PrintOutcome = "printed" | "previewed" | "cancelled" | "failed";

/** What a print job needs of the world around it. */
export interface PrintOperations {
  listPrinters(): Promise<readonly PrinterEntry[]>;
  printSilently(html: string, printer: string, pageSizeMm?: PageSize): Promise<PrinterAnswer>;
  /** Answers whether a window opened. */
  showPreview(html: string): Promise<boolean>;
  ask(problem: PrinterProblem): Promise<ProblemAnswer>;
  /** Says what has become of a page that nobody has asked for. */
  notify(problem: JobProblem): void;
  printerFor(kind: JobKind): string;
  labelPrinterUndecided(): boolean;
  saveLabelPrinter(printer: string): Promise<void>;
  openPrinterSettings(): void;
}

/** The operating system's default printer; the lists of printers don't name it. */
const DEFAULT_PRINTER = "Default Printer";
const MOST_ATTEMPTS = 20;

/** Prints a page without a dialog, and asks what to do when that fails. */
export async function printThroughPrinter(
  html: string,
  kind: JobKind,
  operations: PrintOperations,
  options: PrintOptions = {},
): Promise<PrintOutcome> {
  const preview = async (): Promise<PrintOutcome> =>
    (await operations.showPreview(options.previewHtml ?? html)) ? "previewed" : "failed";
  if (options.systemDialog) return preview();

  for (let attempt = 0; attempt < MOST_ATTEMPTS; attempt++) {
    const printers = await operations.listPrinters().catch(() => []);
    if (kind === "label" && !options.auto && printers.length > 0 && operations.labelPrinterUndecided()) {
      const receiptPrinter = operations.printerFor("receipt");
      const answer = await operations.ask({ kind: "choose-label-printer", printers, receiptPrinter });
      if (answer.action !== "use") return "cancelled";
      await operations.saveLabelPrinter(answer.printer);
    }

    const problem = await tryToPrint(html, kind, printers, operations, options.pageSizeMm);
    if (!problem) return "printed";
    if (options.auto) {
      operations.notify(problem);
      return "failed";
    }
    const { action } = await operations.ask(problem);
    if (action === "preview") return preview();
    if (action === "settings") operations.openPrinterSettings();
    if (action !== "retry") return "cancelled";
  }
  return "cancelled";
}

async function tryToPrint(
  html: string,
  job: JobKind,
  printers: readonly PrinterEntry[],
  { printerFor, printSilently }: PrintOperations,
  pageSizeMm?: PageSize,
): Promise<JobProblem | null> {
  const name = printerFor(job);
  if (printers.length === 0) return { kind: "no-printer", job };
  if (name !== DEFAULT_PRINTER && !printers.some((printer) => printer.name === name)) {
    return { kind: "printer-missing", job, name };
  }
  const failed = (error: unknown) => ({ ok: false, reason: error instanceof Error ? error.message : undefined });
  const { ok, reason } = await printSilently(html, name, pageSizeMm).catch(failed);
  return ok ? null : { kind: "print-failed", job, name, reason };
}
