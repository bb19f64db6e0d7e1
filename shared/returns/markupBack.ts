import { money } from "../money/money";
import type { SaleOrder } from "../records/sale";
import type { KhataCredit, SaleReturn } from "../records/saleReturn";
import { creditIn, khataShare } from "./payout";
import type { GivenBack } from "./returnsOfBills";

type PlannedBill = Pick<SaleOrder, "id" | "paymentMethod" | "customerId" | "installment" | "exchange" | "total">;

interface Refund {
  refundTotal: number;
  /** Nothing of the bill stays with the customer. */
  isClosing: boolean;
  /** Other goods are taken for these. */
  exchanging?: boolean;
}

/** The markup of the goods that leave a bill, and what was paid for them with it. */
type LeavingMarkup = Required<Pick<KhataCredit, "customerId" | "markup" | "advance">>;

/**
 * The markup that leaves a bill with a refund: all of it, once the advance has paid for what the customer keeps. Whoever
 * brings a phone back and keeps its cover owes no instalments. Besides its own, a bill can have that of goods which its own
 * were taken for. Into an exchange it goes along with the greater part of the goods.
 */
export function leavingMarkup(
  bill: PlannedBill,
  { refundTotal, isClosing, exchanging = false }: Refund,
  earlier: Pick<GivenBack, "refunded" | "markup">,
  returns: Parameters<typeof creditIn>[1],
): LeavingMarkup | undefined {
  const { customerId = "", installment, total } = bill;
  const credit = creditIn(bill, returns);
  const owed = khataShare(bill, returns, refundTotal)?.amount ?? 0;
  const plans = [
    { ...installment, customerId, back: refundTotal, kept: money(total - earlier.refunded - refundTotal) },
    { ...credit, back: owed, kept: money((credit?.amount ?? 0) - owed) },
  ];
  const leaving = { customerId: "", markup: 0 - earlier.markup, advance: 0 };
  for (const { customerId: debtor, markup = 0, advance = 0, back, kept } of plans) {
    if (!debtor || !markup) continue;
    const [paid, left] = [Math.max(0, advance), isClosing ? 0 : Math.max(0, kept)];
    if (left > paid && !(exchanging && back >= left)) continue;
    leaving.customerId = debtor;
    leaving.markup += markup;
    leaving.advance += paid - left;
  }
  return leaving.markup > 0 ? { ...leaving, markup: money(leaving.markup) } : undefined;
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

/** The part of it that stands on the return's own bill; the rest was sold with an earlier one. */
export const ownMarkupBack = (...[record, bill]: Parameters<typeof markupBack>): number =>
  Math.min(markupBack(record, bill), Number(bill?.installment?.markup) || 0);

/** Whether a markup went along with an exchange: it comes off when that is settled, and not with the goods. */
export const wentAlong = ({ khataCredit }: Pick<SaleReturn, "khataCredit">): boolean => Boolean(khataCredit?.markup);
