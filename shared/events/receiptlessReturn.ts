/*
 * Takes back goods for which there is no bill, at the price that the catalogue has now. A request
 * that was saved before gets its earlier answer; a new one is checked line by line, put back into
 * stock and written up as a return. The stock, its moves, the return and the business day leave
 * the plan together, and a refusal on the way leaves all of them as they were. The refund is
 * either cash or credit for an exchange, never split between the two.
 */
import { refuseUnitInStock } from "../catalogue/oneUnit";
import { BUSINESS_DAY, businessDays } from "../day/businessDays";
import { sameId } from "../ids";
import { isLoose, isValidQuantity, roundQty } from "../money/quantities";
import type { Variant } from "../records/product";
import type { CartLine, LineColor } from "../records/sale";
import type { SaleReturn } from "../records/saleReturn";
import { Refusal } from "../refusal";
import { restock } from "../returns/restock";
import { savedReturn } from "../returns/savedReturn";
import { billTotals } from "../sale/billFigures";
import { shopEvent } from "./event";
import { exchangeCreditOf, refuseSecondExchange } from "./exchange";

/** Goods that a customer brings back without a bill. */
export interface ReceiptlessLine {
  /**
   * The price is looked up by this id; the line itself brings none.
   */
  variantId: number;
  qty: number;
  name: string;
  size?: string;
  colors?: LineColor[];
  unit?: string;
  loose?: boolean;
}

interface ReceiptlessRequest {
  /** From `newReturnId`, made with the form that it is entered on. */
  id: string;
  lines: readonly ReceiptlessLine[];
  /**
   * Blank text is refused. The trimmed text also serves as the category of the return.
   */
  reason: string;
  /** The name of who takes it back. */
  user: string;
  /** The value becomes credit for the next sale. */
  exchanging?: boolean;
}

/** What goods without a bill are worth: rounded as on the bill that they once stood on. */
export const receiptlessValue = (lines: readonly Pick<CartLine, "price" | "quantity">[]): number =>
  billTotals(lines, 0, 0).total;

/** Takes goods back without a bill, at their price of today. */
export const returnWithoutReceipt = shopEvent({
  asks: ({ id }: ReceiptlessRequest) => ({
    known: ["pos_returns", id],
    returns: "pos_returns",
    variants: "pos_variants",
    ...BUSINESS_DAY,
  }),

  plan(request, { known, returns = [], variants = [], ...dayRecords }, now) {
    const quantities = Object.fromEntries(request.lines.map(({ variantId, qty }) => [variantId, qty]));
    const saved = savedReturn(known, request, quantities);
    // This comes before all checks, so that a repeated request is answered even if an article was
    // removed since, and its goods don't enter the stock twice.
    if (saved) return { answer: saved };
    const { open, today } = businessDays(dayRecords, now.getTime());
    if (request.exchanging) refuseSecondExchange(returns);
    const { record, ...stock } = receiptlessRows(request, variants, { day: today, now });
    return {
      changes: {
        pos_variants: { upsert: stock.variants },
        pos_stock_moves: { upsert: stock.moves, front: true },
        pos_returns: { upsert: [record], front: true },
      },
      sets: { pos_business_day: open },
      answer: exchangeCreditOf(record),
    };
  },
});

function receiptlessRows(
  { id, lines, user, exchanging, ...request }: ReceiptlessRequest,
  variants: readonly Variant[],
  { day, now }: { day: string; now: Date },
) {
  const reason = request.reason.trim();
  if (!reason) throw new Refusal("Enter a return reason.");
  // The quantity is checked as entered and rounded only afterwards. An empty list passes through
  // here and is refused below.
  const goods = lines.map((line) => ({ ...line, variant: returnedVariant(line, variants), qty: roundQty(line.qty) }));
  if (goods.length === 0) throw new Refusal("Scan at least one item to return.");

  // The log goes into the return, while the changed variants and moves go back to the plan.
  const { inventoryLog, ...stock } = restock(goods, "no receipt", { id, day, now, reason, user });
  for (const variant of stock.variants) {
    refuseUnitInStock(
      variants.find((stored) => stored.id === variant.id),
      variant,
    );
  }
  // `variant`, `qty` and `variantId` are taken out, so that `shown` holds only what describes the
  // goods, such as name and size. The index keeps two lines of one article apart.
  const items = goods.map(({ variant, qty, variantId, ...shown }, index) => {
    // An article without a usable price comes back at 0 instead of spoiling the total.
    const price = Number.isFinite(variant.price) ? variant.price : 0;
    const { sku, barcode, cost } = variant;
    const prices = { price, originalPrice: price, discount: 0, cost };
    return {
      ...shown,
      cartId: `${id}:${index}`,
      productId: variant.id,
      sku,
      barcode,
      ...prices,
      quantity: qty,
      returnQty: qty,
    };
  });
  const refundTotal = receiptlessValue(items);
  // For goods worth 200, an exchange records 0 in cash and 200 as credit; otherwise the 200 is
  // cash and no credit is named.
  const record: SaleReturn = {
    id,
    originalOrderId: "",
    noReceipt: true,
    type: "partial",
    items,
    returnedSubtotal: refundTotal,
    returnedDiscount: 0,
    returnedTax: 0,
    refundTotal,
    reason,
    reasonCategory: reason,
    returnedBy: user,
    time: now.toISOString(),
    businessDate: day,
    inventoryLog,
    ...(exchanging ? { cashRefund: 0, exchangeCredit: refundTotal } : { cashRefund: refundTotal }),
  };
  return { record, ...stock };
}

/**
 * Finds the article of a line, or refuses: one marked as removed counts as gone, just like one
 * that isn't there.
 */
function returnedVariant(line: ReceiptlessLine, variants: readonly Variant[]): Variant {
  const variant = variants.find(({ id }) => sameId(id, line.variantId));
  if (!variant || variant.deletedAt) throw new Refusal(`${line.name} no longer exists.`);
  if (!isValidQuantity(line.qty, isLoose(line))) throw new Refusal(`Enter a valid quantity for ${line.name}.`);
  return variant;
}
