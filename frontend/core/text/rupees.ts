import { saleUnit } from "../../../shared/money/quantities";
import { rupees } from "../../../shared/money/rupees";
import type { CartLine } from "../../../shared/records/sale";

const whole = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });
const twoDecimals = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 2 });

export { rupees };

/** The same where there is little room, as in the lines of a cart: "Rs.1,250.5". */
export const tightRupees = (amount: number): string => rupees(amount).replace("Rs. ", "Rs.");

/** An amount in whole rupees: "Rs. 1,250", "-Rs. 40". What is no number counts as 0. */
export function formatMoney(amount: unknown): string {
  const rounded = Math.round(readNumber(amount));
  return `${rounded < 0 ? "-" : ""}Rs. ${whole.format(Math.abs(rounded))}`;
}

/** The price of one unit, with paisa only where it has some: "Rs. 12.50/kg". */
export function formatUnitPrice(amount: unknown, line?: Pick<CartLine, "unit" | "loose">): string {
  const price = readNumber(amount);
  const unit = line ? saleUnit(line).toLowerCase() : "";
  return `Rs. ${(Number.isInteger(price) ? whole : twoDecimals).format(price)}${unit && `/${unit}`}`;
}

function readNumber(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
