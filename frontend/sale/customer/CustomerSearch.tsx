import { UserPlus, X } from "lucide-react";
import { type KeyboardEvent, useMemo, useState } from "react";
import { customerCodeIndex } from "../../../shared/events/customerCodes";
import type { Customer } from "../../../shared/records/party";
import { useLedger } from "../../core/providers/ledger";
import type { Shop } from "../../core/shopServer/useShop";
import { useStoredList } from "../../core/store/storedState";
import { digitsOnly, formatPhone } from "../../core/text/phones";
import { foundOrWithin } from "../../core/text/recordSearcher";
import { rupees } from "../../core/text/rupees";
import { matchesRecordSearch } from "../../core/text/searchMatching";
import { Badge, Button, IconButton, OTHER_CODES, TextField } from "../../kit";
import type { ChosenCustomer } from "./customerChoice";
import { NewCustomerForm } from "./NewCustomerForm";

interface Props {
  shop: Pick<Shop, "perform" | "blocked">;
  onChoose(customer: ChosenCustomer): void;
  onClose(): void;
}

const MOST_SHOWN = 6;

/** The first customers that fit a search, as they are stored. */
function matchingCustomers(
  customers: readonly Customer[],
  codes: ReadonlyMap<string, string>,
  search: string,
): Customer[] {
  const found: Customer[] = [];
  for (const customer of customers) {
    if (found.length === MOST_SHOWN) break;
    const { id, name, phone, cnic, village, deletedAt } = customer;
    if (deletedAt) continue;
    const phones = [phone, digitsOnly(phone), formatPhone(phone)];
    const texts = [codes.get(String(id)), name, ...phones, cnic, cnic?.replaceAll("-", ""), village];
    if (matchesRecordSearch(search, ...texts)) found.push(customer);
  }
  return found;
}

/** Finds the customer of a bill, or adds a new one. */
export function CustomerSearch({ shop, onChoose, onClose }: Props) {
  const [customers] = useStoredList("pos_customers");
  const codes = useMemo(() => customerCodeIndex(customers), [customers]);
  const { balanceFor } = useLedger();
  const [search, setSearch] = useState("");
  const [added, setAdded] = useState<{ name: string; phone: string } | null>(null);

  if (added) return <NewCustomerForm first={added} shop={shop} onAdded={onChoose} onBack={() => setAdded(null)} />;

  const typed = search.trim();
  const matches = foundOrWithin((text) => matchingCustomers(customers, codes, text), typed);
  const add = () => setAdded(/\d/.test(typed) ? { name: "", phone: digitsOnly(typed) } : { name: typed, phone: "" });

  return (
    <section
      aria-label="Choose a customer"
      className="grid grid-cols-1 gap-1 rounded-lg border border-input p-2"
      onKeyDown={(event) => {
        event.stopPropagation();
        if (event.key === "Escape") onClose();
        else moveByArrow(event);
      }}
    >
      <TextField
        label="Customer name or phone"
        hideLabel
        placeholder="Customer name or phone"
        autoFocus
        {...(matches.length > 0 && OTHER_CODES)}
        value={search}
        onChange={setSearch}
        onKeyDown={(event) => {
          if (event.key !== "Enter") return;
          event.preventDefault();
          if (matches[0]) onChoose(matches[0]);
          else if (typed) add();
        }}
        className="control-sm"
        end={<IconButton icon={X} label="Close" data-popup-close className="size-6" onClick={onClose} />}
      />
      {matches.map((customer) => (
        <CustomerMatch
          key={customer.id}
          customer={customer}
          code={codes.get(String(customer.id)) ?? ""}
          due={balanceFor("customer", String(customer.id))}
          onChoose={onChoose}
        />
      ))}
      <Button size="sm" variant="quiet" icon={UserPlus} onClick={add}>
        <span className="truncate">{`New customer${typed && ` "${typed}"`}`}</span>
      </Button>
    </section>
  );
}

interface MatchProps {
  customer: Customer;
  code: string;
  due: number;
  onChoose(customer: Customer): void;
}

function CustomerMatch({ customer, code, due, onChoose }: MatchProps) {
  return (
    <button type="button" className="rounded-md px-2 py-1 text-left hover:bg-soft" onClick={() => onChoose(customer)}>
      <span className="flex items-center gap-2">
        <span title={customer.name} className="min-w-0 flex-1 truncate font-semibold">
          {`${code} · ${customer.name}`}
        </span>
        {customer.dealer && <Badge tone="accent">Dealer</Badge>}
      </span>
      <span className="flex justify-between gap-2 text-sm text-muted">
        {customer.phone}
        {due > 0 && <span className="text-bad">{`owes ${rupees(due)}`}</span>}
      </span>
    </button>
  );
}

/** Up and down go from the search through its answers. */
function moveByArrow(event: KeyboardEvent<HTMLElement>): void {
  const change = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!change) return;
  event.preventDefault();
  const places = [...event.currentTarget.querySelectorAll<HTMLElement>("input, button:not([data-popup-close])")];
  const place = places.indexOf(event.target as HTMLElement);
  places[Math.max(0, place + change)]?.focus();
}
