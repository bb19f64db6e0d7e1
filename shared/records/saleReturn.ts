import type { Identified } from "./common";
import type { CartLine, Unstocked } from "./sale";

export interface ReturnLine extends CartLine {
  returnQty: number;
}

/** The part of an exchange credit that was not paid for but stood on a customer's account. */
export interface KhataCredit {
  customerId: string;
  amount: number;
  /** Somebody else has paid the rest: of what comes back, money goes back before anything comes off the account. */
  moneyFirst?: true;
  /** The markup of the returned goods' instalments: it is owed until what is taken for them comes back for good. */
  markup?: number;
  /** With a markup: what was paid for these goods already; below 0, what others on their bill still need. */
  advance?: number;
}

/** What settles an exchange credit when no other goods are taken for it. */
export const PAID_BACK = "cash-refund";

/** Goods given back (`pos_returns`), newest first. Amounts in rupees. */
export interface SaleReturn extends Identified {
  /** The bill returned against; empty for a return without a receipt. */
  originalOrderId: string;
  noReceipt?: true;
  /** "full" closes the bill. */
  type: "full" | "partial";
  items: ReturnLine[];
  returnedSubtotal?: number;
  returnedDiscount?: number;
  returnedTax?: number;
  refundTotal: number;
  reason?: string;
  reasonCategory?: string;
  returnedBy?: string;
  time: string;
  businessDate?: string;
  date?: string;
  createdAt?: string | number;
  inventoryLog?: { sku: string; name: string; before: number; after: number }[];
  unstocked?: Unstocked[];
  orderCancellation?: true;
  uncollectedCancellation?: true;
  cashCorrection?: number;
  cashRefund?: number;
  khataRefund?: number;
  /** The instalment markup that came off the customer's account too. */
  markupRefund?: number;
  exchangeCredit?: number;
  khataCredit?: KhataCredit;
  exchangeSaleTotal?: number;
  /** The replacement sale's invoice number, or `PAID_BACK`; absent while the credit is pending. */
  exchangeSettled?: string;
  /** When and on which business date it was settled: what was paid back then left the drawer on that day. */
  exchangeSettledAt?: string;
  exchangeSettledDate?: string;
  serverReturnRequestId?: string;
  /** Copied from another counter: its money, and its exchange, are there. */
  mirrored?: boolean;
}
