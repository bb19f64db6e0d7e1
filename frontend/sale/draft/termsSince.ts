import type { SaleToBill } from "../../../shared/sale/saleToBill";
import { NO_SPLIT, SPLIT_TENDERS } from "../../../shared/sale/splitPayments";
import type { SaleDraft, SaleNow } from "./saleDraft";

/** The discount and the payments that were typed since a sale was completed, while it was still on the screen. */
export function termsSince(
  { get }: SaleNow,
  sold: Pick<SaleToBill, "discountInput" | "showSplit" | "splitAmounts">,
): Pick<SaleDraft, "discountInput" | "showSplit" | "splitAmounts"> {
  const [discount, amounts] = [get("discountInput"), get("splitAmounts")];
  const since = SPLIT_TENDERS.filter((tender) => amounts[tender] !== sold.splitAmounts[tender]);
  return {
    discountInput: discount === sold.discountInput ? "" : discount,
    showSplit: get("showSplit") && (since.length > 0 || !sold.showSplit),
    splitAmounts: { ...NO_SPLIT, ...Object.fromEntries(since.map((tender) => [tender, amounts[tender]])) },
  };
}
