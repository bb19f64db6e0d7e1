/** A row of a table as it is exported. */
export type CsvRow = readonly (string | number | null | undefined)[];

/** The text of a CSV file, without the byte-order mark that some savers put before it. */
export function serializeCSV(rows: readonly CsvRow[], lineBreak: "\r\n" | "\n" = "\r\n"): string {
  return rows.map((row) => row.map(quoted).join(",")).join(lineBreak);
}

function quoted(cell: CsvRow[number]): string {
  return `"${String(cell ?? "").replaceAll('"', '""')}"`;
}
