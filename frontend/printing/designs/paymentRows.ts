import { exchangeLeft } from "../../../shared/events/exchange";
import type { InstallmentPlan, PaymentSplit } from "../../../shared/records/sale";
import { EVERY_TENDER, TENDERS } from "../../../shared/sale/tenders";
import type {
  ReceiptAccount,
  ReceiptData,
  ReceiptExchange,
  ReceiptRefund,
  ReceiptReturns,
} from "../receipt/receiptData";
import { returnNumber } from "../receipt/returnTexts";
import { isReturn } from "./labels";
import type { ReceiptRow } from "./rows";
import { dateText, money, num, textHtml } from "./texts";

/** How it was paid, or what was exchanged. A return says where its value went. */
export function paymentRows(data: ReceiptData): ReceiptRow[] {
  const exchange = data.exchange ? exchangeRows(data.exchange) : [];
  if (isReturn(data)) return [...exchange, ...refundRows(data.refund)];
  return [...exchange, ...prescriptionRows(data.prescription), ...salePaymentRows(data)];
}

function exchangeRows(exchange: ReceiptExchange): ReceiptRow[] {
  const { orderId, returnId, amount, replacementTotal } = exchange;
  return [
    // Goods without a receipt come back without one.
    ...(orderId ? [{ label: "Original invoice", value: textHtml(orderId) }] : []),
    { label: "Return reference", value: textHtml(returnNumber(returnId)) },
    ...returnedItemRows(exchange),
    { label: "Returned value", value: money(amount) },
    ...(replacementTotal !== undefined && Number.isFinite(replacementTotal)
      ? [{ label: "Replacement total", value: money(replacementTotal) }, ...settlementRows(exchange, replacementTotal)]
      : [{ label: "Exchange status", value: "Pending replacement" }]),
  ];
}

/** On the bill that lists what came back for it: how that comes to its value. */
function returnedItemRows({ amount, linesTotal = 0 }: ReceiptExchange): ReceiptRow[] {
  const rest = amount - linesTotal;
  if (linesTotal === 0 || rest === 0) return [];
  return [
    { label: "Returned items", value: money(linesTotal) },
    { label: "Discount and tax", value: (rest > 0 ? "+" : "-") + money(Math.abs(rest)) },
  ];
}

/** What is left to pay, or goes back: out of the drawer, or to the account that the returned goods stood on. */
function settlementRows(exchange: ReceiptExchange, replacementTotal: number): ReceiptRow[] {
  const difference = replacementTotal - exchange.amount;
  if (difference === 0) return [{ label: "Nothing to pay / refund", value: money(0), strong: true }];
  if (difference > 0) return [{ label: "Customer pays", value: money(difference), strong: true }];
  const { khata, cash } = exchangeLeft(exchange, replacementTotal);
  return [...some("Taken off account", khata, true), ...some("Refund to customer", cash, true)];
}

/** An amount that there is one of. */
const some = (label: string, amount: number, strong?: true): ReceiptRow[] =>
  amount > 0 ? [{ label, value: money(amount), strong }] : [];

/** Without these, the paper reads as if all of it had been, or were still to be, paid out. */
function refundRows(refund: ReceiptRefund | undefined): ReceiptRow[] {
  if (!refund) return [];
  return [
    ...some("Taken off account", refund.offAccount, true),
    ...some("Cash given back", refund.cash, true),
    ...some("By card / bank", refund.bank, true),
    ...some("Not received", refund.notReceived, true),
    ...some("Markup taken off too", refund.markup),
  ];
}

function prescriptionRows(prescription: ReceiptData["prescription"]): ReceiptRow[] {
  if (!prescription) return [];
  const { patient, doctor, ref } = prescription;
  return [
    { label: "Patient", value: textHtml(patient) },
    { label: "Doctor", value: `Dr. ${textHtml(doctor)}` },
    ...present("Prescription", ref),
  ];
}

function salePaymentRows(data: ReceiptData): ReceiptRow[] {
  const customer = [
    ...present("Customer", data.customer),
    ...present("CNIC", data.cnic),
    ...present("Village", data.village),
  ];
  const { account, returns } = data;
  const notReceived = some("Not received", returns?.notReceived ?? 0);
  if (!account) return [...customer, ...paidRows(data), ...notReceived, ...givenBackRows(returns)];
  const { previous, balance } = account;
  return [
    ...customer,
    ...creditRows(data, account),
    ...notReceived,
    previous < 0
      ? { label: "Previous advance", value: `-${money(-previous)}` }
      : { label: "Previous balance", value: money(previous) },
    ...givenBackRows(returns),
    { label: `${balance < 0 ? "Advance" : "Balance"} after this bill`, value: money(Math.abs(balance)), strong: true },
  ];
}

/** A bill of which something came back closes with less than was paid for it. */
const paidLabel = ({ returns }: Pick<ReceiptData, "returns">) => (returns ? "Paid at the sale" : "Payment");

/** Whether goods that were owed for pay for others, and no cash moves: what they cost still stands on the account. */
function isOnlyOnAccount(exchange: ReceiptExchange | undefined): boolean {
  if (!exchange?.khata || exchange.replacementTotal === undefined) return false;
  const { amount, replacementTotal } = exchange;
  return replacementTotal <= amount && exchangeLeft(exchange, replacementTotal).cash === 0;
}

function paidRows(data: ReceiptData): ReceiptRow[] {
  if (isOnlyOnAccount(data.exchange)) return [];
  const rows = data.payments ? tenders(data.payments) : [];
  return [
    { label: paidLabel(data), value: textHtml(data.payment) },
    ...present("Txn ref", data.kissanRef),
    // A bill paid in one way says so already, unless that was entered as a split payment.
    ...(rows.length > 1 || data.payment === "Split" ? rows : []),
  ];
}

const present = (label: string, value: string | undefined): ReceiptRow[] =>
  value ? [{ label, value: textHtml(value) }] : [];

/** What was paid at once, and what the customer's account took. */
function creditRows({ installment: plan, payments, returns }: ReceiptData, account: ReceiptAccount): ReceiptRow[] {
  const { paid, onAccount, markup } = account;
  const ways = tenders(payments ?? { cash: paid });
  const isCash = !payments || payments.cash === paid;
  const paidNow = [{ label: plan ? "Advance paid" : "Paid now", value: money(paid) }, ...(isCash ? [] : ways)];
  return [
    { label: paidLabel({ returns }), value: plan ? "Installments" : "Credit" },
    ...(returns ? ways : paidNow),
    ...(plan
      ? planRows(plan)
      : [{ label: returns ? "  On account" : "On account", value: money(onAccount) }, ...some("Markup", markup)]),
  ];
}

function planRows({ months, markupPercent, markup, monthly, schedule }: InstallmentPlan): ReceiptRow[] {
  const last = schedule.at(-1)?.amount ?? monthly;
  const isEven = last === monthly;
  const instalments = `${num(isEven ? months : months - 1)} x ${money(monthly)}${isEven ? "" : `, last ${money(last)}`}`;
  return [
    ...some(`Markup (${num(markupPercent)}%)`, markup),
    { label: "Installments", value: instalments },
    { label: "First due", value: dateText(schedule[0]?.due ?? "") },
  ];
}

/** Where the value of what came back went, as far as the customer's account has to do with it. */
function givenBackRows(returns: ReceiptReturns | undefined): ReceiptRow[] {
  if (!returns) return [];
  const { offAccount, inExchange } = returns;
  return [
    ...(offAccount > 0 ? [{ label: "Taken off account", value: `-${money(offAccount)}` }] : []),
    ...(inExchange > 0 ? [{ label: "Used in exchange", value: `${money(inExchange)}, left on account` }] : []),
  ];
}

const tenders = (payments: Partial<PaymentSplit>): ReceiptRow[] =>
  EVERY_TENDER.filter((tender) => Number(payments[tender]) > 0).map((tender) => ({
    label: `  ${TENDERS[tender].name}`,
    value: money(payments[tender] ?? 0),
  }));
