/*
 * Writes rows with `serializeCSV` and reads them back with `csvRows`, so that quotes, commas, line
 * breaks and Urdu letters must survive both.
 */
import { expect, test } from "vitest";
import { csvRows } from "../../../shared/import/csvRows";
import { serializeCSV } from "./csv";

test("what is written reads back as it was", () => {
  const read = (rows: Parameters<typeof serializeCSV>[0]) => csvRows(serializeCSV(rows), ",").map(({ cells }) => cells);
  const rows = [
    ["Name", "Note"],
    ['5" pipe, steel', "two\nlines"],
    ["چائے", "=1+1"],
  ];
  expect(read(rows)).toEqual(rows);
  // Types don't survive: a number returns as text, null and undefined as empty cells.
  expect(read([["Soap", 1234.5, null, undefined]])).toEqual([["Soap", "1234.5", "", ""]]);
});
