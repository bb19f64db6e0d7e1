/*
 * Turns the text typed in agri fields into the value to store, or throws a Refusal saying what to
 * enter.
 */
import { money } from "../../../shared/money/money";
import { Refusal } from "../../../shared/refusal";
import { isMonthDay } from "../../../shared/settings/agriSetting";

/** How the typed agri settings are read. An empty number is 0, which turns its rule off. */

const numberUpTo = (most: number, isMeant: (number: number) => boolean, refusal: string) => (typed: string) => {
  // Number("") is 0, so an empty box passes. "abc" gives NaN, which fails each comparison; the
  // negated test therefore refuses it too.
  const number = Number(typed);
  if (!(number >= 0 && number <= most && isMeant(number))) throw new Refusal(refusal);
  return number;
};

export const readBagLimit = numberUpTo(10_000, Number.isInteger, "Enter whole bags from 0 to 10,000.");
export const readAlertDays = numberUpTo(365, Number.isInteger, "Enter whole days from 0 to 365.");

const readPercent = numberUpTo(10, Number.isFinite, "Enter a monthly % from 0 to 10.");
/**
 * The range is checked before rounding, so 10.001 is refused.
 */
export const readLateCharge = (typed: string): number => money(readPercent(typed));

export function readDueDay(typed: string): string {
  const day = typed.trim();
  if (!isMonthDay(day)) throw new Refusal("Enter the due day as month-day, for example 05-31.");
  return day;
}

export const readText = (typed: string): string => typed.trim();
