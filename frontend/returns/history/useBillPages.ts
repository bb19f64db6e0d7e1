import { useMemo } from "react";
import type { SalesFilter } from "../../../shared/bridge/storeChannel";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { useSalesPage } from "../../core/store/salesLists";
import { pagesOf, usePageNumber, useWhileShown } from "../../kit";

/**
 * A list of bills, page by page. The bills at hand are shown at once; with a filter, the store's own pages, which hold
 * bills of any age, take their place. Another choice, of which `filter` may be a part, begins at the first page.
 */
export function useBillPages(
  atHand: readonly TimedSale[],
  filter: SalesFilter | null,
  pageSize: number,
  choice: readonly unknown[] = [],
) {
  const [asked, setPage] = usePageNumber([...choice, ...Object.values(filter ?? {})]);
  const answer = useSalesPage(filter && { filter, page: asked, pageSize }, useSalesVersion());
  const found = answer.value;
  const pages = pagesOf(found?.count ?? atHand.length, pageSize, asked);
  const { page } = pages;
  const pageItems = useMemo(
    () => found?.sales ?? atHand.slice((page - 1) * pageSize, page * pageSize),
    [found, atHand, page, pageSize],
  );
  return {
    ...pages,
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
