import { csvRows, withoutMark } from "./csvRows";
import { gridToSheet, HEADER_SEARCH_ROWS, type ImportSheet } from "./importSheet";
import { namedRow } from "./namedRow";
import { canPartByPoint, hasDecimalComma, hasDecimalPoint } from "./numberText";

/** What may stand between cells; the first one wins where two are found equally often. */
const SEPARATORS = [",", ";", "\t", "|"];

/** Spreadsheet programs are told by such a first line what stands between the cells. It is no row. */
const TOLD_SEPARATOR = /^"?sep=(.)"?(?:\r\n|\r|\n|$)/i;

/** Reads a CSV file from anywhere. */
export function csvSheet(name: string, text: string): ImportSheet {
  const unmarked = withoutMark(text);
  const [line = "", told] = TOLD_SEPARATOR.exec(unmarked) ?? [];
  const table = unmarked.slice(line.length);
  const separator = told ?? separatorOf(table);
  const grid = csvRows(table, separator);
  const sheet = gridToSheet(name, grid, namedRow(grid) ?? 0);
  const some = (fits: (cell: string) => boolean) => grid.some(({ cells }) => cells.some(fits));
  // A PC with decimal commas parts cells by semicolons, and where no rupee has paisa, 1.250 is all that tells of it.
  const isOfWholes = separator === ";" && some(canPartByPoint) && !some(hasDecimalPoint);
  const isDoubtful = separator !== "," && (isOfWholes || some(hasDecimalComma));
  return isDoubtful ? { ...sheet, hasDecimalCommas: true } : sheet;
}

/** The separator of the row that names the columns: further down, a comma may belong to an amount. */
export function separatorOf(text: string): string {
  const records = firstRecords(text);
  const separators = records.map(commonestSeparator);
  const grid = records.map((record, place) => csvRows(record, separators[place] ?? ",")[0] ?? { number: 0, cells: [] });
  const named = namedRow(grid) ?? 0;
  // Above names that nobody knows there can be the shop's own, alone in its line.
  return separators[named] ?? separators.find(Boolean) ?? ",";
}

function firstRecords(text: string): string[] {
  const records: string[] = [];
  const record = /(?:[^"\r\n]+|"[^"]*"?)+/g;
  for (let found = record.exec(text); found && records.length < HEADER_SEARCH_ROWS; found = record.exec(text)) {
    if (found[0].trim()) records.push(found[0]);
  }
  return records;
}

function commonestSeparator(record: string): string | undefined {
  const unquoted = record.replace(/"[^"]*"?/g, "");
  const counts = SEPARATORS.map((separator) => unquoted.split(separator).length - 1);
  const most = Math.max(...counts);
  return most > 0 ? SEPARATORS[counts.indexOf(most)] : undefined;
}
