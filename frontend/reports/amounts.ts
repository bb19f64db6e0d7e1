import { rupees } from "../core/text/rupees";

/** An amount in whole rupees: "Rs. 1,250", "-Rs. 40". */
export const rs = (amount: number): string => rupees(Math.round(amount) || 0);

/** An amount where there is little room: "850", "1.5k", "12k". */
export function shortAmount(amount: number): string {
  if (Math.abs(amount) < 1_000) return String(Math.round(amount));
  const thousands = amount / 1_000;
  return `${Number(thousands.toFixed(Math.abs(thousands) < 10 ? 1 : 0)).toLocaleString()}k`;
}
