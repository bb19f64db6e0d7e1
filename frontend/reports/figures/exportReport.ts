import type { FileAsked, FilePiece } from "../../../shared/bridge/figureMethods";
import { Refusal } from "../../../shared/refusal";
import type { ReportCell } from "../../../shared/reports/reportFile";
import { type ExportFormat, exportCsvPdf, saveCsv, serializeCSV } from "../../printing";
import { reportPieces } from "./askFigures";

/** More make a document of a thousand pages, for which the PC would stand still. */
const MOST_ON_PAPER = 20_000;

/** Files that other programs read without a byte-order mark, their rows ended by a line feed alone. */
const PLAIN: readonly string[] = ["Sales by Size", "Prescription Register"];

/** Saves a table whole. Refuses with a sentence for the user. */
export async function exportReport(asked: FileAsked, format: ExportFormat): Promise<void> {
  if (format === "pdf") {
    const { title, rows } = await reportOnPaper(asked);
    return exportCsvPdf(serializeCSV(rows), title, "Reports");
  }
  const isPlain = PLAIN.includes(asked.name);
  const lineBreak = isPlain ? "\n" : "\r\n";
  const lines: string[] = [];
  let filename = "";
  for await (const piece of reportPieces(asked)) {
    if (lines.length === 0) lines.push(serializeCSV([piece.columns]));
    if (piece.rows.length > 0)
      lines.push(
        serializeCSV(
          piece.rows.map((row) => row.map(unlikeFormula)),
          lineBreak,
        ),
      );
    filename = piece.filename;
  }
  saveCsv(filename, lines.join(lineBreak), isPlain);
}

export function requireFitsOnPaper(rows: number): void {
  if (rows <= MOST_ON_PAPER) return;
  throw new Refusal("This is too long for paper. Choose a shorter period, or export it as CSV.");
}

/** A table for paper, its titles in the first row. */
export async function reportOnPaper(asked: FileAsked): Promise<Pick<FilePiece, "title"> & { rows: ReportCell[][] }> {
  const rows: ReportCell[][] = [];
  let title = "";
  for await (const piece of reportPieces(asked)) {
    if (rows.length === 0) rows.push([...piece.columns]);
    rows.push(...piece.rows);
    title = piece.title;
    requireFitsOnPaper(rows.length - 1);
  }
  return { title, rows };
}

/** A spreadsheet would run a text that begins like a formula; phone numbers begin so too. */
export function unlikeFormula(cell: ReportCell): ReportCell {
  return typeof cell === "string" && /^[=+@-](?![\d\s-]*$)/.test(cell) ? `'${cell}` : cell;
}
