import type { Customer } from "../../../shared/records/party";
import { useLedger } from "../../core/providers/ledger";
import { rupees } from "../../core/text/rupees";
import { Badge } from "../../kit";

interface Props {
  customers: readonly Customer[];
  /** Of all customers, by their ids. */
  codes: ReadonlyMap<string, string>;
  onChoose(customer: Customer): void;
}

const MOST_SHOWN = 6;

/** The first of these customers, to choose one of them. */
export function CustomerMatches({ customers, codes, onChoose }: Props) {
  const { balanceFor } = useLedger();
  return customers.slice(0, MOST_SHOWN).map((customer) => {
    const due = balanceFor("customer", String(customer.id));
    return (
      <button
        key={customer.id}
        type="button"
        className="rounded-md px-2 py-1 text-left hover:bg-soft"
        onClick={() => onChoose(customer)}
      >
        <span className="flex items-center gap-2">
          <span className="flex-none text-muted">{codes.get(String(customer.id))}</span>
          {/* By itself: after the code, a long Urdu name would lose its beginning. */}
          <span title={customer.name} className="min-w-0 flex-1 truncate font-semibold">
            {customer.name}
          </span>
          {customer.dealer && <Badge tone="accent">Dealer</Badge>}
        </span>
        <span className="flex justify-between gap-2 text-sm text-muted">
          {customer.phone}
          {due > 0 && <span className="text-bad">{`owes ${rupees(due)}`}</span>}
        </span>
      </button>
    );
  });
}
