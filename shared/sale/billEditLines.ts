import { itemFields } from "../catalogue/itemFields";
import { isExpired } from "../day/expiry";
import { isLoose, isValidQuantity, roundQty } from "../money/quantities";
import { editLineTrade, lineTradeChanged } from "../money/tradeOffer";
import type { Variant } from "../records/product";
import type { BillEditRequest, CartLine, SaleOrder } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";
import { priceLine, ratesOf } from "./prices";
import { soldLine } from "./saleRecord";
import { whyOffSale } from "./whyOffSale";

interface LineContext {
  day: string;
  /** When the edit was made. */
  now: Date;
  /** Quantities given back so far, by `cartId`. */
  returned: ReadonlyMap<string, number>;
  variants: ReadonlyMap<string, Variant>;
}

interface PricedContext extends LineContext {
  rates: ReturnType<typeof ratesOf>;
}

/** How much of each line of a bill its returns took back, by `cartId`. */
export function returnedQuantities(returns: readonly Pick<SaleReturn, "items">[]): Map<string, number> {
  const returned = new Map<string, number>();
  for (const line of returns.flatMap((record) => record.items ?? [])) {
    returned.set(line.cartId, roundQty((returned.get(line.cartId) ?? 0) + (line.returnQty ?? 0)));
  }
  return returned;
}

/**
 * The lines of an edited bill. The request leaves out what was returned; the bill keeps it, because the returns still
 * refer to it.
 */
export function editedLines(order: SaleOrder, request: BillEditRequest, context: LineContext): CartLine[] {
  const { returned } = context;
  const rates = ratesOf(order);
  const saved = new Map(order.items.map((line) => [line.cartId, line]));
  const requested = new Set<string>();
  const lines: CartLine[] = [];
  for (const [index, wanted] of request.items.entries()) {
    if (typeof wanted.cartId !== "string" || requested.has(wanted.cartId)) {
      throw new Refusal("Duplicate bill line. Reopen the bill.");
    }
    requested.add(wanted.cartId);
    const before = saved.get(wanted.cartId);
    const line = editedLine(before, wanted, { ...context, rates });
    const givenBack = returned.get(wanted.cartId) ?? 0;
    if (before && givenBack > 0 && lineTradeChanged(before, wanted)) {
      // What was returned keeps the price at which it was refunded.
      const { lineNo: _lineNo, ...rest } = line;
      lines.push({ ...before, quantity: givenBack }, { ...rest, cartId: `BE-${request.id}-${index}` });
    } else {
      lines.push({ ...line, quantity: roundQty(line.quantity + givenBack) });
    }
  }
  for (const line of order.items) {
    const givenBack = returned.get(line.cartId) ?? 0;
    if (givenBack > 0 && !requested.has(line.cartId)) lines.push({ ...line, quantity: givenBack });
  }
  if (new Set(lines.map((line) => line.cartId)).size < lines.length) {
    throw new Refusal("Duplicate edited bill line. Reopen the bill.");
  }
  return lines;
}

/** One requested line at the prices it may have, with the quantity that the customer keeps. */
function editedLine(before: CartLine | undefined, wanted: CartLine, context: PricedContext): CartLine {
  if (before && String(before.productId) !== String(wanted.productId)) {
    throw new Refusal("Bill item identity changed. Reopen it.");
  }
  const variant = context.variants.get(String(wanted.productId));
  if (!before || lineTradeChanged(before, wanted)) checkTradeOffer(wanted);
  const line = before ? withTradeOf(before, wanted) : newLine(wanted, variant, context);
  const { quantity } = wanted;
  if (!isValidQuantity(quantity, isLoose(line)) || !(line.price >= 0)) {
    throw new Refusal("Enter a valid item quantity and price.");
  }
  const kept = before ? roundQty(before.quantity - (context.returned.get(before.cartId) ?? 0)) : 0;
  if (quantity > kept && isExpired(variant?.attributes?.expiry_date || line.expiry, context.day)) {
    throw new Refusal(`${line.name} is expired and cannot be added.`);
  }
  // More of what was once sold without a price would be free as well.
  if (quantity > kept && !((line.originalPrice ?? line.price) > 0)) {
    throw new Refusal(`${line.name} has no price on this bill. Sell more of it on a new one.`);
  }
  if (line.serial && quantity > 1) {
    throw new Refusal("A serial-numbered item must remain one unit. Add another serial as a separate line.");
  }
  return { ...line, quantity: roundQty(quantity) };
}

const withTradeOf = (line: CartLine, wanted: CartLine): CartLine =>
  lineTradeChanged(line, wanted) ? editLineTrade(line, wanted.tradeDiscount, wanted.tradeDiscountPercent) : line;

/** A line that the bill did not have, at the catalogue's price. What has expired is refused like a line that grows. */
function newLine(wanted: CartLine, variant: Variant | undefined, { day, now, rates }: PricedContext): CartLine {
  const fields = variant && itemFields({ attributes: {} }, variant, "");
  const reason = variant && whyOffSale({ ...variant, ...fields }, day);
  if (reason === "unpriced") throw new Refusal(`${wanted.name} has no selling price. Enter it in Products.`);
  if (!variant || (reason && reason !== "expired")) throw new Refusal("Choose an active catalogue product.");
  const discount = variant.discount ?? 0;
  const sold = {
    ...soldLine(wanted, now),
    cost: variant.cost ?? null,
    originalPrice: variant.price,
    cashPrice: undefined,
    price: variant.price - discount,
    discount,
    baseDiscount: discount,
    wholesalePrice: fields?.wholesalePrice,
    udhaarPrice: fields?.udhaarPrice,
    tradeDiscount: 0,
    tradeDiscountPercent: undefined,
  };
  const atRates = priceLine(sold, rates.wholesale, rates.udhaar);
  // Counters of an older version ask for the cash price, whatever the bill.
  const line = [atRates, priceLine(sold, false)]
    .map((priced) => withTradeOf(priced, wanted))
    // Neither is found for a price that is no number.
    .find(({ price }) => Math.abs(wanted.price - price) <= 0.000001);
  if (line) return line;
  throw new Refusal("New items must use the current retail price less the trade offer. Re-add this product.");
}

function checkTradeOffer({ tradeDiscount: amount, tradeDiscountPercent: percent }: CartLine): void {
  const isAmount = amount == null || (Number.isFinite(amount) && amount >= 0);
  const isPercent = percent == null || (Number.isInteger(percent) && percent >= 0 && percent <= 100);
  if (!isAmount || !isPercent) throw new Refusal("Enter a valid trade offer.");
}
