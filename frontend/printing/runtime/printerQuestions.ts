import type { PrinterProblem, ProblemAnswer } from "./printerProblem";

/** Raised on the window for each question of a print job; its detail is a `PrinterRequest`. */
export const PRINTER_PROBLEM_EVENT = "pos-printer-problem";

export interface PrinterRequest {
  problem: PrinterProblem;
  /** Hands the answer back to the waiting job. */
  resolve(answer: ProblemAnswer): void;
}

/** The ways to the printer's settings of the dialogs that listen. */
const hosts = new Set<() => void>();

/** Says that a dialog listens for the questions from now on; answers what ends that. */
export function registerPrinterProblemHost(openSettings = () => {}): () => void {
  const host = () => openSettings();
  hosts.add(host);
  return () => hosts.delete(host);
}

export function openPrinterSettings(): void {
  for (const open of hosts) open();
}

/** Puts a job's question to the dialog. Where there is none yet, the job goes on as well as it can. */
export async function askAboutPrinter(problem: PrinterProblem): Promise<ProblemAnswer> {
  if (hosts.size === 0) {
    return problem.kind === "choose-label-printer" ? { action: "use", printer: "" } : { action: "preview" };
  }
  return new Promise((resolve) => {
    const detail: PrinterRequest = { problem, resolve };
    window.dispatchEvent(new CustomEvent(PRINTER_PROBLEM_EVENT, { detail }));
  });
}
