import { startOfDay } from "../../../shared/day/businessDay";
import { saleUnit } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";

export const MONTHS = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"] as const;

const NO_DATE = "—";
const timeOfDay = new Intl.DateTimeFormat("en-PK", { hour: "2-digit", minute: "2-digit" });

const grouped = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });
const groupedPaisa = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 2 });

/** An amount in whole rupees: "Rs. 1,250", "-Rs. 40". What is no number counts as 0. */
export function formatMoney(amount: unknown): string {
  const rupees = Math.round(readNumber(amount));
  return `${rupees < 0 ? "-" : ""}Rs. ${grouped.format(Math.abs(rupees))}`;
}

/** The price of one unit, with paisa only where it has some: "Rs. 12.50/kg". */
export function formatUnitPrice(amount: unknown, line?: Pick<CartLine, "unit" | "loose">): string {
  const price = readNumber(amount);
  const unit = line ? saleUnit(line).toLowerCase() : "";
  return `Rs. ${(Number.isInteger(price) ? grouped : groupedPaisa).format(price)}${unit && `/${unit}`}`;
}

function readNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}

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

/** "09:07 PM" */
export const formatTime = (time: Date): string => timeOfDay.format(time);

/** "1 bill", "3 bills", "0 boxes". */
export const howMany = (count: number, one: string, many = `${one}s`): string => `${count} ${count === 1 ? one : many}`;

/** A text with ids in it, for people to read: UUIDs by their first eight digits, returns without the time in them. */
export function readableId(text: string | null | undefined): string {
  return (text ?? "")
    .replace(/\b([0-9a-f]{8})(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\b/gi, "$1")
    .replace(/\bRTN-\d+-([0-9a-z]+)\b/gi, (_id, unique: string) => `RTN-${unique.toUpperCase()}`);
}
