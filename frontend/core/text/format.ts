import { startOfDay } from "../../../shared/day/businessDay";

export { formatDate, formatDateTime, MONTHS, toDate } from "../../../shared/day/dateText";
export { howMany } from "../../../shared/money/grouped";

const longDay = new Intl.DateTimeFormat("en-PK", { weekday: "long", day: "numeric", month: "long", year: "numeric" });
const dayOfPc = new Intl.DateTimeFormat();
const timeOfPc = new Intl.DateTimeFormat(undefined, { timeStyle: "medium" });
const timeOfDay = new Intl.DateTimeFormat("en-PK", { hour: "2-digit", minute: "2-digit" });

/** "Sunday, 5 January 2025", of a business day. */
export const formatLongDay = (day: string): string => longDay.format(startOfDay(day));

/** "09:07 PM" */
export const formatTime = (time: Date): string => timeOfDay.format(time).toUpperCase();

/** For spreadsheets, which understand a date only as their own PC writes it. */
export const sheetDate = (time: Date): string => dayOfPc.format(time);
export const sheetTime = (time: Date): string => timeOfPc.format(time);

/** A text with ids in it, for people to read: UUIDs by their first eight digits, returns without the time in them. */
export function readableId(text: string | null | undefined): string {
  return (text ?? "")
    .replace(/\b([0-9a-f]{8})(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\b/gi, "$1")
    .replace(/\bRTN-\d+-([0-9a-z]+)\b/gi, (_id, unique: string) => `RTN-${unique.toUpperCase()}`);
}
