/*
 * Turns a settled sale into the bill to be saved, and a credit bill into rows for the customer's
 * account. The bill takes its amounts from the figures and the payment as they were settled; only
 * the cart lines are worked on, for cost, unit, warranty and their parts of the tax. The account
 * rows are then derived from the bill alone, through its khata and installment. Nothing is stored
 * here, and the time comes from the caller.
 */
import { type BookedTo, creditSaleRows } from "../events/customerAccount";
import { money } from "../money/money";
import { saleUnit } from "../money/quantities";
import type { LedgerEntry } from "../records/ledger";
import type { Variant } from "../records/product";
import type { CartLine, SaleOrder } from "../records/sale";
import type { BillFigures } from "./billFigures";
import { soldVariants } from "./checkoutStock";
import { addMonths, markupRow } from "./installments";
import type { SaleToBill } from "./saleToBill";
import type { Payment } from "./settleSale";

/** A sale that was checked and settled, with its number. */
interface SettledSale {
  invoice: string;
  sale: SaleToBill;
  cashier: string;
  figures: BillFigures;
  /** In percent; 0 without tax. */
  taxRate: number;
  payment: Payment;
  businessDate: string;
  isFiscal: boolean;
  variants: readonly Variant[];
  /** What came back for the exchange credit. */
  returnedItems?: CartLine[];
  notifiedOverride?: SaleOrder["notifiedOverride"];
  kissanCard?: SaleOrder["kissanCard"];
}

/** The bill as it is saved. */
export function saleRecord(settled: SettledSale, now: Date): SaleOrder {
  const { invoice, sale, figures, payment, notifiedOverride, kissanCard } = settled;
  // The order of the spreads matters: the card's block comes after the customer's, so the CNIC of
  // the card replaces that of the account, while the account's name goes before the card's.
  return {
    id: invoice,
    cashier: settled.cashier,
    items: soldLines(settled, now),
    subtotal: figures.subtotal,
    discount: figures.orderDiscount,
    tax: figures.tax,
    total: figures.total,
    paymentMethod: payment.paymentMethod,
    time: now.toISOString(),
    businessDate: settled.businessDate,
    status: "completed",
    payments: payment.payments,
    fbrStatus: settled.isFiscal ? "pending" : "disabled",
    exchange: exchangeOf(settled),
    ...customerOf(sale),
    khata: payment.khata,
    installment: payment.installment,
    notifiedOverride,
    ...(kissanCard && {
      kissanCard,
      customerCnic: kissanCard.cnic,
      customerName: sale.account?.name ?? kissanCard.name,
    }),
  };
}

function soldLines({ sale, figures, taxRate, variants }: SettledSale, now: Date): CartLine[] {
  // Costs are found by product id as text; a line without a match gets null, which keeps an
  // unknown cost apart from 0.
  const sold = soldVariants(variants, sale.cart);
  const lines = sale.cart.map((line) => ({
    ...soldLine(line, now),
    cost: sold.get(String(line.productId))?.cost ?? null,
  }));
  return withTax(lines, { ...figures, taxRate });
}

/** A line with what only its sale decides. */
export const soldLine = (line: CartLine, now: Date): CartLine => ({
  ...line,
  ...(line.warrantyMonths && { warrantyUntil: addMonths(now, line.warrantyMonths) }),
  uom: saleUnit(line) || "pcs",
});

/** The lines with their parts of the bill's tax. */
export function withTax(
  lines: readonly CartLine[],
  { subtotal, tax, taxRate }: Pick<BillFigures, "subtotal" | "tax"> & { taxRate: number },
): CartLine[] {
  // Each line bears tax by its share of the subtotal, rounded on its own: with 18 tax on 300, two
  // pieces at 100 carry 18 × 200 / 300 = 12. A subtotal of 0 would divide by zero, so its lines
  // carry none.
  return lines.map((line) => ({
    ...line,
    taxRate,
    tax: subtotal > 0 ? money((tax * line.price * line.quantity) / subtotal) : 0,
  }));
}

function exchangeOf({ sale: { exchange }, returnedItems }: SettledSale): SaleOrder["exchange"] {
  if (!exchange) return undefined;
  const { returnId, orderId, amount, khata, moneyFirst } = exchange;
  return { returnId, orderId, amount, ...(khata && { khata }), ...(moneyFirst && { moneyFirst }), returnedItems };
}

function customerOf({ account }: SaleToBill): Partial<SaleOrder> {
  if (!account) return {};
  const { customerId, name, phone, cnic, village } = account;
  // Empty texts become undefined, so the bill holds no blank phone, CNIC or village.
  return {
    customerId: String(customerId),
    customerName: name,
    customerPhone: phone || undefined,
    customerCnic: cnic || undefined,
    customerVillage: village || undefined,
  };
}

/** What a credit sale writes into the customer's account. */
export function accountRows(
  { id, customerId, khata, installment }: SaleOrder,
  now: Date,
  bookedTo?: BookedTo,
): LedgerEntry[] {
  if (!khata || !customerId) return [];
  const markup = installment?.markup ?? 0;
  // What settleSale put on the khata includes the markup, which gets a row of its own below. With
  // 1,000 due, 200 paid and 80 markup, onKhata is 880, and 200 + 880 - 80 gives 1,000 again.
  const due = money(khata.paid + khata.onKhata - markup);
  const rows = creditSaleRows(id, customerId, due, khata.paid, now, bookedTo);
  return markup > 0 ? [...rows, markupRow(id, customerId, markup, now)] : rows;
}
