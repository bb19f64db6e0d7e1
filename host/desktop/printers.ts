import { cupsPrinters } from "./cupsPrinters";
import type { Printers } from "./types";
import { createWindowsPrinters } from "./windows/windowsPrinters";

/** The printers of this PC, by the names that the system gives them. */
export function createPrinters(): Printers {
  return process.platform === "win32" ? createWindowsPrinters() : cupsPrinters;
}
