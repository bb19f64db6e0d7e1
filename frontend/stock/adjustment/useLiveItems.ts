import { useMemo } from "react";
import { type CatalogueItem, useProducts } from "../../catalogue";

/** Everything whose stock can be adjusted. Removed goods stay in the catalogue for old bills alone. */
export function useLiveItems(): readonly CatalogueItem[] {
  const { products } = useProducts();
  return useMemo(() => products.filter(({ deletedAt }) => !deletedAt), [products]);
}
