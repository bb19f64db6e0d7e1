/*
 * Turns values as the Access library gives them into those the import uses. Dates, big integers
 * and single floats are converted by their kind, a list of files passes through, and missing
 * values become null.
 */
import type { Column, Value } from "mdb-reader";
import { dateTimeText } from "../dateText";
import { exactInteger } from "../exactInteger";
import type { SourceValue } from "../importSource";
import { shortestFloat } from "../shortestFloat";
import { isAttachments } from "./attachments";

export function toSourceValue(value: Value | undefined, type: Column["type"]): SourceValue {
  if (value === undefined || value === null) return null;
  if (value instanceof Date) return dateTimeText(value.getTime()) ?? null;
  if (typeof value === "bigint") return exactInteger(value);
  if (typeof value === "number" && type === "float") return shortestFloat(value);
  if (typeof value === "string" && type === "datetimextended") return extendedDateText(value);
  // Any other list throws, which readCell in openAccessTable turns into an empty cell.
  if (Array.isArray(value) && !isAttachments(value)) throw new Error("Unsupported complex Access value.");
  return value;
}

/** The library writes 2024.12.31 20:00:00.000000000 and takes the year from this PC's own time, here already 2025. */
function extendedDateText(text: string): string | null {
  const [year = 0, month = 0, day = 0, hour, minute, second, nanoseconds = 0] = text.split(/[. :]/).map(Number);
  // At UTC+5 the text 2025.12.31 20:00 fails for 2025, since that moment is locally 2026 already;
  // 2024 gives local 2025 and is taken.
  const dates = [year, year - 1, year + 1].map(
    (candidate) => new Date(Date.UTC(candidate, month - 1, day, hour, minute, second, nanoseconds / 1e6)),
  );
  const date = dates.find((candidate) => candidate.getFullYear() === year);
  return (date && dateTimeText(date.getTime())) ?? null;
}
