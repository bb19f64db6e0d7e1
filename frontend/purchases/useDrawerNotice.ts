import { isCashCounted, meansToday } from "../../shared/day/cashDate";
import { isOfCounter } from "../../shared/day/openPeriod";
import { money } from "../../shared/money/money";
import type { CashEntry } from "../../shared/records/cash";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { Purchase } from "../../shared/records/purchase";
import { useBusinessDays } from "../core/providers/businessDayClient";
import { readList } from "../core/settings";
import { useStored } from "../core/store/useStored";
import { rupees } from "../core/text/rupees";
import { earlierDrawerText, useIsCashierAtCounter } from "../customers";

type Paid = Pick<Purchase, "id" | "date" | "status" | "paymentMode" | "totalCost">;

/** The cash book, and the closes that tell which of its cash was counted. */
interface Drawers {
  cash: readonly CashEntry[];
  closes: readonly DayCloseRecord[];
  othersCloses: readonly DayCloseRecord[];
}

const readDrawers = (): Drawers => ({
  cash: readList("pos_cash_txns"),
  closes: readList("pos_day_closes"),
  othersCloses: readList("mc_counter_day_closes"),
});

const paidInCash = (purchase: Paid | undefined): number =>
  purchase?.status === "Received" && purchase.paymentMode === "Cash" ? purchase.totalCost : 0;

/** Whether a row of the cash book was counted, by the closes of its own drawer. */
function isCounted(row: CashEntry, { closes, othersCloses }: Drawers, counterId: string | null): boolean {
  const itsCloses = isOfCounter(row, counterId)
    ? closes
    : othersCloses.filter((close) => close.counterId === row.counterId);
  return isCashCounted(row, itsCloses);
}

/**
 * What today's drawer expects more once a purchase is corrected or, without `corrected`, cancelled: of the cash that was
 * counted on another day, what the purchase doesn't cost any more.
 */
export function expectedMore(
  stored: Paid,
  corrected: Paid | undefined,
  drawers: Drawers,
  counterId: string | null,
): number {
  const counted = drawers.cash
    .filter((row) => row.documentId === stored.id && isCounted(row, drawers, counterId))
    .reduce((sum, { direction, amount }) => sum + (direction === "out" ? amount : -amount), 0);
  return Math.max(0, money(Math.min(paidInCash(stored), counted) - paidInCash(corrected)));
}

/**
 * What today's drawer expects less once a purchase of a closed day is saved: its cash is taken out today. What a stored one
 * has cost already is no more news.
 */
export function expectedLess(
  stored: Paid | undefined,
  saved: Paid,
  drawers: Drawers,
  { counterId, open }: { counterId: string | null; open: string },
): number {
  if (saved.date >= open) return 0;
  // Lines that were entered by hand belong to no document, and so does a purchase that is new.
  const last = stored && drawers.cash.findLast((row) => row.documentId === stored.id);
  // Another counter's drawer has paid it, and is put right itself until it is counted.
  if (last && !isOfCounter(last, counterId) && !isCounted(last, drawers, counterId)) return 0;
  return Math.max(0, money(paidInCash(saved) - paidInCash(stored)));
}

/**
 * Says so before it happens: a supplier may have given the money back, but after a mistake nobody brings any; and what
 * yesterday's drawer has paid could be taken out of today's.
 */
export function useDrawerNotice(counterId: string | null): (stored: Paid | undefined, saved?: Paid) => string {
  const isCashierAtCounter = useIsCashierAtCounter();
  const drawers = useStored(readDrawers);
  const { open } = useBusinessDays();
  const way = isCashierAtCounter
    ? "let the administrator do this on the server PC"
    : "enter it as Cash Out in the Cash Book";
  return (stored, saved) => {
    const more = stored ? expectedMore(stored, saved, drawers, counterId) : 0;
    if (more > 0) return `Today's drawer will expect ${rupees(more)} more. If no money came back, ${way}.`;
    const less =
      saved && !meansToday(saved.date, Date.now()) ? expectedLess(stored, saved, drawers, { counterId, open }) : 0;
    return less > 0 ? earlierDrawerText("out", less, isCashierAtCounter) : "";
  };
}
