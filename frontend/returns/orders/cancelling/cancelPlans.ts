import { sameId } from "../../../../shared/ids";
import { money } from "../../../../shared/money/money";
import { roundQty } from "../../../../shared/money/quantities";
import { Refusal } from "../../../../shared/refusal";
import { leavingMarkup } from "../../../../shared/returns/markupBack";
import { netQuantity, netTotal } from "../../../../shared/returns/netSale";
import { canBeNeverPaid, neverPaid } from "../../../../shared/returns/neverPaid";
import { isOnAccount, khataShare } from "../../../../shared/returns/payout";
import { newReturnId } from "../../../../shared/returns/restock";
import { givenBackOf } from "../../../../shared/returns/returnsOfBills";
import { assertCancellationDay } from "../../../../shared/sale/cancellations";
import type { TimedReturn, TimedSale } from "../../../core/providers/orders";
import { formatMoney } from "../../../core/text/rupees";

/** So many bills are cancelled together at most. */
export const MOST_BILLS = 50;

/** Whether the money of the bills was taken before they were cancelled. */
export type CancelMode = "uncollected" | "paid";

/** How the cashier reads it. */
export const PAYMENT_STATUS: Record<CancelMode, string> = {
  uncollected: "Payment not received",
  paid: "Payment received / credit return",
};

/** One bill that is about to be cancelled, and all that is taken back of it. */
export interface CancelPlan {
  /** The id of the return that cancels it. */
  returnId: string;
  order: TimedSale;
  /** By `cartId`. */
  quantities: Record<string, number>;
  /** Rupees. */
  amount: number;
  /** What of it lowers what a customer owes, instead of being handed back. */
  toAccount: number;
  /** Of instalments: it is owed no longer either. */
  markup: number;
}

function fullReturnPlan(order: TimedSale, returns: readonly TimedReturn[]): CancelPlan {
  const givenBack = givenBackOf(returns, order.id);
  const amount = netTotal(order, givenBack);
  return {
    returnId: newReturnId(),
    order,
    quantities: Object.fromEntries(order.items.map((line) => [line.cartId, netQuantity(line, givenBack)])),
    amount,
    toAccount: khataShare(order, returns, amount)?.amount ?? 0,
    markup: leavingMarkup(order, { refundTotal: amount, isClosing: true }, givenBack, returns)?.markup ?? 0,
  };
}

/** What is to be cancelled of the chosen bills. Fails at the first one that can't be cancelled on this business day. */
export function plansFor(orders: readonly TimedSale[], returns: readonly TimedReturn[], day: string): CancelPlan[] {
  if (orders.length === 0 || orders.length > MOST_BILLS) {
    throw new Refusal(`Select between 1 and ${MOST_BILLS} current-day bills.`);
  }
  for (const order of orders) {
    assertCancellationDay(order, day);
    if (returns.some(({ originalOrderId }) => sameId(originalOrderId, order.id))) {
      throw new Refusal(`${order.id}: already returned items; use normal Return.`);
    }
  }
  return orders.map((order) => fullReturnPlan(order, returns));
}

/** What was entered as paid at the counter for a bill on account. */
const paidOnAccount = ({ paymentMethod, khata, payments }: TimedSale): number =>
  paymentMethod === "Credit" ? ((khata ? khata.paid : payments?.cash) ?? 0) : 0;

/** Whether money of the bill counts in the drawer, and has to come out of the day's where it never came. */
export const countsInDrawer = (order: TimedSale): boolean => order.paymentMethod === "Cash" || paidOnAccount(order) > 0;

/** What was entered as paid for the bills on account among these, where it can be taken back. Nobody else knows whether it came. */
export const doubtfulPayments = (plans: readonly CancelPlan[], today: string): number =>
  money(plans.reduce((sum, { order }) => sum + (canBeNeverPaid(order, today) ? paidOnAccount(order) : 0), 0));

/** Refuses the first bill that can't be cancelled as never paid on this business day. */
export function checkUncollectedPlans(plans: readonly CancelPlan[], today: string): void {
  for (const { order, quantities } of plans) {
    const isCash = order.paymentMethod === "Cash";
    if (!isCash && !isOnAccount(order)) {
      throw new Refusal(`${order.id} was not sold on a customer's account. Take it back with the normal return.`);
    }
    if (!countsInDrawer(order)) continue;
    const isWhole = order.items.every(({ cartId, quantity }) => quantities[cartId] === roundQty(quantity));
    if (canBeNeverPaid(order, today) && order.status === "completed" && isWhole) continue;
    throw new Refusal(
      isCash
        ? `${order.id}: uncollected cancellation needs today's full, unreturned cash bill. Use normal return for older or already returned bills.`
        : `${order.id}: ${formatMoney(paidOnAccount(order))} of this bill was paid. Choose "${PAYMENT_STATUS.paid}": it then stands to the customer's credit on the account.`,
    );
  }
}

/** Refuses what a run can't settle, before anything is written. */
export function checkPlans(
  plans: readonly CancelPlan[],
  isDone: (plan: CancelPlan) => boolean,
  uncollected: boolean,
  today: string,
): void {
  if (plans.some(({ order }) => order.paymentMethod !== "Cash" && order.paymentMethod !== "Credit")) {
    throw new Refusal(
      "Review card, split and bank payments individually before refunding them. This batch supports cash and credit bills.",
    );
  }
  const open = plans.filter((plan) => !isDone(plan));
  for (const { order } of open) assertCancellationDay(order, today);
  if (uncollected) checkUncollectedPlans(open, today);
}

/** Why a run over these bills would be refused; empty when it can begin. */
export function planProblem(...checked: Parameters<typeof checkPlans>): string {
  try {
    checkPlans(...checked);
    return "";
  } catch (refusal) {
    if (refusal instanceof Refusal) return refusal.message;
    throw refusal;
  }
}

/** What cancelling these bills moves, in rupees. */
export function bulkReturnAmounts(plans: readonly CancelPlan[], uncollected: boolean) {
  const amounts = { cashRefund: 0, creditAdjustment: 0, cashCorrection: 0 };
  for (const { order, amount, toAccount, markup } of plans) {
    const isNeverPaid = uncollected && countsInDrawer(order);
    const { cashCorrection = 0, khataRefund = 0 } = isNeverPaid ? neverPaid(order, amount) : { khataRefund: toAccount };
    amounts.cashCorrection += cashCorrection;
    amounts.creditAdjustment += khataRefund + markup;
    if (!uncollected && order.paymentMethod === "Cash") amounts.cashRefund += amount - toAccount;
  }
  return {
    cashRefund: money(amounts.cashRefund),
    creditAdjustment: money(amounts.creditAdjustment),
    cashCorrection: money(amounts.cashCorrection),
  };
}

/** The bills that a run has cancelled: by what it knows itself, and by what is stored of it. */
export function cancelledBills(
  written: readonly string[],
  returns: readonly TimedReturn[],
  batch: string,
): Set<string> {
  const stored = returns.filter(({ reason }) => reason?.includes(batch));
  return new Set([...written, ...stored.map(({ originalOrderId }) => originalOrderId)]);
}
