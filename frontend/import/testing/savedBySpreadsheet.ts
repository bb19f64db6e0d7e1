import { type CellObject, utils, write } from "@e965/xlsx";

/** Texts that a spreadsheet program takes for days, where the day comes before the month. */
const DAYS: Readonly<Record<string, string>> = {
  "2-3": "2027-03-02",
  "3-4": "2027-04-03",
  "1/2": "2027-02-01",
  "2-27": "2027-02-01",
  "3-2020": "2020-03-01",
};
const DAY = /^\d{4}-\d\d(?:-\d\d)?$/;
const NUMBER = /^\d+(?:\.\d+)?(?:E\d+)?$/;

/** So many days are counted from the last ones of 1899. */
const dayNumber = (day: string): number => (Date.parse(day) - Date.UTC(1899, 11, 30)) / 86_400_000;

function opened(text: string): CellObject {
  const day = DAYS[text] ?? (DAY.test(text) ? text : undefined);
  if (day) return { t: "n", v: dayNumber(day), z: "d-mmm" };
  if (text === "1 1/2") return { t: "n", v: 1.5, z: "# ?/?" };
  if (text.endsWith("%")) return { t: "n", v: Number(text.slice(0, -1)) / 100, z: "0.00%" };
  if (!NUMBER.test(text)) return { t: "s", v: text };
  const digits = text.replace(/^0+(?=\d)/, "");
  // It keeps 15 of them.
  return { t: "n", v: Number(digits.length > 15 ? digits.slice(0, 15).padEnd(digits.length, "0") : digits), z: "0" };
}

/** The workbook that a spreadsheet program saves of a CSV file with these cells: it makes numbers and days of what looks so. */
export function savedBySpreadsheet(rows: readonly (readonly unknown[])[]): Uint8Array<ArrayBuffer> {
  const book = utils.book_new();
  const cells = rows.map((row) => row.map((cell) => opened(String(cell ?? ""))));
  utils.book_append_sheet(book, utils.aoa_to_sheet(cells), "List");
  return new Uint8Array(write(book, { type: "array", bookType: "xlsx" }));
}
