import { localDay } from "../../../shared/day/businessDay";
import { datedTitle } from "../../../shared/reports/datedTitle";
import { type CsvRow, type ExportFormat, serializeCSV, useTableExport } from "../../printing";
import { unlikeFormula } from "../../reports";

/** Saves a table of rates. It is of today, whatever the period of the other registers. */
export function useRateExport() {
  const exportTable = useTableExport("Reports");
  return (name: string, rows: readonly CsvRow[], format: ExportFormat) =>
    exportTable(format, () => ({
      ...datedTitle(name, localDay(new Date())),
      csv: serializeCSV(rows.map((row) => row.map((cell) => unlikeFormula(cell ?? "")))),
    }));
}
