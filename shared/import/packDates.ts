import { MONTHS, monthNumber } from "../day/dateText";
import type { ImportSheet } from "./importSheet";
import { type ColumnMapping, columnFor } from "./matchColumns";
import { dayReader } from "./writtenDays";

const EXPIRY = "attr:expiry_date";
const MADE = "attr:mfg_date";

/** "Jun-35", as a spreadsheet program shows the first day of a month, and "JUNE 2035", as it stands on packs. */
const MONTH_OF_YEAR = new RegExp(`^(${MONTHS.join("|")})[a-z]*[-/. ]+(?:20)?(\\d\\d)$`, "i");

/** 05/28 or 05.2028, as it stands on packs. A year up to 2012 is none of goods for sale: it can be the day of a month. */
const ON_PACK = /^(0?[1-9]|1[0-2])[-/. ](?:20)?(1[3-9]|[2-9]\d)$/;

/** 05/12 is no month of goods for sale. Where a column has it, 05/28 beside it can be the 28th of May, too. */
const DAY_OF_YEAR = /^\d{1,2}[-/. ](?:0?\d|1[0-2])$/;

/**
 * The sheet with the dates of its packs as people see them, and days year first. Of 05/28 a spreadsheet program makes the 28th
 * of May of this year, and of 06/35 June 1935: it shows 28-May and Jun-35.
 */
export function withPackDates(sheet: ImportSheet, mapping: ColumnMapping): ImportSheet {
  const { headers, rows, grid = [], columns = [] } = sheet;
  const used = [EXPIRY, MADE].flatMap((field) => {
    const header = columnFor(mapping, field);
    if (header === undefined) return [];
    const column = columns[headers.indexOf(header)] ?? -1;
    const texts = rows.map((row, place) => {
      const { shown } = grid.at(place - rows.length) ?? {};
      return (shown?.[column] ?? row[header] ?? "").trim();
    });
    return [{ field, header, texts, hasDays: texts.some((text) => DAY_OF_YEAR.test(text)), dayOf: dayReader(texts) }];
  });
  if (used.length === 0) return sheet;
  const dated = rows.map((row, place) => {
    const seen = used.flatMap(({ field, header, texts, hasDays, dayOf }) => {
      const text = texts[place] ?? "";
      const month = monthIn(text, hasDays);
      if (month) return field === EXPIRY ? [[header, month]] : [];
      const day = dayOf(text) ?? text;
      return day === row[header] ? [] : [[header, day]];
    });
    return seen.length > 0 ? { ...row, ...Object.fromEntries(seen) } : row;
  });
  return { ...sheet, rows: dated };
}

/** The month that a text names with its year, such as "2028-05"; nothing where it names something else. */
function monthIn(text: string, hasDays: boolean): string | undefined {
  const [, name = "", ofName] = MONTH_OF_YEAR.exec(text) ?? [];
  const [, number = monthNumber(name), year = ofName] = (!hasDays && ON_PACK.exec(text)) || [];
  return year && `20${year}-${String(number).padStart(2, "0")}`;
}
