import { paidBesideCash } from "../../../shared/sale/tenders";
import type { ReceiptData } from "../receipt/receiptData";

/** The words of a receipt by what it is about. They are markup already. */
export interface ReceiptLabels {
  title: string;
  /** Of the total row. */
  total: string;
  /** Before the receipt's number. */
  number: string;
  thanks: string;
}

export function isReturn(data: ReceiptData): boolean {
  return data.kind === "return";
}

export function labels(data: ReceiptData): ReceiptLabels {
  return {
    title: titleOf(data),
    total: totalLabelOf(data),
    number: isReturn(data) ? "Return" : "Invoice",
    thanks: isReturn(data) ? "THANK YOU" : "THANK YOU!",
  };
}

function titleOf(data: ReceiptData): string {
  if (data.uncollectedCancellation) return "CANCELLATION — PAYMENT NOT RECEIVED";
  if (data.exchange) return "RETURN &amp; EXCHANGE";
  if (isReturn(data)) return "RETURN RECEIPT";
  return saleHeading(data, "CASH RECEIPT");
}

/** A sale on credit is paid later, whatever was paid at once. */
export function paidHow({ account, payment, payments, returns }: ReceiptData): "cash" | "credit" | "other" {
  const method = payment.toLowerCase();
  if (account || method === "credit") return "credit";
  const isSplitCash = method === "split" && payments && paidBesideCash(payments) === 0;
  const isPaid = !returns?.notReceived;
  return isPaid && (method === "cash" || isSplitCash) ? "cash" : "other";
}

const NOT_CASH = { credit: "CREDIT BILL", other: "SALE RECEIPT" };

/** The heading of a sale: what speaks of cash in it stands on bills alone that were paid in cash. */
export function saleHeading(data: ReceiptData, own: string): string {
  const how = paidHow(data);
  return how === "cash" || !own.startsWith("CASH ") ? own : NOT_CASH[how];
}

function totalLabelOf(data: ReceiptData): string {
  if (data.uncollectedCancellation) return "Cancelled Value (no cash refund)";
  if (data.returns) return "Net Total";
  if (data.exchange) return isReturn(data) ? "Returned value" : "Replacement total";
  if (data.refund) return "Returned value";
  return isReturn(data) ? "Refund Total" : "Total";
}
