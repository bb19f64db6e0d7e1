import { EVERYTHING, type InventoryFilters, type InventoryView } from "./inventoryFilters";

/** How the screen is set: what a link can ask for, and what somebody who leaves for a purchase finds again. */
export interface InventoryState {
  filters: InventoryFilters;
  view: InventoryView;
}

const STATUSES = ["In Stock", "Low Stock", "Out of Stock"] as const;
const DRAFTS = ["Active", "Inactive"] as const;
const LINKED_VIEWS = ["expiry", "variant"] as const;

const oneOf = <Value extends string>(values: readonly Value[], text: string | null): Value | undefined =>
  values.find((value) => value === text);

/** How the screen opens at an address. */
export function openedState(address: URLSearchParams): InventoryState {
  const text = (name: string) => address.get(name) ?? "";
  const state: InventoryState = {
    filters: {
      search: text("search"),
      category: text("category"),
      brand: text("brand"),
      draft: oneOf(DRAFTS, address.get("draft")) ?? "",
      status: oneOf(STATUSES, address.get("status")) ?? "all",
    },
    view: oneOf(LINKED_VIEWS, address.get("view")) ?? "product",
  };
  return withStockLink(state, address.get("stock"));
}

/** Links to what has run out or runs low show all of it, whatever was searched before. */
export function withStockLink(state: InventoryState, stock: string | null): InventoryState {
  const status = ({ low: "Low Stock", alerts: "Low Stock", out: "Out of Stock" } as const)[stock ?? ""];
  if (!status) return state;
  return { filters: { ...EVERYTHING, draft: state.filters.draft, status }, view: "variant" };
}

/** The address that leads back to the screen as it is. */
export function returnAddress({ filters, view }: InventoryState): string {
  const { search, category, brand, draft, status } = filters;
  return `/inventory?${new URLSearchParams({ view, search, category, brand, draft, status })}`;
}
