/*
 * Holds the filters and the view of the product list and derives its lines from them. Products
 * pass through a chain of memos: deleted ones are dropped, a searcher is built over the rest, and
 * its finds are filtered, grouped into lines and split into pages. The chain is rebuilt only from
 * the step whose input changed, so typing in a search box does not build the searcher again.
 */
import { useMemo, useState } from "react";
import { useAuth } from "../../core/auth";
import { getProductListView, type ProductListView, saveProductListView, useBusinessType } from "../../core/settings";
import { showFailure } from "../../core/showFailure";
import { CATALOGUE_PAGE_SIZE, usePagination, useReadySearch } from "../../kit";
import { useProducts } from "../provider/products";
import { type ListState, useListState } from "./listPlace";
import { countByStatus, fitsStatus, productRows, type StatusFilter } from "./productRows";
import { type ProductSearch, productSearcher } from "./productSearch";

export interface ProductFilters {
  status: StatusFilter;
  /** Empty for all of them. */
  category: string;
  search: ProductSearch;
}

const EVERYTHING: ProductFilters = { status: "all", category: "", search: {} };

/** What the product list shows, page by page. */
export function useProductList() {
  const { products, variantList } = useProducts();
  const { isShared } = useAuth();
  const { productList: left } = useListState();
  // The filters left behind on an earlier visit are only the starting value; later changes live in
  // this state.
  const [filters, setFilters] = useState(left?.filters ?? EVERYTHING);
  const [chosenView, setView] = useState(getProductListView);
  // A shared shop lists single variants whatever was chosen, and the choice itself is kept.
  const view: ProductListView = isShared ? "variant" : chosenView;

  // The memos below depend on this array by identity. Filtering anew on each render would rebuild
  // all of them each time.
  const items = useMemo(() => products.filter(({ deletedAt }) => !deletedAt), [products]);
  // Counted over all items and not the filtered ones, so the numbers stay the same while somebody
  // filters.
  const counts = useMemo(() => countByStatus(items), [items]);
  const has = useMemo(
    () => ({ brand: items.some(({ brand }) => brand), discount: items.some(({ discount }) => discount > 0) }),
    [items],
  );
  const searcher = useMemo(() => productSearcher(items, variantList), [items, variantList]);
  useReadySearch(searcher);
  const rows = useMemo(() => {
    const { status, category, search } = filters;
    // Filtering keeps the order of the search, and lines are grouped only afterwards. A product
    // whose variants fit in part therefore shows just those that do.
    const listed = searcher
      .find(search)
      .filter((item) => (!category || item.category === category) && fitsStatus(item, status));
    return productRows(listed, view);
  }, [searcher, filters, view]);

  const pages = usePagination(rows, CATALOGUE_PAGE_SIZE, [filters, view], left?.page);
  return {
    business: useBusinessType(),
    /** For the way to a product and back. */
    place: { productList: { filters, page: pages.page } } satisfies ListState,
    isShared,
    items,
    counts,
    has,
    filters,
    isFiltered:
      filters.status !== "all" || filters.category !== "" || Object.values(filters.search).some((text) => text.trim()),
    // Replaces whole filters: a new `search` has to bring along the boxes that should stay filled.
    choose: (changes: Partial<ProductFilters>) => setFilters({ ...filters, ...changes }),
    clearFilters: () => setFilters(EVERYTHING),
    view,
    chooseView(next: ProductListView) {
      // The view changes at once and is saved afterwards; if saving fails, a message appears but
      // the view stays.
      setView(next);
      saveProductListView(next).catch((failure) => showFailure(failure, "The view could not be remembered."));
    },
    ...pages,
  };
}
