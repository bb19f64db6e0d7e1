import { startOfDay } from "./businessDay";

export const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"] as const;

/** The month, 1 to 12, that a name such as "May", "SEPT" or "march" means; 0 for any other text. */
export const monthNumber = (name: string): number =>
  MONTHS.findIndex((month) => month.toLowerCase() === name.slice(0, 3).toLowerCase()) + 1;

const NO_DATE = "—";

/** The moment that a stored date or time means; a date alone is local midnight, so that its day never shifts. */
export function toDate(value: Date | string | number | null | undefined): Date | null {
  if (value == null || value === "") return null;
  const isDay = typeof value === "string" && /^\d{4}-\d{2}-\d{2}$/.test(value);
  const date = value instanceof Date ? value : new Date(isDay ? startOfDay(value) : value);
  return Number.isNaN(date.getTime()) ? null : date;
}

/** "5 Jan 2025", on every PC alike. */
export function formatDate(value: Parameters<typeof toDate>[0]): string {
  const date = toDate(value);
  return date ? `${date.getDate()} ${MONTHS[date.getMonth()]} ${date.getFullYear()}` : NO_DATE;
}

/** "5 Jan 2025, 9:07 PM". A bill made after midnight can still count on the day before: then that date is shown. */
export function formatDateTime(value: Parameters<typeof toDate>[0], businessDate?: string | null): string {
  const time = toDate(value);
  if (!time) return NO_DATE;
  const hours = time.getHours();
  const minutes = String(time.getMinutes()).padStart(2, "0");
  return `${formatDate(businessDate || time)}, ${hours % 12 || 12}:${minutes} ${hours < 12 ? "AM" : "PM"}`;
}

const momentFormat = new Intl.DateTimeFormat("en-GB", {
  day: "numeric",
  month: "short",
  hour: "numeric",
  minute: "2-digit",
  hourCycle: "h12",
});

/** "14 Mar, 9:30 pm" */
export const momentText = (time: string) => momentFormat.format(new Date(time));
