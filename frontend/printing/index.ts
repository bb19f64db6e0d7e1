/** What the other screens use of printing: lists as files and on paper. */
export { parseCSV, serializeCSV } from "./csv";
export { ExportButtons, type ExportFormat } from "./ExportButtons";
export { exportCsvPdf } from "./exportCsvPdf";
export { FeaturePrintButton } from "./FeaturePrintButton";
export { saveCsv, saveFile } from "./saveFile";
