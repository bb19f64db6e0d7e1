/*
 * Holds the filters of the inventory and applies them, all but the search, to a list of items.
 * `EVERYTHING` is the unfiltered state that `isFiltered` compares with.
 */
import { type CatalogueItem, type StockStatus, stockStatus } from "../../catalogue";

/** What the inventory is narrowed to. Empty texts stand for everything. */
export interface InventoryFilters {
  search: string;
  category: string;
  brand: string;
  /** "Inactive" are the drafts. */
  draft: "" | "Active" | "Inactive";
  status: StockStatus | "all";
}

export type InventoryView = "product" | "variant" | "size" | "expiry" | "serials";

export const EVERYTHING: InventoryFilters = { search: "", category: "", brand: "", draft: "", status: "all" };

/**
 * Goes by the keys of `EVERYTHING`, so a new filter is covered once it has a default there. Values
 * are compared with `!==`, so they must stay plain texts.
 */
export const isFiltered = (filters: InventoryFilters): boolean =>
  (Object.keys(EVERYTHING) as (keyof InventoryFilters)[]).some((name) => filters[name] !== EVERYTHING[name]);

/**
 * Any status other than "Active" makes a draft, a missing one included.
 */
export const isDraft = ({ status }: Pick<CatalogueItem, "status">): boolean => status !== "Active";

/** The items that pass all filters but the search. */
export function filteredItems(
  items: readonly CatalogueItem[],
  { category, brand, draft, status }: Omit<InventoryFilters, "search">,
): readonly CatalogueItem[] {
  // With nothing to narrow, the same array is returned and not a copy, so its reference stays
  // stable for callers.
  if (!category && !brand && !draft && status === "all") return items;
  return items.filter(
    (item) =>
      (!category || item.category === category) &&
      (!brand || item.brand === brand) &&
      (!draft || isDraft(item) === (draft === "Inactive")) &&
      (status === "all" || stockStatus(item) === status),
  );
}

/** How many items stand how. */
export function countByStatus(items: readonly CatalogueItem[]): Record<InventoryFilters["status"], number> {
  // The keys must match what `stockStatus` returns, since the loop adds to them by that text.
  const counts = { all: items.length, "In Stock": 0, "Low Stock": 0, "Out of Stock": 0 };
  for (const item of items) counts[stockStatus(item)] += 1;
  return counts;
}
