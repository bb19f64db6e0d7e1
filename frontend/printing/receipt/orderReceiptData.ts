import { sameId } from "../../../shared/ids";
import { money } from "../../../shared/money/money";
import type { CartLine, KhataSummary } from "../../../shared/records/sale";
import type { ReturnLine, SaleReturn } from "../../../shared/records/saleReturn";
import { markupBack } from "../../../shared/returns/markupBack";
import { billAdjustment, oldInvoiceNumber } from "../../../shared/sale/importedBills";
import { percentOf } from "./percentOf";
import type { PrintableOrder, ReceiptContext, ReceiptData, ReceiptExchange } from "./receiptData";
import { exchangedLine, soldLine } from "./receiptLines";

/** Printed under every bill with a pesticide on it. */
export const SPRAY_SAFETY = `Keep sprays away from children, food and animals. Read the label; wear gloves and a mask.
اسپرے بچوں، خوراک اور جانوروں سے دور رکھیں۔ لیبل پڑھیں، دستانے اور ماسک پہنیں۔`;

/** The receipt of a sale as it stands now, less what came back since. */
export function orderReceiptData(order: PrintableOrder, context: ReceiptContext): ReceiptData {
  const returns = order.draft
    ? []
    : (context.returns ?? []).filter((record) => sameId(record.originalOrderId, order.id));
  const refunded = returns.reduce((sum, record) => sum + record.refundTotal, 0);
  const discount = order.discount ?? 0;
  const tax = order.tax ?? 0;
  return {
    kind: "sale",
    draft: order.draft,
    exchange: exchangeOf(order),
    businessDate: order.businessDate,
    shop: context.shop,
    number: order.id,
    time: order.time,
    cashier: order.cashier || undefined,
    lines: order.items.map((item) => soldLine(item, returns)),
    subtotal: order.subtotal,
    discount,
    tax,
    taxPercent: percentOf(tax, order.subtotal - discount, order.items),
    total: Math.max(0, money(order.total - refunded)),
    returns: returns.length > 0 ? { originalTotal: order.total, amount: money(refunded) } : undefined,
    adjustment: billAdjustment(order) || undefined,
    oldNumber: oldInvoiceNumber(order) || undefined,
    payment: order.paymentMethod || "Cash",
    payments: order.payments,
    customer: order.customerName || undefined,
    cnic: order.customerCnic || undefined,
    village: order.customerVillage || undefined,
    kissanRef: order.kissanCard?.reference || undefined,
    khata: khataOf(order, returns),
    installment: order.installment,
    prescription: order.items.find((item) => item.rxInfo)?.rxInfo,
    licences: context.licences.length > 0 ? context.licences : undefined,
    saved: money(order.items.reduce((sum, item) => sum + (item.discount ?? 0) * item.quantity, discount)),
    fbrHtml: context.fbrHtml,
    footer: order.items.some(isSpray) ? withSprayNotice(context.footer) : context.footer,
  };
}

/** What is owed with the bill, less what its returns have taken off the account. An edit has counted those before it. */
function khataOf(order: PrintableOrder, returns: readonly SaleReturn[]): KhataSummary | undefined {
  const { khata, billEdits } = order;
  if (!khata) return undefined;
  const countedAt = Date.parse(billEdits?.at(-1)?.time ?? "") || 0;
  const since = returns.filter(({ time, exchangeSettledAt }) => Date.parse(exchangeSettledAt ?? time) > countedAt);
  const off = since.reduce((sum, record) => sum + (record.khataRefund ?? 0) + markupBack(record, order), 0);
  return { ...khata, balance: money(khata.balance - off) };
}

function exchangeOf({ exchange, total }: PrintableOrder): ReceiptExchange | undefined {
  if (!exchange) return undefined;
  const returned = (exchange.returnedItems ?? []) as ReturnLine[];
  return { ...exchange, replacementTotal: total, returnedLines: returned.map(exchangedLine) };
}

const isSpray = ({ agri }: CartLine) => agri?.kind === "Spray";

const withSprayNotice = (footer: string) => [footer.trim(), SPRAY_SAFETY].filter(Boolean).join("\n");
