/*
 * Turns a table into CSV text, then saves that text as a file or passes it on to become a PDF,
 * depending on the requested format.
 */
import { useFeatureGuard } from "../../kit";
import { type CsvRow, type ExportFormat, exportCsvPdf, saveFile, serializeCSV } from "../../printing";

interface ExportedTable {
  title: string;
  fileName: string;
  rows: readonly CsvRow[];
}

/** Exports a view of the inventory, for who may. */
export function useTableExport() {
  const may = useFeatureGuard("Inventory");
  return async (format: ExportFormat, makeTable: () => ExportedTable): Promise<void> => {
    if (!may("export")) return;
    // Built only once the permission is given, so a refused export never computes its rows.
    const { title, fileName, rows } = makeTable();
    const csv = serializeCSV(rows, "\n");
    if (format === "pdf") await exportCsvPdf(csv, title, "Inventory");
    else saveFile(fileName, new Blob([csv], { type: "text/csv;charset=utf-8" }));
  };
}
