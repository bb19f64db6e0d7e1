import { money } from "../../../shared/money/money";
import { percentOf } from "./percentOf";
import type { PrintableReturn, ReceiptContext, ReceiptData, ReceiptExchange } from "./receiptData";
import { returnedLine } from "./receiptLines";
import { returnReasonText } from "./returnTexts";

/** The receipt of goods that came back. */
export function returnReceiptData(record: PrintableReturn, context: ReceiptContext): ReceiptData {
  const lines = record.items.map(returnedLine);
  const exchange = exchangeOf(record);
  const { returnedSubtotal = 0, returnedDiscount = 0, returnedTax = 0 } = record;
  const inPrices = discountInPrices(record);
  return {
    kind: "return",
    uncollectedCancellation: record.uncollectedCancellation,
    exchange,
    businessDate: record.businessDate,
    shop: context.shop,
    number: record.id,
    reference: record.originalOrderId,
    time: record.time,
    cashier: record.returnedBy || undefined,
    lines,
    subtotal: money(returnedSubtotal - inPrices) || lines.reduce((sum, { total }) => sum + total, 0),
    discount: money(returnedDiscount - inPrices),
    tax: returnedTax,
    taxPercent: percentOf(returnedTax, returnedSubtotal - returnedDiscount, record.items),
    total: record.refundTotal,
    payment: "",
    saved: 0,
    footer: context.footer,
    reason: reasonOf(record),
    offAccount: exchange ? undefined : record.khataRefund,
  };
}

/**
 * The items' own discounts, which the record keeps beside their list prices: the lines are printed at what was paid, and
 * the subtotal below them has to be their sum.
 */
function discountInPrices({ items, returnedSubtotal = 0, returnedDiscount = 0 }: PrintableReturn): number {
  const own = money(items.reduce((sum, { discount = 0, returnQty }) => sum + discount * returnQty, 0));
  return own <= Math.min(returnedSubtotal, money(returnedDiscount)) ? own : 0;
}

/** A credit of 0 is an exchange too; one that was paid out in cash is none any more. */
function exchangeOf(record: PrintableReturn): ReceiptExchange | undefined {
  if (record.exchangeCredit == null || record.exchangeSettled === "cash-refund") return undefined;
  return {
    returnId: record.id,
    orderId: record.originalOrderId,
    amount: record.refundTotal,
    khata: record.khataCredit?.amount,
    replacementTotal: record.exchangeSaleTotal,
  };
}

function reasonOf(record: PrintableReturn): string {
  const reasons = [record.reasonCategory, record.reason].map(returnReasonText);
  return [...new Set(reasons)].filter(Boolean).join(" — ");
}
