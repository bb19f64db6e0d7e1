import { grouped } from "../money/grouped";
import { money, wholeRupees } from "../money/money";
import type { CartLine, SaleOrder, SplitAmounts } from "../records/sale";
import { Refusal } from "../refusal";

/** The amounts of a sale in rupees; whole ones, but for the last two. */
export interface BillFigures {
  subtotal: number;
  orderDiscount: number;
  tax: number;
  total: number;
  /** The total less an exchange credit, never below 0. */
  due: number;
  splitPaid: number;
  /** What is left for cash; below 0 when the other methods take more than is due. */
  splitRemainder: number;
}

export interface BillInputs {
  cart: readonly Pick<CartLine, "price" | "quantity">[];
  /** The order discount as typed. */
  discountInput: string;
  /** 0 while the shop or this sale carries no tax. */
  taxPercent: number;
  /** What a return is worth in this sale. */
  exchangeAmount: number;
  splitAmounts: Readonly<SplitAmounts>;
}

/** What the lines of a bill come to, less its discount and with its tax: at the checkout and after each edit. */
export function billTotals(
  lines: BillInputs["cart"],
  wantedDiscount: number,
  taxPercent: number,
): Required<Pick<SaleOrder, "subtotal" | "discount" | "tax" | "total">> {
  const subtotal = wholeRupees(lines.reduce((sum, { price, quantity }) => sum + price * quantity, 0));
  const discount = Math.min(subtotal, Math.max(0, wantedDiscount));
  const tax = wholeRupees(((subtotal - discount) * taxPercent) / 100);
  return { subtotal, discount, tax, total: money(subtotal - discount + tax) };
}

/** What a sale comes to. The screen, the saved bill and the customer's account take their figures from here. */
export function billFigures(inputs: BillInputs): BillFigures {
  const { cart, discountInput, taxPercent, exchangeAmount, splitAmounts } = inputs;
  const { discount, ...totals } = billTotals(cart, wholeRupees(typedAmount(discountInput)), taxPercent);
  const due = Math.max(0, wholeRupees(totals.total - exchangeAmount));
  const splitPaid = splitSum(splitAmounts);
  return { ...totals, orderDiscount: discount, due, splitPaid, splitRemainder: money(due - splitPaid) };
}

/** What the methods beside cash take. */
export const splitSum = (amounts: Readonly<SplitAmounts>): number =>
  Object.values(amounts).reduce((sum, typed) => sum + typedAmount(typed), 0);

/** An amount as typed; what can't be read counts 0. */
function typedAmount(typed: string): number {
  const amount = Number(typed);
  return Number.isFinite(amount) ? amount : 0;
}

/** The order discount that a bill takes, in whole rupees. */
export function validateOrderDiscount(typed: string, subtotal: number): number {
  const discount = Number(typed);
  if (!(discount >= 0 && discount <= subtotal)) {
    throw new Refusal(`Enter a discount between 0 and ${grouped(subtotal)}.`);
  }
  return wholeRupees(discount);
}
