import { useMemo } from "react";
import { useAttributes } from "./attributes";
import { useProducts } from "./products";

/** What goods are picked by: the shop's categories, and those that only goods of an old program name. */
export function useCategoryNames(): readonly string[] {
  const { categories } = useAttributes();
  const { productList } = useProducts();
  return useMemo(() => {
    const named = productList.filter(({ category, deletedAt }) => category && !deletedAt);
    return [...new Set([...categories, ...named.map(({ category }) => category)])];
  }, [categories, productList]);
}
