import { Refusal } from "../../../shared/refusal";

/** A row of a table as it is exported. */
export type CsvRow = readonly (string | number | null | undefined)[];

/** A spreadsheet's rows by the names of their columns. */
export interface ParsedTable {
  headers: string[];
  rows: Record<string, string>[];
}

/** What may stand between cells; the first one wins where two are found equally often. */
const DELIMITERS = [",", ";", "\t", "|"];

/** A cell that ends as if another began, and goes on behind its closing quote. */
const LOST_QUOTE = /^[,;\t|\r\n][^,;\t|\r\n "]/;

/** The text of a CSV file, without the byte-order mark that some savers put before it. */
export function serializeCSV(rows: readonly CsvRow[], lineBreak: "\r\n" | "\n" = "\r\n"): string {
  return rows.map((row) => row.map(quoted).join(",")).join(lineBreak);
}

function quoted(cell: CsvRow[number]): string {
  return `"${String(cell ?? "").replaceAll('"', '""')}"`;
}

/** Reads a CSV file from anywhere. Its first record names the columns. */
export function parseCSV(text: string): ParsedTable {
  const unmarked = withoutMark(text);
  const [names = [], ...records] = parseCsvRecords(unmarked, detectDelimiter(unmarked));
  const headers: string[] = [];
  const width = records.reduce((widest, { length }) => Math.max(widest, length), names.length);
  for (let column = 0; column < width; column++) {
    headers.push(freeName(names[column] || `Column ${column + 1}`, headers));
  }
  return {
    headers,
    rows: records.map((record) => Object.fromEntries(headers.map((name, column) => [name, record[column] ?? ""]))),
  };
}

export function withoutMark(text: string): string {
  return text.replace(/^\uFEFF/, "");
}

function freeName(name: string, taken: readonly string[]): string {
  let free = name;
  for (let number = 2; taken.includes(free); number++) free = `${name} (${number})`;
  return free;
}

/** Only the first record counts: further down, a comma may belong to an amount. */
export function detectDelimiter(text: string): string {
  const [first = ""] = /^(?:[^"\r\n]+|"[^"]*"?)*/.exec(text) ?? [];
  const unquoted = first.replace(/"[^"]*"?/g, "");
  const counts = DELIMITERS.map((delimiter) => unquoted.split(delimiter).length);
  return DELIMITERS[counts.indexOf(Math.max(...counts))] ?? ",";
}

/** A quote that opens the next cell would be taken for the end of this one, and all between them for its text. */
function lostQuote(cell: string): Refusal {
  const start = cell
    .trim()
    .split(/[\r\n]/)[0]
    ?.slice(0, 40);
  return new Refusal(
    `A quotation mark is missing before or behind "${start}". Save the file once more, or mend it there.`,
  );
}

/** The records of a CSV text, without the empty ones. */
export function parseCsvRecords(text: string, delimiter: string): string[][] {
  const records: string[][] = [];
  let record: string[] = [];
  let cell = "";
  let isStarted = false;
  let isQuoted = false;

  const endCell = () => {
    record.push(cell.trim());
    cell = "";
    isStarted = false;
  };
  const endRecord = () => {
    endCell();
    if (record.some(Boolean)) records.push(record);
    record = [];
  };

  for (let index = 0; index < text.length; index++) {
    const character = text.charAt(index);
    if (isQuoted) {
      if (character !== '"') cell += character;
      else if (text[index + 1] === '"') {
        cell += character;
        index++;
      } else {
        isQuoted = false;
        if (LOST_QUOTE.test(cell.slice(-1) + text.charAt(index + 1))) throw lostQuote(cell);
      }
    } else if (character === '"' && !isStarted) {
      isQuoted = true;
      isStarted = true;
    } else if (character === delimiter) endCell();
    // The two characters of a Windows line break leave an empty record between them, which is dropped.
    else if (character === "\n" || character === "\r") endRecord();
    else {
      cell += character;
      isStarted = true;
    }
  }
  if (isQuoted) throw new Error("CSV has an unfinished quoted field.");
  endRecord();
  return records;
}
