import type { SaleOrder } from "../../../shared/records/sale";
import type { SaleReturn } from "../../../shared/records/saleReturn";
import { asksCashBack, cashBackAmount } from "./cashBack";

type PaidBill = Pick<SaleOrder, "paymentMethod" | "customerId">;

/** Whether refunds of a bill go to its customer's account. */
export const isOnAccount = ({ paymentMethod, customerId }: PaidBill): boolean =>
  paymentMethod === "Credit" && Boolean(customerId);

interface Choice {
  uncollected?: boolean;
  exchanging?: boolean;
  cashBack?: number;
}

/** How a refund leaves the shop. Of some ways to pay, such as JazzCash, nothing is noted. */
export function payout(
  { uncollected, exchanging, cashBack }: Choice,
  bill: PaidBill,
  refund: number,
): Partial<SaleReturn> {
  const method = bill.paymentMethod;
  if (uncollected) return { uncollectedCancellation: true, cashCorrection: refund, cashRefund: 0 };
  if (exchanging) return { cashRefund: 0, exchangeCredit: refund };
  if (isOnAccount(bill)) return { cashRefund: 0, khataRefund: refund };
  if (method === "Kissan Card" || method?.toLowerCase() === "cash") return { cashRefund: refund };
  if (asksCashBack(method)) return { cashRefund: cashBackAmount(cashBack, refund) };
  return {};
}
