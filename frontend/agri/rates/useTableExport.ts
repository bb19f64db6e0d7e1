import type { ReportPeriod } from "../../../shared/reports/reportFile";
import { useFeatureGuard } from "../../kit";
import { type CsvRow, type ExportFormat, exportCsvPdf, saveCsv, serializeCSV } from "../../printing";
import { unlikeFormula } from "../../reports";

/** Saves a table that the page holds. Its name has the days of the other registers in it. */
export function useTableExport({ from, to }: ReportPeriod) {
  const may = useFeatureGuard("Reports");
  return async (title: string, rows: readonly CsvRow[], format: ExportFormat): Promise<void> => {
    if (!may("export")) return;
    const [first, last] = [from || "all", to || "latest"];
    if (format === "pdf") return exportCsvPdf(serializeCSV(rows), `${title} ${first} to ${last}`, "Reports");
    const name = title.toLowerCase().replace(/\s+/g, "-");
    saveCsv(
      `${name}-${first}-${last}.csv`,
      serializeCSV(rows.map((row) => row.map((cell) => unlikeFormula(cell ?? "")))),
    );
  };
}
