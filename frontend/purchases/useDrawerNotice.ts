import { isCashCounted } from "../../shared/day/cashDate";
import { isOfCounter } from "../../shared/day/openPeriod";
import { money } from "../../shared/money/money";
import type { CashEntry } from "../../shared/records/cash";
import type { DayCloseRecord } from "../../shared/records/dayClose";
import type { Purchase } from "../../shared/records/purchase";
import { useAuth } from "../core/auth";
import { readList } from "../core/settings";
import { useStored } from "../core/store/useStored";
import { rupees } from "../core/text/rupees";

type Paid = Pick<Purchase, "id" | "status" | "paymentMode" | "totalCost">;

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

const paidInCash = ({ status, paymentMode, totalCost }: Paid): number =>
  status === "Received" && paymentMode === "Cash" ? totalCost : 0;

/**
 * What today's drawer expects more once a purchase is corrected or, without `corrected`, cancelled: of the cash that was
 * counted on another day, what the purchase doesn't cost any more.
 */
export function expectedMore(
  stored: Paid,
  corrected: Paid | undefined,
  { cash, closes, othersCloses }: Drawers,
  counterId: string | null,
): number {
  const isCounted = (row: CashEntry) => {
    const itsCloses = isOfCounter(row, counterId)
      ? closes
      : othersCloses.filter((close) => close.counterId === row.counterId);
    return isCashCounted(row.date, itsCloses);
  };
  const counted = cash
    .filter((row) => row.documentId === stored.id && isCounted(row))
    .reduce((sum, { direction, amount }) => sum + (direction === "out" ? amount : -amount), 0);
  const paid = corrected ? paidInCash(corrected) : 0;
  return Math.max(0, money(Math.min(paidInCash(stored), counted) - paid));
}

/** Says so before it happens: a supplier may have given the money back, but after a mistake nobody brings any. */
export function useDrawerNotice(counterId: string | null): (stored: Paid, corrected?: Paid) => string {
  const { isShared, user } = useAuth();
  const drawers = useStored(readDrawers);
  const way =
    isShared && user?.role !== "admin"
      ? "let the administrator do this on the server PC"
      : "enter it as Cash Out in the Cash Book";
  return (stored, corrected) => {
    const more = expectedMore(stored, corrected, drawers, counterId);
    return more > 0 ? `Today's drawer will expect ${rupees(more)} more. If no money came back, ${way}.` : "";
  };
}
