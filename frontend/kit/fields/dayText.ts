import { validBusinessDate } from "../../../shared/day/businessDay";
import { monthNumber } from "../../../shared/day/dateText";
import { expiryDate } from "../../../shared/day/expiry";

/** "2025-03-09" as people write it here: "09/03/2025". */
export function dayFirst(date: string): string {
  return validBusinessDate(date) ? date.split("-").reverse().join("/") : "";
}

/** "5 March 2028" of "March 5 2028". */
const dayBeforeName = (text: string): string => text.replace(/^([a-z]+)[/.\s-]*(\d{1,2})(?=[/.\s-]\d)/i, "$2 $1");

/** "5/28" of "May-28", and "31/5/2028" of "31 May 2028", as they stand on packages. */
const withMonthNumber = (text: string): string =>
  dayBeforeName(text).replace(/(^|\d)[/.\s-]*([a-z]{3,9})[/.\s-]*(?=\d)/i, (written, before: string, name: string) => {
    const month = monthNumber(name);
    return month === 0 ? written : `${before && `${before}/`}${month}/`;
  });

/**
 * The date that a typed text means, as it is stored; nothing when it means none. A short year counts once it is complete.
 * On a package (`isExpiry`) a month alone means its last day.
 */
export function readDay(text: string, isComplete: boolean, isExpiry = false): string | undefined {
  const typed = withMonthNumber(text.trim());
  const [, expiryMonth = "", expiryYear = ""] = (isExpiry && /^(\d{1,2})[/.\s-](\d{4}|\d{2})$/.exec(typed)) || [];
  if (expiryYear && (isComplete || expiryYear.length === 4)) {
    return expiryDate(`${expiryYear.padStart(4, "20")}-${expiryMonth.padStart(2, "0")}`) ?? undefined;
  }
  if (validBusinessDate(typed)) return typed;
  const [, day = "", month = "", year = ""] =
    /^(\d{1,2})[/.\s-](\d{1,2})[/.\s-](\d{4}|\d{2})$/.exec(typed) ?? /^(\d{2})(\d{2})(\d{4}|\d{2})$/.exec(typed) ?? [];
  if (year.length === 2 && !isComplete) return undefined;
  const date = `${year.padStart(4, "20")}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`;
  return validBusinessDate(date) ? date : undefined;
}
