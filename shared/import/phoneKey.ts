/** The fewest digits of a telephone number. Old programs store a "0" for everybody without one. */
const LEAST_DIGITS = 7;

/**
 * A phone number as parties are told apart by it: +92 300 1234567 is 0300-1234567. The empty text for what is none.
 */
export function phoneKey(phone: unknown): string {
  const digits = String(phone ?? "").replace(/\D/g, "");
  if (digits.length < LEAST_DIGITS) return "";
  return digits.replace(/^0092/, "0").replace(/^92(?=3\d{9}$)/, "0");
}
