import type { StorageKey, Stored } from "../../../shared/records/stored";
import { setItemAsync, setManyItemsAsync } from "../store/storeClient";
import { flag, getSetting, text } from "./values";

/** The paper that labels are printed on; the size of a sheet in millimetres. */
export const LABEL_PAPERS = {
  roll: { name: "Label roll (one label per page)", sheet: null },
  a4: { name: "A4 sheet (210 × 297 mm)", sheet: { width: 210, height: 297 } },
  letter: { name: "Letter sheet (216 × 279 mm)", sheet: { width: 216, height: 279 } },
} as const;

export type LabelPaper = keyof typeof LABEL_PAPERS;

export interface PrinterConfig {
  receiptPrinter: string;
  /** Empty: labels go to the receipt printer. */
  labelPrinter: string;
  paperSize: string;
  autoPrint: boolean;
  cashDrawer: boolean;
  labelPaper: LabelPaper;
}

export function getPrinterSettings(): PrinterConfig {
  return {
    receiptPrinter: getSetting("printer_receipt"),
    labelPrinter: text("printer_label"),
    paperSize: getSetting("printer_paper_size"),
    autoPrint: getSetting("printer_auto_print"),
    cashDrawer: getSetting("printer_cash_drawer"),
    labelPaper: getLabelPaper(),
  };
}

type ChosenPrinters = Omit<PrinterConfig, "labelPaper"> & { labelPaper?: LabelPaper };

/** The printers' settings by their keys. Whoever saves them has been asked about the labels' printer. */
export const printerEntries = (config: ChosenPrinters) =>
  ({
    printer_receipt: config.receiptPrinter,
    printer_label: config.labelPrinter,
    printer_label_asked: true,
    printer_paper_size: config.paperSize,
    printer_auto_print: config.autoPrint,
    printer_cash_drawer: config.cashDrawer,
    printer_label_paper: config.labelPaper,
  }) satisfies { [Key in Extract<StorageKey, `printer_${string}`>]: Stored<Key> | undefined };

export function savePrinterSettings(config: ChosenPrinters): Promise<void> {
  return setManyItemsAsync(printerEntries(config));
}

export function getLabelPaper(): LabelPaper {
  const stored = getSetting("printer_label_paper");
  return Object.hasOwn(LABEL_PAPERS, stored) ? (stored as LabelPaper) : "roll";
}

export function getLabelPrinterName(): string {
  return text("printer_label") || getSetting("printer_receipt");
}

/** Whether nobody has been asked yet which printer prints the labels. */
export function isLabelPrinterUndecided(): boolean {
  return text("printer_label") === "" && !flag("printer_label_asked", false);
}

export function saveLabelPrinterChoice(printer: string): Promise<void> {
  return setManyItemsAsync({ printer_label: printer, printer_label_asked: true });
}

/** The shop's own label designs. */
export const BARCODE_TEMPLATES_KEY = "bc_saved_templates";

export function saveDefaultBarcodeTemplateId(id: string): Promise<void> {
  return setItemAsync("bc_default_template_id", id);
}
