import { validBusinessDate } from "../day/businessDay";
import { MONTHS, monthNumber } from "../day/dateText";

/** Old programs write it behind every day. */
const TIME_OF_DAY = /[ T]\d{1,2}:\d\d(?::\d\d(?:\.\d+)?)?(?: ?[AP]M)?$/i;
const YEAR_FIRST = /^(\d{4})([-/.])(\d{1,2})\2(\d{1,2})$/;
const WITH_NAME = new RegExp(`^(\\d{1,2})[-/. ]*(${MONTHS.join("|")})[a-z]*[-/., ]*(\\d{4}|\\d\\d)$`, "i");
const OF_NUMBERS = /^(\d{1,2})([-/. ])(\d{1,2})\2(\d{4}|\d\d)$/;

/** Goods for sale are no older. What looks like an earlier year of two digits is the day of a month. */
const FIRST_YEAR = 13;

function written(year: string, month: string | number, day: string): string | undefined {
  if (year.length < 4 && Number(year) < FIRST_YEAR) return undefined;
  const text = [year.padStart(4, "20"), String(month).padStart(2, "0"), day.padStart(2, "0")].join("-");
  return validBusinessDate(text) ? text : undefined;
}

/** The day of a text that names one beyond doubt, such as 2028/2/25 or 25-Feb-2028. */
function certainDay(text: string): string | undefined {
  const [, year, , month = "", day = ""] = YEAR_FIRST.exec(text) ?? [];
  if (year) return written(year, month, day);
  const [, date, name = "", ofName = ""] = WITH_NAME.exec(text) ?? [];
  return date && written(ofName, monthNumber(name), date);
}

/** What 05/02/28 can be: the 5th of February, the 2nd of May or, in a list that begins with the year, a day of 2005. */
const ORDERS = [
  (first: string, second: string, third: string) => written(third, second, first),
  (first: string, second: string, third: string) => written(third, first, second),
  (first: string, second: string, third: string) => written(first, second, third),
];

const DAY_FIRST = 0;

function readings(text: string): (string | undefined)[] {
  const [, first, , second = "", third = ""] = OF_NUMBERS.exec(text) ?? [];
  return first ? ORDERS.map((read) => read(first, second, third)) : [];
}

/**
 * Many programs know the month of an expiry alone, and write its first day. Read the other way round, all goods would expire
 * in the first days of January: bread does, but not in several years.
 */
function areFirstsOfMonths(days: readonly (string | undefined)[]): boolean {
  const differ = (part: (day: string) => string) => new Set(days.map((day = "") => part(day))).size > 1;
  return days.every((day) => day?.endsWith("-01")) && differ((day) => day.slice(0, 4)) && differ((day) => day.slice(5));
}

/** Of 31/05/28 and 30/11/27 the year could come first, too, but goods expire at the end of a month. */
const areEndsOfMonths = (days: readonly (string | undefined)[]): boolean =>
  days.every((day = "") => Number(day.slice(8)) >= 28);

const withoutTime = (text: string): string => text.replace(TIME_OF_DAY, "");

/**
 * Reads the days of a column as YYYY-MM-DD, however they are written: one like 25/02/2028 tells how 05/02/2028 beside it is
 * meant, and so do 01/05/2028 and 01/12/2027 together, or 31/05/28 and 30/11/27. Nothing for what could be another day as well.
 */
export function dayReader(column: readonly string[]): (text: string) => string | undefined {
  const texts = [...new Set(column.map(withoutTime))];
  const certain = texts.flatMap((text) => certainDay(text) ?? []);
  // Typed day first where the PC has the month first, 05/02 has become the 2nd of May, and 25/02 has stayed a text.
  const isMisread = certain.length > 0 && certain.every((day) => Number(day.slice(8)) <= 12);
  const days = texts.map(readings).filter((read) => read.some(Boolean));
  const orders = isMisread ? [] : [...ORDERS.keys()].filter((place) => days.every((read) => read[place]));
  const ofMonths = orders.filter((place) => {
    const read = days.map((each) => each[place]);
    return areFirstsOfMonths(read) || (place === DAY_FIRST && areEndsOfMonths(read));
  });
  const [order] = orders.length === 1 ? orders : ofMonths;
  return (text) => {
    const day = withoutTime(text);
    return certainDay(day) ?? (order === undefined ? undefined : readings(day)[order]);
  };
}
