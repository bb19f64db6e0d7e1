/** "1250.5" as programs write it. `Number` alone would also take "0x1F" and "Infinity". */
const PLAIN = /^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i;
/** "1,250.50" and "12,50,000": the last comma stands before three digits. */
const PARTED = /^[+-]?(?!0+,)\d{1,3}(?:,\d{2,3})*,\d{3}(?:\.\d*)?$/;
/** "850,50", "0,250" and "1.250,00", from a PC that has its comma before the decimals. */
const DECIMAL_COMMA = /^[+-]?(?:\d+,\d{1,2}|0+,\d+|\d{1,3}(?:\.\d{3})+,\d+)$/;
/** "1,250" and "1.250": where a comma can stand before decimals, nobody can tell. */
const EITHER = /^([+-]?(?!0)\d{1,3})[.,](\d{3})$/;

/** A percentage is no amount, but for this one. */
const ZERO_PERCENT = /^0+(?:[.,]0+)?\s*%$/;

/** "Rs. 1,250", as a spreadsheet writes amounts into CSV files, and "1,250/-". */
const CURRENCY = /^(?:rs\.?|pkr|₨)\s*(?=[\d.+-])|\s*(?:\/[-=]|rs\.?)$/gi;
const withoutCurrency = (text: string): string => text.replaceAll(CURRENCY, "");

export const withoutPercent = (text: string): string => text.replace(/\s*%$/, "");

/** An amount or a quantity as people write it. Nothing is 0, and what can't be read for sure is NaN. */
export function readNumber(written: string | undefined): number {
  if (!written || ZERO_PERCENT.test(written)) return 0;
  const text = withoutCurrency(written);
  if (PLAIN.test(text)) return Number(text);
  if (PARTED.test(text)) return Number(text.replaceAll(",", ""));
  return DECIMAL_COMMA.test(text) ? Number(text.replaceAll(".", "").replace(",", ".")) : Number.NaN;
}

/** A whole number as the text of its cell. One that is too long for all its digits has an exponent, as in a CSV file. */
export const wholeText = (whole: number): string =>
  Number.isSafeInteger(whole) ? String(whole) : whole.toExponential();

export const isPlainNumber = (text: string): boolean => PLAIN.test(text);

export const isNumberText = (text: string): boolean => text !== "" && Number.isFinite(readNumber(text));

export const hasDecimalComma = (text: string): boolean => DECIMAL_COMMA.test(withoutCurrency(text));

/** Of "1.250", whose point can part thousands; of "1.25" for sure not. */
export const canPartByPoint = (text: string): boolean => /^[+-]?(?!0)\d{1,3}\.\d{3}$/.test(withoutCurrency(text));
export const hasDecimalPoint = (text: string): boolean => /^[+-]?\d+\.(?:\d{1,2}|\d{4,})$/.test(withoutCurrency(text));

/** Both numbers that a text can mean in a list with decimal commas. */
export function twoReadings(text: string): [whole: string, fraction: string] | undefined {
  const [, start = "", end = ""] = EITHER.exec(withoutCurrency(text)) ?? [];
  return start ? [start + end, String(Number(`${start}.${end}`))] : undefined;
}

/** "#N/A", "#DIV/0!", "Err:502" and the like: what a spreadsheet shows where a formula has no result. */
export const isSheetError = (text: string): boolean =>
  /^(?:#(?:N\/A|GETTING_DATA|DIV\/0!|[A-Z]+[!?])|Err:\d{3})$/.test(text);
