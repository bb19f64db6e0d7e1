/*
 * Loads the purchases and makes of them what the list shows: rows narrowed by status, dates and
 * search, cut into pages, with totals beside them. The filters are state of this hook and act on
 * the rows alone, while the figures are taken from all purchases loaded.
 */
import { useMemo, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { wholePaisa } from "../../../shared/money/money";
import type { Purchase } from "../../../shared/records/purchase";
import { useGoodsSearch } from "../../catalogue";
import { desktopMessage } from "../../core/desktopMessage";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { type Source, useLoaded } from "../../core/providers/useLoaded";
import { sharedRowsAsync } from "../../core/store/storeClient";
import { dateInRange, useDateRange, usePagination } from "../../kit";
import { foundPurchases, NO_SEARCH } from "./purchaseSearch";

const PAGE_SIZE = 25;

/**
 * Starts as an empty list, so readers have to look at `loading` before they take it for a shop
 * without purchases.
 */
const PURCHASES: Source<readonly Purchase[]> = {
  keys: ["pos_purchases"],
  initial: [],
  load: () => sharedRowsAsync("pos_purchases"),
  failed: (cause) => desktopMessage(cause, "Purchases could not be loaded."),
};

export type StatusFilter = Purchase["status"] | "All";

/** What the purchases list shows, page by page. */
export function usePurchaseList() {
  const { value: purchases, loading, error } = useLoaded(PURCHASES);
  const [search, setSearch] = useState(NO_SEARCH);
  const [status, setStatus] = useState<StatusFilter>("All");
  // This text takes the place of the typed one in the filter below, while the search box keeps
  // what was typed.
  const query = useGoodsSearch(search.query);
  const range = useDateRange("month");
  const { from, to } = range;

  // Status and dates come first because the text search looks inside words only when nothing
  // begins with the text. A purchase that is filtered out here can't keep that second look from
  // happening.
  const rows = useMemo(
    () =>
      foundPurchases(
        purchases.filter(
          (purchase) => (status === "All" || purchase.status === status) && dateInRange(purchase.date, from, to),
        ),
        { ...search, query },
      ),
    [purchases, status, from, to, search, query],
  );
  const pages = usePagination(rows, PAGE_SIZE, [status, from, to, search, query]);

  // Purchases are dated with it: at one in the morning of the first, the month is still the old one.
  const month = (useBusinessDay() || localDay(new Date())).slice(0, 7);
  return {
    purchases,
    loading,
    error,
    figures: useMemo(() => purchaseTotals(purchases, month), [purchases, month]),
    search,
    setSearch: setSearch,
    status,
    setStatus: (chosen: StatusFilter) => setStatus(chosen),
    range,
    ...pages,
  };
}

/** What all purchases come to, and those of a month such as "2025-03". Cancelled ones cost nothing. */
export function purchaseTotals(purchases: readonly Purchase[], month: string) {
  // Money is summed in whole paisa, since fractions drift when added: 0.1 + 0.2 is not exactly
  // 0.3. The sums become rupees again at the end, so 44,000 paisa return as 440.
  let inMonth = 0;
  let all = 0;
  let pending = 0;
  for (const { status, date, totalCost } of purchases) {
    // Skips the money and the pending count, but `count` is the length of the whole list and still
    // includes cancelled purchases.
    if (status === "Cancelled") continue;
    const paisa = wholePaisa(totalCost);
    all += paisa;
    // Dates begin with year and month, so "2026-03-02" belongs to "2026-03".
    if (date.startsWith(month)) inMonth += paisa;
    if (status === "Pending") pending += 1;
  }
  return { count: purchases.length, pending, inMonth: inMonth / 100, all: all / 100 };
}
