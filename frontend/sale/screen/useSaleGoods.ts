import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import { useProducts } from "../../catalogue";
import { useGodownSettings } from "../../core/settings";
import { READ_MS, showToast } from "../../core/showToast";
import { editProducts } from "../billEdit/editProducts";
import { missingOf, withStock } from "../cart/lineStock";
import type { SaleDraft, SaleNow } from "../draft/saleDraft";
import { useReadyLookups } from "../scan/useReadyLookups";
import { isSaleSaving } from "./saveAlone";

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
    // What is sold now isn't missing from its own bill.
    if (isSaleSaving()) return;
    const now = withStock(cart, products, { hasGodown: godown.enabled, isEditing: billEditing !== null });
    if (now !== cart) sale.set("cart", now);
  }, [billEditing, godown.enabled, sale, cart, products]);

  const [isAsked, ask] = useState(false);
  const say = useEffectEvent(() => {
    ask(false);
    const missing = missingOf(sale.get("cart"), products, godown);
    if (missing.length > 0) showToast.warning(missing.join("\n"), READ_MS);
  });
  // Once it is known what there is.
  const mayAnswer = isAsked && !loading && !error;
  useEffect(() => {
    if (mayAnswer) say();
  }, [mayAnswer]);

  return { products, loading, error, godown, sayMissing: () => ask(true) };
}
