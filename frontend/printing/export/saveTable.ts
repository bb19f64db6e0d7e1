import type { PageWith } from "../../../shared/people/roles";
import { useFeatureGuard } from "../../kit";
import type { ExportFormat } from "./ExportButtons";
import { exportCsvPdf } from "./exportCsvPdf";
import { saveCsv } from "./saveFile";

/** A table that leaves the program. */
interface SavedTable {
  csv: string;
  /** Stands above the rows of a PDF, and names its file. */
  title: string;
  /** The name of the CSV file. */
  filename: string;
  /** For other programs than spreadsheets. */
  isPlain?: boolean;
}

/** Saves a table as a spreadsheet or as a PDF. `page` is the screen whose right to export counts. */
export async function saveTable(format: ExportFormat, page: PageWith<"export">, table: SavedTable): Promise<void> {
  if (format === "pdf") await exportCsvPdf(table.csv, table.title, page);
  else saveCsv(table.filename, table.csv, table.isPlain);
}

/** Exports what a page shows, for who may. */
export function useTableExport(page: PageWith<"export">) {
  const may = useFeatureGuard(page);
  return async (format: ExportFormat, makeTable: () => SavedTable | Promise<SavedTable>): Promise<void> => {
    if (may("export")) await saveTable(format, page, await makeTable());
  };
}
