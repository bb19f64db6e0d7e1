/*
 * Builds the row of a finished bill, and from that row the entries for the customer's account. It
 * writes nothing itself, but reads the business day, the FBR setting and the returns as they are
 * at the moment of the call. The amounts come from the settled sale and are not worked out again,
 * apart from each line's share of the tax.
 */
import { money } from "../../../shared/money/money";
import { saleUnit } from "../../../shared/money/quantities";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { CartLine, SaleOrder } from "../../../shared/records/sale";
import { currentBusinessDay } from "../../core/providers/businessDayClient";
import { creditSaleRows } from "../../core/providers/customerCredit";
import { isFbrEnabled } from "../../core/settings";
import { sharedRows } from "../../core/store/storeClient";
import { markupRow } from "../../customers";
import { warrantyUntil } from "../../stock";
import type { CheckedSale } from "./checkSale";
import type { SaleToComplete } from "./saleToComplete";
import type { SettledSale } from "./settleSale";
import { soldItems } from "./validateCheckoutCatalogue";

/** The bill as it is saved. */
export function saleRecord(
  invoice: string,
  sale: SaleToComplete,
  cashier: string,
  { notifiedOverride, kissanCard }: CheckedSale,
  settled: SettledSale,
  now: Date,
): SaleOrder {
  const { subtotal, orderDiscount: discount, tax, total, paymentMethod, payments, khata, installment } = settled;
  // The order of the spreads matters: the card's CNIC replaces the one from the account, while its
  // name is used only when there is no account.
  return {
    id: invoice,
    cashier,
    items: soldLines(sale, settled, now),
    subtotal,
    discount,
    tax,
    total,
    paymentMethod,
    time: now.toISOString(),
    businessDate: currentBusinessDay(),
    status: "completed",
    payments,
    fbrStatus: isFbrEnabled() ? "pending" : "disabled",
    exchange: exchangeOf(sale),
    ...customerOf(sale),
    khata,
    installment,
    notifiedOverride,
    ...(kissanCard && {
      kissanCard,
      customerCnic: kissanCard.cnic,
      customerName: sale.account?.name ?? kissanCard.name,
    }),
  };
}

/**
 * The tax is shared out by line value: of 50 on a subtotal of 1,000, a line of 2 at 100 gets 10. A
 * subtotal of 0 would divide by zero, so the tax is 0 then.
 */
function soldLines({ cart, products }: SaleToComplete, { subtotal, tax, taxRate }: SettledSale, now: Date): CartLine[] {
  // The cost comes from the catalogue at the time of sale; it is null where the product isn't
  // found.
  const catalogue = soldItems(cart, products);
  return cart.map((line) => ({
    ...line,
    cost: catalogue.get(line.productId ?? 0)?.cost ?? null,
    ...(line.warrantyMonths && { warrantyUntil: warrantyUntil(line.warrantyMonths, now) }),
    taxRate,
    tax: subtotal > 0 ? money((tax * line.price * line.quantity) / subtotal) : 0,
    uom: saleUnit(line) || "pcs",
  }));
}

function exchangeOf({ exchange }: SaleToComplete): SaleOrder["exchange"] {
  if (!exchange) return undefined;
  const { returnId, orderId, amount } = exchange;
  // Stays undefined when the return is not among the shared rows.
  const returnedItems = sharedRows("pos_returns").find(({ id }) => id === returnId)?.items;
  return { returnId, orderId, amount, returnedItems };
}

/**
 * Ids become text, and empty details become undefined, which JSON leaves out.
 */
function customerOf({ account }: SaleToComplete): Partial<SaleOrder> {
  if (!account) return {};
  const { customerId, name, phone, cnic, village } = account;
  return {
    customerId: String(customerId),
    customerName: name,
    customerPhone: phone || undefined,
    customerCnic: cnic || undefined,
    customerVillage: village || undefined,
  };
}

/** What a credit sale writes into the customer's account. */
export function accountRows({ id, customerId, khata, installment }: SaleOrder, due: number, now: Date): LedgerEntry[] {
  // Only a credit sale with a known customer touches an account.
  if (!khata || !customerId) return [];
  const rows = creditSaleRows(id, customerId, due, khata.paid, now);
  return installment?.markup ? [...rows, markupRow(id, customerId, installment.markup, now)] : rows;
}
