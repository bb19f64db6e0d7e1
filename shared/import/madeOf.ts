import { MONTHS, monthNumber } from "../day/dateText";
import { roundQty } from "../money/quantities";
import { isNumberText, readNumber, wholeText } from "./numberText";

/** Most spreadsheet programs keep so many digits of a number, and have zeros for the rest. */
const KEPT_DIGITS = 15;
/** Of a number this long, Excel writes 8.96101E+12 into a CSV file. */
const CUT_FROM = 12;
const CUT = /^(\d)(?:[.,](\d{1,5}))?e\+0*(\d+)$/i;

/** "1 1/2": a spreadsheet program takes it for 1.5. */
const FRACTION = /^(\d+) (\d+)\/([1-9]\d*)$/;

const MONTH = `(?:${MONTHS.join("|")})`;
/** A day as it comes out of a workbook, or of a CSV file that a spreadsheet program has saved. */
const DATE = new RegExp(
  `^(?:\\d{4}-\\d\\d-\\d\\d(?: \\d\\d:\\d\\d)?|\\d{1,2}/\\d{1,2}/\\d{4}|\\d{1,2}-${MONTH}(?:-\\d{2,4})?|${MONTH}-\\d{2,4})$`,
  "i",
);
const SHORT_DATE = /^\d{1,2}\/\d{1,2}\/\d\d$/;

/** Nothing but a day: a workbook gives it back as it is, a CSV file as the PC writes its days. */
const WHOLE_DAY = /^\d{4}-\d\d-\d\d/;
const DAY_OF_PC = new RegExp(`^\\d{1,2}([-/.])(?:\\d{1,2}|${MONTH})\\1(?:\\d\\d)?\\d\\d$`, "i");

/** Whether a text is a date: where none belongs, a spreadsheet program has made it of something like 2-3. */
export const isDateText = (text: string): boolean => DATE.test(text) || isShortDate(text);

const NO_YEAR = new RegExp(`^\\d{1,2}-${MONTH}$`, "i");

/** Whether a day can be one of any year. */
export const showsNoYear = (text: string): boolean => NO_YEAR.test(text);

/** Whether a date is written like 10/10/20. That can be the strength of a fertiliser, too. */
export const isShortDate = (text: string): boolean => SHORT_DATE.test(text);

/** Whether a cell can be what a spreadsheet program has made of a text: 12 of 012, 2 March of 2-3, and 8:20 of 8:20:0. */
export const isMadeOf = (cell: string, text: string): boolean =>
  isSameNumber(cell, text) || isDateOf(cell, text) || isSameTime(cell, text) || isSameTruth(cell, text);

/** Whether a cell is what a PC with a comma before its decimals has made of 44.687: there the point parts thousands. */
export const isThousandfold = (cell: string, number: string): boolean =>
  /^\d{1,3}\.\d{3}$/.test(number) && readNumber(cell) === Number(number.replace(".", ""));

/** What spreadsheet programs give back of a code of digits: no first zeros, and of a long one not every digit. */
export function digitsKept(code: string): string[] {
  if (!/^\d+$/.test(code)) return [];
  const digits = code.replace(/^0+(?=\d)/, "");
  if (digits.length < CUT_FROM) return [digits];
  const cut = longNumber(Number(digits).toExponential(5));
  if (digits.length <= KEPT_DIGITS) return [digits, cut];
  const withZeros = digits.slice(0, KEPT_DIGITS).padEnd(digits.length, "0");
  const long = [withZeros, digits, Number(digits).toPrecision(KEPT_DIGITS)].map((kept) => wholeText(Number(kept)));
  return [...long, cut];
}

/** Whether a cell has only the first digits of a long number, which many goods of a maker share. */
export const isCut = (cell: string): boolean => CUT.test(cell);

/** A long number as `digitsKept` has it: CSV files hold 8992041234567890000 and 8.99204123456789E+018 of the same. */
export function longNumber(cell: string): string {
  const [, first, decimals = "", length] = CUT.exec(cell) ?? [];
  if (first) return `${Number(`${first}.${decimals}`)}e+${length}`;
  return /^(?:\d{15}0+|\d\.\d+e\+\d+)$/i.test(cell) ? wholeText(Number(cell)) : cell;
}

function isSameNumber(cell: string, text: string): boolean {
  if (cell.endsWith("%") && text.endsWith("%")) return isSameNumber(cell.slice(0, -1).trim(), text.slice(0, -1).trim());
  if (/^\d+$/.test(text) && text.length >= CUT_FROM && digitsKept(text).includes(longNumber(cell))) return true;
  if (!isNumberText(cell)) return false;
  const [, whole, part, parts] = FRACTION.exec(text) ?? [];
  if (whole) return roundQty(Number(whole) + Number(part) / Number(parts)) === roundQty(readNumber(cell));
  if (!isNumberText(text)) return false;
  if (/^\d+$/.test(text) && text.length > KEPT_DIGITS) return false;
  const number = readNumber(text);
  return [number, roundQty(number)].includes(readNumber(cell));
}

/** The numbers of a day or of a text like one, a year by its last two digits. */
function numbersOf(text: string): number[] {
  const [day = ""] = text.split(" ");
  return day.split(/[-/.]/).map((part) => {
    const month = monthNumber(part);
    return month || (/^\d{1,4}$/.test(part) ? Number(part) % 100 : Number.NaN);
  });
}

/** Whether 30-Nov-28 or 11/30/2028 is this day. Of 5/6/2028 nobody can tell whether it is in May or in June. */
function isSameDay(cell: string, day: string): boolean {
  if (!DAY_OF_PC.test(cell)) return false;
  const [first = 0, second = 0, year = 0] = numbersOf(cell);
  const isSure = /[a-z]/i.test(cell) || second > 12 || first > 12 || first === second;
  const [month, date] = second > 12 ? [first, second] : [second, first];
  return isSure && String([year, month, date]) === String(numbersOf(day));
}

function isDateOf(cell: string, text: string): boolean {
  if (WHOLE_DAY.test(text)) return isSameDay(cell, text);
  if (!isDateText(cell)) return false;
  const left = numbersOf(cell);
  const parts = numbersOf(text);
  const isPart = (part: number) => {
    const place = left.indexOf(part);
    if (place >= 0) left.splice(place, 1);
    return place >= 0;
  };
  return parts.length > 1 && parts.every(isPart);
}

/** The strength 8:23:18 of a fertiliser is twenty-three past eight to a spreadsheet program. */
const TIME = /^(\d{1,2}):(\d{1,2})(?::(\d{1,2}))?(?: ([AP])M)?$/i;

function secondsOf(text: string): number {
  const [, hours, minutes, seconds = 0, half] = TIME.exec(text) ?? [];
  const hour = half ? (Number(hours) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hours);
  return (hour * 60 + Number(minutes)) * 60 + Number(seconds);
}

const isSameTime = (cell: string, text: string): boolean => secondsOf(cell) === secondsOf(text);

const isSameTruth = (cell: string, text: string): boolean =>
  /^(?:true|false)$/i.test(cell) && cell.toLowerCase() === text.toLowerCase();
