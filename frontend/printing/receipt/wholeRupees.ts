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

type Sums = Pick<ReceiptData, "subtotal" | "discount" | "tax" | "adjustment" | "total">;

/**
 * How the lines come to the total, in whole rupees as they are printed, so that whoever adds the paper up gets there. What
 * rounding leaves over is discount, or an adjustment where there is none.
 */
export function receiptSums(
  lines: readonly ReceiptLine[],
  stored: Pick<Sums, "discount" | "tax" | "total"> & { adjustment?: number },
): Sums {
  const subtotal = wholeRupees(
    lines.reduce((sum, { price, qty, returnedQty = 0 }) => sum + money(price * (qty + returnedQty)), 0),
  );
  const [tax, total, adjustment] = [stored.tax, stored.total, stored.adjustment ?? 0].map(wholeRupees) as [
    number,
    number,
    number,
  ];
  const takenOff = subtotal + tax + adjustment - total;
  if (stored.discount > 0 && takenOff > 0) {
    return { subtotal, discount: takenOff, tax, adjustment: adjustment || undefined, total };
  }
  return { subtotal, discount: 0, tax, adjustment: adjustment - takenOff || undefined, total };
}
