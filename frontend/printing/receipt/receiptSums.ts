import { money, wholeRupees } from "../../../shared/money/money";
import type { ReceiptData, ReceiptLine } from "./receiptData";

/** Amounts in whole rupees that come to the same as before: what rounding leaves of one goes into the next. */
export function wholeParts<const Parts extends readonly number[]>(parts: Parts): { [Place in keyof Parts]: number } {
  let [exact, printed] = [0, 0];
  return parts.map((part) => {
    exact = money(exact + part);
    const whole = wholeRupees(exact) - printed;
    printed += whole;
    return whole;
  }) as { [Place in keyof Parts]: number };
}

/** What items come to with all that came back of them. */
export const itemsValue = (lines: readonly ReceiptLine[]): number =>
  money(lines.reduce((sum, { price, qty, returnedQty = 0 }) => sum + money(price * (qty + returnedQty)), 0));

type Sums = Pick<ReceiptData, "subtotal" | "discount" | "tax" | "adjustment" | "total">;

/**
 * How a subtotal comes to the total, in whole rupees as they are printed, so that whoever adds the paper up gets there.
 * What is left over is discount, or an adjustment where there is none.
 */
export function receiptSums(exact: Sums): Sums {
  const [subtotal, tax, total] = [wholeRupees(exact.subtotal), wholeRupees(exact.tax), wholeRupees(exact.total)];
  const adjustment = wholeRupees(exact.adjustment ?? 0);
  const takenOff = subtotal + tax + adjustment - total;
  return exact.discount > 0 && takenOff > 0
    ? { subtotal, discount: takenOff, tax, adjustment: adjustment || undefined, total }
    : { subtotal, discount: 0, tax, adjustment: adjustment - takenOff || undefined, total };
}
