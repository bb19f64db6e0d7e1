import { useMemo, useState } from "react";
import type { SalesFilter } from "../../../shared/bridge/storeChannel";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { useSalesPage } from "../../core/store/salesLists";
import { useWhileShown } from "../../kit";

/**
 * A list of bills, page by page. The bills at hand are shown at once; with a filter, the store's own pages, which hold
 * bills of any age, take their place.
 */
export function useBillPages(atHand: readonly TimedSale[], filter: SalesFilter | null, pageSize: number) {
  const [asked, setPage] = useState(1);
  const answer = useSalesPage(filter && { filter, page: asked, pageSize }, useSalesVersion());
  const found = answer.value;
  const count = found?.count ?? atHand.length;
  const pageCount = Math.max(1, Math.ceil(count / pageSize));
  const page = Math.min(asked, pageCount);
  const pageItems = useMemo(
    () => found?.sales ?? atHand.slice((page - 1) * pageSize, page * pageSize),
    [found, atHand, page, pageSize],
  );
  return {
    count,
    page,
    pageCount,
    setPage,
    pageItems,
    /** Only the bills at hand are there yet. */
    isPart: filter !== null && !found && !answer.hasFailed,
    /** The store is still looking for what is wanted now. */
    isAsking: filter !== null && !answer.isCurrent,
    /** Why older bills are missing. */
    error: answer.hasFailed ? "Sales history could not be loaded. Refresh and retry." : "",
  };
}

/** Another value after every change of the sales or the returns, while the screen is shown. */
export function useSalesVersion(): unknown {
  const { completedOrders, returns } = useOrders();
  return useWhileShown(useMemo(() => ({ completedOrders, returns }), [completedOrders, returns]));
}
