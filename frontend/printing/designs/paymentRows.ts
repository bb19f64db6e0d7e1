import { exchangeLeft } from "../../../shared/events/exchange";
import type { InstallmentPlan, KhataSummary, PaymentSplit } from "../../../shared/records/sale";
import type { ReceiptData, ReceiptExchange } from "../receipt/receiptData";
import { returnNumber } from "../receipt/returnTexts";
import { isReturn } from "./labels";
import type { ReceiptRow } from "./rows";
import { money, num, textHtml } from "./texts";

const TENDERS: readonly [keyof PaymentSplit, string][] = [
  ["cash", "  Cash"],
  ["card", "  Card"],
  ["bank", "  Bank"],
  ["easypaisa", "  Easypaisa"],
];

/** How it was paid, or what was exchanged. A return says what of it went to the account, or its exchange. */
export function paymentRows(data: ReceiptData): ReceiptRow[] {
  const exchange = data.exchange ? exchangeRows(data.exchange) : [];
  if (isReturn(data)) return [...exchange, ...offAccountRows(data.offAccount)];
  return [...exchange, ...prescriptionRows(data.prescription), ...salePaymentRows(data)];
}

function exchangeRows(exchange: ReceiptExchange): ReceiptRow[] {
  const { orderId, returnId, amount, replacementTotal } = exchange;
  return [
    // Goods without a receipt come back without one.
    ...(orderId ? [{ label: "Original invoice", value: textHtml(orderId) }] : []),
    { label: "Return reference", value: textHtml(returnNumber(returnId)) },
    { label: "Returned value", value: money(amount) },
    ...(replacementTotal !== undefined && Number.isFinite(replacementTotal)
      ? [{ label: "Replacement total", value: money(replacementTotal) }, ...settlementRows(exchange, replacementTotal)]
      : [{ label: "Exchange status", value: "Pending replacement" }]),
  ];
}

/** What is left to pay, or goes back: out of the drawer, or to the account that the returned goods stood on. */
function settlementRows(exchange: ReceiptExchange, replacementTotal: number): ReceiptRow[] {
  const difference = replacementTotal - exchange.amount;
  if (difference === 0) return [{ label: "Nothing to pay / refund", value: money(0), strong: true }];
  if (difference > 0) return [{ label: "Customer pays", value: money(difference), strong: true }];
  const { khata, cash } = exchangeLeft(exchange, replacementTotal);
  return [
    ...offAccountRows(khata),
    ...(cash > 0 ? [{ label: "Refund to customer", value: money(cash), strong: true }] : []),
  ];
}

/** Without it, the paper reads as if the money had been, or were still to be, paid out. */
const offAccountRows = (amount = 0): ReceiptRow[] =>
  amount > 0 ? [{ label: "Taken off account", value: money(amount), strong: true }] : [];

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
  if (data.khata) return [...customer, ...accountRows(data.khata, data)];
  return [
    ...customer,
    { label: "Payment", value: textHtml(data.payment) },
    ...present("Txn ref", data.kissanRef),
    ...tenderRows(data.payments),
  ];
}

const present = (label: string, value: string | undefined): ReceiptRow[] =>
  value ? [{ label, value: textHtml(value) }] : [];

/** What the bill did to the customer's account. Nobody pays instalments for goods that have all come back. */
function accountRows(khata: KhataSummary, { installment: plan, payments, returns, lines }: ReceiptData): ReceiptRow[] {
  const isAllBack = returns !== undefined && lines.every(({ qty }) => qty === 0);
  const isCash = !payments || payments.cash === khata.paid;
  return [
    { label: "Payment", value: plan ? "Installments" : "Credit" },
    { label: plan ? "Advance paid" : "Paid now", value: money(khata.paid) },
    ...(isCash ? [] : tenders(payments)),
    ...(plan ? (isAllBack ? [] : planRows(plan)) : [{ label: "On account", value: money(khata.onKhata) }]),
    { label: "Previous balance", value: money(khata.previous ?? 0) },
    { label: "Balance due", value: money(khata.balance), strong: true },
  ];
}

function planRows(plan: InstallmentPlan): ReceiptRow[] {
  const markup = { label: `Markup (${num(plan.markupPercent)}%)`, value: money(plan.markup) };
  return [
    ...(plan.markup ? [markup] : []),
    { label: "Installments", value: `${num(plan.months)} x ${money(plan.monthly)}` },
    { label: "First due", value: textHtml(plan.schedule[0]?.due) },
  ];
}

/** A bill paid in one way says so already. */
function tenderRows(payments: PaymentSplit | undefined): ReceiptRow[] {
  const rows = payments ? tenders(payments) : [];
  return rows.length > 1 ? rows : [];
}

const tenders = (payments: PaymentSplit): ReceiptRow[] =>
  TENDERS.filter(([tender]) => Number(payments[tender]) > 0).map(([tender, label]) => ({
    label,
    value: money(payments[tender] ?? 0),
  }));
