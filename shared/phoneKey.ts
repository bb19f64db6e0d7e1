import { normalizeSearch } from "./searchText";

/** The fewest digits of a telephone number. Old programs store a "0" for everybody without one. */
const LEAST_DIGITS = 7;

/** What can stand before the 3 of a mobile number; Excel drops a first 0. */
const MOBILE_BEGINNINGS = ["0", "", "92", "920", "0092", "00920"];
const MOBILE = /^(?:\+?92|0092)?0?(3\d{9})$/;

/**
 * A phone number as people are told apart by it: 0300-1234567, 300 1234567 and +92 300 1234567 are one. The empty text
 * for what is none.
 */
export function phoneKey(phone: unknown): string {
  const dialled = normalizeSearch(phone).replace(/[^\d+]/g, "");
  const [, mobile] = MOBILE.exec(dialled) ?? [];
  if (mobile) return `0${mobile}`;
  const digits = dialled.replaceAll("+", "");
  return digits.length < LEAST_DIGITS ? "" : digits.replace(/^0092/, "0");
}

/** Whether a mobile number with this key begins with these digits in one of its spellings. */
export const mobileBegins = (key: string, digits: string): boolean =>
  /^03\d{9}$/.test(key) && MOBILE_BEGINNINGS.some((beginning) => (beginning + key.slice(1)).startsWith(digits));

/** Whether a normalised text can only be a phone number, or the beginning of one. */
export const isDialled = (text: string): boolean => /^\+?\d[\d ()\p{Pd}]*$/u.test(text);

/** What finds a whole mobile number in texts that have it as it was written once; nothing for any other text. */
export function mobileSearches(typed: string): string[] {
  const key = isDialled(normalizeSearch(typed)) ? phoneKey(typed) : "";
  const [, network, own] = /^0(3\d\d)(\d{7})$/.exec(key) ?? [];
  return network ? ["", "-", " "].map((gap) => `*${network}${gap}${own}`) : [];
}
