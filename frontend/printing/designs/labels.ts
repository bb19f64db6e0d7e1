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
  return data.khata ? "CREDIT RECEIPT" : "CASH RECEIPT";
}

function totalLabelOf(data: ReceiptData): string {
  if (data.uncollectedCancellation) return "Cancelled Value (no cash refund)";
  if (data.returns) return "Net Total";
  if (data.exchange) return isReturn(data) ? "Returned value" : "Replacement total";
  return isReturn(data) ? "Refund Total" : "Total";
}
