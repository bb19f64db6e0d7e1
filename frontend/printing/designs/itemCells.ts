import { formatQty } from "../../../shared/money/quantities";
import type { ItemField } from "../../../shared/records/receipt";
import type { ReceiptLine } from "../receipt/receiptData";
import type { PrintedOptions } from "./receiptTemplate";
import { money, num, textHtml } from "./texts";

const quantityText = (qty: number, unit: string | undefined) => textHtml(formatQty(qty, unit, !!unit));

export function qtyText({ qty, unit }: ReceiptLine): string {
  return quantityText(qty, unit);
}

/** The name with its size, and below it what came back since. */
export function itemName({ name, size, qty, unit, returnedQty }: ReceiptLine): string {
  // Each in its own direction: beside an Urdu name, "800 ml" would else read "ml 800".
  const own = `<bdi>${textHtml(name)}</bdi>`;
  const full = size ? `${own} <span class="receipt-item-size">(<bdi>${textHtml(size)}</bdi>)</span>` : own;
  if (!returnedQty) return full;
  const note = `Returned: ${quantityText(returnedQty, unit)} | Remaining: ${quantityText(qty, unit)}`;
  return `${full}<span class="receipt-item-below receipt-item-note">${note}</span>`;
}

/** A code reads from left to right, also beside Urdu. */
export function codeText({ sku }: ReceiptLine): string {
  return sku ? `<bdi dir="ltr">${textHtml(sku)}</bdi>` : "";
}

/** A unit's own discount, beside the one that a trade offer gives. */
const ownDiscount = ({ discount, tradeDiscount = 0 }: ReceiptLine) => Math.max(0, discount - tradeDiscount);

/** The discounts of one line in words, or nothing. */
export function discountNote(line: ReceiptLine, options: PrintedOptions): string {
  if (options.hideItemDiscountDetails) return "";
  const own = options.showItemDiscount ? ownDiscount(line) * line.qty : 0;
  const trade = (line.tradeDiscount ?? 0) * line.qty;
  return [own > 0 && `Discount -${money(own)}`, trade > 0 && `Trade discount ${money(trade)}`]
    .filter(Boolean)
    .join(" · ");
}

/** What the discount column takes off each unit. Without the items' own discounts, that is the trade offer. */
const columnDiscount = (line: ReceiptLine, { showItemDiscount }: PrintedOptions) =>
  (showItemDiscount ? ownDiscount(line) : 0) + (line.tradeDiscount ?? 0);

/** A line beside whose price the discount column stands: price times quantity less discount is its total. */
export function beforeDiscount(line: ReceiptLine, options: PrintedOptions): ReceiptLine {
  // Of what has all come back nothing is taken off, and the price tells what was given back for it.
  return line.qty > 0 ? { ...line, price: line.price + columnDiscount(line, options) } : line;
}

/** The markup of one field of one item; `index` counts from 0. */
export function value(line: ReceiptLine, field: ItemField, index: number, options: PrintedOptions): string {
  switch (field) {
    case "serial":
      return String(index + 1);
    case "product":
      return itemName(line);
    case "barcode":
      return codeText(line);
    case "price":
      return num(line.price);
    case "quantity":
      return qtyText(line);
    case "discount":
      return num(columnDiscount(line, options) * line.qty);
    case "total":
      return num(line.total);
  }
}
