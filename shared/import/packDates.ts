import type { ImportSheet } from "./importSheet";
import { MONTHS } from "./madeOf";
import { type ColumnMapping, columnFor } from "./matchColumns";

const EXPIRY = "attr:expiry_date";
const MADE = "attr:mfg_date";

/** "Jun-35", as a spreadsheet program shows the first day of a month. */
const MONTH_OF_YEAR = new RegExp(`^(${MONTHS.join("|")})-(\\d\\d)$`, "i");

/**
 * The sheet with the dates of its packs as people see them. Of 05/28 a spreadsheet program makes the 28th of May of this
 * year, and of 06/35 June 1935: it shows 28-May and Jun-35.
 */
export function withPackDates(sheet: ImportSheet, mapping: ColumnMapping): ImportSheet {
  const { headers, rows, grid = [], headerRow = 0, columns = [] } = sheet;
  const used = [EXPIRY, MADE].flatMap((field) => {
    const header = columnFor(mapping, field);
    return header === undefined ? [] : [{ field, header, column: columns[headers.indexOf(header)] ?? -1 }];
  });
  if (used.length === 0) return sheet;
  const dated = rows.map((row, place) => {
    const { shown } = grid[headerRow + 1 + place] ?? {};
    const seen = used.flatMap(({ field, header, column }) => {
      const text = shown?.[column] ?? row[header] ?? "";
      const [, month = "", year] = MONTH_OF_YEAR.exec(text) ?? [];
      if (!year) return text === row[header] ? [] : [[header, text]];
      const number = String(MONTHS.indexOf(month.toLowerCase()) + 1).padStart(2, "0");
      return field === EXPIRY ? [[header, `20${year}-${number}`]] : [];
    });
    return seen.length > 0 ? { ...row, ...Object.fromEntries(seen) } : row;
  });
  return { ...sheet, rows: dated };
}
