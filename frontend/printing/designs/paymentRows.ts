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

/** How it was paid, or what was exchanged. A return says no more than its exchange. */
export function paymentRows(data: ReceiptData): ReceiptRow[] {
  const exchange = data.exchange ? exchangeRows(data.exchange) : [];
  if (isReturn(data)) return exchange;
  return [...exchange, ...prescriptionRows(data.prescription), ...salePaymentRows(data)];
}

function exchangeRows({ orderId, returnId, amount, replacementTotal }: ReceiptExchange): ReceiptRow[] {
  return [
    { label: "Original invoice", value: textHtml(orderId) },
    { label: "Return reference", value: textHtml(returnNumber(returnId)) },
    { label: "Returned value", value: money(amount) },
    ...(replacementTotal !== undefined && Number.isFinite(replacementTotal)
      ? [
          { label: "Replacement total", value: money(replacementTotal) },
          {
            label: settlementLabel(replacementTotal - amount),
            value: moneyBetween(replacementTotal, amount),
            strong: true,
          },
        ]
      : [{ label: "Exchange status", value: "Pending replacement" }]),
  ];
}

const moneyBetween = (a: number, b: number) => money(Math.abs(a - b));

function settlementLabel(difference: number): string {
  if (difference === 0) return "Nothing to pay / refund";
  return difference > 0 ? "Customer pays" : "Refund to customer";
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
  if (data.khata) return [...customer, ...accountRows(data.khata, data.installment)];
  return [
    ...customer,
    { label: "Payment", value: textHtml(data.payment) },
    ...present("Txn ref", data.kissanRef),
    ...tenderRows(data.payments),
  ];
}

const present = (label: string, value: string | undefined): ReceiptRow[] =>
  value ? [{ label, value: textHtml(value) }] : [];

/** What the bill did to the customer's account. */
function accountRows(khata: KhataSummary, plan: InstallmentPlan | undefined): ReceiptRow[] {
  return [
    ...(plan ? planRows(khata, plan) : creditRows(khata)),
    { label: "Previous balance", value: money(khata.previous ?? 0) },
    { label: "Balance due", value: money(khata.balance), strong: true },
  ];
}

const creditRows = (khata: KhataSummary): ReceiptRow[] => [
  { label: "Payment", value: "Credit" },
  { label: "Paid now", value: money(khata.paid) },
  { label: "On account", value: money(khata.onKhata) },
];

function planRows(khata: KhataSummary, plan: InstallmentPlan): ReceiptRow[] {
  const markup = { label: `Markup (${num(plan.markupPercent)}%)`, value: money(plan.markup) };
  return [
    { label: "Payment", value: "Installments" },
    { label: "Advance paid", value: money(khata.paid) },
    ...(plan.markup ? [markup] : []),
    { label: "Installments", value: `${num(plan.months)} x ${money(plan.monthly)}` },
    { label: "First due", value: textHtml(plan.schedule[0]?.due) },
  ];
}

/** A bill paid in one way says so already. */
function tenderRows(payments: PaymentSplit | undefined): ReceiptRow[] {
  const paid = TENDERS.filter(([tender]) => Number(payments?.[tender]) > 0);
  return paid.length > 1 ? paid.map(([tender, label]) => ({ label, value: money(payments?.[tender] ?? 0) })) : [];
}
