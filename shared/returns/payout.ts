import { sameId } from "../ids";
import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";
import type { KhataCredit, SaleReturn } from "../records/saleReturn";
import { asksCashBack, cashBackAmount, isRefundedInCash } from "./cashBack";

type PaidBill = Pick<SaleOrder, "id" | "paymentMethod" | "customerId" | "exchange" | "total">;

/** Whether refunds of a bill go to its customer's account. */
export const isOnAccount = ({ paymentMethod, customerId }: Pick<PaidBill, "paymentMethod" | "customerId">): boolean =>
  paymentMethod === "Credit" && Boolean(customerId);

type CreditedReturn = Pick<SaleReturn, "id" | "originalOrderId" | "refundTotal" | "khataCredit" | "khataRefund">;

const returnsOf = (id: SaleOrder["id"], returns: readonly CreditedReturn[]) =>
  returns.filter(({ originalOrderId }) => sameId(originalOrderId, id));

/** What is left in a bill of goods that a customer owes, where it was paid with them. */
export function creditIn(
  { id, exchange }: Pick<PaidBill, "id" | "exchange">,
  returns: readonly CreditedReturn[],
): KhataCredit | undefined {
  const exchanged = exchange && returns.find((record) => sameId(record.id, exchange.returnId));
  if (!exchanged?.khataCredit) return undefined;
  const givenBack = returnsOf(id, returns).reduce(
    (sum, { khataCredit, khataRefund = 0 }) => sum + (khataCredit?.amount ?? khataRefund),
    0,
  );
  const { khataCredit, khataRefund = 0 } = exchanged;
  return { ...khataCredit, amount: money(khataCredit.amount - khataRefund - givenBack) };
}

/**
 * The part of a refund that lowers what a customer owes instead of being paid out: all of it for a bill on account.
 * Goods that were taken in exchange for such a bill's were not paid for either, as far as its credit went.
 */
export function khataShare(
  bill: PaidBill,
  returns: readonly CreditedReturn[],
  refund: number,
): KhataCredit | undefined {
  if (bill.customerId && isOnAccount(bill)) return { customerId: bill.customerId, amount: refund };
  const credit = creditIn(bill, returns);
  if (!credit || credit.amount <= 0) return undefined;
  const { customerId, amount } = credit;
  if (sameId(bill.customerId, customerId)) return { customerId, amount: Math.min(refund, amount) };
  // Whoever was given the goods has paid for better ones: that money is hers.
  const refunded = returnsOf(bill.id, returns).reduce((sum, { refundTotal }) => sum + refundTotal, 0);
  const paid = Math.max(0, money(bill.total - refunded - amount));
  const owed = money(Math.min(refund - paid, amount));
  return owed > 0 ? { customerId, amount: owed, moneyFirst: true } : undefined;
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
  if (isRefundedInCash(paymentMethod)) return { cashRefund: paidOut, ...toAccount };
  if (asksCashBack(paymentMethod)) return { cashRefund: cashBackAmount(cashBack, paidOut), ...toAccount };
  return { ...toAccount };
}
