/**
 * What the other screens use of printing: lists as files and on paper. Never load this door with `import()`: everybody
 * who uses something of it would then wait for all of it, the Urdu font included.
 */
export { type CsvRow, serializeCSV } from "./export/csv";
export { ExportButtons, type ExportFormat } from "./export/ExportButtons";
export { exportCsvPdf } from "./export/exportCsvPdf";
export { FeaturePrintButton } from "./export/FeaturePrintButton";
export { saveCsv, saveFile } from "./export/saveFile";
export { saveTable, useTableExport } from "./export/saveTable";
export { SHEET_STYLE, type SheetCell, sheetTables } from "./export/sheetTables";

// What receipts say, for the screens that show the same sales and returns.

export { billAdjustment, oldInvoiceNumber } from "../../shared/sale/importedBills";
export { returnNumber, returnReasonText } from "./receipt/returnTexts";

// The receipt designs and the papers that they print on.

export { businessReceiptOptions } from "./designs/businessReceiptOptions";
export {
  RECEIPT_TEMPLATES,
  receiptBusiness,
  receiptTemplate,
  startingFooter,
} from "./designs/catalogue";
export {
  type Paper,
  paperSetting,
  paperWidthFromSetting,
  receiptPapersFor,
  receiptPixelWidth,
  resolveReceiptPaper,
} from "./designs/papers";
export { ReceiptPaperButtons } from "./designs/ReceiptPaperButtons";
export { bodyMark } from "./document/bodyMark";

// Paper: any page through the shop's printers, or in a window that prints it.

export { printPage } from "./runtime/printPage";
export type { PrintOutcome } from "./runtime/printThroughPrinter";
export { openHtmlWindow } from "./runtime/printWindow";

// Receipts to print and to look at, and the drawer at the receipt printer.

export type { PrintableOrder } from "./receipt/receiptData";
export { sampleReceiptData } from "./receipt/sampleReceiptData";
export { openCashDrawerAfterSale, testCashDrawer } from "./runtime/cashDrawer";
export { orSayUnprinted } from "./runtime/orSayUnprinted";
export {
  printOrderReceipt,
  printOriginalOrderReceipt,
  printReturnReceipt,
  printSampleReceipt,
} from "./runtime/printReceipts";
export { ReceiptFrame } from "./runtime/ReceiptFrame";
export { orderReceiptHtml, sampleReceiptHtml } from "./runtime/receiptPages";

// For the frame alone.
