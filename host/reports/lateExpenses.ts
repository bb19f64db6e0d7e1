import type { ShopDatabase } from "../database/engine/types";
import { readValue } from "./daysRecords";

/**
 * Tells of a report whether an expense was entered for its days after it was written: a day late, or at a PC whose drawer nobody
 * counts. To add up the days of every report would take a while, and the next customer waits.
 */
export function lateExpenses(database: ShopDatabase): (report: string) => boolean {
  const expenses = readValue(database, "pos_expenses") ?? [];
  return (report) => {
    const letter = database.queries.reportLetters.lastOf(report);
    // Letters of older versions don't say what they have told.
    if (!letter || letter.profit === null) return false;
    const { first, date: last, made } = letter;
    return expenses.some(({ date, createdAt = "" }) => date >= first && date <= last && Date.parse(createdAt) >= made);
  };
}
