import { useLocation } from "react-router";
import type { ProductFilters } from "./useProductList";

/** Where somebody was in the product list. */
interface ListPlace {
  filters: ProductFilters;
  page: number;
}

/** Goes along on the way to a product, so that the list is found again as it was left. */
export interface ListState {
  productList?: ListPlace;
}

export function useListState(): ListState {
  const state = useLocation().state as ListState | null;
  return { productList: state?.productList };
}
