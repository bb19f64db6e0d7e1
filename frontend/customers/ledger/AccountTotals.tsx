/*
 * Shows three cards with the debit sum, the credit sum and the closing balance of an
 * `AccountView`. The figures arrive added up, so only their wording and colour are decided here.
 */
import { HandCoins, Scale, ShoppingCart } from "lucide-react";
import { StatCard } from "../../frame/kit";
import { rupees } from "../rupees";
import type { AccountView } from "./accountView";

/** The sums of the shown lines, and where the account stands after the last. */
export function AccountTotals({ debit, credit, closing }: AccountView) {
  // The card shows the amount without its sign, so this suffix carries it: 250 becomes DR, -250
  // becomes CR, and 0 has none.
  const side = (closing > 0 && " DR") || (closing < 0 && " CR") || "";
  return (
    <section aria-label="Totals" className="grid grid-cols-3 gap-2.5 print:hidden">
      <StatCard Icon={ShoppingCart} tone="red" label="Total Debit (Sales)" value={rupees(debit)} />
      <StatCard Icon={HandCoins} tone="emerald" label="Total Credit (Receipts)" value={rupees(credit)} />
      <StatCard
        Icon={Scale}
        tone={closing > 0 ? "amber" : "slate"}
        label="Closing Balance"
        value={`${rupees(Math.abs(closing))}${side}`}
      />
    </section>
  );
}
