/*
 * Keeps the search text, the filtered list of bills and its pages, and decides what Enter opens.
 * Typing reaches the list only after a pause, while Enter first tries the text as a bill number
 * and can apply the filter at once. A bill found by number goes through `open`, which turns away
 * one that is fully returned; the pick from the list skips such bills itself.
 */
import { useEffect, useMemo, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import type { TimedSale } from "../../core/providers/orders";
import { showFailure } from "../../core/showFailure";
import { showToast } from "../../core/showToast";
import { heldSalesFrom } from "../../core/store/historyQueries";
import { useSalesRange } from "../../core/store/historyRange";
import { usePagination } from "../../frame/kit";
import { oldInvoiceNumber } from "../../printing";
import { isFullyReturned } from "../rules/returnsOfBills";
import { newestFirst, useFoundBills } from "./billSearch";
import { findBill } from "./findBill";

export const BILLS_ON_PAGE = 20;
const SETTLE_MS = 250;

interface Inputs {
  onSelect(bill: TimedSale): void;
  /** Finds a bill on the shop server. */
  lookup?(invoiceId: string): Promise<TimedSale | null>;
}

/** Finds the bill that goods come back from: by its number, or among all bills by what is on them. */
export function useBillFinder({ onSelect, lookup }: Inputs) {
  const [includesOlder, setIncludesOlder] = useState(false);
  const [search, setSearch] = useState("");
  /** The text by which the list is filtered: the search, once the typing pauses. */
  const [filter, setFilter] = useState("");
  // An empty start sets no lower limit, so older bills are included as well.
  const from = includesOlder ? "" : localDay(heldSalesFrom());
  const { orders, loading, error } = useSalesRange(from, "");

  useEffect(() => {
    // Each further keystroke clears the timer, so the list is filtered once, 250 ms after the last
    // one.
    const timer = setTimeout(() => setFilter(search), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [search]);

  const sorted = useMemo(() => newestFirst(orders), [orders]);
  const { found: bills, isDone, finish } = useFoundBills(sorted, filter);
  const paging = usePagination(bills, BILLS_ON_PAGE);

  const open = (bill: TimedSale) => {
    if (isFullyReturned(bill)) showToast.info("This order is already fully returned.");
    else onSelect(bill);
  };

  const askShopServer = async (number: string) => {
    try {
      const bill = await lookup?.(number);
      if (bill) open(bill);
    } catch (failure) {
      showFailure(failure, "Receipt not found on the shop server.");
    }
  };

  return {
    search,
    setSearch(text: string) {
      // This is the state setter from above, not the method calling itself. The page goes back to
      // 1 because a shorter list may not have the current one.
      setSearch(text);
      paging.setPage(1);
    },
    includesOlder,
    includeOlder() {
      setIncludesOlder(true);
      paging.setPage(1);
    },
    bills,
    paging,
    loading,
    isSearching: !isDone,
    error,

    /** Enter: opens the bill of this number, else the newest one that fits. */
    enter(typed = search) {
      const number = typed.trim();
      let exact: TimedSale | undefined;
      try {
        exact = findBill(orders, number);
      } catch (failure) {
        return showFailure(failure, "The bill could not be read. Try again.");
      }
      const isOldNumber = (bill: TimedSale) => bill.id !== exact?.id && oldInvoiceNumber(bill) === number;
      // The same number can mean two different bills, so neither is opened; the filter shows them
      // for a choice.
      if (exact && orders.some(isOldNumber)) {
        setFilter(typed);
        return showToast.info(`${number} is also an old invoice number. Choose the correct bill from the list.`);
      }
      if (exact) return open(exact);
      if (lookup && number && isDone && bills.length === 0) return void askShopServer(number);
      // Enter before the pause is over only applies the filter. Another Enter then opens a bill
      // from the list it gave.
      if (filter !== typed) return setFilter(typed);
      const listed = isDone ? paging.pageItems : finish().slice(0, BILLS_ON_PAGE);
      // Nothing is picked while bills are still loading, as a newer one that fits may yet arrive.
      const newest = loading ? undefined : listed.find((bill) => !isFullyReturned(bill));
      if (newest) onSelect(newest);
    },
  };
}
