import { money } from "./money";

const withPaisa = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2 });

/** An amount with the paisa that it has: "Rs. 1,250.5", "-Rs. 40". */
export const rupees = (amount: number): string =>
  `${money(amount) < 0 ? "-" : ""}Rs. ${withPaisa.format(Math.abs(amount))}`;
