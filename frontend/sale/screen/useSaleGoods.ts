import { useLayoutEffect, useMemo } from "react";
import { useProducts } from "../../catalogue";
import { useGodownSettings } from "../../core/settings";
import { editProducts } from "../billEdit/editProducts";
import type { SaleDraft, SaleNow } from "../draft/saleDraft";
import { useReadyLookups } from "../scan/useReadyLookups";
import { withDeliveries, withoutDeliveries } from "./godownDelivery";

interface Inputs extends Pick<SaleDraft, "cart" | "billEditing"> {
  sale: SaleNow;
}

/** The catalogue as this sale sees it, and the godown that its lines may be delivered from. */
export function useSaleGoods({ sale, cart, billEditing }: Inputs) {
  const { products: stored, loading, error } = useProducts();
  const godown = useGodownSettings();
  const products = useMemo(() => editProducts(stored, billEditing), [stored, billEditing]);
  useReadyLookups(products);

  useLayoutEffect(() => {
    if (billEditing) return;
    const placed = godown.enabled ? withDeliveries(cart, products) : withoutDeliveries(cart);
    if (placed !== cart) sale.set("cart", placed);
  }, [billEditing, godown.enabled, sale, cart, products]);

  return { products, loading, error, godown };
}
