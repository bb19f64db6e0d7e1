import { useEffect, useState } from "react";
import { localDay } from "../../../../shared/day/businessDay";
import { mobileSearches } from "../../../../shared/phoneKey";
import type { CartLine, SaleOrder } from "../../../../shared/records/sale";
import { billSearchValues, buyerSearchValues } from "../../../../shared/sale/billSearch";
import { oldInvoiceNumber } from "../../../../shared/sale/importedBills";
import { isFullyReturned } from "../../../../shared/sale/saleStatus";
import { anyOf, normalizeSearch } from "../../../../shared/searchText";
import { linesMatch, searchLines } from "../../../../shared/searchWords";
import { useGoodsSearch } from "../../../catalogue";
import { hasHost } from "../../../core/bridge";
import type { TimedSale } from "../../../core/providers/orders";
import { showFailure } from "../../../core/showFailure";
import { showToast } from "../../../core/showToast";
import { heldSalesFrom, salesInPieces } from "../../../core/store/historyQueries";
import { useSalesRange } from "../../../core/store/historyRange";
import { useBillPages } from "../../history/useBillPages";
import { useFoundRows } from "../../history/useFoundRows";
import { findBill } from "./findBill";

const BILLS_ON_PAGE = 20;
const SETTLE_MS = 250;

const searchValues = (bill: TimedSale) => [...billSearchValues(bill), ...buyerSearchValues(bill)];

interface Inputs {
  onSelect(bill: TimedSale, line?: CartLine): void;
  /** Finds a bill on the shop server. */
  lookup?(invoiceId: string): Promise<TimedSale | null>;
}

/** Finds the bill that goods come back from: by its number, or among all bills by what is on them. */
export function useBillFinder({ onSelect, lookup }: Inputs) {
  const [includesOlder, setIncludesOlder] = useState(false);
  const [search, setSearch] = useState("");
  /** The text by which the list is filtered: the search, once the typing pauses. */
  const [filter, setFilter] = useState("");
  const wanted = anyOf([useGoodsSearch(filter), ...mobileSearches(filter)]);
  const { orders, loading, error } = useSalesRange(localDay(heldSalesFrom()), "");

  useEffect(() => {
    const timer = setTimeout(() => setFilter(search), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [search]);

  // Enter would open another bill than the one whose number was mistyped.
  const orWithin = !/\d/.test(normalizeSearch(filter));
  const { found, isSearching, finish } = useFoundRows(orders, wanted, searchValues, orWithin && !hasHost());
  // A phone comes back after a year: nobody has to know that its bill is none of the recent ones.
  const fitsNoRecent = filter.trim() !== "" && !loading && !isSearching && found.length === 0;
  const isOfAnyAge = includesOlder || fitsNoRecent;
  const ofAnyAge = isOfAnyAge && hasHost() ? { search: wanted, searchesBuyers: true, orWithin } : null;
  const bills = useBillPages(found, ofAnyAge, BILLS_ON_PAGE, [wanted, isOfAnyAge]);
  const isFound = ofAnyAge ? !bills.isAsking : !isSearching;

  /** Who has looked for Panadol types the quantity of the Panadol, wherever it stands on the bill. */
  const select = (bill: TimedSale) => {
    const sought = normalizeSearch(wanted);
    const isSought = ({ name, sku, barcode }: CartLine) => linesMatch(sought, searchLines([name, sku, barcode]));
    onSelect(bill, sought ? bill.items.find(isSought) : undefined);
  };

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

  /** Whether another bill's paper carries this number: of the shop's former program, or of its second PC. */
  const isOldNumber = async (exact: TimedSale) => {
    const number = String(exact.id);
    const isOther = (bill: SaleOrder | TimedSale) => bill.id !== exact.id && oldInvoiceNumber(bill) === number;
    if (!ofAnyAge) return orders.some(isOther);
    for await (const piece of salesInPieces({ search: `=${number}` })) if (piece.some(isOther)) return true;
    return false;
  };

  return {
    search,
    setSearch,
    select,
    isOfAnyAge,
    includeOlder: () => setIncludesOlder(true),
    bills,
    loading: loading || bills.isPart,
    isSearching: !isFound,
    error: error ?? bills.error,

    /** Enter: opens the bill of this number, else the newest one that fits. */
    async enter(typed = search) {
      const number = typed.trim();
      let exact: TimedSale | undefined;
      let isAmbiguous = false;
      try {
        exact = findBill(orders, number);
        isAmbiguous = exact !== undefined && (await isOldNumber(exact));
      } catch (failure) {
        return showFailure(failure, "The bill could not be read. Try again.");
      }
      if (isAmbiguous) {
        setFilter(typed);
        return showToast.info(`${number} is also an old invoice number. Choose the correct bill from the list.`);
      }
      if (exact) return open(exact);
      if (lookup && number && isFound && bills.total === 0) return askShopServer(number);
      if (filter !== typed) return setFilter(typed);
      const listed = isFound || ofAnyAge ? bills.pageItems : finish().slice(0, BILLS_ON_PAGE);
      const isWaiting = loading || (ofAnyAge && !isFound);
      const newest = isWaiting ? undefined : listed.find((bill) => !isFullyReturned(bill));
      if (newest) select(newest);
    },
  };
}
