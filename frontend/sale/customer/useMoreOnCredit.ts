import { useMemo } from "react";
import { repriceCart } from "../../../shared/sale/prices";
import { useSaleScreen } from "../draft/SaleScreenContext";
import { useSaleDraft } from "../draft/saleDraft";
import { useSaleFigures } from "../screen/useSaleFigures";

/** How much more the bill would be on credit, for which goods can have a price of their own. */
export function useMoreOnCredit(): number {
  const { exchange, taxEnabled, taxRate } = useSaleScreen();
  const [cart] = useSaleDraft("cart");
  const [wholesale] = useSaleDraft("wholesale");
  const [isTaxed] = useSaleDraft("cartTaxEnabled");
  const [inCash, onCredit] = useMemo(
    () => [repriceCart(cart, wholesale), repriceCart(cart, wholesale, true)] as const,
    [cart, wholesale],
  );
  const terms = { exchange, taxRate, hasTax: taxEnabled && isTaxed };
  return useSaleFigures({ ...terms, cart: onCredit }).due - useSaleFigures({ ...terms, cart: inCash }).due;
}
