import {
  AsYouType,
  type CountryCode,
  getCountryCallingCode,
  Metadata,
  parsePhoneNumberFromString,
} from "libphonenumber-js";
import { digitsOnly } from "./phones";

export type { CountryCode };

/** Where a shop's number belongs when it names no country. */
export const HOME_COUNTRY: CountryCode = "PK";

/** The most national digits that a number of the country can have. */
export function businessPhoneDigitLimit(country: CountryCode): number {
  const rules = new Metadata();
  rules.selectNumberingPlan(country);
  return Math.max(...(rules.numberingPlan?.possibleLengths() ?? []));
}

/**
 * The national digits of a typed or pasted number: without the zero that only calls within the country begin with, and
 * without the calling code that people write all the same.
 */
export function businessPhoneNationalDraft(text: string, country: CountryCode): string {
  const digits = digitsOnly(text);
  if (!digits.startsWith("0")) {
    const code = getCountryCallingCode(country);
    const hasCode =
      digits.startsWith(code) &&
      validBusinessPhone(`+${digits}`) &&
      !validBusinessPhone(normalizeBusinessPhone(digits, country));
    return hasCode ? digits.slice(code.length) : digits;
  }
  // The library knows the countries whose numbers keep their first zero.
  const reader = new AsYouType(country);
  reader.input(digits);
  return reader.getNationalNumber();
}

/** Whether the country allows as many digits; fewer may still follow. */
export function fitsBusinessPhoneDigits(digits: string, country: CountryCode): boolean {
  return digits.length <= businessPhoneDigitLimit(country);
}

/** The stored form of a shop's phone number: "+923001234567", or empty without digits. */
export function normalizeBusinessPhone(digits: string, country: CountryCode): string {
  return digits && `+${getCountryCallingCode(country)}${digits}`;
}

/** Whether a stored phone number is complete and exists by the rules of its country. */
export function validBusinessPhone(value: string): boolean {
  return parsePhoneNumberFromString(value, HOME_COUNTRY)?.isValid() ?? false;
}
