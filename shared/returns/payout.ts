import { sameId } from "../ids";
import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";
import type { KhataCredit, SaleReturn } from "../records/saleReturn";
import { asksCashBack, cashBackAmount } from "./cashBack";

type PaidBill = Pick<SaleOrder, "id" | "paymentMethod" | "customerId" | "exchange">;

/** Whether refunds of a bill go to its customer's account. */
export const isOnAccount = ({ paymentMethod, customerId }: Pick<PaidBill, "paymentMethod" | "customerId">): boolean =>
  paymentMethod === "Credit" && Boolean(customerId);

/**
 * The part of a refund that lowers what a customer owes instead of being paid out: all of it for a bill on account.
 * Goods that were taken in exchange for such a bill's were not paid for either, as far as its credit went.
 */
export function khataShare(
  bill: PaidBill,
  returns: readonly Pick<SaleReturn, "id" | "originalOrderId" | "khataCredit" | "khataRefund">[],
  refund: number,
): KhataCredit | undefined {
  if (bill.customerId && isOnAccount(bill)) return { customerId: bill.customerId, amount: refund };
  const exchanged = bill.exchange && returns.find(({ id }) => sameId(id, bill.exchange?.returnId));
  if (!exchanged?.khataCredit) return undefined;
  const { customerId, amount } = exchanged.khataCredit;
  const givenBack = returns
    .filter(({ originalOrderId }) => sameId(originalOrderId, bill.id))
    .reduce((sum, { khataCredit, khataRefund = 0 }) => sum + (khataCredit?.amount ?? khataRefund), 0);
  const left = Math.min(refund, money(amount - (exchanged.khataRefund ?? 0) - givenBack));
  return left > 0 ? { customerId, amount: left } : undefined;
}

interface Choice {
  exchanging?: boolean;
  cashBack?: number;
}

/** How a refund leaves the shop. Of some ways to pay, such as JazzCash, nothing is noted. */
export function payout(
  { exchanging, cashBack }: Choice,
  { paymentMethod }: Pick<PaidBill, "paymentMethod">,
  refund: number,
  share: KhataCredit | undefined,
): Partial<SaleReturn> {
  if (exchanging) return { cashRefund: 0, exchangeCredit: refund, ...(share && { khataCredit: share }) };
  const paidOut = money(refund - (share?.amount ?? 0));
  const toAccount = share && { khataRefund: share.amount };
  if (share && paidOut === 0) return { cashRefund: 0, ...toAccount };
  if (paymentMethod === "Kissan Card" || paymentMethod?.toLowerCase() === "cash") {
    return { cashRefund: paidOut, ...toAccount };
  }
  if (asksCashBack(paymentMethod)) return { cashRefund: cashBackAmount(cashBack, paidOut), ...toAccount };
  return { ...toAccount };
}
