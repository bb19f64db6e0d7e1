import { formatDate } from "../../core/text/format";
import { ClearFilterButton, DateRangeFilter, FilterBar } from "../../kit";
import { AccountTable } from "./AccountTable";
import { AccountTotals } from "./AccountTotals";
import { ACCOUNTS } from "./accountParties";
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
  const { party, range, rows, view, loading } = account;
  const { from, to } = range;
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
