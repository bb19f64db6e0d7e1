/*
 * Draws two cards side by side from figures that the caller has already worked out; nothing is
 * added up here. One card shows what came in on the chosen day, in total and by method, the other
 * what customers owe at present. Both pass their title, amount and count through the same heading,
 * so they look alike.
 */
import type { ReactNode } from "react";
import { howMany } from "../../core/text/format";
import { rupees } from "../../core/text/rupees";
import type { DayFigures, Outstanding } from "./collection";
import { PAYMENT_METHODS } from "./paymentMethods";

interface Props {
  /**
   * Follows the chosen date, whereas `outstanding` stays the same whichever day is picked.
   */
  day: DayFigures;
  outstanding: Outstanding;
}

/** What came in on the day, and what is still owed by all. */
export function CollectionSummary({ day, outstanding }: Props) {
  // The method tiles come from PAYMENT_METHODS and look up their sum in `day.byMethod`. A method
  // added to that list needs a sum in DayFigures as well, or its tile has no amount to show.
  return (
    <div className="grid grid-cols-2 gap-2.5">
      <section aria-label="Collection for selected day" className="card grid content-between gap-2.5 p-3.5">
        <Heading
          title="Collected on selected day"
          amount={<span className="text-good">{rupees(day.collected)}</span>}
          note={`${howMany(day.payments, "payment")} received`}
          count={day.customers}
          countLabel="Paying customers"
        />
        <dl className="grid grid-cols-3 gap-2">
          {PAYMENT_METHODS.map(({ method, name }) => (
            <div key={method} className="min-w-0 rounded-md bg-soft px-2.5 py-1">
              <dt className="text-sm text-muted">{name}</dt>
              <dd className="truncate font-semibold">{rupees(day.byMethod[method])}</dd>
            </div>
          ))}
        </dl>
      </section>
      <section aria-label="Current outstanding customer balances" className="card grid content-between gap-2.5 p-3.5">
        <Heading
          title="Still to collect"
          amount={<span className="text-bad">{rupees(outstanding.amount)}</span>}
          note="Current balance across all customers"
          count={outstanding.owing}
          countLabel="Customers owing"
        />
        <p className="text-sm text-muted">
          <strong className="font-semibold text-ink">{`${outstanding.owing} of ${outstanding.customers} customers`}</strong>
          {" have an unpaid balance. This total is current, regardless of the selected date."}
        </p>
      </section>
    </div>
  );
}

interface HeadingProps {
  title: string;
  /**
   * A node rather than a number, because each card colours its own amount: money received as good,
   * money owed as bad.
   */
  amount: ReactNode;
  note: string;
  count: number;
  countLabel: string;
}

function Heading({ title, amount, note, count, countLabel }: HeadingProps) {
  return (
    <div className="flex items-start gap-3">
      <div className="min-w-0 flex-1">
        <h3 className="stat-label">{title}</h3>
        <p className="truncate text-2xl font-heavy tracking-tight">{amount}</p>
        <p className="text-sm text-muted">{note}</p>
      </div>
      <div className="text-right">
        <p className="text-2xl font-heavy tracking-tight">{count}</p>
        <p className="text-sm text-muted">{countLabel}</p>
      </div>
    </div>
  );
}
