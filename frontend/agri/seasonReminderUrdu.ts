import type { SeasonCreditLine } from "../../shared/agri/seasonCredit";
import { formatMoney } from "../core/text/rupees";

/** The reminder that a farmer gets: what is open of each season, and all that is owed. */
export function seasonReminderUrdu(
  shopName: string,
  farmer: string,
  seasons: readonly SeasonCreditLine[],
  total: number,
): string {
  const open = seasons.filter(({ balance }) => balance > 0);
  return [
    `السلام علیکم ${farmer}،`,
    `${shopName} پر آپ کا ادھار:`,
    ...open.map(({ label, balance, due, overdueDays }) => {
      const passed = overdueDays > 0 ? ` (${overdueDays} دن گزر گئے)` : "";
      return `${label}: ${formatMoney(balance)} — آخری تاریخ ${due}${passed}`;
    }),
    `کل بقایا: ${formatMoney(total)}`,
    "",
    "براہ کرم وقت پر ادائیگی کریں۔ شکریہ",
    shopName,
  ].join("\n");
}
