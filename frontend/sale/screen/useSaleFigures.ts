/*
 * Works out what the sale comes to, from the lines, credit and tax settings it is handed and the
 * discount and split payments it reads from the draft. billFigures does the sums, again only when
 * one of these changes.
 */
import { useMemo } from "react";
import { billFigures } from "../../../shared/sale/billFigures";
import { useSaleDraft } from "../draft/saleDraft";
import type { useSaleState } from "./useSaleState";

type State = Pick<ReturnType<typeof useSaleState>, "cart" | "exchange" | "hasTax" | "taxRate">;

/** What the sale comes to with these lines. */
export function useSaleFigures({ cart, exchange, hasTax, taxRate }: State) {
  const [discountInput] = useSaleDraft("discountInput");
  const [splitAmounts] = useSaleDraft("splitAmounts");
  const taxPercent = hasTax ? taxRate : 0;
  const exchangeAmount = exchange?.amount ?? 0;
  return useMemo(
    () => billFigures({ cart, discountInput, taxPercent, exchangeAmount, splitAmounts }),
    [cart, discountInput, taxPercent, exchangeAmount, splitAmounts],
  );
}
