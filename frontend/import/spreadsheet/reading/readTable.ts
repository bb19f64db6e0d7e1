/*
 * Turns the text of a JSON file into a table of texts. The names are gathered over all records
 * first and each row is then filled against that full list, so a record that lacks a name still
 * gets an empty text for it.
 */
import { checkSize, type ImportSheet } from "./importSheet";

type Table = Pick<ImportSheet, "headers" | "rows">;
type Value = string | number | boolean | null | undefined;

/** The records of a JSON file by the names that they use. */
export function parseJSONFile(text: string): Table {
  const parsed: unknown = JSON.parse(text.replace(/^\uFEFF/, ""));
  const records: unknown[] = Array.isArray(parsed) ? parsed : [parsed];
  const names = new Set<string>();
  for (const record of records) {
    if (typeof record !== "object" || record === null || Array.isArray(record)) {
      throw new Error("JSON must contain objects with column values.");
    }
    for (const name of Object.keys(record)) names.add(name);
  }
  const headers = [...names];
  checkSize(records.length, headers.length);
  // A column can be called "constructor": without Object.hasOwn, a record that lacks it would
  // yield the inherited function.
  const rows = (records as Record<string, Value>[]).map((record) =>
    Object.fromEntries(headers.map((name) => [name, Object.hasOwn(record, name) ? textOf(record[name]) : ""])),
  );
  return { headers, rows };
}

function textOf(value: Value): string {
  if (typeof value === "object" && value !== null) {
    throw new Error("Use flat JSON rows; nested records require a Kavro POS backup.");
  }
  return String(value ?? "");
}
