/*
 * Turns the choice made on the screen into proposed labels, using the stored purchases, the
 * catalogue's variants and the stock movements of the chosen days. The proposal stays empty until
 * the days are valid and what the source needs has loaded without an error. Search and unticked
 * goods are applied afterwards, so typing or ticking doesn't count the history again.
 */
import { useMemo } from "react";
import { normalizeSearch } from "../../../shared/searchText";
import { type CatalogueItem, useProducts } from "../../catalogue";
import { useMovesRange } from "../../core/store/historyRange";
import { useStoredList } from "../../core/store/storedState";
import { useCalendarDay } from "../../core/useCalendarDay";
import {
  type HistoryLabels,
  historyInRange,
  historyLabelItems,
  historyProductDetails,
  isReceived,
} from "./historyLabels";
import type { HistoryChoice } from "./useHistoryChoice";

const NOTHING: HistoryLabels = { items: [], skipped: 0 };

/** The labels that the choice proposes. `products` are those of the catalogue that were not removed. */
export function useLabelHistory(products: readonly CatalogueItem[], choice: HistoryChoice) {
  const { source, from, to, purchaseId, excluded, search } = choice;
  const { variantList, loading } = useProducts();
  const purchases = useStoredList("pos_purchases");
  // Days written as year-month-day sort as plain text, so comparing strings is enough; a single
  // day, with `from` equal to `to`, is valid.
  const isValid = from !== "" && to !== "" && from <= to;
  const isAboutStock = source === "stock" && isValid;
  // The movements of today are at hand already: nothing older is read for nothing.
  const today = useCalendarDay();
  // A hook can't be called conditionally, so other sources and invalid days ask for today instead.
  // Their loading state and error are then ignored below.
  const stock = useMovesRange(isAboutStock ? from : today, isAboutStock ? to : today);
  const isLoading = loading || (isAboutStock && stock.loading);
  const error = isAboutStock ? stock.error : undefined;

  const { moves } = stock;
  const { items, skipped } = useMemo(() => {
    if (!isValid || isLoading || error) return NOTHING;
    return historyLabelItems({ source, products, variants: variantList, moves, purchases, from, to, purchaseId });
  }, [isValid, isLoading, error, source, products, variantList, moves, purchases, from, to, purchaseId]);
  // Does not depend on `purchaseId`: the list stays whole after one purchase is picked. `filter`
  // makes a new array, so sorting leaves the stored list as it was.
  const received = useMemo(
    () =>
      purchases
        .filter((purchase) => isReceived(purchase) && historyInRange(purchase.date, from, to))
        .sort((a, b) => b.date.localeCompare(a.date)),
    [purchases, from, to],
  );

  const wanted = normalizeSearch(search);
  // `ticked` comes from all proposed items, not from `shown`: goods hidden by the search still get
  // their labels.
  return {
    isValid,
    isLoading,
    error,
    /** The purchases of the range, the newest first. */
    received,
    proposed: items,
    skipped,
    /** Those that fit the search. */
    shown: items.filter(({ product }) =>
      normalizeSearch(`${product.name} ${historyProductDetails(product)}`).includes(wanted),
    ),
    ticked: items.filter(({ product }) => !excluded.has(product.id)),
  };
}

export type LabelHistory = ReturnType<typeof useLabelHistory>;
