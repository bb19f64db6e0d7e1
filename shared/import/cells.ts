import { isFieldDate } from "../catalogue/businessFieldError";
import type { SheetRow } from "../catalogue/import/productFields";
import { validBusinessDate } from "../day/businessDay";
import { isDateText, isShortDate, showsNoYear } from "./madeOf";
import { type ColumnMapping, columnFor, type ImportField } from "./matchColumns";
import { otherReading } from "./misreadDates";
import { isSheetError, readNumber, twoReadings, withoutPercent } from "./numberText";

/** Quantities are kept in whole thousandths. */
const HIGHEST = Number.MAX_SAFE_INTEGER / 1000;

/** What a cell has to be, and what is said of one that isn't. */
interface CellRule {
  fits(text: string): boolean;
  says(text: string): string;
}

const mustBe = (what: string) => (text: string) => `must be ${what}, not "${text}"`;

/** Saved as CSV, Excel leaves 8.964E+12 of a barcode: all goods of a maker would share it. */
const CUT = /^\d(?:[.,](\d+))?E\+\d+$/i;
/** So many decimals stand in the Excel file itself, where the rest is lost too. */
const MOST_DECIMALS = 10;

const wholeCode: CellRule = {
  fits: (text) => !CUT.test(text),
  says(text) {
    const isAllThereIs = (CUT.exec(text)?.[1] ?? "").length > MOST_DECIMALS;
    return `holds ${text}, cut short by Excel: ${isAllThereIs ? "write it there as a text" : "import the Excel file itself"}`;
  },
};

/** A spreadsheet program makes a date of 2-3 and of 3/4, and nobody can tell any more which it was. */
const noDate: CellRule = {
  fits: (text) => !isDateText(text),
  says: (text) => `holds "${text}", a date that the spreadsheet has made of something else: write it there as a text`,
};

/** Shown as a number, a long code gets decimals, and often commas: 8,964,001,234,567.00 is on no label. */
const WITH_DECIMALS = /^\d[\d.,]{6,}[.,]0{1,2}$/;
const WITH_COMMAS = /^\d{1,3}(?:,\d{3}){3,}$/;

const noDecimals: CellRule = {
  fits: (text) => !WITH_DECIMALS.test(text),
  says: (text) =>
    `holds ${text}, shown as an amount: show it there without commas and decimals, and save the list again`,
};
const noAmount: CellRule = { ...noDecimals, fits: (text) => noDecimals.fits(text) && !WITH_COMMAS.test(text) };

const all = (...rules: readonly CellRule[]): CellRule => ({
  fits: (text) => rules.every((rule) => rule.fits(text)),
  says: (text) => rules.find((rule) => !rule.fits(text))?.says(text) ?? "",
});

const amount: CellRule = {
  fits(text) {
    const number = readNumber(text);
    return number >= 0 && number <= HIGHEST;
  },
  says: mustBe("a number of 0 or more"),
};

/** The day of a cell that has its time, too: old programs write so, and no format of a spreadsheet takes it away. */
export const dayOf = (text: string): string => text.replace(/^(\d{4}-\d\d-\d\d)[ T]\d\d:\d\d(?::\d\d)?$/, "$1");

const mustBeDate = (example: string) => (text: string) =>
  showsNoYear(text)
    ? `holds ${text}, which shows no year: write ${example}`
    : mustBe(`a date, written year first as ${example}`)(text);

const date: CellRule = { fits: validBusinessDate, says: mustBeDate("2026-04-03") };

/** What the cells of a field are read as. */
const CELL_KINDS = {
  text: all(wholeCode, noDate),
  strength: all(wholeCode, { ...noDate, fits: (text) => noDate.fits(text) || isShortDate(text) }),
  batch: wholeCode,
  amount,
  discount: amount,
  percent: { ...amount, fits: (text) => amount.fits(withoutPercent(text)) },
  balance: { fits: (text) => Math.abs(readNumber(text)) <= HIGHEST, says: mustBe("a number") },
  date,
  day: { ...date, fits: (text) => date.fits(dayOf(text)) },
  expiry: {
    fits: (text) => isFieldDate("expiry_date", text),
    says: mustBeDate("2028-05-31"),
  },
  time: { fits: validDateTime, says: mustBe("a date, written year first as 2026-04-03 or 2026-04-03 14:30") },
  code: all(wholeCode, noDate, noAmount),
  phone: all(wholeCode, noDecimals),
  party: { fits: (text) => /^(?:customer|supplier)$/i.test(text), says: mustBe("customer or supplier") },
  direction: { fits: (text) => /^(?:in|out)$/i.test(text), says: mustBe("in or out") },
} satisfies Record<string, CellRule>;
export type CellKind = keyof typeof CELL_KINDS;

const NUMBERS = ["amount", "discount", "percent", "balance"] as const satisfies readonly CellKind[];
export type NumberKind = (typeof NUMBERS)[number];
export const isNumberKind = (kind: CellKind | undefined): boolean => NUMBERS.some((number) => number === kind);

/** Whether a discount is meant in percent: that can also be said by the name of its column. */
const isInPercent = (text: string, column: string): boolean =>
  (text.endsWith("%") || column.includes("%")) && readNumber(withoutPercent(text)) !== 0;

const DATE_TIME = /^(\d{4}-\d{2}-\d{2})(?:[ T]([01]\d|2[0-3]):[0-5]\d(?::[0-5]\d(?:\.\d+)?)?(?:Z|[+-]\d{2}:?\d{2})?)?$/;

/** Whether a text is a day, with or without the time of day and its zone. */
function validDateTime(text: string): boolean {
  const [, day] = DATE_TIME.exec(text) ?? [];
  return validBusinessDate(day) && !Number.isNaN(Date.parse(text));
}

/**
 * Looks through the cells of a row that fill a field, and says of the first one that can't be read for sure what stands
 * there; the empty text when all can. `isDoubtful`: the list has commas before decimals, and could mean either by 1,250.
 * `misread`: fields whose dates can have day and month the wrong way round. `unread`: fields that don't count for this row.
 */
export function cellCheck(
  fields: readonly ImportField[],
  mapping: ColumnMapping,
  isDoubtful = false,
  misread: ReadonlySet<string> = new Set(),
): (row: SheetRow, unread?: ReadonlySet<string>) => string {
  const required = fields.filter((field) => field.required);
  const notMapped = required.filter(({ key }) => columnFor(mapping, key) === undefined);
  const used = fields.flatMap((field) => {
    const column = columnFor(mapping, field.key);
    return column === undefined ? [] : [{ ...field, column }];
  });

  const issueOf = (text: string, { key, column, label, required, kind }: (typeof used)[number]): string => {
    if (!text) return required ? `"${label}" is empty` : "";
    if (isSheetError(text)) return `"${column}" holds ${text}, an error of the spreadsheet: put the right value there`;
    if (!kind) return "";
    if (kind === "discount" && isInPercent(text, column)) return "Discount must be in rupees, not in percent.";
    if (!CELL_KINDS[kind].fits(text)) return `"${column}" ${CELL_KINDS[kind].says(text)}`;
    const other = misread.has(key) && otherReading(text);
    if (other) return `"${column}" holds ${text}, or is it ${other}? Write all its dates year first`;
    const [whole, fraction] = (isDoubtful && isNumberKind(kind) && twoReadings(text)) || [];
    if (!whole) return "";
    return `"${column}" holds "${text}": ${whole} or ${fraction}? Save the list as an Excel file (.xlsx) and import that`;
  };
  return (row, unread) => {
    const missing = notMapped.filter(({ key }) => !unread?.has(key));
    if (missing.length > 0) return `Required column(s) not mapped: ${missing.map(({ label }) => label).join(", ")}`;
    for (const field of used) {
      if (unread?.has(field.key)) continue;
      const issue = issueOf((row[field.column] ?? "").trim(), field);
      if (issue) return issue;
    }
    return "";
  };
}
