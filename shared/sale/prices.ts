import { money } from "../money/money";
import { tradeOfferAmount } from "../money/tradeOffer";
import type { CartLine, SaleOrder } from "../records/sale";

/**
 * A line at the price of the sale's mode: wholesale, the customer's credit rate, or retail; less its trade offer. Every
 * amount carries whole paisa, as the store keeps it, so that the bill on the screen is the bill that is saved.
 */
export function priceLine(item: CartLine, wholesale: boolean, udhaar = false): CartLine {
  const { udhaar: _onCredit, cashPrice, ...line } = item;
  const list = money(cashPrice ?? line.originalPrice ?? line.price);
  const baseDiscount = line.baseDiscount ?? line.discount ?? 0;
  const retail = money(list - baseDiscount);

  const atWholesale = wholesale && line.wholesalePrice !== undefined && line.wholesalePrice < retail;
  const onCredit = udhaar && !wholesale && line.udhaarPrice !== undefined && line.udhaarPrice > retail;
  const originalPrice = onCredit ? money(line.udhaarPrice ?? 0) : list;
  const rate = Math.max(0, atWholesale ? money(line.wholesalePrice ?? 0) : onCredit ? originalPrice : retail);
  const tradeDiscount = tradeOfferAmount(rate, line.tradeDiscount, line.tradeDiscountPercent);
  const price = money(rate - tradeDiscount);
  return {
    ...line,
    originalPrice,
    baseDiscount,
    tradeDiscount,
    discount: money(originalPrice - price),
    price,
    wholesale: atWholesale,
    ...(onCredit && { udhaar: true as const, cashPrice: list }),
  };
}

/** At which rates a saved bill was sold: what is added to it costs the customer the same as at the counter. */
export const ratesOf = ({ items, paymentMethod }: Pick<SaleOrder, "items" | "paymentMethod">) => ({
  wholesale: items.some((line) => line.wholesale),
  udhaar: paymentMethod === "Credit",
});

export function repriceCart(cart: readonly CartLine[], wholesale: boolean, udhaar = false): CartLine[] {
  return cart.map((line) => priceLine(line, wholesale, udhaar));
}
