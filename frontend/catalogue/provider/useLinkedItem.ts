import { useEffect, useEffectEvent, useMemo } from "react";
import { useLocation, useSearchParams } from "react-router";
import type { CatalogueItem } from "../../../shared/catalogue/catalogueItem";
import { useProducts } from "./products";

/**
 * Calls back with the item that a link to this screen names by its `sku` or `productId`, as soon as the catalogue has
 * it. Codes of removed goods can belong to others by now, which come first.
 */
export function useLinkedItem(follow: (item: CatalogueItem) => void): void {
  const { products } = useProducts();
  const { state } = useLocation();
  const [address, setAddress] = useSearchParams();
  const sku = address.get("sku");
  const productId = address.get("productId");
  const linked = useMemo(() => {
    const fitting = products.filter((item) => item.sku === sku || String(item.id) === productId);
    return fitting.find(({ deletedAt }) => !deletedAt) ?? fitting[0];
  }, [products, sku, productId]);

  const followOnce = useEffectEvent(() => {
    if (!linked) return;
    follow(linked);
    // Whoever chooses something else and comes back later finds that.
    setAddress({}, { replace: true, state });
  });
  const linkedId = linked?.id;
  useEffect(() => {
    if (linkedId !== undefined) followOnce();
  }, [linkedId]);
}
