/*
 * Turns JSON records into a sheet of text cells. A single object counts as a list of one; entries
 * that aren't objects make it fail, and so do nested values.
 */
import { withoutMark } from "../../../../shared/import/csvRows";
import { checkSize, type ImportSheet } from "../../../../shared/import/importSheet";

type Value = string | number | boolean | null | undefined;

/** The records of a JSON file by the names that they use. */
export function jsonSheet(name: string, text: string): ImportSheet {
  const parsed: unknown = JSON.parse(withoutMark(text));
  const records: unknown[] = Array.isArray(parsed) ? parsed : [parsed];
  const keys = new Set<string>();
  for (const record of records) {
    if (typeof record !== "object" || record === null || Array.isArray(record)) {
      throw new Error("JSON must contain objects with column values.");
    }
    for (const key of Object.keys(record)) keys.add(key);
  }
  // Records may differ in their keys: {a: 1} and {b: 2} give the headers a and b, and each row has
  // an empty cell.
  const headers = [...keys];
  checkSize(records.length, headers.length);
  // Asking for own keys keeps an inherited name such as toString from passing as a value.
  const rows = (records as Record<string, Value>[]).map((record) =>
    Object.fromEntries(headers.map((key) => [key, Object.hasOwn(record, key) ? textOf(record[key]) : ""])),
  );
  // The first record is row 2, as though the names stood in row 1.
  return { name, headers, rows, rowNumbers: rows.map((_, place) => place + 2) };
}

function textOf(value: Value): string {
  if (typeof value === "object" && value !== null) {
    throw new Error("Use flat JSON rows; nested records require a Kavro POS backup.");
  }
  // Null becomes empty text, while 0 and false keep theirs.
  return String(value ?? "");
}
