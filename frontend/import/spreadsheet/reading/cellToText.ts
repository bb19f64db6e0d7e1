import { wholeText } from "../../../../shared/import/numberText";
import { roundQty } from "../../../../shared/money/quantities";

const SECOND = 1000;
/** A workbook counts its days from the one after: what stands before them is a time of day alone. */
const BEFORE_DAYS = "1899-12-31";

/** A cell of a workbook as the text that people see in it. */
export function cellToText(value: unknown): string {
  if (value === undefined || value === null) return "";
  if (value instanceof Date) return dateText(value);
  if (typeof value !== "number") return String(value).trim();
  if (!Number.isFinite(value)) return "";
  // A long barcode would lose its last digit.
  return Number.isInteger(value) ? wholeText(value) : String(roundQty(value));
}

/** The reader gives what the clock on the wall showed as a time of London, and half of all minutes a moment too early. */
function dateText(date: Date): string {
  if (Number.isNaN(date.getTime())) return "";
  const [day = "", time = ""] = new Date(Math.round(date.getTime() / SECOND) * SECOND).toISOString().split("T");
  const clock = time.slice(0, 5);
  if (day === BEFORE_DAYS) return clock;
  return time.startsWith("00:00:00") ? day : `${day} ${clock}`;
}
