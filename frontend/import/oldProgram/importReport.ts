import type { ImportIssue, ImportSummary } from "../../../shared/import/importProtocol";
import type { PageWith } from "../../../shared/people/roles";
import { type ExportFormat, exportCsvPdf, saveCsv, saveFile, serializeCSV } from "../../printing";

/** Exports are no right of their own there: the administrator has it, as everywhere. */
const PAGE = "Data Import" as PageWith<"export">;

/** Keeps what an import has done, for whoever looks into it later. */
export function saveReport(summary: ImportSummary): void {
  saveFile("pos-import-report.json", new Blob([JSON.stringify(summary, null, 2)], { type: "application/json" }));
}

export async function saveIssues(issues: readonly ImportIssue[], format: ExportFormat): Promise<void> {
  const csv = issuesCsv(issues);
  if (format === "pdf") await exportCsvPdf(csv, "Import Issues", PAGE);
  else saveCsv("pos-import-issues.csv", csv);
}

/** The problems of an import as a table. Its first line ends even where no other follows. */
export function issuesCsv(issues: readonly ImportIssue[]): string {
  const rows = issues.map(({ table, row, count = 1, reason }) => [table, row, count, reason]);
  return `Table,First row,Count,Reason\r\n${serializeCSV(rows)}`;
}
