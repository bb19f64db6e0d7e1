import { parsePhoneNumberFromString } from "libphonenumber-js";
import { normalizeSearch } from "../../../shared/searchText";

/** The most digits that plain phone inputs take. */
export const PHONE_MAX_LENGTH = 11;

export function digitsOnly(text: string | null | undefined): string {
  return (text ?? "").replace(/[^0-9]/g, "");
}

/** An Urdu keyboard has digits of its own, and numbers that are copied from a phone begin with +92 in place of the 0. */
export const typedDigits = (text: string): string =>
  digitsOnly(normalizeSearch(text)).replace(/^(?:00)?920?(?=[1-9]\d{9}$)/, "0");

/** A stored number as its field holds it: the digits, but one from an import keeps the code of its country. */
export const fieldPhone = (stored: string | null | undefined): string =>
  stored?.startsWith("+") ? stored : digitsOnly(stored);

/** A phone number as people write it: 0300-1234567, and abroad by the rules of its country. */
export function formatPhone(text: string | null | undefined): string {
  if (text?.startsWith("+")) return parsePhoneNumberFromString(text)?.formatInternational() ?? text;
  const digits = digitsOnly(text);
  if (digits.length === 11 && digits.startsWith("03")) return `${digits.slice(0, 4)}-${digits.slice(4)}`;
  return digits.length === 10 ? `${digits.slice(0, 3)}-${digits.slice(3)}` : digits;
}

export const WRONG_PHONE = "Enter a valid 10 or 11 digit number";

/** Whether a text can be a phone number: 10 or 11 digits, or a valid international number. */
export function isValidPhone(text: string | null | undefined): boolean {
  if (text?.startsWith("+")) return parsePhoneNumberFromString(text)?.isValid() ?? false;
  const { length } = digitsOnly(text);
  return length === 10 || length === 11;
}
