import { cupsPrinters } from "./cupsPrinters";
import type { Printers } from "./types";
import { windowsPrinters } from "./windowsPrinters";

/** The printers of this PC, by the names that the system gives them. */
export function createPrinters(platform = process.platform): Printers {
  return platform === "win32" ? windowsPrinters : cupsPrinters;
}
