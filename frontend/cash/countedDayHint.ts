import { isCountedAhead, meansToday } from "../../shared/day/cashDate";
import { money } from "../../shared/money/money";
import type { CashEntry, Expense } from "../../shared/records/cash";
import { openBusinessDay } from "../core/providers/businessDayClient";
import { readList } from "../core/settings";
import { rupees } from "../core/text/rupees";

/** What is to be known of a date before the open day: the drawer of today is right only without its cash. */
export const countedDayHint = (date: string, method: string): string | undefined =>
  method === "cash" && date && date < openBusinessDay() && !meansToday(date, Date.now())
    ? "This day isn't counted any more. For cash of today, choose today's date."
    : undefined;

type Moved = Pick<CashEntry, "date" | "amount"> & Partial<Pick<CashEntry, "direction">> & { by: string };

const leftInDrawer = ({ date, amount, direction, by }: Moved): number => {
  if (by !== "cash" || date < openBusinessDay()) return 0;
  return direction === "in" ? amount : -amount;
};

/**
 * What is to be known before cash is corrected or, without `corrected`, deleted that a close of last evening has counted: mostly
 * no money moves with it, but today's drawer expects so much more or less.
 */
export function countedCashNotice(stored: CashEntry | Expense | undefined, corrected?: Moved): string | undefined {
  if (!stored || corrected?.amount === 0) return undefined;
  if (!readList("pos_day_closes").some((close) => isCountedAhead(stored, close))) return undefined;
  const before = leftInDrawer({ ...stored, by: "method" in stored ? stored.method : stored.paymentMethod });
  const more = money((corrected ? leftInDrawer(corrected) : 0) - before);
  if (more === 0) return undefined;
  return more > 0
    ? `Today's drawer will expect ${rupees(more)} more. If no cash comes in now, enter it as Cash Out in the Cash Book.`
    : `Today's drawer will expect ${rupees(-more)} less. If no cash goes out now, enter it as Cash In in the Cash Book.`;
}
