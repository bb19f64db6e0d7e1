import { startOfDay, validBusinessDate } from "../day/businessDay";
import { grouped } from "../money/grouped";

export const MONTHS = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
] as const;

const days = new Intl.DateTimeFormat("en-PK", { day: "2-digit", month: "short", year: "numeric" });

/** "Rs 1,234.5", and with the sign at the figures: "Rs -300". */
export const currency = (amount: number): string => `Rs ${grouped(amount || 0)}`;

/** An account's balance, with the sign before all of it: "-Rs 300". */
export const balanceText = (balance: number): string => `${balance < 0 ? "-" : ""}${currency(Math.abs(balance))}`;

/** "05-Mar-2025". What can't be read as a date is shown as it stands. */
export function fmtDate(date: string | undefined): string {
  if (!date) return "—";
  const time = validBusinessDate(date) ? startOfDay(date) : Date.parse(date);
  return Number.isNaN(time) ? date : days.format(time);
}

/** "March 2025" */
export const monthText = ({ month, year }: { month: number; year: number }): string =>
  `${MONTHS[month - 1] ?? "—"} ${year}`;

/** "Mar 2025" */
export const shortMonthText = ({ month, year }: { month: number; year: number }): string =>
  `${MONTHS[month - 1]?.slice(0, 3) ?? "—"} ${year}`;
