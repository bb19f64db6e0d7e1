import { grouped } from "../../../shared/money/grouped";
import { wholeRupees } from "../../../shared/money/money";
import { saleUnit } from "../../../shared/money/quantities";
import { rupees } from "../../../shared/money/rupees";
import type { CartLine } from "../../../shared/records/sale";

export { rupees };

/** The same where there is little room, as in the lines of a cart: "Rs.1,250.5". */
export const tightRupees = (amount: number): string => rupees(amount).replace("Rs. ", "Rs.");

/** An amount in whole rupees: "Rs. 1,250", "-Rs. 40". What is no number counts as 0. */
export const formatMoney = (amount: unknown): string => rupees(wholeRupees(readNumber(amount)));

/** The price of one unit, with paisa only where it has some: "Rs. 12.50/kg". */
export function formatUnitPrice(amount: unknown, line?: Pick<CartLine, "unit" | "loose">): string {
  const price = readNumber(amount);
  const unit = line ? saleUnit(line).toLowerCase() : "";
  return `Rs. ${grouped(price, 2, Number.isInteger(price) ? 0 : 2)}${unit && `/${unit}`}`;
}

function readNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
