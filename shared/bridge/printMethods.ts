import type { PageWith } from "../people/roles";

/** A printer that is installed on this PC. */
export interface PrinterEntry {
  /** What the settings store and the host is given back. */
  name: string;
  /** A friendlier name for lists. */
  displayName?: string;
}

/** In millimetres. */
export interface PageSize {
  width: number;
  height: number;
}

/** The reason stands within a sentence: "the printer is switched off or unplugged". */
export interface PrinterAnswer {
  ok: boolean;
  reason?: string;
}

/** Documents on paper and as files, and what else the receipt printer does. */
export interface PrintMethods {
  listPrinters(): Promise<PrinterEntry[]>;
  /**
   * Prints a page without a dialog. "Default Printer" is the one of the operating system; without a size the page's own
   * style says what paper it is for.
   */
  printHtml(html: string, printer: string, pageSizeMm?: PageSize): Promise<PrinterAnswer>;
  /** Opens the drawer that is plugged into a receipt printer. */
  openCashDrawer(printer: string): Promise<PrinterAnswer>;
  /** The operating system's own settings. */
  openPrinterSettings(): Promise<void>;
  /**
   * Saves a document as a PDF where the person says; `page` is the screen whose right to export counts.
   * On a PC that can't ask where, the file itself comes back (base64), for the screens to save.
   */
  exportPdf(document: {
    html: string;
    title: string;
    page: PageWith<"export">;
  }): Promise<{ canceled: boolean; pdf?: string }>;
}
