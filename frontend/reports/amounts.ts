import { grouped } from "../../shared/money/grouped";
import { wholeRupees } from "../../shared/money/money";

/** An amount where there is little room: "850", "1.5k", "12k". */
export function shortAmount(amount: number): string {
  if (Math.abs(amount) < 1_000) return String(wholeRupees(amount));
  const thousands = amount / 1_000;
  return `${grouped(thousands, Math.abs(thousands) < 10 ? 1 : 0)}k`;
}
