import { money, wholeRupees } from "../money/money";
import type { CartLine } from "../records/sale";
import { billAdjustment } from "../sale/importedBills";
import { type GivenBack, NOTHING_GIVEN_BACK } from "./returnsOfBills";

/** What a return gives back, in rupees. */
export interface RefundBreakdown {
  /** The returned goods at their list price. */
  subtotal: number;
  /** What the customer had not paid of that: item discounts, and the goods' part of what was taken off the bill. */
  discount: number;
  tax: number;
  refundTotal: number;
}

type RefundedLine = Pick<CartLine, "price" | "originalPrice" | "discount"> & {
  /** How much of it comes back now. */
  qty: number;
};

/** A line's price per unit before any discount on it. */
export const listPrice = ({ price, originalPrice, discount = 0 }: Omit<RefundedLine, "qty">): number =>
  originalPrice ?? price + discount;

/**
 * The refund of goods from a bill: their share of what was paid for it, in whole rupees. The return that closes the
 * bill gives back what is left of it to the paisa, so that all refunds of a bill add up to its total, and their tax to
 * its tax: an edit in between can have changed both.
 */
export function refundBreakdown(
  order: Parameters<typeof billAdjustment>[0],
  lines: readonly RefundedLine[],
  closesOrder: boolean,
  earlier: Pick<GivenBack, "refunded" | "tax"> = NOTHING_GIVEN_BACK,
): RefundBreakdown {
  const subtotal = lines.reduce((sum, line) => sum + listPrice(line) * line.qty, 0);
  const itemDiscount = lines.reduce((sum, { discount = 0, qty }) => sum + discount * qty, 0);

  const billDiscount = order.discount ?? 0;
  const billNet = order.subtotal - billDiscount;
  const discountShare = order.subtotal > 0 ? (billDiscount * (subtotal - itemDiscount)) / order.subtotal : 0;
  const taxable = Math.max(0, subtotal - itemDiscount - discountShare);
  const tax = billNet > 0 ? (taxable * (order.tax ?? 0)) / billNet : 0;

  const takenOff = Math.max(0, -billAdjustment(order));
  const adjustmentShare = billNet > 0 ? Math.min(taxable + tax, (takenOff * taxable) / billNet) : 0;

  const left = Math.max(0, money(order.total - earlier.refunded));
  const share = wholeRupees(Math.max(0, taxable + tax - adjustmentShare));
  return {
    subtotal,
    discount: itemDiscount + discountShare + adjustmentShare,
    tax: closesOrder ? money((order.tax ?? 0) - earlier.tax) : tax,
    refundTotal: closesOrder ? left : Math.min(left, share),
  };
}
