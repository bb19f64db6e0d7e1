import { localDay } from "../../../shared/day/businessDay";
import { datedTitle } from "../../../shared/reports/datedTitle";
import { useFeatureGuard } from "../../kit";
import { type CsvRow, type ExportFormat, exportCsvPdf, saveCsv, serializeCSV } from "../../printing";
import { unlikeFormula } from "../../reports";

/** Saves a table that the page holds. It is of today, whatever the period of the other registers. */
export function useTableExport() {
  const may = useFeatureGuard("Reports");
  return async (name: string, rows: readonly CsvRow[], format: ExportFormat): Promise<void> => {
    if (!may("export")) return;
    const { title, filename } = datedTitle(name, localDay(new Date()));
    if (format === "pdf") return exportCsvPdf(serializeCSV(rows), title, "Reports");
    saveCsv(filename, serializeCSV(rows.map((row) => row.map((cell) => unlikeFormula(cell ?? "")))));
  };
}
