/*
 * Holds the filters and view of the inventory screen and derives from them what it lists. Products
 * lose their deleted entries, go through the search and then the filters, and are grouped into
 * rows and cut into pages. Each step is memoized on the one before, so a change reruns only what
 * follows it. The address sets the first state, and a later change of its `stock` value is applied
 * on top.
 */
import { useMemo, useState } from "react";
import { useSearchParams } from "react-router";
import {
  type CatalogueItem,
  goodsSearcher,
  type ProductRow,
  productRows,
  useProducts,
  withOthersInBox,
} from "../../catalogue";
import { CATALOGUE_PAGE_SIZE, usePagination, useReadySearch, useWhileShown } from "../../kit";
import { openedState, returnAddress, withStockLink } from "./inventoryAddress";
import {
  countByStatus,
  EVERYTHING,
  filteredItems,
  type InventoryFilters,
  type InventoryView,
  isFiltered,
} from "./inventoryFilters";

/**
 * One shared array, so that views without rows get the same reference on each render.
 */
const NO_ROWS: readonly ProductRow[] = [];

const searchedValues = ({ name, sku, barcode, gtin, serial, price }: CatalogueItem) => [
  name,
  sku,
  barcode,
  gtin,
  serial,
  price,
];

/** The shop's goods, how the screen is set, and which of them it lists. */
export function useInventory() {
  const catalogue = useProducts();
  const products = useWhileShown(catalogue.products);
  const [address] = useSearchParams();
  // The function runs on the first render only; later address changes reach the state through
  // `stockLink` below.
  const [state, setState] = useState(() => openedState(address));
  const { filters, view } = state;

  const stockLink = address.get("stock");
  const [followedLink, setFollowedLink] = useState(stockLink);
  // Setting state while rendering makes React render again at once, before the old list is shown.
  // `followedLink` must be updated too, or the condition would stay true and the renders would
  // never end. Filters chosen afterwards stay until the link changes again.
  if (stockLink !== followedLink) {
    setFollowedLink(stockLink);
    setState(withStockLink(state, stockLink));
  }

  const items = useMemo(() => products.filter(({ deletedAt }) => !deletedAt), [products]);
  const about = useMemo(() => aboutItems(items), [items]);
  const searcher = useMemo(() => goodsSearcher(items, searchedValues), [items]);
  useReadySearch(searcher);
  const found = useMemo(
    () => withOthersInBox(searcher.find(filters.search), products, filters.search),
    [searcher, products, filters.search],
  );
  const listed = useMemo(() => filteredItems(found, filters), [found, filters]);
  // Only these two views are made of product rows; for the others the pages are empty and `listed`
  // is what counts.
  const rows = useMemo(
    () => (view === "product" || view === "variant" ? productRows(listed, view) : NO_ROWS),
    [listed, view],
  );

  return {
    /** All of them. */
    items,
    /** Why they could not be read. */
    error: catalogue.error,
    ...about,
    filters,
    view,
    /** Those that fit the filters, the best names first. */
    listed,
    ...usePagination(rows, CATALOGUE_PAGE_SIZE),
    isFiltered: isFiltered(filters),
    // Starts from the filters of this render, so changes that belong together go into one call; of
    // two calls in one event, the second would replace the first.
    choose: (changes: Partial<InventoryFilters>) => setState({ view, filters: { ...filters, ...changes } }),
    clearFilters: () => setState({ view, filters: EVERYTHING }),
    chooseView: (next: InventoryView) => setState({ filters, view: next }),
    // Sets search and view in one step for the same reason.
    showVariantsOf: (name: string) => setState({ filters: { ...filters, search: name }, view: "variant" }),
    returnTo: returnAddress(state),
  };
}

export type InventoryList = ReturnType<typeof useInventory>;

/** What the screen offers depends on what there is, whatever is filtered. */
function aboutItems(items: readonly CatalogueItem[]) {
  // Drops repeats and empty names. The plain sort goes by character code, so "Zip" comes before
  // "apple".
  const sorted = (names: readonly string[]) => [...new Set(names)].filter(Boolean).sort();
  return {
    counts: countByStatus(items),
    categories: sorted(items.map(({ category }) => category)),
    brands: sorted(items.map(({ brand }) => brand)),
    hasLabels: items.some(({ variantLabel }) => variantLabel),
    hasSizes: items.some(({ size }) => size),
    hasExpiry: items.some(({ expiry }) => expiry),
    hasSerials: items.some(({ serial }) => serial),
  };
}
