/*
 * Works out the credit in a close's totals by adding up its sales again. The sales of its days are
 * read, cut down to one counter together with the returns, and summed for the scope the close
 * shows. If `countedBefore` finds a part that an earlier close has counted, the credit of that
 * part is taken off. The result stays undefined while the sales load.
 */
import { useMemo } from "react";
import { startOfDay } from "../../../shared/day/businessDay";
import { type CloseScope, countedBefore, dayTotalSummary, shownScope } from "../../../shared/day/dayCloseTotals";
import { firstDayOf, ofCounter } from "../../../shared/day/openPeriod";
import { money } from "../../../shared/money/money";
import type { DayCloseRecord } from "../../../shared/records/dayClose";
import { useOrders } from "../../core/providers/orders";
import { useSalesRange } from "../../core/store/historyRange";

/**
 * What was sold on account on a closed day since the close `before`, which its totals don't keep. Nothing while the sales are
 * still read.
 */
export function useCreditGiven(
  close: DayCloseRecord,
  before: DayCloseRecord | undefined,
  counterId: string | null,
): number | undefined {
  // Without `periodFrom`, `Date.parse("")` gives NaN, and `||` falls back to the start of the open
  // date.
  const { date, firstDate: openDate = date, periodFrom = "" } = close;
  const firstDay = firstDayOf({ openDate, from: Date.parse(periodFrom) || startOfDay(openDate) });
  const { orders, loading } = useSalesRange(firstDay, close.leavesDayOpen ? (close.nextBusinessDate ?? date) : date);
  const { returns } = useOrders();
  return useMemo(() => {
    if (loading) return undefined;
    const own = ofCounter({ sales: orders, returns, cash: [], expenses: [] }, counterId);
    const given = (scope: CloseScope) => dayTotalSummary(scope, own.sales, own.returns).credit;
    const counted = countedBefore(close, before);
    return money(given(shownScope(close)) - (counted ? given(counted) : 0));
  }, [close, before, counterId, orders, returns, loading]);
}
