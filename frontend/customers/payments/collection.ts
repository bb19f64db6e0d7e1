import { cents } from "../../../shared/events/customerAccount";
import type { CashEntry } from "../../../shared/records/cash";
import type { LedgerEntry } from "../../../shared/records/ledger";
import type { Customer } from "../../../shared/records/party";
import { formatTime } from "../../core/text/format";
import type { CsvRow } from "../../printing";
import { type Accounts, balanceOf } from "../accounts";

/** A payment into a customer's account, as the list shows it. */
export interface Payment {
  row: LedgerEntry;
  method: CashEntry["method"];
  /** Where it was taken, in a shop of several. */
  counterId?: string;
}

/** The payments of one day, the newest first. What was paid at the counter with a sale belongs to that sale. */
export function paymentsOf(date: string, txns: readonly LedgerEntry[], cashBook: readonly CashEntry[]): Payment[] {
  const receipts = txns.filter(
    (row) => row.date === date && row.party === "customer" && row.type === "receipt" && row.id.startsWith("RCV-"),
  );
  const ids = new Set(receipts.map(({ id }) => id));
  const entries = new Map(cashBook.filter(({ id }) => ids.has(id)).map((entry) => [entry.id, entry]));
  const enteredAt = ({ createdAt = "" }: LedgerEntry) => createdAt;
  return receipts
    .sort((a, b) => (enteredAt(a) < enteredAt(b) ? 1 : Number(enteredAt(a) > enteredAt(b)) * -1))
    .map((row) => {
      const { method = "cash", counterId } = entries.get(row.id) ?? {};
      return { row, method, ...(counterId && { counterId }) };
    });
}

const sum = (payments: readonly Payment[]) => payments.reduce((total, { row }) => total + cents(row.credit), 0) / 100;

export interface DayFigures {
  collected: number;
  payments: number;
  customers: number;
  byMethod: Record<CashEntry["method"], number>;
}

export function dayFigures(payments: readonly Payment[]): DayFigures {
  const by = (method: CashEntry["method"]) => sum(payments.filter((payment) => payment.method === method));
  return {
    collected: sum(payments),
    payments: payments.length,
    customers: new Set(payments.map(({ row }) => row.partyId)).size,
    byMethod: { cash: by("cash"), bank: by("bank"), cheque: by("cheque") },
  };
}

export interface Outstanding {
  amount: number;
  /** How many customers owe it, and of how many. */
  owing: number;
  customers: number;
}

/**
 * What all customers together owe the shop now. Advances don't lower it: they belong to others. Deleted customers are in
 * no list, and nobody collects from them.
 */
export function outstandingOf(accounts: Accounts, customers: readonly Customer[]): Outstanding {
  const present = customers.filter(({ deletedAt }) => !deletedAt);
  const owed = present.map(({ id }) => balanceOf(accounts, id)).filter((balance) => balance > 0);
  const amount = owed.reduce((total, balance) => total + cents(balance), 0) / 100;
  return { amount, owing: owed.length, customers: present.length };
}

/** When a payment was entered, which can be another day than its own. */
export const entryTime = ({ createdAt }: LedgerEntry): string => (createdAt ? formatTime(new Date(createdAt)) : "");

/** What was noted with a payment; one without a note refers to itself. */
export const noteOf = ({ id, refNo }: LedgerEntry): string => (refNo && refNo !== id ? refNo : "");

export interface CustomerTexts {
  /** By the customer's id as text, the removed customers too. */
  names: ReadonlyMap<string, string>;
  codes: ReadonlyMap<string, string>;
}

/** The payments as a table for other programs. */
export function collectionTable(
  date: string,
  payments: readonly Payment[],
  accounts: Accounts,
  { names, codes }: CustomerTexts,
): CsvRow[] {
  return [
    ["Date", "Time", "Customer ID", "Customer", "Reference", "Method", "Amount", "Balance now"],
    ...payments.map(({ row, method }) => {
      const { partyId, credit } = row;
      const customer = [codes.get(partyId) ?? partyId, names.get(partyId)];
      return [date, entryTime(row), ...customer, noteOf(row), method, credit, balanceOf(accounts, partyId)];
    }),
    ["", "", "", "Total", "", "", sum(payments), ""],
  ];
}
