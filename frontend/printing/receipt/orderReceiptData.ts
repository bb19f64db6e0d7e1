/*
 * Builds the data of a sale's receipt from the stored order and the returns that refer to it. The
 * matching returns are picked first, since the lines, the total, the account and the instalments
 * depend on them. The sums start from the order's own amounts, and refunds come off the total
 * separately. Rounded amounts are derived from each other where they have to add up on paper.
 */
import { sameId } from "../../../shared/ids";
import { money, wholeRupees } from "../../../shared/money/money";
import type { CartLine, PaymentSplit } from "../../../shared/records/sale";
import type { ReturnLine } from "../../../shared/records/saleReturn";
import { isSwapped } from "../../../shared/returns/keepsPlan";
import { billAdjustment, oldInvoiceNumber } from "../../../shared/sale/importedBills";
import { EVERY_TENDER, NOTHING_PAID } from "../../../shared/sale/tenders";
import { percentOf } from "./percentOf";
import { accountAfter, whereItWent } from "./receiptAccount";
import type { PrintableOrder, ReceiptContext, ReceiptData, ReceiptExchange, ReceiptLine } from "./receiptData";
import { exchangedLine, soldLine } from "./receiptLines";
import { itemsValue, receiptSums, wholeParts } from "./receiptSums";

/** Printed under every bill with a pesticide on it. */
export const SPRAY_SAFETY = `Keep sprays away from children, food and animals. Read the label; wear gloves and a mask.
اسپرے بچوں، خوراک اور جانوروں سے دور رکھیں۔ لیبل پڑھیں، دستانے اور ماسک پہنیں۔`;

/** The receipt of a sale as it stands now, less what came back since. */
export function orderReceiptData(order: PrintableOrder, context: ReceiptContext): ReceiptData {
  // The context may hold returns of other sales, so they are matched by id. A draft takes none,
  // even if some carry its id.
  const returns = order.draft
    ? []
    : (context.returns ?? []).filter((record) => sameId(record.originalOrderId, order.id));
  const refunded = returns.reduce((sum, record) => sum + record.refundTotal, 0);
  const { discount = 0, tax = 0 } = order;
  const lines = order.items.map((item) => soldLine(item, returns));
  const sums = sumsOf(order, lines);
  const total = wholeRupees(Math.max(0, order.total - refunded));
  const wentTo = whereItWent(order, returns);
  // The amount returned is the difference of two totals already rounded, so the printed figures
  // subtract exactly. The saving counts quantities as sold: 50 off each of 3 shirts and 100 off
  // the bill make 250, also after a return.
  return {
    kind: "sale",
    draft: order.draft,
    exchange: exchangeOf(order),
    businessDate: order.businessDate,
    shop: context.shop,
    number: order.id,
    time: order.time,
    cashier: order.cashier || undefined,
    lines,
    ...sums,
    taxPercent: percentOf(tax, order.subtotal - discount, order.items),
    total,
    returns: returns.length > 0 ? { originalTotal: sums.total, amount: sums.total - total, ...wentTo } : undefined,
    oldNumber: oldInvoiceNumber(order) || undefined,
    payment: order.paymentMethod || "Cash",
    payments: order.payments && inWholeRupees(order.payments),
    customer: order.customerName || undefined,
    cnic: order.customerCnic || undefined,
    village: order.customerVillage || undefined,
    kissanRef: order.kissanCard?.reference || undefined,
    account: accountAfter(order, wentTo.offAccount),
    // Something that came back for good changes what the instalments come to.
    installment: returns.length === 0 || isSwapped(order.id, context.returns ?? []) ? order.installment : undefined,
    prescription: order.items.find((item) => item.rxInfo)?.rxInfo,
    licences: context.licences.length > 0 ? context.licences : undefined,
    saved: wholeRupees(order.items.reduce((sum, item) => sum + (item.discount ?? 0) * item.quantity, discount)),
    fbrHtml: context.fbrHtml,
    footer: order.items.some(isSpray) ? withSprayNotice(context.footer) : context.footer,
  };
}

/** More than this is no rounding. */
const MOST_ROUNDED = 2;

/** Some bills of other programs have no items, or others than their total tells: the rest is an adjustment. */
function sumsOf(order: PrintableOrder, lines: readonly ReceiptLine[]) {
  const { discount = 0, tax = 0, total } = order;
  const subtotal = lines.length > 0 ? itemsValue(lines) : order.subtotal;
  // A total of 4990 with a discount of 10 and lines worth 3000 leaves 4990 - 2990 = 2000 to
  // adjust. A rest of up to 2 rupees either way is dropped unless billAdjustment gives an amount.
  const rest = money(total - (subtotal - discount + tax));
  const adjustment = billAdjustment(order) || (Math.abs(rest) > MOST_ROUNDED ? rest : 0);
  return receiptSums({ subtotal, discount, tax, total, adjustment });
}

function inWholeRupees(payments: Partial<PaymentSplit>): PaymentSplit {
  // The rounded parts are matched to their tenders by position, so both passes must follow the
  // order of EVERY_TENDER.
  const whole = wholeParts(EVERY_TENDER.map((tender) => payments[tender] ?? 0));
  return { ...NOTHING_PAID, ...Object.fromEntries(EVERY_TENDER.map((tender, place) => [tender, whole[place]])) };
}

function exchangeOf({ exchange, total }: PrintableOrder): ReceiptExchange | undefined {
  if (!exchange) return undefined;
  const returnedLines = ((exchange.returnedItems ?? []) as ReturnLine[]).map(exchangedLine);
  // For a total of 1000.6 and a credit of 500.3, 500 is due and the credit prints as 501, so that
  // 1001 - 501 = 500. With nothing due, the credit keeps its full value, even above the total.
  const due = wholeRupees(Math.max(0, total - exchange.amount));
  return {
    ...exchange,
    amount: due > 0 ? wholeRupees(total) - due : wholeRupees(exchange.amount),
    replacementTotal: wholeRupees(total),
    returnedLines,
    linesTotal: wholeRupees(returnedLines.reduce((sum, line) => sum + line.total, 0)),
  };
}

const isSpray = ({ agri }: CartLine) => agri?.kind === "Spray";

const withSprayNotice = (footer: string) => [footer.trim(), SPRAY_SAFETY].filter(Boolean).join("\n");
