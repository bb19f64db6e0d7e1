import type { SheetRow } from "../catalogue/import/productFields";
import { type ColumnMapping, columnFor, type ImportField } from "./matchColumns";

const DAY = /^(\d{4})-(\d\d)-(\d\d)/;
/** A day with its year last. One of its numbers is above 12 and no month. */
const LEFT_A_TEXT = /^(?:1[3-9]|2\d|3[01])([-/.])\d{1,2}\1\d{2,4}\b|^\d{1,2}([-/.])(?:1[3-9]|2\d|3[01])\2\d{2,4}\b/;

/**
 * The fields whose columns have days for months: typed day first where the PC has the month first, 05/02 becomes the 2nd of
 * May, and 25/02 stays a text.
 */
export function misreadFields(
  fields: readonly ImportField[],
  mapping: ColumnMapping,
  rows: readonly SheetRow[],
): ReadonlySet<string> {
  const dated = fields.filter(({ kind = "" }) => ["date", "day", "time", "expiry"].includes(kind));
  const misread = dated.filter(({ key }) => {
    const column = columnFor(mapping, key);
    if (column === undefined) return false;
    const isPossible = rows.every((row) => !(Number(DAY.exec(row[column] ?? "")?.[3]) > 12));
    return isPossible && rows.some((row) => LEFT_A_TEXT.test(row[column]?.trim() ?? ""));
  });
  return new Set(misread.map(({ key }) => key));
}

/** The other day that a misread one can be; nothing where day and month are the same. */
export function otherReading(text: string): string | undefined {
  const [, year, month, day] = DAY.exec(text) ?? [];
  return year && month !== day ? `${year}-${day}-${month}` : undefined;
}
