/*
 * Turns byte counts and times into short texts. The two date formats are fixed to US English and
 * name no time zone, so they show the local time of the PC. Sizes go in steps of 1024.
 */
import { grouped } from "../../../shared/money/grouped";
import { toDate } from "../../core/text/format";

const KB = 1024;
const MB = KB ** 2;
const HOUR = { hour: "2-digit", minute: "2-digit" } as const;
const moment = new Intl.DateTimeFormat("en-US", { month: "short", day: "numeric", year: "numeric", ...HOUR });
const comingMoment = new Intl.DateTimeFormat("en-US", { weekday: "short", month: "short", day: "numeric", ...HOUR });

/** "812 B", "4.5 KB", "1.25 MB" */
export function fileSize(bytes: number): string {
  if (bytes < KB) return `${bytes} B`;
  // The unit is chosen before rounding: 1,048,575 bytes still read "1024.0 KB", and one byte more
  // reads "1.00 MB".
  return bytes < MB ? `${(bytes / KB).toFixed(1)} KB` : `${(bytes / MB).toFixed(2)} MB`;
}

/** "Jan 5, 2025, 09:05 PM" */
export function backupTime(iso: string): string {
  const time = toDate(iso);
  // A time that cannot be read shows as a dash, because format would throw on an invalid date.
  return time ? moment.format(time) : "—";
}

/** "Mon, Jan 6, 11:00 PM" */
export const nextTime = (time: Date): string => comingMoment.format(time);

/** "1,024.5 MB" */
export const megabytes = (bytes: number): string => `${grouped(bytes / MB, 1)} MB`;
