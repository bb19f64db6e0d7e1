import { useMemo } from "react";
import type { CartLine } from "../../../shared/records/sale";
import { billFigures } from "../../../shared/sale/billFigures";
import { type SaleDraft, useSaleDraft } from "../draft/saleDraft";
import type { useSaleState } from "./useSaleState";

type State = Pick<ReturnType<typeof useSaleState>, "cart" | "exchange" | "hasTax" | "taxRate">;

/** What the sale comes to, with the quantity that is being typed: no total is shown that isn't charged. */
export function useSaleFigures(
  { cart, exchange, hasTax, taxRate }: State,
  asTyped: (typed: NonNullable<SaleDraft["typedQuantity"]>) => readonly CartLine[],
) {
  const [typed] = useSaleDraft("typedQuantity");
  const [discountInput] = useSaleDraft("discountInput");
  const [splitAmounts] = useSaleDraft("splitAmounts");
  const shown = typed ? asTyped(typed) : cart;
  const taxPercent = hasTax ? taxRate : 0;
  const exchangeAmount = exchange?.amount ?? 0;
  return useMemo(
    () => billFigures({ cart: shown, discountInput, taxPercent, exchangeAmount, splitAmounts }),
    [shown, discountInput, taxPercent, exchangeAmount, splitAmounts],
  );
}
