import { wholeRupees } from "../../../shared/money/money";
import { PAID_BACK } from "../../../shared/records/saleReturn";
import { percentOf } from "./percentOf";
import type { PrintableReturn, ReceiptContext, ReceiptData, ReceiptExchange, ReceiptRefund } from "./receiptData";
import { returnedLine } from "./receiptLines";
import { itemsValue, receiptSums, wholeParts } from "./receiptSums";
import { returnReasonText } from "./returnTexts";

/** The receipt of goods that came back. */
export function returnReceiptData(record: PrintableReturn, context: ReceiptContext): ReceiptData {
  const lines = record.items.map(returnedLine);
  const exchange = exchangeOf(record);
  const { returnedSubtotal = 0, returnedDiscount = 0, returnedTax = 0 } = record;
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
    // The record keeps the items' own discounts beside their list prices; the lines are printed at what was paid.
    ...receiptSums({
      subtotal: itemsValue(lines),
      discount: returnedDiscount,
      tax: returnedTax,
      total: record.refundTotal,
    }),
    taxPercent: percentOf(returnedTax, returnedSubtotal - returnedDiscount, record.items),
    payment: "",
    saved: 0,
    footer: context.footer,
    reason: reasonOf(record),
    refund: exchange ? undefined : refundOf(record),
  };
}

/** Older returns don't tell where their value went, and one that was paid out in cash needs no more words. */
function refundOf(record: PrintableReturn): ReceiptRefund | undefined {
  const { refundTotal, khataRefund = 0, markupRefund = 0, cashCorrection = 0, cashRefund } = record;
  if (cashRefund === undefined && khataRefund === 0) return undefined;
  const rest = refundTotal - khataRefund - cashCorrection - (cashRefund ?? 0);
  const [offAccount, notReceived, cash, bank] = wholeParts([khataRefund, cashCorrection, cashRefund ?? 0, rest]);
  const markup = wholeRupees(markupRefund);
  const isAllCash = cash === wholeRupees(refundTotal) && markup === 0;
  return isAllCash ? undefined : { offAccount, markup, cash, bank, notReceived };
}

/** A credit of 0 is an exchange too; one that was paid out in cash is none any more. */
function exchangeOf(record: PrintableReturn): ReceiptExchange | undefined {
  if (record.exchangeCredit == null || record.exchangeSettled === PAID_BACK) return undefined;
  return {
    returnId: record.id,
    orderId: record.originalOrderId,
    amount: wholeRupees(record.refundTotal),
    khata: record.khataCredit?.amount,
    moneyFirst: record.khataCredit?.moneyFirst,
    replacementTotal: record.exchangeSaleTotal === undefined ? undefined : wholeRupees(record.exchangeSaleTotal),
  };
}

function reasonOf(record: PrintableReturn): string {
  const reasons = [record.reasonCategory, record.reason].map(returnReasonText);
  return [...new Set(reasons)].filter(Boolean).join(" — ");
}
