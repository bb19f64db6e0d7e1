/*
 * Shows one account with its day filter, its sums and its lines, all from the account object that
 * the caller passes in. The filter changes the range held there, and the view that comes back with
 * it feeds both the sums and the table. On paper the sums and the filter vanish, and a heading
 * with the chosen days takes their place.
 */
import { HandCoins, type LucideIcon, PackagePlus, Scale, ShoppingCart } from "lucide-react";
import type { LedgerParty } from "../../../shared/records/ledger";
import { formatDate } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import { ClearFilterButton, DateRangeFilter, FilterBar, StatCard } from "../../kit";
import { AccountTable } from "./AccountTable";
import { ACCOUNTS } from "./accountParties";
import type { AccountView } from "./accountView";
import type { Account } from "./useAccount";

interface Props {
  account: Account;
  /** On paper the account says by itself whose it is: the heading, and what stands below it. */
  heading: string;
  about: readonly string[];
  /** The shop server can't be asked now. */
  isBlocked?: boolean;
}

/** An account line by line, and its sums. On paper it stands alone. */
export function AccountHistory({ account, heading, about, isBlocked }: Props) {
  // rows is the whole account, view only what lies within the range. The hint for a first entry
  // therefore depends on rows: a filter that matches nothing must not make a used account look
  // new.
  const { party, range, rows, view, loading } = account;
  const { from, to } = range;
  // An open end is dropped, so a range with only a first day reads "From …" without a dash. With
  // both ends open the text is empty, which also leaves the line off the paper and turns the clear
  // button inactive.
  const days = [from && `From ${formatDate(from)}`, to && `To ${formatDate(to)}`].filter(Boolean).join(" — ");
  return (
    <>
      <div className="hidden print:block">
        <h1 className="page-title">{heading}</h1>
        {[...about, days].map((line) => line && <p key={line}>{line}</p>)}
      </div>
      <AccountTotals party={party} view={view} />
      <div inert={isBlocked}>
        <FilterBar>
          <DateRangeFilter {...range} />
          <ClearFilterButton active={days !== ""} onClick={() => range.setPreset("all")} />
        </FilterBar>
      </div>
      <div className="flex items-baseline justify-between text-page-ink">
        <h2 className="font-strong">Transaction History</h2>
        <span className="text-page-muted print:hidden">{days}</span>
      </div>
      <AccountTable
        party={party}
        lines={view.lines}
        none={loading ? "Loading…" : "No transactions found."}
        firstStep={loading || rows.length > 0 ? undefined : ACCOUNTS[party].firstStep}
      />
    </>
  );
}

/**
 * The same side means opposite things: a customer's debit is a sale, a supplier's debit is money
 * paid. So the icons go by party and side, never by side alone.
 */
const ICONS: Record<LedgerParty, { debit: LucideIcon; credit: LucideIcon }> = {
  customer: { debit: ShoppingCart, credit: HandCoins },
  supplier: { debit: HandCoins, credit: PackagePlus },
};
/**
 * Turns the tones of ACCOUNTS into the colour names that StatCard takes.
 */
const TONES = { good: "emerald", bad: "red" } as const;

/** The sums of the shown lines, and where the account stands after the last. */
function AccountTotals({ party, view }: { party: LedgerParty; view: AccountView }) {
  const { closing } = view;
  // The card shows the amount without its sign, and these letters replace it: a closing of -50 is
  // shown as 50 with CR, and zero has no letters.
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
