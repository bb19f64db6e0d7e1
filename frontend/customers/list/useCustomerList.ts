/*
 * Turns the stored customers and the ledger into what the customer list shows. The customers go
 * through a chain of steps: the deleted ones are left out, the rest are searched, then filtered,
 * then cut into pages. Balances and overdue instalments are worked out beside that chain from the
 * same ledger rows. The filters and the marker are the state held here, and choosing a filter or a
 * page through the result puts the marker back on the first row.
 */
import { useMemo, useState } from "react";
import { customerCodeIndex } from "../../../shared/events/customerCodes";
import { installmentRows } from "../../../shared/sale/installments";
import { useBusinessDay } from "../../core/providers/businessDayClient";
import { useLedger } from "../../core/providers/ledger";
import { useOrders } from "../../core/providers/orders";
import { useStoredList } from "../../core/store/storedState";
import { usePagination, useReadySearch, useWhileShown } from "../../kit";
import { accountsOf } from "../accounts";
import { type CustomerFilters, customerSearcher, filteredCustomers, overdueInstallments } from "./customerRows";
import { useCustomerSalesTotals } from "./useCustomerSalesTotals";

const PAGE_SIZE = 25;

const EVERYONE: CustomerFilters = { search: "", balance: "all", status: "all" };

/** The customers with what is told of them, and the page of them that is shown. */
export function useCustomerList() {
  const customers = useStoredList("pos_customers");
  const txns = useWhileShown(useLedger().txns);
  const { completedOrders: orders, returns } = useWhileShown(useOrders());
  const today = useBusinessDay();
  const [filters, setFilters] = useState(EVERYONE);
  /** The row of the page that Enter takes. */
  const [marker, setMarker] = useState(0);

  // Deleted customers drop out of the search and the count. The codes and names below are built
  // from the full list, so an old payment of a deleted customer can still be labelled.
  const present = useMemo(() => customers.filter(({ deletedAt }) => !deletedAt), [customers]);
  const codes = useMemo(() => customerCodeIndex(customers), [customers]);
  const names = useMemo(() => new Map(customers.map(({ id, name }) => [String(id), name])), [customers]);
  const accounts = accountsOf(txns);
  const instalments = useMemo(() => installmentRows(orders, txns, returns), [orders, txns, returns]);
  const overdue = useMemo(() => overdueInstallments(instalments, today), [instalments, today]);

  const searcher = useMemo(() => customerSearcher(present, codes), [present, codes]);
  useReadySearch(searcher);
  const found = useMemo(() => searcher.find(filters.search), [searcher, filters.search]);
  const rows = useMemo(() => filteredCustomers(found, filters, accounts), [found, filters, accounts]);
  const pages = usePagination(rows, PAGE_SIZE, [filters]);
  const lastRow = pages.pageItems.length - 1;
  // The marker can outlive its row when the page gets shorter: marker 20 on a page of 3 rows
  // becomes 2. On an empty page this is -1, and `marked` is undefined.
  const markedRow = Math.min(marker, lastRow);

  const choose = (changes: Partial<CustomerFilters>) => {
    setFilters({ ...filters, ...changes });
    setMarker(0);
  };
  return {
    customers,
    count: present.length,
    codes,
    names,
    accounts,
    overdue,
    purchases: useCustomerSalesTotals(),
    filters,
    isFiltered: filters.search !== "" || filters.balance !== "all" || filters.status !== "all",
    choose,
    clear: () => choose(EVERYONE),
    ...pages,
    // Stands after the spread of `pages` and so replaces its setPage; before it, the marker would
    // stay where it was.
    setPage(page: number) {
      pages.setPage(page);
      setMarker(0);
    },
    markedRow,
    marked: pages.pageItems[markedRow],
    moveMarker: (step: number) => setMarker(Math.max(0, Math.min(markedRow + step, lastRow))),
  };
}
