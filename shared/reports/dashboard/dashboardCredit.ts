import type { CountedSale } from "../../day/dayCloseTotals";
import { cents } from "../../events/customerAccount";
import type { LedgerEntry } from "../../records/ledger";
import type { SaleReturn } from "../../records/saleReturn";
import { keepsPlan } from "../../returns/keepsPlan";
import { sumOf } from "../figures/reportRecords";
import { topRecent } from "./dashboardOrders";

type CreditSale = Pick<
  CountedSale,
  | "id"
  | "time"
  | "status"
  | "total"
  | "customerId"
  | "paymentMethod"
  | "payments"
  | "khata"
  | "exchange"
  | "installment"
>;

/** What of a bill was put on the customer's account, in rupees. */
function onAccount({ total, khata, payments, exchange, installment }: CreditSale): number {
  if (khata) return khata.onKhata;
  const paid = sumOf(Object.values(payments ?? {}), (part) => part);
  return Math.max(0, total - (exchange?.amount ?? 0) - paid + (installment?.markup ?? 0));
}

type BillReturn = Pick<
  SaleReturn,
  "originalOrderId" | "type" | "refundTotal" | "khataRefund" | "markupRefund" | "exchangeCredit" | "exchangeSettled"
>;

/** What a return takes off the account. Exchanged goods are still owed, but for what the new ones left of them. */
const notOwed = ({ refundTotal, khataRefund, markupRefund, exchangeCredit }: BillReturn): number =>
  cents(exchangeCredit == null ? refundTotal : khataRefund) + cents(markupRefund);

/**
 * The part of these sales that customers still owe, in rupees, and how many bills have one. A customer owes the newest
 * bills first: whatever was paid went to the older ones.
 */
export function dashboardCredit(
  orders: readonly CreditSale[],
  returns: readonly BillReturn[],
  txns: readonly Pick<LedgerEntry, "party" | "partyId" | "debit" | "credit">[],
): { amount: number; count: number } {
  const balances = new Map<string, number>();
  for (const { party, partyId, debit, credit } of txns) {
    if (party !== "customer") continue;
    balances.set(String(partyId), (balances.get(String(partyId)) ?? 0) + cents(debit) - cents(credit));
  }
  const refunds = new Map<string, number>();
  for (const record of returns) {
    const bill = String(record.originalOrderId);
    refunds.set(bill, (refunds.get(bill) ?? 0) + notOwed(record));
  }

  let amount = 0;
  let count = 0;
  for (const order of topRecent(orders, orders.length)) {
    if (order.paymentMethod?.toLowerCase() !== "credit" || !keepsPlan(order, returns)) continue;
    const net = Math.max(0, cents(onAccount(order)) - (refunds.get(String(order.id)) ?? 0));
    const customer = String(order.customerId);
    const balance = balances.get(customer);
    const unpaid = balance === undefined ? net : Math.max(0, Math.min(net, balance));
    if (balance !== undefined) balances.set(customer, Math.max(0, balance - unpaid));
    if (unpaid === 0) continue;
    amount += unpaid;
    count += 1;
  }
  return { amount: amount / 100, count };
}
