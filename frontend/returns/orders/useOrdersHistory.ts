import { useMemo, useState } from "react";
import { isOrderCancellation } from "../../../shared/sale/cancellations";
import { type TimedReturn, type TimedSale, useOrders } from "../../core/providers/orders";
import type { SearchValue } from "../../core/text/searchMatching";
import { dateInRange, useDateRange, usePagination, useWhileShown } from "../../frame/kit";
import { returnNumber } from "../../printing";
import { useFoundRows } from "../history/useFoundRows";
import { saleSearchValues, useSalesOfDays } from "../history/useSalesOfDays";
import { isFullyReturned, returnsByBill } from "../rules/returnsOfBills";

export const PAGE_SIZE = 50;
export type OrdersTab = "completed" | "returns" | "cancelled";

/** The sales, returns and cancelled bills of some days, and those of them that a search finds. */
export function useOrdersHistory(askedOrder: string) {
  const [tab, setTab] = useState<OrdersTab>("completed");
  const [search, setSearch] = useState(askedOrder);
  const range = useDateRange(askedOrder ? "all" : "today");
  const { from, to } = range;
  const sales = useSalesOfDays(from, to, search);
  const orders = useWhileShown(sales.orders);
  const returns = useWhileShown(useOrders().returns);

  const kept = useMemo(
    () => orders.filter((order) => !isFullyReturned(order) && isOfDays(order, from, to)),
    [orders, from, to],
  );
  const completed = useFoundRows(kept, search, saleSearchValues);
  const takenBack = useMemo(() => returns.filter((record) => isOfDays(record, from, to)), [returns, from, to]);
  const records = useFoundRows(takenBack, search, returnSearchValues);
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
    completed: { rows: completed.found, ...usePagination(completed.found, PAGE_SIZE) },
    returned: { rows: returned, ...usePagination(returned, PAGE_SIZE) },
    cancelled,
    /** What came back of each bill. */
    givenBack: useMemo(() => returnsByBill(returns), [returns]),
    /** All sales at hand, by which an open one stays up to date. */
    orders,
    loading: sales.loading,
    isSearching: completed.isSearching || records.isSearching,
    error: sales.error,
  };
}

const isOfDays = ({ businessDate, time }: Pick<TimedSale, "businessDate" | "time">, from: string, to: string) =>
  dateInRange(businessDate || time, from, to);

function returnSearchValues({ id, originalOrderId, returnedBy, reason, items }: TimedReturn): SearchValue[] {
  const goods = items.flatMap(({ name, sku, barcode }) => [name, sku, barcode]);
  return [id, returnNumber(id), originalOrderId, returnedBy, reason, ...goods];
}
