import { cents } from "../../../shared/events/customerAccount";
import type { Customer } from "../../../shared/records/party";
import type { InstallmentRow } from "../../../shared/sale/installments";
import { peopleSearcher } from "../../core/text/recordSearcher";
import { type Accounts, balanceOf } from "../accounts";

/** What the list can be narrowed to. */
export interface CustomerFilters {
  search: string;
  /** "receivable": who owes the shop; "payable": whose money the shop holds. */
  balance: "all" | "receivable" | "payable";
  status: "all" | "Active" | "Inactive";
}

/** A search through these customers, by all that they are known by. */
export const customerSearcher = (customers: readonly Customer[], codes: ReadonlyMap<string, string>) =>
  peopleSearcher(customers, ({ id, name, phone, cnic, village, crops }) => ({
    values: [name, codes.get(String(id)), id, cnic, cnic?.replaceAll("-", ""), village, crops],
    phone,
  }));

export function filteredCustomers(
  customers: readonly Customer[],
  { balance, status }: CustomerFilters,
  accounts: Accounts,
): readonly Customer[] {
  if (balance === "all" && status === "all") return customers;
  const direction = { all: 0, receivable: 1, payable: -1 }[balance];
  return customers.filter((customer) => {
    const fitsBalance = direction === 0 || balanceOf(accounts, customer.id) * direction > 0;
    return fitsBalance && (status === "all" || customer.status === status);
  });
}

/** What each customer should have paid before today, in rupees. */
export function overdueInstallments(rows: readonly InstallmentRow[], today: string): ReadonlyMap<string, number> {
  const overdue = new Map<string, number>();
  for (const { customerId, due, unpaid } of rows) {
    if (unpaid > 0 && due < today) overdue.set(customerId, (overdue.get(customerId) ?? 0) + cents(unpaid));
  }
  for (const [customerId, paisa] of overdue) overdue.set(customerId, paisa / 100);
  return overdue;
}
