/*
 * Checks how the customer list is searched, narrowed and marked as overdue, with plain arrays and
 * maps and no screen. The searches compare ids in order, so they cover the ranking as well as the
 * matches.
 */
import { expect, test } from "vitest";
import type { Customer } from "../../../shared/records/party";
import type { InstallmentRow } from "../../../shared/sale/installments";
import { customerSearcher, filteredCustomers, overdueInstallments } from "./customerRows";

const customers = [
  { id: 1, name: "Raza Ahmed", phone: "03001111111", status: "Active" },
  { id: 2, name: "Ahmed", phone: "03002222222", status: "Inactive" },
  { id: 3, name: "Ahmed Ali", phone: "03003333333", status: "Active", cnic: "35202-1234567-1", crops: "Wheat" },
  { id: 4, name: "Bilal", phone: "03004444444", status: "Active", village: "Ahmedpur" },
] as Customer[];
const codes = new Map(customers.map(({ id }) => [String(id), `C00${id}`]));
const ids = (rows: readonly Customer[]) => rows.map(({ id }) => id);

// The CNIC is searchable with and without its dashes, so "3520212" and "35202-12" both find
// customer 3. The words of "ahmed wheat" may match different fields, here the name and the crops.
test.each([
  ["", [1, 2, 3, 4]],
  ["AHMED", [2, 3, 4]],
  ["3520212", [3]],
  ["35202-12", [3]],
  ["c004", [4]],
  ["ahmed wheat", [3]],
  ["*2222", [2]],
  ["li", [3]],
  ["2222", [2]],
  ["0300-44", [4]],
  ["nobody", []],
])("a search for %j finds %j, the best names first", (search, found) => {
  expect(ids(customerSearcher(customers, codes).find(search))).toEqual(found);
});

// The first three cases write one full number in three ways, and each has to find all three
// relatives.
test.each([
  ["0301-7654321", [5, 6, 7]],
  ["3017654321", [5, 6, 7]],
  ["+92 301 7654321", [5, 6, 7]],
  ["0301765", [6]],
  ["9230176", [5]],
  ["0092 301", [5, 6, 7]],
  ["0301-9", []],
])("the number %s finds %j, however theirs are written", (search, found) => {
  const phones = ["+92 301 7654321", "0301 7654321", "3017654321"];
  // Gives the three spellings the ids 5, 6 and 7, after the four customers above.
  const family = phones.map((phone, place) => ({ id: 5 + place, name: "Malik", phone }) as Customer);
  expect(ids(customerSearcher([...customers, ...family], codes).find(search))).toEqual(found);
});

test("who owes nothing is neither a debtor nor a creditor", () => {
  // One paisa is enough to be a debtor. Customer 3 has paid 900 but stands at zero, so neither
  // filter keeps them.
  const accounts = new Map([
    ["1", { balance: 0.01, received: 0 }],
    ["2", { balance: -150, received: 0 }],
    ["3", { balance: 0, received: 900 }],
  ]);
  const kept = (balance: "receivable" | "payable", status: "all" | "Active") =>
    ids(filteredCustomers(customers, { search: "", balance, status }, accounts));
  expect(kept("receivable", "all")).toEqual([1]);
  expect(kept("payable", "all")).toEqual([2]);
  // Customer 2 is the only creditor but is inactive, so both filters together leave nobody.
  expect(kept("payable", "Active")).toEqual([]);
});

test("an instalment is overdue from the day after it was due", () => {
  const rows = [
    { customerId: "1", due: "2026-03-13", unpaid: 0.1 },
    { customerId: "1", due: "2026-02-13", unpaid: 0.2 },
    { customerId: "1", due: "2026-03-14", unpaid: 500 },
    { customerId: "2", due: "2026-01-01", unpaid: 0 },
  ] as InstallmentRow[];
  // The sum is made in paisa, 10 + 20 = 30, and then divided by 100; adding 0.1 and 0.2 directly
  // would give 0.30000000000000004. The instalment due today is left out, and customer 2, with
  // nothing unpaid, gets no entry.
  expect([...overdueInstallments(rows, "2026-03-14")]).toEqual([["1", 0.3]]);
});
