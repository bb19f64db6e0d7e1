/*
 * Turns customers and their ledger entries into report tables. Debits raise a balance and credits
 * lower it, so a positive balance is owed by the customer and a negative one is credit in hand.
 * The tables built on `accountRows` share its filter, which cuts off at the end of the period but
 * not at its start, because a balance needs everything written before. A table that wants the
 * period alone must check the start itself. The customer list takes the whole ledger instead,
 * whatever the period.
 */
import { localDay } from "../../day/businessDay";
import { customerAccounts, customerPurchaseTotal } from "../../events/customerAccount";
import { customerCodeIndex } from "../../events/customerCodes";
import { money } from "../../money/money";
import type { LedgerEntry } from "../../records/ledger";
import type { Customer } from "../../records/party";
import { reportDay, reportInRange, reportNumber, sumOf } from "../figures/reportRecords";
import type { ReportData } from "../reportData";
import type { ReportFilters, Table } from "../reportFile";
import { tableOf } from "./table";

/** How customers are named in reports, by their ids; removed ones keep their code. */
function customerNames(customers: readonly Customer[]) {
  const codes = customerCodeIndex(customers);
  const byId = new Map(customers.map((customer) => [String(customer.id), customer]));
  return {
    // An id without a code stands for itself, so the column is not left blank.
    code: (id: string) => codes.get(String(id)) ?? String(id),
    // The fallback is for ids that the list no longer holds; a customer who is merely marked with
    // `deletedAt` is still found by name.
    name: (id: string) => byId.get(String(id))?.name ?? "(removed customer)",
    phone: (id: string) => byId.get(String(id))?.phone ?? "",
  };
}

export function customerList(data: ReportData, { customerId }: ReportFilters): Table {
  const names = customerNames(data.customers);
  const accounts = customerAccounts(data.ledger);
  // A customer without an account has a balance of 0. The table splits the sign over two columns:
  // 300 gives a balance of 300 and no advance credit, -50 gives no balance and 50 of advance
  // credit.
  const balance = ({ id }: Customer) => accounts.get(String(id))?.balance ?? 0;
  return tableOf(
    [
      ["Customer ID", ({ id }) => names.code(String(id))],
      ["Name", ({ name }) => name],
      ["Phone", ({ phone }) => phone ?? ""],
      ["City", ({ city }) => city ?? ""],
      ["Address", ({ address }) => address ?? ""],
      ["Status", ({ status }) => status ?? ""],
      [
        "Total Purchases",
        ({ id, totalPurchases }) => customerPurchaseTotal(totalPurchases, data.customerSales.get(String(id))),
      ],
      ["Balance", (customer) => Math.max(0, balance(customer))],
      ["Advance Credit", (customer) => Math.max(0, -balance(customer))],
    ],
    data.customers.filter(({ id, deletedAt }) => !deletedAt && (!customerId || String(id) === customerId)),
  );
}

/**
 * Gives 0 for equal texts, so that the `||` chain in `accountRows` goes on to its next criterion.
 */
const compare = (a: string, b: string) => (a < b ? -1 : Number(a > b));

/** The accounts up to the end of the period, in the order in which they were written. */
const accountRows = ({ ledger, to }: ReportData, { customerId }: ReportFilters): LedgerEntry[] =>
  ledger
    .filter(
      (row) =>
        row.party === "customer" &&
        (!customerId || String(row.partyId) === customerId) &&
        reportInRange(reportDay(row), { from: "", to }),
    )
    .sort(
      (a, b) =>
        compare(String(a.date), String(b.date)) ||
        compare(String(a.createdAt ?? ""), String(b.createdAt ?? "")) ||
        // What was paid at the counter follows the sale that it was paid for.
        reportNumber(b.debit) - reportNumber(a.debit) ||
        compare(String(a.id), String(b.id)),
    );

const change = ({ debit, credit }: LedgerEntry) => reportNumber(debit) - reportNumber(credit);

/**
 * Lists the entries of the period with a running balance for each customer, after an opening line
 * for those who have earlier entries. Someone whose earlier entries cancel out still gets an
 * opening line, of 0.
 */
export function customerLedger(data: ReportData, filters: ReportFilters): Table {
  const names = customerNames(data.customers);
  const rows = accountRows(data, filters);
  const isEarlier = (row: LedgerEntry) => data.from !== "" && reportDay(row) < data.from;
  const balances = new Map<string, number>();
  // Changes `balances` as it goes, so it must be called exactly once for each row, in the order of
  // `rows`.
  const balanceAfter = (row: LedgerEntry): number => {
    const balance = money((balances.get(String(row.partyId)) ?? 0) + change(row));
    balances.set(String(row.partyId), balance);
    return balance;
  };
  // Earlier rows are only added up. With a debit of 500 and a credit of 200 before the period, the
  // opening balance is 300, and a debit of 100 within it then shows 400.
  for (const row of rows) if (isEarlier(row)) balanceAfter(row);

  // Has to be taken before `entries` is worked out, which moves the same balances on to the end of
  // the period.
  const opening = [...balances].map(([id, balance]) => [
    data.from,
    names.code(id),
    names.name(id),
    "",
    "opening",
    "Balance before selected range",
    0,
    0,
    balance,
  ]);
  const entries = rows
    .filter((row) => !isEarlier(row))
    .map((row) => [
      reportDay(row),
      names.code(row.partyId),
      names.name(row.partyId),
      row.refNo ?? "",
      row.type ?? "",
      row.description ?? "",
      reportNumber(row.debit),
      reportNumber(row.credit),
      balanceAfter(row),
    ]);
  return {
    columns: ["Date", "Customer ID", "Customer", "Reference", "Type", "Description", "Debit", "Credit", "Balance"],
    rows: [...opening, ...entries],
  };
}

/** What customers have paid into their accounts, apart from what they paid with a sale. */
export function collections(data: ReportData, filters: ReportFilters): Table {
  const names = customerNames(data.customers);
  // A receipt has the same id in the cash book and on the account; the cash book is where its
  // method stands.
  const methods = new Map(data.cash.map(({ id, method }) => [id, method]));
  // `accountRows` lets earlier rows through, so the range is checked again here, this time with
  // its start.
  const payments = accountRows(data, filters).filter(
    (row) => row.type === "receipt" && String(row.id).startsWith("RCV-") && reportInRange(reportDay(row), data),
  );
  return {
    columns: ["Date", "Customer ID", "Customer", "Reference", "Method", "Amount"],
    rows: [
      ...payments.map((row) => [
        reportDay(row),
        names.code(row.partyId),
        names.name(row.partyId),
        row.refNo && row.refNo !== row.id ? row.refNo : "",
        methods.get(row.id) ?? "cash",
        reportNumber(row.credit),
      ]),
      ["", "", "Total", "", `${payments.length} payments`, money(sumOf(payments, ({ credit }) => credit))],
    ],
  };
}

/** Nobody collects from a customer who was deleted by then. */
export function outstandingBalances(data: ReportData, filters: ReportFilters): Table {
  const names = customerNames(data.customers);
  // With an end date, a customer deleted after it is still listed: for a period to 31 March, one
  // deleted on 5 April remains. Without an end, any deletion counts.
  const deleted = new Set(
    data.customers
      .filter(({ deletedAt }) => deletedAt && (!data.to || localDay(deletedAt) <= data.to))
      .map(({ id }) => String(id)),
  );
  // The start of the period plays no part: these are balances as of its end, from everything
  // written until then.
  const accounts = [...customerAccounts(accountRows(data, filters))].filter(
    ([id, { balance }]) => balance !== 0 && !deleted.has(id),
  );
  return tableOf(
    [
      ["As of", () => data.to || "Latest"],
      ["Customer ID", ([id]) => names.code(id)],
      ["Customer", ([id]) => names.name(id)],
      ["Phone", ([id]) => names.phone(id)],
      ["Receivable", ([, { balance }]) => Math.max(0, balance)],
      ["Customer credit", ([, { balance }]) => Math.max(0, -balance)],
    ],
    accounts,
  );
}
