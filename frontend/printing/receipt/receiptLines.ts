/*
 * Turns the items of bills and returns into the lines that receipts print. A sold line is first
 * reduced by what the given returns took from it, matched by `cartId`, while returned lines carry
 * their own quantity. Both share the same naming, and totals are always price times the printed
 * quantity; discounts are only reported beside them.
 */
import { isLoose, roundQty } from "../../../shared/money/quantities";
import type { CartLine } from "../../../shared/records/sale";
import type { ReturnLine, SaleReturn } from "../../../shared/records/saleReturn";
import { soldVariant } from "../../../shared/sale/soldVariant";
import type { ReceiptLine } from "./receiptData";

/** A line of a bill with what is left of it after the returns. */
export function soldLine(item: CartLine, returns: readonly SaleReturn[]): ReceiptLine {
  // Capped at what was sold, so the quantity left never falls below 0. Of 3 sold at 1000 with 1
  // returned, 2 are left, the total is 2000 and `returnedQty` is 1.
  const returned = Math.min(item.quantity, returnedQuantity(item, returns));
  const qty = roundQty(item.quantity - returned);
  return {
    ...named(item),
    ...coded(item),
    qty,
    price: item.price,
    discount: item.discount ?? 0,
    tradeDiscount: item.tradeDiscount,
    tradeDiscountPercent: item.tradeDiscountPercent,
    total: item.price * qty,
    returnedQty: returned || undefined,
  };
}

function returnedQuantity({ cartId }: CartLine, returns: readonly SaleReturn[]): number {
  // Without this, an item lacking a `cartId` would match every returned line that lacks one too.
  if (!cartId) return 0;
  const lines = returns.flatMap((record) => record.items).filter((line) => line.cartId === cartId);
  return roundQty(lines.reduce((sum, line) => sum + line.returnQty, 0));
}

export function returnedLine(item: ReturnLine): ReceiptLine {
  return { ...exchangedLine(item), ...coded(item) };
}

/** An item given back, on the bill of what replaces it. */
export function exchangedLine(item: ReturnLine): ReceiptLine {
  // `returnQty` is what came back; the item's `quantity` is not used here.
  const { price, returnQty: qty } = item;
  return { ...named(item), qty, price, discount: 0, total: price * qty };
}

const named = (item: CartLine) => ({ name: item.name, size: variantLabel(item) || undefined });

const coded = (item: CartLine) => ({
  sku: item.barcode || item.sku || undefined,
  unit: isLoose(item) ? item.unit : undefined,
});

/** 2027-09-29 as 29-09-2027. */
const dayFirst = (date: string) => date.split("-").reverse().join("-");

function variantLabel(item: CartLine): string {
  const { warrantyUntil, agri } = item;
  const details = [
    soldVariant(item),
    warrantyUntil && `Warranty till ${dayFirst(warrantyUntil)}`,
    agri?.registrationNo && `Reg ${agri.registrationNo}`,
  ];
  // Missing details drop out before joining, so no separator stands alone; with none at all the
  // label is empty and `named` leaves the size out.
  return details.filter(Boolean).join(" / ");
}
