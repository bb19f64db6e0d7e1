/*
 * Draws the search and filter bar above the customers and turns keys into moves of the marker. The
 * list hook holds the filters and the marker; this component reports each choice back to it and
 * keeps no state of its own. Enter hands the marked customer to onReceive, and focus is reported
 * so that the owner knows when the marker counts.
 */
import type { KeyboardEvent, Ref } from "react";
import type { Customer } from "../../../shared/records/party";
import { ClearFilterButton, FilterBar, SearchField, SelectField } from "../../kit";
import type { useCustomerList } from "./useCustomerList";

interface Props {
  ref: Ref<HTMLInputElement>;
  list: ReturnType<typeof useCustomerList>;
  /**
   * Gets undefined when Enter is pressed while no customer is marked, so the receiver has to cope
   * with that.
   */
  onReceive(customer: Customer | undefined): void;
  onFocusChange(hasFocus: boolean): void;
}

/** Finds customers, and takes the money of the marked one without leaving the keyboard. */
export function CustomerSearch({ ref, list, onReceive, onFocusChange }: Props) {
  const { filters, choose, moveMarker, marked } = list;
  const press = (event: KeyboardEvent) => {
    // Down and up move the marker by one row; where it stops is up to the list.
    if (event.key === "ArrowDown") moveMarker(1);
    else if (event.key === "ArrowUp") moveMarker(-1);
    // The Enter that has saved a payment can still be held down.
    else if (event.key === "Enter") event.repeat || onReceive(marked);
    else return;
    // Reached by the three keys handled above, also by a repeated Enter, so that the arrows don't
    // move the text cursor. Other keys have returned before and type as usual.
    event.preventDefault();
  };
  return (
    <FilterBar>
      <SearchField
        ref={ref}
        label="Search customers"
        placeholder="Search by name, phone, or ID — Enter: Receive Payment"
        title="↑ ↓ choose a customer · Enter: Receive Payment"
        shortcut="F1"
        data-shortcut-action="customers.search"
        value={filters.search}
        onChange={(search) => choose({ search })}
        onKeyDown={press}
        onFocus={() => onFocusChange(true)}
        onBlur={() => onFocusChange(false)}
      />
      <div className="w-44">
        <SelectField
          label="Customer balance filter"
          hideLabel
          value={filters.balance}
          onChange={(balance) => choose({ balance })}
        >
          <option value="all">All Balances</option>
          <option value="receivable">Customer Owes Us</option>
          <option value="payable">We Owe Customer</option>
        </SelectField>
      </div>
      <div className="w-36">
        <SelectField
          label="Customer status filter"
          hideLabel
          value={filters.status}
          onChange={(status) => choose({ status })}
        >
          <option value="all">All Statuses</option>
          <option>Active</option>
          <option>Inactive</option>
        </SelectField>
      </div>
      <ClearFilterButton active={list.isFiltered} onClick={list.clear} />
    </FilterBar>
  );
}
