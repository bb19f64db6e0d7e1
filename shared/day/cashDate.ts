import type { DayCloseRecord } from "../records/dayClose";
import type { BusinessDays } from "./businessDays";

/**
 * The date of a document's row in the cash book. The cash of closed days was counted, and that of coming ones is not
 * there yet: the row keeps the document's date only within the open period.
 */
export function cashDate(date: string, { open, today }: BusinessDays): string {
  return date >= open && date <= today ? date : today;
}

/** Whether the cash of a day was counted, by the closes of its drawer. */
export const isCashCounted = (date: string, closes: readonly Pick<DayCloseRecord, "date">[]): boolean =>
  closes.some((close) => date <= close.date);
