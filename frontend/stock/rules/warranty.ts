/*
 * Counts the days until a warranty's last day and writes that day with the day first.
 */
import { localDay } from "../../../shared/day/businessDay";

const DAY_MS = 86_400_000;

/** 0 on the last day, below 0 afterwards. */
export function warrantyDaysLeft(until: string, today = localDay(new Date())): number {
  // Dates without a time parse as UTC midnights, so whole days result.
  return (Date.parse(until) - Date.parse(today)) / DAY_MS;
}

/** 2025-03-09 as 09-03-2025. */
export function warrantyText(until: string): string {
  return until.split("-").reverse().join("-");
}
