import { grouped } from "./grouped";
import { money } from "./money";

/** An amount with the paisa that it has: "Rs. 1,250.5", "-Rs. 40". */
export const rupees = (amount: number, decimals = 2): string =>
  `${money(amount) < 0 ? "-" : ""}Rs. ${grouped(Math.abs(amount), decimals)}`;
