/*
 * Shows three cards above an account: the total of each side and the closing balance. The numbers
 * come ready from the account view, where the totals cover only the shown days, while the closing
 * also carries what came before them. ACCOUNTS supplies the titles and tones by party.
 */
import { HandCoins, type LucideIcon, PackagePlus, Scale, ShoppingCart } from "lucide-react";
import type { LedgerParty } from "../../../shared/records/ledger";
import { rupees } from "../../core/text/rupees";
import { StatCard } from "../../kit";
import { ACCOUNTS } from "./accountParties";
import type { AccountView } from "./accountView";

/**
 * Debit is a sale for a customer but a payment for a supplier, so the icons swap sides.
 */
const ICONS: Record<LedgerParty, { debit: LucideIcon; credit: LucideIcon }> = {
  customer: { debit: ShoppingCart, credit: HandCoins },
  supplier: { debit: HandCoins, credit: PackagePlus },
};
const TONES = { good: "emerald", bad: "red" } as const;

/** The sums of the shown lines, and where the account stands after the last. */
export function AccountTotals({ party, view }: { party: LedgerParty; view: AccountView }) {
  const { closing } = view;
  // Stands in for the sign that Math.abs removes; a closing of zero gets no letters.
  const side = (closing > 0 && " DR") || (closing < 0 && " CR") || "";
  return (
    <section aria-label="Totals" className="grid grid-cols-3 gap-2.5 print:hidden">
      {(["debit", "credit"] as const).map((each) => (
        <StatCard
          key={each}
          Icon={ICONS[party][each]}
          tone={TONES[ACCOUNTS[party][each].tone]}
          label={`Total ${ACCOUNTS[party][each].title}`}
          value={rupees(view[each])}
        />
      ))}
      <StatCard
        Icon={Scale}
        tone={closing > 0 ? "amber" : "slate"}
        label="Closing Balance"
        value={`${rupees(Math.abs(closing))}${side}`}
      />
    </section>
  );
}
