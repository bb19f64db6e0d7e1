import { type Instant, recordDay } from "../day/businessDay";
import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { paidBesideCash } from "../sale/tenders";
import { isOnAccount } from "./payout";

type PaidBill = Pick<SaleOrder, "paymentMethod" | "customerId" | "payments" | "khata" | "installment">;

/** What a sale on account has put into the drawer, and on the account besides the markup of its instalments. */
export function bookedOnAccount({ payments, khata, installment }: PaidBill): { cash: number; owed: number } {
  const { paid = 0, onKhata = 0 } = khata ?? {};
  return { cash: payments?.cash ?? paid, owed: money(onKhata - (installment?.markup ?? 0)) };
}

/**
 * Whether a bill can be one of this business day whose cash never came. What was paid by card or bank did come: the
 * bank's own statement has it.
 */
export function canBeNeverPaid(
  bill: PaidBill & Pick<SaleOrder, "businessDate" | "date" | "exchange"> & { time: Instant },
  day: string,
): boolean {
  const isCash = bill.paymentMethod === "Cash" || (isOnAccount(bill) && paidBesideCash(bill.payments) === 0);
  return isCash && !bill.exchange && recordDay(bill) === day;
}

/** How a return settles such a bill: its cash comes off the day's, and off the account only what it had put there. */
export function neverPaid(bill: PaidBill, refund: number): Partial<SaleReturn> {
  const settled = { uncollectedCancellation: true, cashRefund: 0 } as const;
  if (!isOnAccount(bill)) return { ...settled, cashCorrection: bill.payments?.cash ?? refund };
  const { cash, owed } = bookedOnAccount(bill);
  return { ...settled, cashCorrection: cash, ...(owed > 0 && { khataRefund: owed }) };
}
