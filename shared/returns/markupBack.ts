import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import type { GivenBack } from "./returnsOfBills";

/**
 * The markup that goes off the account with a refund: all of it, once the advance has paid for what the customer keeps.
 * Whoever brings a phone back and keeps its cover owes no instalments.
 */
export function markupToGiveBack(
  { customerId, installment, total }: Pick<SaleOrder, "customerId" | "installment" | "total">,
  refundTotal: number,
  isClosing: boolean,
  earlier: Pick<GivenBack, "refunded" | "markup">,
): number {
  if (!customerId || !installment?.markup) return 0;
  const kept = money(total - earlier.refunded - refundTotal);
  return isClosing || kept <= installment.advance ? money(installment.markup - earlier.markup) : 0;
}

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
