import { money } from "../money/money";
import { tradeOfferAmount } from "../money/tradeOffer";
import type { CartLine, SaleOrder } from "../records/sale";

/** What one costs in cash: the list price, and that less the discount of the shop. */
function retailOf(line: CartLine) {
  const list = money(line.cashPrice ?? line.originalPrice ?? line.price);
  const baseDiscount = line.baseDiscount ?? line.discount ?? 0;
  return { list, baseDiscount, retail: money(list - baseDiscount) };
}

/** The price of a line as the shop's labels have it: neither wholesale nor on credit, and before its trade offer. */
export const retailRate = (line: CartLine): number => retailOf(line).retail;

/**
 * A line at the price of the sale's mode: wholesale, the customer's credit rate, or retail; less its trade offer. Every
 * amount carries whole paisa, as the store keeps it, so that the bill on the screen is the bill that is saved.
 */
export function priceLine(item: CartLine, wholesale: boolean, udhaar = false): CartLine {
  const { udhaar: _onCredit, cashPrice, ...line } = item;
  const { list, baseDiscount, retail } = retailOf(item);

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
