import type { ImportIssue, ImportSummary } from "../../../shared/import/importProtocol";
import type { PageWith } from "../../../shared/people/roles";
import { type ExportFormat, saveFile, saveTable, serializeCSV } from "../../printing";

/** Exports are no right of their own there: the administrator has it, as everywhere. */
const PAGE = "Data Import" as PageWith<"export">;

/** Keeps what an import has done, for whoever looks into it later. */
export function saveReport(summary: ImportSummary): void {
  saveFile("pos-import-report.json", new Blob([JSON.stringify(summary, null, 2)], { type: "application/json" }));
}

export const saveIssues = (issues: readonly ImportIssue[], format: ExportFormat): Promise<void> =>
  saveTable(format, PAGE, { csv: issuesCsv(issues), title: "Import Issues", filename: "pos-import-issues.csv" });

/** The problems of an import as a table. Its first line ends even where no other follows. */
export function issuesCsv(issues: readonly ImportIssue[]): string {
  const rows = issues.map(({ table, row, count = 1, reason }) => [table, row, count, reason]);
  return `Table,First row,Count,Reason\r\n${serializeCSV(rows)}`;
}
