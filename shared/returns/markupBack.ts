import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";

/**
 * What a return takes off the customer's account besides its refund: the markup of instalments that there is nothing left
 * to pay for. Older returns don't say it; there it follows from their bill.
 */
export function markupBack(
  { type, markupRefund }: Pick<SaleReturn, "type" | "markupRefund">,
  bill: Partial<Pick<SaleOrder, "customerId" | "installment">> | undefined,
): number {
  if (markupRefund != null) return markupRefund;
  return type === "full" && bill?.customerId ? Number(bill.installment?.markup) || 0 : 0;
}
