import { currentBusinessDay } from "./providers/businessDayClient";
import { showToast } from "./showToast";
import { formatDate } from "./text/format";

/**
 * Names a saved record that is of another day than today. The lists open on today or this month, where it would seem lost,
 * and be entered again.
 */
export function sayOtherDay(record: string, date: string): void {
  if (date === currentBusinessDay()) return;
  showToast.info(`${record} is saved for ${formatDate(date)}. If the list doesn't show it, choose “All Time”.`);
}
