import { remember } from "../boundedCache";

const DAY = 86_400_000;

/** How many days the expiry report looks ahead. */
export const EXPIRY_REPORT_DAYS = 90;

const dates = new Map<string, string | null>();

/** The last day on which goods may be sold, as YYYY-MM-DD; a month alone means its last day. Null without a date. */
export function expiryDate(expiry: unknown): string | null {
  const text = String(expiry ?? "");
  return dates.get(text) ?? remember(dates, text, readExpiry(text));
}

function readExpiry(text: string): string | null {
  const [, year, month, day] = /^(\d{4})-(\d{2})(?:-(\d{2}))?/.exec(text) ?? [];
  if (!year || Number(month) < 1 || Number(month) > 12) return null;
  const hasDay = Number(day) > 0;
  const date = hasDay
    ? Date.UTC(Number(year), Number(month) - 1, Number(day))
    : Date.UTC(Number(year), Number(month), 0);
  return new Date(date).toISOString().slice(0, 10);
}

/** Whether two expiries are one, however each is written: 2028-05 ends on the 31st. */
export const isSameExpiry = (one: unknown, other: unknown): boolean => lastDayOrText(one) === lastDayOrText(other);

const lastDayOrText = (expiry: unknown): string => expiryDate(expiry) ?? String(expiry ?? "");

/** Whether goods may no longer be sold on a day (YYYY-MM-DD). Without an expiry date they never expire. */
export function isExpired(expiry: unknown, day: string): boolean {
  const last = expiryDate(expiry);
  return last !== null && last < day;
}

/** The days from a day (YYYY-MM-DD) to the expiry: 0 on the last day, below 0 afterwards. Null without a date. */
export function daysToExpiry(expiry: unknown, day: string): number | null {
  const last = expiryDate(expiry);
  return last === null ? null : (Date.parse(last) - Date.parse(day)) / DAY;
}

/** "Exp 06/2025"; the empty text without a date. */
export function expiryText(expiry: unknown): string {
  const [year, month] = expiryDate(expiry)?.split("-") ?? [];
  return year ? `Exp ${month}/${year}` : "";
}
