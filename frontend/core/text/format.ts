import { startOfDay } from "../../../shared/day/businessDay";
import { grouped } from "../../../shared/money/grouped";

export const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"] as const;

const NO_DATE = "—";
const longDay = new Intl.DateTimeFormat("en-PK", { weekday: "long", day: "numeric", month: "long", year: "numeric" });
const dayOfPc = new Intl.DateTimeFormat();
const timeOfPc = new Intl.DateTimeFormat(undefined, { timeStyle: "medium" });
const timeOfDay = new Intl.DateTimeFormat("en-PK", { hour: "2-digit", minute: "2-digit" });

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

/** "Sunday, 5 January 2025", of a business day. */
export const formatLongDay = (day: string): string => longDay.format(startOfDay(day));

/** "09:07 PM" */
export const formatTime = (time: Date): string => timeOfDay.format(time).toUpperCase();

/** For spreadsheets, which understand a date only as their own PC writes it. */
export const sheetDate = (time: Date): string => dayOfPc.format(time);
export const sheetTime = (time: Date): string => timeOfPc.format(time);

/** "1 bill", "3,000 bills", "0 boxes". */
export const howMany = (count: number, one: string, many = `${one}s`): string =>
  `${grouped(count)} ${count === 1 ? one : many}`;

/** A text with ids in it, for people to read: UUIDs by their first eight digits, returns without the time in them. */
export function readableId(text: string | null | undefined): string {
  return (text ?? "")
    .replace(/\b([0-9a-f]{8})(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\b/gi, "$1")
    .replace(/\bRTN-\d+-([0-9a-z]+)\b/gi, (_id, unique: string) => `RTN-${unique.toUpperCase()}`);
}
