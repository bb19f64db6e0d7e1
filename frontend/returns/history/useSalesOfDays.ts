import { useEffect, useMemo, useState } from "react";
import { localDay } from "../../../shared/day/businessDay";
import { sameId } from "../../../shared/ids";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { heldSalesFrom } from "../../core/store/historyQueries";
import { useSalesRange } from "../../core/store/historyRange";
import { findSaleAsync } from "../../core/store/storeClient";
import { withTimes } from "../../core/text/recordTime";
import type { SearchValue } from "../../core/text/searchMatching";
import { oldInvoiceNumber } from "../../printing";

/** What the lists of sales find a bill by. */
export function saleSearchValues(sale: TimedSale): SearchValue[] {
  const { id, total, items } = sale;
  return [id, oldInvoiceNumber(sale), total, ...items.flatMap(({ name, sku, barcode }) => [name, sku, barcode])];
}

/**
 * The sales of some days, of any age, and some others besides. A large shop's whole history takes its time: the bill
 * whose number is searched for is there at once.
 */
export function useSalesOfDays(from: string, to: string, search: string) {
  const { loading: isStarting, ready } = useOrders();
  // Asked for first, ahead of the long answers.
  const searched = useBillsOfNumber(search);
  const { orders, loading, error } = useSalesRange(from, to);
  const all = useMemo(() => withFirst(searched, orders), [orders, searched]);
  const isUnread = !isStarting && !ready;
  // Of days that the screens hold, nothing is missing while the store is asked.
  const lacksDays = !from || from < localDay(heldSalesFrom());
  return {
    orders: all,
    loading: isStarting || (loading && lacksDays),
    error: isUnread ? "Sales and returns could not be loaded." : (error ?? ""),
  };
}

/** These bills before all others, so that a search comes upon them at once. */
function withFirst(first: readonly TimedSale[], orders: readonly TimedSale[]): readonly TimedSale[] {
  if (first.length === 0) return orders;
  const isFirst = (order: TimedSale) => first.some(({ id }) => sameId(id, order.id));
  const known = orders.filter(isFirst);
  const missing = first.filter(({ id }) => !known.some((order) => sameId(order.id, id)));
  return [...known, ...missing, ...orders.filter((order) => !isFirst(order))];
}

const NOTHING: readonly never[] = [];

/** The bills with exactly this number, as typed or in capitals; none for any other text. */
function useBillsOfNumber(typed: string): readonly TimedSale[] {
  const { returns } = useOrders();
  const [bills, setBills] = useState<readonly TimedSale[]>(NOTHING);
  const number = typed.trim();

  // biome-ignore lint/correctness/useExhaustiveDependencies: a return changes its bill
  useEffect(() => {
    let isAwaited = true;
    const numbers = number ? [...new Set([number, number.toUpperCase()])] : [];
    Promise.all(numbers.map(findSaleAsync)).then(
      (found) => {
        const sales = found.filter((sale) => sale !== null);
        if (isAwaited) setBills(sales.length > 0 ? withTimes(sales) : NOTHING);
      },
      // What can't be read is said where the whole range can't.
      () => undefined,
    );
    return () => {
      isAwaited = false;
    };
  }, [number, returns]);
  return bills;
}
