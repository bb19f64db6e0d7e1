import { useMemo, useState } from "react";
import type { SaleStatus } from "../../../shared/records/sale";
import { returnsByBill } from "../../../shared/returns/returnsOfBills";
import { isOrderCancellation } from "../../../shared/sale/cancellations";
import { useGoodsSearch } from "../../catalogue";
import { type TimedReturn, useOrders } from "../../core/providers/orders";
import type { SearchValue } from "../../core/text/searchMatching";
import { dateInRange, useDateRange, usePagination, useWhileShown } from "../../kit";
import { returnNumber } from "../../printing";
import { useBills } from "../history/useBills";
import { useFoundRows } from "../history/useFoundRows";

export const PAGE_SIZE = 50;
export type OrdersTab = "completed" | "returns" | "cancelled";
/** Of the others, everything has come back. */
const OPEN: SaleStatus[] = ["completed", "partially_returned"];

/** The sales, returns and cancelled bills of some days, and those of them that a search finds. */
export function useOrdersHistory(askedOrder: string) {
  const [tab, setTab] = useState<OrdersTab>("completed");
  const [search, setSearch] = useState(askedOrder);
  const range = useDateRange(askedOrder ? "all" : "today");
  const { from, to } = range;
  const completed = useBills({ from, to, search, statuses: OPEN }, PAGE_SIZE);
  const returns = useWhileShown(useOrders().returns);

  const takenBack = useMemo(
    () => returns.filter(({ businessDate, time }) => dateInRange(businessDate || time, from, to)),
    [returns, from, to],
  );
  const records = useFoundRows(takenBack, useGoodsSearch(search), returnSearchValues);
  const { cancelled, returned } = useMemo(
    () => ({
      cancelled: records.found.filter(isOrderCancellation),
      returned: records.found.filter((record) => !isOrderCancellation(record)),
    }),
    [records.found],
  );

  return {
    tab,
    setTab,
    search,
    setSearch,
    range,
    completed,
    returned: usePagination(returned, PAGE_SIZE, [from, to, search]),
    cancelled,
    /** What came back of each bill. */
    givenBack: useMemo(() => returnsByBill(returns), [returns]),
    loading: completed.loading,
    isSearching: completed.isSearching || records.isSearching,
    error: completed.error,
  };
}

function returnSearchValues({ id, originalOrderId, returnedBy, reason, items }: TimedReturn): SearchValue[] {
  const goods = items.flatMap(({ name, sku, barcode }) => [name, sku, barcode]);
  return [id, returnNumber(id), originalOrderId, returnedBy, reason, ...goods];
}
