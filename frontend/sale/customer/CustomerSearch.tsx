import { UserPlus, X } from "lucide-react";
import { type KeyboardEvent, useMemo, useState } from "react";
import { customerCodeIndex } from "../../../shared/events/customerCodes";
import type { Customer } from "../../../shared/records/party";
import { normalizeSearch } from "../../../shared/searchText";
import type { Shop } from "../../core/shopServer/useShop";
import { useStoredList } from "../../core/store/storedState";
import { isValidPhone, typedDigits } from "../../core/text/phones";
import { peopleSearcher } from "../../core/text/recordSearcher";
import { Button, IconButton, OTHER_CODES, TextField, useReadySearch } from "../../kit";
import { CustomerMatches } from "./CustomerMatches";
import type { ChosenCustomer } from "./customerChoice";
import { isFunctionKey } from "./keepTyping";
import { NewCustomerForm } from "./NewCustomerForm";

interface Props {
  shop: Pick<Shop, "perform" | "blocked">;
  onChoose(customer: ChosenCustomer): void;
  onClose(): void;
}

/** A search through these customers, by what the till knows them by. */
const customerSearcher = (customers: readonly Customer[], codes: ReadonlyMap<string, string>) =>
  peopleSearcher(customers, ({ id, name, phone, cnic, village }) => ({
    values: [name, codes.get(String(id)), cnic, cnic?.replaceAll("-", ""), village],
    phone,
  }));

/**
 * Whether Enter may choose this customer. "Ali" is in Khalid as well, and the bill would be his: letters have to begin a word
 * of the name, or the code. Of numbers many type the last digits.
 */
function isCalled(typed: string, name: string, code = ""): boolean {
  const begins = [...wordsOf(name), ...wordsOf(code)];
  const words = wordsOf(typed);
  return words.length > 0 && words.every((word) => /^\d+$/.test(word) || begins.some((each) => each.startsWith(word)));
}

const wordsOf = (text: string): string[] => normalizeSearch(text).match(/[\p{L}\p{N}]+/gu) ?? [];

/** What was typed as a name, a phone number, or both. "Ali Shop 2" is a name. */
function newCustomerOf(typed: string): { name: string; phone: string } {
  const phone = typedDigits(typed);
  const name = /\p{L}/u.test(typed) ? typed : "";
  if (!name || !isValidPhone(phone)) return { name, phone: name ? "" : phone };
  return { name: name.replace(/\+?\p{N}[\p{N}\s-]*/u, " ").trim(), phone };
}

/** Finds the customer of a bill, or adds a new one. */
export function CustomerSearch({ shop, onChoose, onClose }: Props) {
  const customers = useStoredList("pos_customers");
  const codes = useMemo(() => customerCodeIndex(customers), [customers]);
  const present = useMemo(() => customers.filter(({ deletedAt }) => !deletedAt), [customers]);
  const searcher = useMemo(() => customerSearcher(present, codes), [present, codes]);
  useReadySearch(searcher);
  const [search, setSearch] = useState("");
  const [added, setAdded] = useState<{ name: string; phone: string } | null>(null);

  const typed = search.trim();
  const matches = useMemo(() => searcher.find(typed), [searcher, typed]);
  const add = () => setAdded(newCustomerOf(typed));
  if (added) {
    return (
      <NewCustomerForm
        first={added}
        known={{ customers, codes }}
        {...{ shop, onChoose }}
        onBack={() => setAdded(null)}
      />
    );
  }

  return (
    <section
      aria-label="Choose a customer"
      className="grid grid-cols-1 gap-1 rounded-lg border border-input p-2"
      onKeyDown={(event) => {
        if (!isFunctionKey(event)) event.stopPropagation();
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
          const called = matches.filter(({ id, name }) => isCalled(typed, name, codes.get(String(id))));
          const namesakes = called.filter(({ name }) => normalizeSearch(name) === normalizeSearch(typed));
          const [only, other] = namesakes.length > 0 ? namesakes : called;
          // Which of two Aslams owes it, only the cashier knows: the next Enter takes the one that is marked.
          if (typed && other) moveFocus(event.currentTarget, 1);
          else if (only) onChoose(only);
          else if (typed) add();
        }}
        className="control-sm"
        end={<IconButton icon={X} label="Close" data-popup-close className="size-6" onClick={onClose} />}
      />
      <CustomerMatches customers={matches} codes={codes} onChoose={onChoose} />
      <Button size="sm" variant="quiet" icon={UserPlus} onClick={add}>
        <span className="flex-none">New customer </span>
        {typed && <span className="truncate">{`"${typed}"`}</span>}
      </Button>
    </section>
  );
}

/** Up and down go from the search through its answers. */
function moveByArrow(event: KeyboardEvent<HTMLElement>): void {
  const change = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  if (!change || !(event.target instanceof HTMLElement)) return;
  event.preventDefault();
  moveFocus(event.target, change);
}

function moveFocus(from: HTMLElement, change: number): void {
  const places = [
    ...(from.closest("section")?.querySelectorAll<HTMLElement>("input, button:not([data-popup-close])") ?? []),
  ];
  places[Math.max(0, places.indexOf(from) + change)]?.focus();
}
