import { useEffect, useMemo, useState } from "react";
import type { SalesFilter } from "../../../shared/bridge/storeChannel";
import { withTimes } from "../../../shared/day/recordTime";
import { sameId } from "../../../shared/ids";
import { billSearchValues } from "../../../shared/sale/billSearch";
import { useGoodsSearch } from "../../catalogue";
import { type TimedSale, useOrders } from "../../core/providers/orders";
import { reachesOlderSales, salesInPieces } from "../../core/store/historyQueries";
import { useSales } from "../../core/store/historyRange";
import { findSaleAsync } from "../../core/store/storeClient";
import { dateInRange, useWhileShown } from "../../kit";
import { useBillPages } from "./useBillPages";
import { useFoundRows } from "./useFoundRows";

/** Which bills a list shows; what is empty leaves it open. */
type BillFilter = Pick<SalesFilter, "statuses" | "paymentMethod" | "isAboveRate"> & {
  from: string;
  to: string;
  search: string;
};

/** The bills of some days, of any age, that fit a search and whatever else is chosen. */
export function useBills({ from, to, search: typed, ...choice }: BillFilter, pageSize: number) {
  const search = useGoodsSearch(typed);
  const { loading: isStarting, ready } = useOrders();
  const { statuses, paymentMethod, isAboveRate } = choice;
  const isOlder = reachesOlderSales(from);
  const days = { businessFrom: from || undefined, businessTo: to || undefined };
  // These are few, and their report needs all of them.
  const older = useSales(isAboveRate && isOlder ? { ...days, isAboveRate } : null);
  const orders = useWhileShown(older.orders);

  const fitting = useMemo(
    () =>
      orders.filter(
        (order) =>
          dateInRange(order.businessDate || order.time, from, to) &&
          (!statuses || statuses.includes(order.status)) &&
          (!paymentMethod || (order.paymentMethod || "Cash") === paymentMethod) &&
          (!isAboveRate || (order.notifiedOverride?.lines.length ?? 0) > 0),
      ),
    [orders, from, to, statuses, paymentMethod, isAboveRate],
  );
  const filter = isOlder && !isAboveRate ? { ...days, ...choice, search, orWithin: true } : null;
  // Whether nothing begins with the text, only the store knows where it is asked.
  const { found, isSearching } = useFoundRows(fitting, search, billSearchValues, !filter);
  const { isPart, isAsking, ...pages } = useBillPages(found, filter, pageSize, [
    from,
    to,
    search,
    statuses,
    paymentMethod,
    isAboveRate,
  ]);
  return {
    ...pages,
    /** The bills at hand that fit: all of them, unless there is a filter for the store. */
    found,
    filter,
    /** Every bill that fits, however many there are. */
    async *readAll() {
      if (!filter) yield found;
      else for await (const piece of salesInPieces(filter)) yield withTimes(piece);
    },
    loading: isStarting || older.loading || isPart,
    isSearching: filter ? isAsking : isSearching,
    error: !isStarting && !ready ? "Sales and returns could not be loaded." : (older.error ?? pages.error),
  };
}

/** An open bill as it is now: what comes back of it shows at once. */
export function useCurrentBill(opened: TimedSale | undefined): TimedSale | undefined {
  const { completedOrders, returns } = useOrders();
  const [stored, setStored] = useState<TimedSale>();
  const isOpened = (bill: TimedSale | undefined) => bill !== undefined && sameId(bill.id, opened?.id);
  const held = opened && completedOrders.find(isOpened);
  const id = held ? undefined : opened?.id;

  // biome-ignore lint/correctness/useExhaustiveDependencies: a return changes its bill
  useEffect(() => {
    let isAwaited = true;
    findSaleAsync(id).then(
      (sale) => isAwaited && sale && setStored(withTimes([sale])[0]),
      // The bill stays as it was opened.
      () => undefined,
    );
    return () => {
      isAwaited = false;
    };
  }, [id, returns]);
  return held ?? (isOpened(stored) ? stored : opened);
}
